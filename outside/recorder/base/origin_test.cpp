/*
 * Checks how whyUnreadable() weighs what reading has told against what is left of the file and its
 * disk. The first test changes a file on a second disk after its origin was taken. The second uses
 * a path whose disk was never there, so that only the place of the path can tell.
 */
#include "outside/recorder/base/origin.h"

#include <gtest/gtest.h>

#include "platform/testing/second_disk.h"

namespace tovan::recorder {
namespace {

namespace fs = std::filesystem;

TEST(WhyUnreadable, TellsADiskThatIsGoneFromAFileAndFromWhatReadingItHasTold) {
    const TemporaryFolder home;
    const SecondDisk stick(home.host() / "Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    const fs::path song = home.host() / "Stick/Music/song";
    const auto remove = [&] { fs::remove(song); };
    const auto removeFolder = [&] { fs::remove_all(song.parent_path()); };
    // `told` is what the reader reported and `why` what must come out. A lost disk overrules any
    // report, a missing file overrules damage, and otherwise the report stands. Deleting the
    // folder as well is no lost disk, because diskWith() then climbs to the stick, which is still
    // the same device.
    const struct {
        const char* name;
        std::function<void()> happens;
        Result told;
        Result why;
    } cases[] = {
        {"a bad sector", [] {}, Result::readFailed, Result::readFailed},
        {"no permission", [] {}, Result::fileForbidden, Result::fileForbidden},
        {"damaged", [] {}, Result::fileDamaged, Result::fileDamaged},
        {"deleted", remove, Result::fileMissing, Result::fileMissing},
        {"deleted while it was read", remove, Result::fileDamaged, Result::fileMissing},
        {"deleted with its folder", removeFolder, Result::fileMissing, Result::fileMissing},
        {"unplugged", [&] { stick.unplug(false); }, Result::readFailed, Result::diskGone},
        {"an empty place is left", [&] { stick.unplug(); }, Result::fileMissing, Result::diskGone},
        {"what was read seems damaged", [&] { stick.unplug(); }, Result::fileDamaged,
         Result::diskGone},
    };
    for (const auto& each : cases) {
        // The case before may have unplugged the disk or deleted the folder, so each one starts
        // from a whole file.
        stick.plugIn();
        fs::create_directory(song.parent_path());
        home.write("Stick/Music/song", "sound");
        // This has to come before the change, as it records the device to compare with.
        const Origin origin = originOf(song);
        each.happens();
        EXPECT_EQ(whyUnreadable(origin, each.told), each.why) << each.name;
    }
}

/// As where a project is opened after its stick was unplugged.
TEST(WhyUnreadable, KnowsWhereDisksAreMounted) {
    const TemporaryFolder home;
    const fs::path song = "/media/nobody/STICK/song";
    fs::create_symlink(song, home.host() / "link");
    // The origin sees no change of device here, so the answer comes from lacksItsDisk(), for the
    // link only after behindLinks() has followed it.
    for (const fs::path& file : {song, home.host() / "link"})
        EXPECT_EQ(whyUnreadable(originOf(file), Result::fileMissing), Result::diskGone) << file;
    // The counterpart: a file missing from a folder that is there stays a missing file.
    EXPECT_EQ(whyUnreadable(originOf(home.host() / "song"), Result::fileMissing),
              Result::fileMissing);
}

}  // namespace
}  // namespace tovan::recorder
