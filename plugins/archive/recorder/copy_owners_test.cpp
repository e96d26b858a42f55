/*
 * Checks how copies are matched to the source they came from, in two ways. The first two tests
 * feed hand-made counts to the free function isSameSource(), so they pin its verdicts without
 * touching a disk. The others write a folder of photos, copy it into a destination, note each copy
 * in the record there and then ask a CopyOwners about it. That object is made anew for each
 * question, so a test has to copy first and ask afterwards.
 */
#include "plugins/archive/recorder/copy_owners.h"

#include <gtest/gtest.h>

#include "platform/base/path_text.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::ferrow {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

// Each sample reads same, changed, alone, first for the copies and then for the files. A good
// match on one side can be enough: with {50, 0, 0} and {50, 0, 300} all copies seen still fit,
// though only 50 of 350 files have one. With {5, 0, 300} and {5, 0, 200} just 5 of 305 and 5 of
// 205 fit, which is too little even at the same path.
TEST(CopyOwners, KnowASourceByWhatItAndItsCopiesHave) {
    // The middle answer is for counts that suffice at the same path but not at another one.
    enum Answer { no, onlyInItsPlace, yes };
    const struct {
        const char* what;
        Likeness seen;
        Answer answer;
    } cases[] = {
        {"nothing", {}, no},
        {"one file", {{1, 0, 0}, {1, 0, 0}}, yes},
        {"one that has changed", {{0, 1, 0}, {0, 1, 0}}, no},
        {"some have changed", {{3, 2, 0}, {3, 2, 0}}, yes},
        {"many new photos", {{50, 0, 0}, {50, 0, 300}}, yes},
        {"most were deleted once they were saved", {{25, 0, 475}, {50, 0, 10}}, onlyInItsPlace},
        {"and a few have changed", {{25, 1, 474}, {48, 2, 10}}, onlyInItsPlace},
        {"few, and not all copies were seen", {{2, 1, 0}, {2, 1, 0}, false}, yes},
        {"nor were those of many new photos", {{50, 0, 0}, {50, 0, 300}, false}, onlyInItsPlace},
        {"nor any of its own", {{0, 0, 0}, {500, 0, 0}, false}, onlyInItsPlace},
        {"nor those of another card of that maker", {{5, 0, 0}, {5, 0, 200}, false}, no},
        {"emptied and filled again", {{0, 0, 300}, {0, 0, 200}}, no},
        {"with the same names", {{0, 200, 100}, {0, 200, 0}}, no},
        {"another card of that maker", {{5, 0, 300}, {5, 0, 200}}, no},
        {"which is new", {{5, 0, 300}, {5, 0, 0}}, no},
        {"with a few photos of the same names", {{5, 3, 300}, {5, 3, 0}}, no},
        {"another year with the same template", {{1, 3, 0}, {1, 3, 0}}, no},
    };
    for (const auto& [what, seen, answer] : cases) {
        EXPECT_EQ(isSameSource(seen, SourcePlace::another), answer == yes) << what;
        EXPECT_EQ(isSameSource(seen, SourcePlace::same), answer != no) << what;
    }
}

// Changed recordings are weighed against what stayed the same. {1, 10, 0} with ten changed
// recordings counts as refilled despite one unchanged file, but {50, 9, 0} with four changed ones
// does not.
TEST(CopyOwners, TellWhetherAFolderWasEmptiedAndFilledAgain) {
    using Sample = Likeness::Sample;
    const struct {
        const char* what;
        Sample copies;
        Sample copiedRecordings;
        Sample recordings;
        bool isRefilled = false;
    } cases[] = {
        {"nothing was copied", {}, {}, {}},
        {"photos of the same names", {0, 10, 0}, {0, 10, 0}, {0, 10, 0}, true},
        {"fewer", {0, 1, 9}, {0, 1, 9}, {0, 1, 0}, true},
        {"so few that no sample of the copies has them", {0, 0, 500}, {0, 0, 500}, {0, 2, 0}, true},
        {"beside a file of the camera", {1, 10, 0}, {0, 10, 0}, {0, 10, 0}, true},
        {"photos of other names", {0, 0, 10}, {0, 0, 10}, {0, 0, 10}},
        {"more photos", {10, 0, 0}, {10, 0, 0}, {10, 0, 10}},
        {"most were deleted, and one was edited", {1, 1, 8}, {1, 1, 8}, {1, 1, 0}},
        {"all documents were saved anew", {0, 5, 0}, {}, {}},
        {"so were the only two photos", {0, 2, 0}, {0, 2, 0}, {0, 2, 0}},
        {"so were the few among much else", {50, 9, 0}, {0, 4, 0}, {0, 4, 0}},
    };
    for (const auto& [what, copies, copiedRecordings, recordings, isRefilled] : cases) {
        // The files stay empty and hasAllCopies keeps its default of true, so the cases differ
        // only in the three samples they name.
        const Likeness seen{.copies = copies,
                            .files = {},
                            .copiedRecordings = copiedRecordings,
                            .recordings = recordings};
        EXPECT_EQ(isSameSource(seen, SourcePlace::itself), !isRefilled) << what;
    }
}

/// The copies of a card lie among those of others.
class CopiesOfCard : public testing::Test {
  protected:
    // The photos differ in their text and lie a minute apart, so that neither content nor time
    // lets one pass for its neighbour.
    CopiesOfCard() {
        for (int i = 0; i < 40; ++i) {
            const std::string photo = "DCIM/100/" + std::to_string(i);
            const fs::path file = folder.write("CARD/" + photo, "photo " + photo);
            last_write_time(file, taken + i * 1min);
        }
    }
    // Returns void because ASSERT_EQ may leave the function early. The record is opened on the
    // same folder that owners() names, and is gone before the caller asks.
    void copyTo(const std::string& place) const {
        EarlierCopies record(folder.host() / "to");
        for (const auto& photo : fs::directory_iterator(card / "DCIM/100")) {
            const std::string name = photo.path().filename();
            const fs::path copy = folder.write("to/" + place + "/DCIM/100/" + name,
                                               folder.read("CARD/DCIM/100/" + name));
            // The word struct is needed here, since the function stat hides the type of that name.
            struct stat original {};
            ASSERT_EQ(stat(photo.path().c_str(), &original), 0);
            record.note(photo.path(), original, copy, {});
        }
    }
    CopyOwners owners() const { return {folder.path(u"to"), {u"All files"}, {}}; }
    bool isSame(const fs::path& now, SourcePlace place = SourcePlace::same) const {
        return owners().isSameSource(pathOf(card), pathOf(now), place);
    }
    static std::u16string pathOf(const fs::path& path) { return fromHostPath(path.native()); }

    const TemporaryFolder folder;
    // Made from `folder`, so it has to stay declared after it.
    const fs::path card = folder.host() / "CARD";
    // Far enough back that photos moved on by two hours still lie in the past.
    const fs::file_time_type taken = fs::file_time_type::clock::now() - 1000h;
};

TEST_F(CopiesOfCard, AreFoundAmongThoseOfOthers) {
    // Number 100 also makes All files/DCIM/100, the very folder that the copies go to, so they
    // share it with a file that is not theirs.
    for (int i = 0; i < 600; ++i) {
        const std::string number = std::to_string(i);
        folder.write("to/All files/" + number + "/other");
        folder.write("to/All files/DCIM/" + number + "/other");
    }
    copyTo("All files");
    EXPECT_TRUE(isSame(card, SourcePlace::another));

    // It has the card's name and a photo at the same inner path, but with other content. Even the
    // more lenient place `same` must not accept it.
    const fs::path other = folder.host() / "other/CARD";
    folder.write("other/CARD/DCIM/100/0", "of another card");
    EXPECT_FALSE(isSame(other));
}

// The shifts add up: after the first loop each original is one hour off the time it was noted
// with, and after the second two hours.
TEST_F(CopiesOfCard, AreItsOwnInSummerAsInWinter) {
    copyTo("All files");
    for (const auto& photo : fs::directory_iterator(card / "DCIM/100"))
        last_write_time(photo, last_write_time(photo) + 1h);
    EXPECT_TRUE(isSame(card));
    for (const auto& photo : fs::directory_iterator(card / "DCIM/100"))
        last_write_time(photo, last_write_time(photo) + 1h);
    EXPECT_FALSE(isSame(card)) << "no clock moves them by two hours";
}

TEST_F(CopiesOfCard, AreKnownUnderTheirWholePathWhereTheyMeetNobodyElses) {
    // relative_path() drops the leading slash, so the card's whole path is nested below the
    // destination.
    copyTo(card.relative_path().native());
    EXPECT_TRUE(isSame(card));
    EXPECT_TRUE(owners().mayHoldCopiesOf(pathOf(card)));
    EXPECT_FALSE(owners().mayShareFoldersWith(pathOf(card)));
}

}  // namespace
}  // namespace tovan::ferrow
