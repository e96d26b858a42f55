/*
 * Checks that disc units are recognised and get their old letters back. The first test works on
 * the stored letters alone, the second on a made-up sysfs tree, and the last goes through the
 * volumes, which use both letters and units.
 */
#include "platform/system/disc_units.h"

#include <gmock/gmock.h>

#include "platform/system/volumes.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

TEST(DiscUnitLetters, BelongToTheSameUnitWhereverItComesBack) {
    const DiscUnit internal{u"MAKER DVD", u"", u"ata2 0:0:0"};
    const DiscUnit external{u"MAKER Slim", u"123", u"usb1/1-2 0:0:0"};
    const DiscUnit twin{u"MAKER Slim", u"123", u"usb1/1-3 0:0:0"};
    const DiscUnit moved{u"MAKER Slim", u"123", u"usb2/2-1 0:0:0"};
    // Each call works on an object of its own, so the letters below can only come from the
    // settings.
    DiscUnitLetters().give(u'D', internal);
    DiscUnitLetters().give(u'E', external);
    DiscUnitLetters().give(u'F', twin);

    const DiscUnitLetters letters;
    const struct {
        const char* what;
        std::vector<DiscUnit> units;
        std::u16string taken;
        std::u16string letters;
    } cases[] = {
        {"in its place", {external}, u"D", u"E"},
        {"one like it is there", {twin}, u"DE", u"F"},
        {"at another place", {moved}, u"DF", u"E"},
        {"both back in another order", {twin, external}, u"D", u"FE"},
        {"one of both at another place", {moved, external}, u"D", u"FE"},
        {"another one at its place", {{u"MAKER Slim", u"456", external.port}}, u"D", {u'\0'}},
        {"one more of its kind", {{u"MAKER DVD", u"", u"ata3 0:0:0"}}, u"DEF", {u'\0'}},
    };
    // Exact matches go first, then those with the same name and serial. For {moved, external},
    // external takes E in the first pass and leaves F to moved; a single pass would have given E
    // to moved.
    for (const auto& [what, units, taken, expected] : cases)
        EXPECT_EQ(letters.find(units, taken), expected) << what;

    EXPECT_EQ(letters.numbered(u"Slim", u'E'), u"Slim");
    // E comes before F and its unit has the same stored name, which makes this the second. The
    // name passed in is not compared.
    EXPECT_EQ(letters.numbered(u"Slim", u'F'), u"Slim (2)");
    EXPECT_EQ(letters.numbered(u"Other", u'X'), u"Other");
}

TEST(DiscUnits, AreGoneAsSoonAsTheKernelTakesThemDown) {
    const TemporaryFolder sysfs;
    // The kernel pads these names with blanks, which must not get into the unit's name.
    const auto model = sysfs.write("block/sr0/device/model", "Slim    \n");
    sysfs.write("block/sr0/device/vendor", "MAKER   \n");
    const auto unit = DiscUnit::at("/dev/sr0", sysfs.host());
    ASSERT_TRUE(unit);
    EXPECT_EQ(unit->name, u"MAKER Slim");
    std::filesystem::remove(model);
    // The device folder is still there; it is the check after reading that notices the missing
    // model. For sr1 there is no such folder at all.
    EXPECT_FALSE(DiscUnit::at("/dev/sr0", sysfs.host()));
    EXPECT_FALSE(DiscUnit::at("/dev/sr1", sysfs.host()));
}

TEST(DiscUnits, KeepTheirLettersWhileTheyAreUnplugged) {
    const Volume recorder{.type = DRIVE_CDROM, .unit = DiscUnit{u"MAKER Slim", u"789", u"usb"}};
    const char16_t letter = attachVolume(recorder);
    const std::u16string path{letter, u':', u'\\'};
    EXPECT_EQ(unpluggedUnit(path), std::nullopt);

    detachVolume(letter);
    // The name comes from the stored unit, as no volume has the letter any more.
    EXPECT_EQ(unpluggedUnit(path), u"MAKER Slim");
    EXPECT_EQ(GetDriveType(path), DRIVE_CDROM);
    EXPECT_FALSE(findVolume(letter));
    // The recorder's letter is free at this moment, yet a unit that is new here must not get it.
    const char16_t other = attachVolume({.type = DRIVE_CDROM, .unit = DiscUnit{u"OTHER"}});
    EXPECT_NE(other, letter);
    EXPECT_EQ(attachVolume(recorder), letter);
    detachVolume(other);
    detachVolume(letter);
}

}  // namespace
}  // namespace tovan
