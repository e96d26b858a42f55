/*
 * Runs one table of searches through end(), then checks absentKinds() on a single one.
 */
#include "plugins/archive/backup/empty_search.h"

#include <gtest/gtest.h>

namespace tovan::ferrow {
namespace {

TEST(EmptySearch, IsASuccessOnlyWhereTheDateHasKeptFilesBack) {
    using enum EmptySearch::End;
    const std::vector<std::u16string> kinds{u"Music", u"Photos"}, none, music{u"Music"};
    // Lets a row say `!future` for false. Flags that a row leaves out keep the false of their
    // declaration.
    constexpr bool future = true, leftOut = true, unattended = true;
    const struct {
        const char* when;
        EmptySearch search;
        EmptySearch::End end;
    } cases[] = {
        {"there are no such files", {kinds, none}, offersHelp},
        {"nobody is there to read", {kinds, none, !future, !leftOut, unattended}, failure},
        {"they may be where it could not look", {kinds, none, !future, leftOut}, failure},
        {"all are older", {kinds, kinds, !future, !leftOut, unattended}, nothingNew},
        {"some are older", {kinds, music, !future, leftOut}, nothingNew},
        {"no file can be that new", {kinds, kinds, future}, failure},
    };
    for (const auto& [when, search, end] : cases) EXPECT_EQ(search.end(), end) << when;
    // Of Music and Photos, only Music has older files, so Photos remains.
    EXPECT_EQ((EmptySearch{kinds, music}.absentKinds()), std::vector<std::u16string>{u"Photos"});
}

}  // namespace
}  // namespace tovan::ferrow
