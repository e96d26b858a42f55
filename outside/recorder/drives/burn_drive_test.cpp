/*
 * Runs a BurnDrive on ordinary files through libburn's stdio: addresses, so that no real unit is
 * needed. The first test takes one file through a recording, a refused one, a continued session
 * and an erasure, and each step relies on what the last left behind. The other two prepare the
 * contents themselves and check the state derived from them.
 */
#include "outside/recorder/drives/burn_drive.h"

#include <gmock/gmock.h>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/jobs/data_project.h"
#include "outside/recorder/jobs/recorder.h"
#include "outside/recorder/testing/programs.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::recorder {
namespace {

using testing::HasSubstr;

/// A file that libburn uses like a disc that can be written anywhere.
TEST(BurnDrive, RecordsContinuesVerifiesAndErases) {
    const TemporaryFolder folder;
    const std::string first = folder.write("first.txt", "the first session");
    const std::string second = folder.write("second.txt", std::string(3'000'000, 's'));
    const std::string disc = folder.host() / "disc";
    const auto drive = std::make_shared<BurnDrive>("stdio:" + disc);
    Recorder recorder(drive);
    Progress progress;
    EXPECT_TRUE(drive->disc().blank());

    const auto record = [&](DataProject& project) {
        recorder.record(project.recordingFor(*drive, {.label = u"Test"}, progress), {}, progress);
        recorder.verify(progress);
    };
    const auto add = [](DataProject& project, const std::string& name, const std::string& source) {
        project.withTree([&](FileTree& tree) { tree.addFile(name, source, 0, 0, 0); });
    };
    const auto files = std::make_shared<DataProject>();
    add(*files, "/first.txt", first);
    record(*files);
    // The disc now holds what the project does not know.
    EXPECT_THROW(record(*files), Failure);

    // A fresh project must take over the old session before it adds anything, so that the new tree
    // lists both files.
    const auto more = std::make_shared<DataProject>();
    ASSERT_EQ(more->continueSession(drive, 0), Result::done);
    ASSERT_EQ(more->importSession(), Result::done);
    add(*more, "/folder/second.txt", second);
    record(*more);
    EXPECT_EQ(drive->disc().files.label, u"Test");
    // Another program reads the result, and cmp prints nothing for equal files.
    outputOf("xorriso -osirrox on -indev stdio:" + disc + " -extract / " +
             (folder.host() / "x").native());
    EXPECT_EQ(outputOf("cmp " + first + " " + (folder.host() / "x/first.txt").native()), "");
    EXPECT_EQ(outputOf("cmp " + second + " " + (folder.host() / "x/folder/second.txt").native()),
              "");

    drive->erase(drive->disc(), true, progress);
    EXPECT_TRUE(drive->disc().blank());
    record(*files);
}

TEST(BurnDrive, ADiscWithAnUnknownFileSystemIsNotBlank) {
    const TemporaryFolder folder;
    // The ext2 superblock starts at byte 1024 and has its magic number 0xEF53 at offset 56, low
    // byte first: 1024 + 56 = 1080.
    constexpr std::size_t kExt2Magic = 1080;
    const std::string content = std::string(1 << 20, '\0').replace(kExt2Magic, 2, "\x53\xEF");
    const auto drive =
        std::make_shared<BurnDrive>("stdio:" + std::string(folder.write("disc", content)));
    EXPECT_EQ(drive->disc().state, DiscState::closed);
    // Free space is only worked out for discs that are not closed, so it stays 0 here.
    EXPECT_EQ(drive->disc().free, 0u);

    Progress progress;
    drive->erase(drive->disc(), true, progress);
    EXPECT_TRUE(drive->disc().blank());
}

TEST(BurnDrive, ADiscWhoseBeginningIsDamagedIsNotBlank) {
    const TemporaryFolder folder;
    // What lies behind the end of the file cannot be read.
    const std::string disc = folder.write("disc", std::string(20 * kDataBlock, 'a'));
    // The letters form no file system but are not empty either, which leaves only closed.
    EXPECT_EQ(BurnDrive("stdio:" + disc).disc().state, DiscState::closed);
}

}  // namespace
}  // namespace tovan::recorder
