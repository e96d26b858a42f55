/*
 * Runs folderToday through a table of situations, each with the facts of one row, the rows that
 * have a folder already and the expected answer. Several cases set more than one fact, such as a
 * folder that is there again while the very one lies elsewhere, and so fix which fact outweighs
 * the other.
 */
#include "plugins/audio/project/folder_rule.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"

namespace tovan::brantor {
namespace {

TEST(FolderRule, TellsWhichFolderARowIsToday) {
    using enum FolderToday::Kind;
    // Leaves isThere, isAway and itself at their defaults, so the copies and their order decide.
    const auto gone = [](std::vector<std::u16string> copies) {
        return FolderFacts{.chosen = u"M\\A", .copies = std::move(copies)};
    };
    const struct {
        const char* name;
        // Facts that a case does not name are false or empty.
        FolderFacts row;
        // Each has the chosen path first and today's second. With {"M\B", "M\C"}, a row chosen as
        // "M\A" and now at "M\C\A" has come to lie in another, though "M\A" and "M\B" were apart,
        // so it ends as apart. With {"M", "M"} it lay in the other from the start, and "M\C" is
        // accepted.
        std::vector<PlacedFolder> others;
        // The path is compared too, and has to be empty for awaited and apart.
        FolderToday now;
    } cases[] = {
        {"as it was", {.chosen = u"M\\A", .isThere = true}, {}, {folder, u"M\\A"}},
        {"moved", {.chosen = u"M\\A", .itself = u"M\\Old\\A"}, {}, {folder, u"M\\Old\\A"}},
        {"moved, and made anew",
         {.chosen = u"M\\A", .isThere = true, .itself = u"M\\Old\\A"},
         {},
         {folder, u"M\\A"}},
        {"deleted", {.chosen = u"M\\A"}, {}, {apart}},
        // Only its content is anywhere
        {"copied and deleted", gone({u"N\\A"}), {}, {folder, u"N\\A"}},
        {"copied twice", gone({u"N\\A", u"O\\A"}), {}, {folder, u"N\\A"}},
        {"copied, and into another row's",
         gone({u"M\\B\\A", u"N\\A"}),
         {{u"M\\B", u"M\\B"}},
         {folder, u"N\\A"}},
        {"copied into another row's", gone({u"M\\B\\A"}), {{u"M\\B", u"M\\B"}}, {apart}},
        {"with a copy, and moved",
         {.chosen = u"M\\A", .itself = u"M\\B", .copies = {u"N\\A"}},
         {},
         {folder, u"M\\B"}},
        {"with a copy, and unplugged",
         {.chosen = u"M\\A", .isAway = true, .copies = {u"N\\A"}},
         {},
         {awaited}},
        {"swapped with another",
         {.chosen = u"M\\A", .isThere = true, .itself = u"M\\B"},
         {{u"M\\B", u"M\\B"}},
         {folder, u"M\\A"}},
        {"unplugged", {.chosen = u"M\\A", .isAway = true}, {}, {awaited}},
        {"unplugged, and mounted elsewhere",
         {.chosen = u"M\\A", .isAway = true, .itself = u"N\\A"},
         {},
         {folder, u"N\\A"}},
        {"only on the disc", {}, {{u"M\\A", u"M\\A"}}, {apart}},
        // Another row has it by now
        {"become another", {.chosen = u"M\\A", .itself = u"M\\B"}, {{u"M\\B", u"M\\B"}}, {apart}},
        {"moved into another",
         {.chosen = u"M\\A", .itself = u"M\\C\\A"},
         {{u"M\\B", u"M\\C"}},
         {apart}},
        {"tidied around another",
         {.chosen = u"M\\A", .itself = u"M\\C"},
         {{u"M\\B", u"M\\C\\B"}},
         {apart}},
        {"moved beside one with a longer name",
         {.chosen = u"M\\A", .itself = u"M\\B"},
         {{u"M\\B 2", u"M\\B 2"}},
         {folder, u"M\\B"}},
        // They were chosen so
        {"in another from the beginning",
         {.chosen = u"M\\A", .itself = u"M\\C"},
         {{u"M", u"M"}},
         {folder, u"M\\C"}},
        {"chosen twice",
         {.chosen = u"M\\A", .itself = u"M\\C"},
         {{u"M\\A", u"M\\C"}},
         {folder, u"M\\C"}},
        {"back in another",
         {.chosen = u"M\\A", .isThere = true},
         {{u"M\\B", u"M"}},
         {folder, u"M\\A"}},
    };
    for (const auto& each : cases) {
        const FolderToday now = folderToday(each.row, each.others);
        // A failed case does not end the loop, so the message names it. The kind is printed as a
        // number: 0 for folder, 1 for awaited, 2 for apart.
        EXPECT_EQ(now, each.now) << each.name << ": " << now.kind << ' ' << toUtf8(now.path);
    }
}

}  // namespace
}  // namespace tovan::brantor
