/*
 * Runs songToday() over a table of facts about one song and compares both the path it picks and
 * the alternative it offers, without touching a disk.
 */
#include "plugins/audio/project/song_rule.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"

namespace tovan::brantor {
namespace {

TEST(SongRule, TellsWhichFileASongIsToday) {
    using enum SongFacts::Holds;
    const struct {
        const char* name;
        // What a case leaves out keeps its default: `holds` is `nothing` and the paths are empty.
        // So {.copy = u"B\\a"} passes every earlier branch and gives the place with the copy as
        // `foundAt`.
        SongFacts song;
        SongToday now;
    } cases[] = {
        {"as it was, or with other tags", {.holds = theSong}, {u"M\\a"}},
        {"beside a backup", {.holds = theSong, .copy = u"B\\a"}, {u"M\\a"}},
        {"edited beside a backup", {.holds = another, .copy = u"B\\a"}, {u"M\\a"}},
        {"made anew, and its old self kept",
         {.holds = another, .itself = u"M\\a old"},
         {u"M\\a", u"M\\a old"}},
        {"moved", {.itself = u"N\\a"}, {u"N\\a"}},
        {"moved beside a backup", {.itself = u"N\\a", .copy = u"B\\a"}, {u"N\\a"}},
        {"in a folder that was renamed, edited or not", {.movedPlace = u"N\\a"}, {u"N\\a"}},
        {"made anew in a folder that was renamed, and its old self kept",
         {.movedPlace = u"N\\a", .itself = u"M\\a old"},
         {u"N\\a"}},
        {"deleted", {}, {u"M\\a"}},
        {"deleted beside a backup, or on a disk that is away",
         {.copy = u"B\\a"},
         {u"M\\a", u"B\\a"}},
    };
    // A copy, since the table is const and the shared place is filled in here; expected paths of
    // M\a rely on it.
    for (auto each : cases) {
        each.song.place = u"M\\a";
        const SongToday now = songToday(each.song);
        EXPECT_EQ(now, each.now) << each.name << ": " << toUtf8(now.path + u", " + now.foundAt);
    }
}

}  // namespace
}  // namespace tovan::brantor
