/*
 * Tests what becomes of rows when their files are deleted, renamed, replaced or unplugged. The
 * first test feeds hand-made marks to hasLostItsPlace(); the others change real files in a
 * temporary folder and then run a round as a list would: newsOf(), followMovedFiles() with the
 * same rows, and take(), which writes the result back. Several go on to a second round, since news
 * that was taken must not come up again.
 */
#include "plugins/audio/core/tracks/song_news.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "platform/base/path_text.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::brantor {
namespace {

/// As the list does.
void take(const SongNews& news, Compilation::Rows& rows) {
    // `folders` and `back` are not applied here, so a test that depends on them has to read them
    // from the news itself.
    for (const auto& [row, track] : news.songs) rows[row] = track;
    for (const auto& [row, track] : news.moved) {
        Track& now = rows[row] = track;
        // followMovedFiles() hands over a folder with all files in `contents`. They are split
        // again here: what is there stays, the rest becomes `missing`, both in their old order.
        const auto lost = std::ranges::stable_partition(
            now.contents, [](const auto& file) { return file.state == SongState::there; });
        now.missing.assign(lost.begin(), lost.end());
        now.contents.erase(lost.begin(), lost.end());
    }
}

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
    // The folder's row has s.mp3 with sample 7, and so has the merged song. Deleted, nothing is
    // held any more, so the song is lost. Renamed, t.mp3 holds sample 7 instead. Retagged, the
    // write time differs but the sample does not. Written over, sample 8 is held and the look for
    // 7 finds nothing. On an unplugged disk, the file is `gone`, which still counts as held,
    // unlike `takenOut`.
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
    // A merged song can be a row of its own or a missing file of another folder's row, and
    // hasLostItsPlace() collects the two in different places, so both go through all cases.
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
        // The number is the size before the insertion, so Mix becomes row 0 and Mix new row 1.
        rows[static_cast<int>(rows.size())] = {.path = path,
                                               .isFolder = true,
                                               .file = {.mark = markOfFolder(path)},
                                               .name = folder,
                                               .contents = {{.place = song,
                                                             .source = source,
                                                             .stamp = stampOf(source).value(),
                                                             .mark = markOf(source)}}};
    }
    // Afterwards the path of row 0 leads to the folder that row 1 was made from, while the path of
    // row 1 leads nowhere. Both rows now mean one folder, and its song must not be on the disc
    // twice.
    std::filesystem::remove_all(host / "Mix");
    std::filesystem::rename(host / "Mix new", host / "Mix");
    SongNews news = newsOf(rows, false);
    followMovedFiles(news, rows, false, {{}, disk.path(u"home"), disk.path(u"home\\Music")});
    take(news, rows);
    EXPECT_EQ(rows[0].contents.at(0).place, u"b.mp3");
    EXPECT_EQ(rows[1].state, SongState::merged);
    EXPECT_EQ(rows[1].origin, rows[0].path);
    // Another round finds the same files on the disk. If one of them were told as new, the song
    // would come back through the second row.
    const SongNews next = newsOf(rows, false);
    EXPECT_TRUE(next.songs.empty() && next.back.empty());
    for (const auto& [row, folder] : next.folders) {
        EXPECT_TRUE(folder.come.empty()) << row;
    }
}

TEST(SongNews, TellOfNoOtherSongInThePlaceOfAMergedOne) {
    const TemporaryFolder disk;
    const auto host = disk.host() / "home/Music";
    for (const char* song : {"Bass/1.mp3", "Alto/1.mp3", "Mix/2.mp3"})
        disk.write(std::string("home/Music/") + song, song);
    const std::u16string path = disk.path(u"home\\Music\\Bass\\1.mp3");
    Track mix{.path = disk.path(u"home\\Music\\Mix"), .isFolder = true};
    mix.file.mark = markOfFolder(mix.path);
    if (!mix.file.mark) GTEST_SKIP() << "this disk does not tell its folders";
    Compilation::Rows rows{
        {0, {.path = path, .file = {.stamp = stampOf(path).value(), .mark = markOf(path)}}},
        {1, mix}};
    const auto look = [&] {
        SongNews news = newsOf(rows, false);
        followMovedFiles(news, rows, false, {{}, disk.path(u"home"), disk.path(u"home\\Music")});
        take(news, rows);
    };
    // The song of row 0 moves into the folder of row 1, which brings it to the disc from now on,
    // so row 0 is merged with it.
    std::filesystem::rename(host / "Bass/1.mp3", host / "Mix/1.mp3");
    look();
    ASSERT_EQ(rows[0].state, SongState::merged);
    // Now another song lies at the very path that row 0 had at first. The news that newsOf() has
    // of it must be dropped by followMovedFiles(), or row 0 would turn into that song.
    std::filesystem::remove(host / "Bass");
    std::filesystem::rename(host / "Alto", host / "Bass");
    look();
    EXPECT_EQ(rows[0].state, SongState::merged);
}

TEST(SongNews, NoCopyIsOfferedOfWhatIsBackInItsPlace) {
    const TemporaryFolder disk;
    const auto time = std::filesystem::file_time_type::clock::now();
    for (const std::string file :
         {"stick/Hits/a.mp3", "home/Music/Hits/a.mp3", "stick/b.mp3", "home/Music/b.mp3"}) {
        // The content is the bare file name and the time is the same for all, so the file at home
        // passes for a copy of the one on the stick.
        disk.write(file, std::filesystem::path(file).filename().native());
        std::filesystem::last_write_time(disk.host() / file, time);
    }
    const SongPlaces places{{}, disk.path(u"home"), disk.path(u"home\\Music")};
    Track folder{.path = disk.path(u"stick\\Hits"), .isFolder = true, .name = u"Hits"};
    findMovedFiles({&folder, 1}, places);
    const std::u16string song = disk.path(u"stick\\b.mp3");
    Compilation::Rows rows{{0, folder},
                           {1,
                            {.path = song,
                             .file = {.stamp = stampOf(song).value(), .mark = markOf(song)},
                             .name = u"b.mp3"}}};

    // Renaming the stick's folder makes its paths vanish while the files stay as they are, so that
    // they can return unchanged further down.
    std::filesystem::rename(disk.host() / "stick", disk.host() / ".unplugged");
    SongNews news = newsOf(rows, false);
    followMovedFiles(news, rows, false, places);
    take(news, rows);
    EXPECT_EQ(rows[0].foundAt, disk.path(u"home\\Music\\Hits"));
    EXPECT_EQ(rows[1].foundAt, disk.path(u"home\\Music\\b.mp3"));

    std::filesystem::rename(disk.host() / ".unplugged", disk.host() / "stick");
    news = newsOf(rows, false);
    // Else nobody looks for what has moved.
    EXPECT_EQ(news.back, std::set{0});
    followMovedFiles(news, rows, false, places);
    take(news, rows);
    // The originals are back, so the rows must have dropped the offer of the copies at home and
    // miss nothing.
    for (const auto& [row, track] : rows) {
        EXPECT_FALSE(track.hasCopy()) << row;
        EXPECT_EQ(track.state, SongState::there) << row;
        EXPECT_TRUE(track.missing.empty()) << row;
    }
    EXPECT_EQ(rows[0].contents.size(), 1u);
    // The round has settled everything: what was taken over matches the disk, so a further look
    // has nothing to tell.
    EXPECT_TRUE(newsOf(rows, false).empty());
}

}  // namespace
}  // namespace tovan::brantor
