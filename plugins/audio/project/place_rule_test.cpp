/*
 * Checks the rules for where a row is today, with tables of made-up facts and no disk. The first
 * test takes rows one by one through rowToday(), the second takes whole lists through rowsToday(),
 * where the file of one row can rule out a choice for another. The last two cover the helpers that
 * compare folders: nearestCopy() for the copy to offer, and hasJoined() for rows that have come
 * into each other. The name of a case is printed when it fails.
 */
#include "plugins/audio/project/place_rule.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"

namespace tovan::brantor {
namespace {

// The order of the checks in rowToday() is what these cases hold in place, as several facts are
// often true at once. A place that is meant comes first, then the row's own song at its place,
// then another one there, a moved folder, the last place, the very file elsewhere, and at the end
// a mere offer.
TEST(PlaceRule, TellsWhichFileOrFolderARowIsToday) {
    using enum RowFacts::Holds;
    // Facts that a case does not name keep their defaults: nothing at the place, and empty paths.
    const struct {
        const char* name;
        RowFacts row;
        // The first text is the path and the second is what is offered instead. isSettled and
        // isTaken are false unless a case names them, and they are compared as well.
        RowToday now;
    } cases[] = {
        {"as it was, or with other tags", {.holds = theSame}, {u"M\\a"}},
        {"beside a backup", {.holds = theSame, .copy = u"B\\a"}, {u"M\\a"}},
        {"edited beside a backup", {.holds = another, .copy = u"B\\a"}, {u"M\\a"}},
        {"made anew, and its old self kept",
         {.holds = another, .itself = u"M\\a old"},
         {u"M\\a", u"M\\a old"}},
        {"moved", {.itself = u"N\\a"}, {u"N\\a"}},
        {"moved beside a backup", {.itself = u"N\\a", .copy = u"B\\a"}, {u"N\\a"}},
        {"in a folder that was renamed, edited or not",
         {.movedPlace = u"N\\a"},
         {.path = u"N\\a", .isSettled = true}},
        {"made anew in a folder that was renamed, and its old self kept",
         {.movedPlace = u"N\\a", .itself = u"M\\a old"},
         {.path = u"N\\a", .isSettled = true}},
        {"edited where it was moved before",
         {.last = u"N\\a", .isAtLast = true, .itself = u"N\\a"},
         {u"N\\a"}},
        {"moved before, and has changed places with another there",
         {.last = u"N\\a", .isAtLast = true, .itself = u"N\\b"},
         {u"N\\a", u"N\\b"}},
        {"moved before, and its disk is away or silent", {.last = u"N\\a"}, {u"N\\a"}},
        {"the same, beside a backup", {.last = u"N\\a", .copy = u"B\\a"}, {u"N\\a", u"B\\a"}},
        {"the same, while another disk has its path",
         {.holds = othersOnly, .last = u"N\\a"},
         {u"N\\a"}},
        {"moved before, and moved on", {.last = u"N\\a", .itself = u"O\\a"}, {u"O\\a"}},
        {"moved before, and back", {.holds = theSame, .last = u"N\\a"}, {u"M\\a"}},
        {"moved before, while another has its first name",
         {.holds = another, .last = u"N\\a", .isAtLast = true, .itself = u"N\\a"},
         {u"M\\a", u"N\\a"}},
        {"the same, and edited anew",
         {.holds = another, .last = u"N\\a", .isAtLast = true},
         {u"N\\a"}},
        {"the same, and deleted", {.holds = another, .last = u"N\\a"}, {u"N\\a"}},
        {"on a stick that is away, while another has its path", {.holds = othersOnly}, {u"M\\a"}},
        {"the same, beside a copy", {.holds = othersOnly, .copy = u"B\\a"}, {u"M\\a", u"B\\a"}},
        {"the same, and the stick is elsewhere",
         {.holds = othersOnly, .movedPlace = u"N\\a"},
         {.path = u"N\\a", .isSettled = true}},
        {"moved, and its folder exchanged for another",
         {.holds = othersOnly, .itself = u"N\\a"},
         {.path = u"N\\a", .isSettled = true}},
        {"deleted, or on a disk that is away", {}, {u"M\\a"}},
        {"deleted beside a backup", {.copy = u"B\\a"}, {u"M\\a", u"B\\a"}},
        {"come along with its project",
         {.followed = {u"P\\a", true}, .holds = theSame},
         {.path = u"P\\a", .isSettled = true}},
        {"another version come along with its project",
         {.followed = {u"P\\a"}},
         {u"M\\a", u"P\\a"}},
        {"the same, beside a backup as it was",
         {.followed = {u"P\\a"}, .copy = u"B\\a"},
         {u"M\\a", u"B\\a"}},
        {"the same, and its disk is back", {.followed = {u"P\\a"}, .holds = theSame}, {u"M\\a"}},
    };
    // A copy of each case, since the table is constant and the place is still to be filled in.
    for (auto each : cases) {
        // All rows were chosen at the same place, so an expected "M\a" means that the row has
        // stayed there. "N\a" and "O\a" are places it was moved to, "B\a" is a copy and "P\a" is
        // where it would be beside its project.
        each.row.place = u"M\\a";
        const RowToday now = rowToday(each.row);
        // The message shows the two paths only. If they look right, the difference is in isSettled
        // or isTaken.
        EXPECT_EQ(now, each.now) << each.name << ": " << toUtf8(now.path + u", " + now.foundAt);
    }
}

// Rows affect each other in two steps. First, a row that is elsewhere for certain takes the file
// there away from a row that was still undecided, and that one then moves on and may do the same
// to the next. Afterwards a row without a known file of its own is marked as taken if its path is
// the file of another row. In "deleted, and those behind it numbered anew", row 3 is certainly at
// "2", so row 2 has to be at "1", and this leaves nothing for row 1.
TEST(PlaceRule, WhatIsTheSongOfOneRowIsNoCandidateForAnother) {
    using enum RowFacts::Holds;
    // Swapped and rotated songs stay undecided because no row in the ring is certain, so nothing
    // starts the first step. An undecided row still counts in the second: in "the same, and the
    // last one deleted", row 1 only offers "2", but this is enough for row 2 to be taken.
    const struct {
        const char* name;
        // The places are all given here, unlike above, as the rows differ by them. wasTaken stands
        // for the answer of an earlier look. It makes the difference between "edited, and added
        // once more", where the first row keeps "1", and "the same, once the others are settled
        // there", where it does not.
        std::vector<RowFacts> songs;
        // One answer for each song, in the same order.
        std::vector<RowToday> now;
    } cases[] = {
        {"deleted, and those behind it numbered anew",
         {{.place = u"1", .holds = another},
          {.place = u"2", .holds = another, .itself = u"1"},
          {.place = u"3", .itself = u"2"}},
         {{.path = u"1", .isTaken = true}, {.path = u"1", .isSettled = true}, {u"2"}}},
        {"the same, once the others are settled there",
         {{.place = u"1", .holds = another, .wasTaken = true},
          {.place = u"1", .holds = theSame},
          {.place = u"2", .holds = theSame}},
         {{.path = u"1", .isTaken = true}, {u"1"}, {u"2"}}},
        {"the same, in a project without the others",
         {{.place = u"1", .holds = another, .wasTaken = true}},
         {{u"1"}}},
        {"the same, beside a copy",
         {{.place = u"1", .holds = another, .copy = u"B", .wasTaken = true},
          {.place = u"1", .holds = theSame}},
         {{.path = u"1", .foundAt = u"B", .isTaken = true}, {u"1"}}},
        {"added twice, and deleted",
         {{.place = u"1", .holds = another},
          {.place = u"1", .holds = another},
          {.place = u"2", .itself = u"1"}},
         {{.path = u"1", .isTaken = true}, {.path = u"1", .isTaken = true}, {u"1"}}},
        {"added twice, and renamed",
         {{.place = u"1", .itself = u"2"}, {.place = u"1", .itself = u"2"}},
         {{u"2"}, {u"2"}}},
        {"edited, and added once more",
         {{.place = u"1", .holds = another}, {.place = u"1", .holds = theSame}},
         {{u"1"}, {u"1"}}},
        {"swapped",
         {{.place = u"1", .holds = another, .itself = u"2"},
          {.place = u"2", .holds = another, .itself = u"1"}},
         {{u"1", u"2"}, {u"2", u"1"}}},
        {"rotated",
         {{.place = u"1", .holds = another, .itself = u"2"},
          {.place = u"2", .holds = another, .itself = u"3"},
          {.place = u"3", .holds = another, .itself = u"1"}},
         {{u"1", u"2"}, {u"2", u"3"}, {u"3", u"1"}}},
        {"numbered anew behind one that was put in",
         {{.place = u"1", .holds = another, .itself = u"2"},
          {.place = u"2", .holds = another, .itself = u"3"}},
         {{u"1", u"2"}, {u"2", u"3"}}},
        {"the same, and the last one deleted",
         {{.place = u"1", .holds = another, .itself = u"2"}, {.place = u"2", .holds = another}},
         {{u"1", u"2"}, {.path = u"2", .isTaken = true}}},
        {"deleted with its folder, whose name another one has",
         {{.place = u"A", .holds = othersOnly},
          {.place = u"B", .movedPlace = u"A", .itself = u"A"}},
         {{.path = u"A", .isTaken = true}, {.path = u"A", .isSettled = true}}},
        {"deleted, another given its name, and their folder renamed",
         {{.place = u"M1", .movedPlace = u"N1"}, {.place = u"M2", .itself = u"N1"}},
         {{.path = u"N1", .isSettled = true, .isTaken = true}, {u"N1"}}},
        {"on a stick that is away, while another has its path",
         {{.place = u"1", .holds = othersOnly}, {.place = u"1", .holds = theSame}},
         {{.path = u"1", .isTaken = true}, {u"1"}}},
        {"on a stick that is back, while the other is away",
         {{.place = u"1", .holds = theSame, .wasTaken = true},
          {.place = u"1", .holds = othersOnly}},
         {{u"1"}, {.path = u"1", .isTaken = true}}},
    };
    // rowsToday() gets its own copy of the songs and changes the facts in it while it decides, so
    // the table stays as it is.
    for (const auto& each : cases) EXPECT_EQ(rowsToday(each.songs), each.now) << each.name;
}

// A copy is judged by its name first and by the steps to it second, and it is offered only if no
// other has the same result in both.
TEST(PlaceRule, OffersACopyOnlyIfNoOtherIsAsGood) {
    const std::u16string ball = u"C:\\home\\ida\\Musik\\Ball";
    // Six steps from the folder: two up to "ida" and four down. The next backup is just as far, so
    // the two together offer nothing.
    const std::u16string backup = u"C:\\home\\ida\\Sicherung\\2026-11-01\\Musik\\Ball";
    const std::u16string nextBackup = u"C:\\home\\ida\\Sicherung\\2026-12-01\\Musik\\Ball";
    // Three steps, one up to "Musik" and two down, so this one wins against any number of the
    // backups.
    const std::u16string moved = u"C:\\home\\ida\\Musik\\Feste\\Ball";
    // Only two steps away and thus the nearest, but with another name. The backup wins against it
    // with its six, and it is offered only when it is alone.
    const std::u16string collection = u"C:\\home\\ida\\Musik\\Alles";
    const struct {
        const char* name;
        std::vector<std::u16string> copies;
        std::u16string offered;
    } cases[] = {
        {"none", {}, u""},
        {"a backup alone", {backup}, backup},
        {"one beside a backup", {backup, moved}, moved},
        {"several backups", {backup, nextBackup}, u""},
        {"one beside several backups", {backup, moved, nextBackup}, moved},
        {"with its name, beside another", {collection, backup}, backup},
        {"with another name", {collection}, collection},
    };
    for (const auto& each : cases)
        EXPECT_EQ(toUtf8(nearestCopy(ball, each.copies)), toUtf8(each.offered)) << each.name;
}

// A row has joined another if its path is that of the other or inside it, and neither of the
// chosen folders was or held the other.
TEST(PlaceRule, KnowsWhatIsOnTheDiscWithAnotherRow) {
    const struct {
        const char* name;
        // Both folders are written as chosen first, then where they are today.
        PlacedFolder row;
        // The direction counts: in "tidied around another" it is this one that lies inside the
        // row, so the row has not joined it.
        PlacedFolder other;
        bool hasJoined;
    } cases[] = {
        {"become another", {u"M\\A", u"M\\B"}, {u"M\\B", u"M\\B"}, true},
        {"moved into another", {u"M\\A", u"M\\C\\A"}, {u"M\\B", u"M\\C"}, true},
        {"tidied around another", {u"M\\A", u"M\\C"}, {u"M\\B", u"M\\C\\B"}, false},
        {"moved beside one with a longer name", {u"M\\A", u"M\\B"}, {u"M\\B 2", u"M\\B 2"}, false},
        // They were chosen so
        {"in another from the beginning", {u"M\\A", u"M\\C"}, {u"M", u"M"}, false},
        {"chosen twice", {u"M\\A", u"M\\C"}, {u"M\\A", u"M\\C"}, false},
    };
    // hasJoined() takes the path before the chosen folder, the reverse of the order in
    // PlacedFolder. Both are texts, so an exchange would still compile. The single other row is
    // passed as a span of one.
    for (const auto& each : cases)
        EXPECT_EQ(hasJoined(each.row.path, each.row.chosen, {&each.other, 1}), each.hasJoined)
            << each.name;
}

}  // namespace
}  // namespace tovan::brantor
