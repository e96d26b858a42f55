#include "plugins/audio/core/tracks/song_news.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "platform/base/path_text.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::brantor {
namespace {

TEST(SongNews, TellWhenAMergedSongIsInNoFolderAnyMore) {
    const auto file = [](std::u16string_view name, std::uint64_t sample, SongState state) {
        return Track::Content{.place = std::u16string(name),
                              .source = u"C:\\F\\" + std::u16string(name),
                              .state = state,
                              .mark = {.bytes = 1, .sample = sample, .lastWrite = 1}};
    };
    constexpr std::uint64_t kSong = 7;
    const auto there = file(u"s.mp3", kSong, SongState::there);
    const Track song{.path = u"C:\\s.mp3",
                     .state = SongState::merged,
                     .file = {.mark = {.bytes = 1, .sample = kSong, .lastWrite = 1}}};
    const Track folder{.path = u"C:\\F", .isFolder = true, .contents = {there}};
    const Track mergedFolder{.path = u"C:\\G",
                             .isFolder = true,
                             .state = SongState::merged,
                             .missing = {file(u"g.mp3", kSong, SongState::merged)}};
    const auto takenOut = file(u"s.mp3", kSong, SongState::takenOut);
    auto retagged = there;
    retagged.mark.lastWrite = 2;
    const struct {
        const char* name;
        FolderNews news;
        bool isLost;
    } cases[] = {
        {"no news", {}, false},
        {"deleted", {.gone = {takenOut}}, true},
        {"renamed", {.come = {file(u"t.mp3", kSong, SongState::there)}, .gone = {takenOut}}, false},
        {"retagged", {.changed = {retagged}}, false},
        {"written over", {.changed = {file(u"s.mp3", 8, SongState::there)}}, true},
        {"on an unplugged disk", {.gone = {file(u"s.mp3", kSong, SongState::gone)}}, false},
    };
    for (const Track& merged : {song, mergedFolder}) {
        for (const auto& each : cases) {
            SongNews news;
            news.folders[0] = each.news;
            EXPECT_EQ(hasLostItsPlace(news, {{0, folder}, {1, merged}}), each.isLost) << each.name;
        }
        EXPECT_TRUE(hasLostItsPlace({}, {{1, merged}})) << "the folder's row was removed";
    }
    EXPECT_FALSE(hasLostItsPlace({}, {{0, folder}}));
}

TEST(SongNews, TwoRowsThatHaveBecomeOneFolderHaveItsSongsOnce) {
    const TemporaryFolder disk;
    const auto host = disk.host() / "home/Music";
    for (const char* song : {"Mix/a.mp3", "Mix new/b.mp3"})
        disk.write(std::string("home/Music/") + song, song);
    Compilation::Rows rows;
    for (const auto& [folder, song] : {std::pair(u"Mix", u"a.mp3"), {u"Mix new", u"b.mp3"}}) {
        const std::u16string path = joinPath(disk.path(u"home\\Music"), folder);
        const std::u16string source = joinPath(path, song);
        rows[static_cast<int>(rows.size())] = {.path = path,
                                               .isFolder = true,
                                               .file = {.mark = markOfFolder(path)},
                                               .name = folder,
                                               .contents = {{.place = song,
                                                             .source = source,
                                                             .stamp = stampOf(source).value(),
                                                             .mark = markOf(source)}}};
    }
    std::filesystem::remove_all(host / "Mix");
    std::filesystem::rename(host / "Mix new", host / "Mix");
    SongNews news = newsOf(rows, false);
    followMovedFiles(news, rows, false, {{}, disk.path(u"home"), disk.path(u"home\\Music")});
    for (const auto& [row, track] : news.moved) {
        rows[row] = track;
        // As the list has them.
        const auto lost = std::ranges::stable_partition(
            rows[row].contents, [](const auto& file) { return file.state == SongState::there; });
        rows[row].missing.assign(lost.begin(), lost.end());
        rows[row].contents.erase(lost.begin(), lost.end());
    }
    EXPECT_EQ(rows[0].contents.at(0).place, u"b.mp3");
    EXPECT_EQ(rows[1].state, SongState::merged);
    EXPECT_EQ(rows[1].origin, rows[0].path);
    const SongNews next = newsOf(rows, false);
    EXPECT_TRUE(next.songs.empty() && next.back.empty());
    for (const auto& [row, folder] : next.folders) {
        EXPECT_TRUE(folder.come.empty()) << row;
    }
}

}  // namespace
}  // namespace tovan::brantor
