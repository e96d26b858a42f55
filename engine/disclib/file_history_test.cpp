/*
 * Checks which files of a project count as removed from a loaded disc, given the discs that have
 * got each file and whether it is there now. The name of the disc decides where a file was
 * recorded on it. For an unknown name the files that are still there must show which disc it is,
 * and too little likeness yields nothing.
 */
#include "engine/disclib/file_history.h"

#include <gmock/gmock.h>

namespace tovan::engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(RecordedFiles, AreRemovedOnlyFromADiscThatHasGotThem) {
    const std::vector<RecordedFile> files{{u"there", {u"A", u"B"}, true},
                                          {u"gone", {u"A", u"B"}, false},
                                          {u"only on A", {u"A"}, false},
                                          {u"only on B", {u"B"}, false}};
    // Both discs have got the file that is there and the one that is gone, so the two answers
    // differ by the last two files.
    EXPECT_THAT(removedFrom(u"A", files), ElementsAre(u"gone", u"only on A"));
    EXPECT_THAT(removedFrom(u"B", files), ElementsAre(u"gone", u"only on B"));
}

TEST(RecordedFiles, KnowTheirDiscUnderAnotherName) {
    const std::vector<RecordedFile> files{{u"there", {u"A", u"B"}, true},
                                          {u"there, too", {u"A"}, true},
                                          {u"gone", {u"A"}, false},
                                          {u"only on B", {u"B"}, false}};
    // B has never got `there, too`, so the disc must be A, and the file that was recorded on B
    // alone is not missed.
    EXPECT_THAT(removedFrom(u"changed", files), ElementsAre(u"gone"));
    EXPECT_THAT(removedFrom(u"another", {{u"elsewhere", {u"A"}, false}}), IsEmpty());
}

TEST(RecordedFiles, AreNotRemovedFromADiscThatOnlyResemblesTheirs) {
    EXPECT_THAT(
        removedFrom(u"another",
                    {{u"shared", {u"A"}, true}, {u"a", {u"A"}, false}, {u"b", {u"A"}, false}}),
        IsEmpty());
    // It may be A, which has never had the last one.
    EXPECT_THAT(removedFrom(u"changed", {{u"a", {u"A", u"B"}, true},
                                         {u"b", {u"A", u"B"}, true},
                                         {u"c", {u"A", u"B"}, true},
                                         {u"gone", {u"A", u"B"}, false},
                                         {u"only on B", {u"B"}, false}}),
                ElementsAre(u"gone"));
}

}  // namespace
}  // namespace tovan::engine
