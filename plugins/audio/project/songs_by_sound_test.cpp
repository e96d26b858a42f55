/*
 * Checks the choice that filesBySound makes, on folders that are described in a table, so no disk
 * is touched. Each song gives its place, whether a file is there and which files have its sound;
 * the expected files stand in the same order as the songs.
 */
#include "plugins/audio/project/songs_by_sound.h"

#include <gtest/gtest.h>

namespace tovan::brantor {
namespace {

TEST(SongsBySound, EachSongIsItsSoundBeforeItsName) {
    // A song without a third value has its sound in no file. An expected file with one path also
    // demands that `other` is empty, since the comparison covers both.
    const struct {
        const char* name;
        std::vector<SongInFolder> songs;
        std::vector<FileOfSong> files;
    } cases[] = {
        {"as it was", {{u"1", true, {u"1"}}, {u"2", true, {u"2"}}}, {{u"1"}, {u"2"}}},
        {"another one was put in between",
         {{u"1", true, {u"1"}}, {u"2", true, {u"3"}}, {u"3", true, {u"4"}}},
         {{u"1"}, {u"3"}, {u"4"}}},
        {"one was edited", {{u"1", true, {u"1"}}, {u"2", true}}, {{u"1"}, {u"2"}}},
        {"one was edited beside its backup", {{u"1", true, {u"old"}}}, {{u"1", u"old"}}},
        {"one was renamed", {{u"1", false, {u"new"}}}, {{u"new"}}},
        {"one was deleted, and the next has its name",
         {{u"1", true}, {u"2", false, {u"1"}}},
         {{}, {u"1"}}},
        {"two have changed places", {{u"1", true, {u"2"}}, {u"2", true, {u"1"}}}, {{u"2"}, {u"1"}}},
        {"two that sound the same were renumbered",
         {{u"1", true, {u"2", u"3"}}, {u"2", true, {u"2", u"3"}}},
         {{u"1", u"3"}, {u"2"}}},
        {"one of two that sound the same was edited",
         {{u"1", true, {u"2"}}, {u"2", true, {u"2"}}},
         {{u"1"}, {u"2"}}},
    };
    for (const auto& each : cases) EXPECT_EQ(filesBySound(each.songs), each.files) << each.name;
}

}  // namespace
}  // namespace tovan::brantor
