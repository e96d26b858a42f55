#include "plugins/audio/core/tracks/song_news.h"

#include <gtest/gtest.h>

namespace tovan::brantor {
namespace {

TEST(SongNews, TellWhenAMergedSongIsInNoFolderAnyMore) {
    const auto file = [](std::u16string_view name, std::uint64_t sample, SongState state) {
        return Track::Content{.place = std::u16string(name),
                              .source = u"C:\\F\\" + std::u16string(name),
                              .state = state,
                              .mark = {.bytes = 1, .sample = sample}};
    };
    constexpr std::uint64_t kSong = 7;
    const auto there = file(u"s.mp3", kSong, SongState::there);
    const Track song{.path = u"C:\\s.mp3",
                     .state = SongState::merged,
                     .file = {.mark = {.bytes = 1, .sample = kSong}}};
    const Track folder{.path = u"C:\\F", .isFolder = true, .contents = {there}};
    const Track mergedFolder{.path = u"C:\\G",
                             .isFolder = true,
                             .state = SongState::merged,
                             .missing = {file(u"g.mp3", kSong, SongState::merged)}};
    const auto takenOut = file(u"s.mp3", kSong, SongState::takenOut);
    const struct {
        const char* name;
        FolderNews news;
        bool isLost;
    } cases[] = {
        {"no news", {}, false},
        {"deleted", {.gone = {takenOut}}, true},
        {"renamed", {.come = {file(u"t.mp3", kSong, SongState::there)}, .gone = {takenOut}}, false},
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

}  // namespace
}  // namespace tovan::brantor
