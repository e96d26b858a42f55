/*
 * Checks the places against folders and volumes that really get files. The TempLocation tests go
 * through the flags, then a need that no disk can meet, then a usual folder that is missing. The
 * Places tests cover the launcher's own folder, the writing check and the arithmetic of free space
 * on a small attached volume.
 */
#include "launcher/foundation/places.h"

#include <gmock/gmock.h>

#include "launcher/foundation/paths.h"
#include "platform/base/last_error.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/temporary_files.h"
#include "platform/system/volumes.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::launcher {
namespace {

TEST(TempLocation, IsWhatWasAskedFor) {
    const std::u16string usual = GetTempPath();
    EXPECT_EQ(GetTempLocation(0, u"Vn", 1), usual);
    // Without TFT_Unique no new folder is made, so the answer equals the one for no flags.
    EXPECT_EQ(GetTempLocation(TFT_TempDir, u"Vn", 1), usual);

    const std::u16string file = GetTempLocation(TFT_TempFile | TFT_Unique, u"KtT", 1);
    EXPECT_TRUE(file.starts_with(usual + u"KtT"));
    EXPECT_EQ(GetFileAttributes(file), FILE_ATTRIBUTE_NORMAL);
    EXPECT_TRUE(DeleteFile(file));

    const std::u16string folder = GetTempLocation(TFT_TempDir | TFT_Unique, u"Vn", 1);
    EXPECT_TRUE(folder.starts_with(usual + u"Vn"));
    EXPECT_EQ(GetFileAttributes(folder), FILE_ATTRIBUTE_DIRECTORY);
    EXPECT_TRUE(RemoveDirectory(folder));

    const std::u16string name = GetTempLocation(TFT_TempFile | TFT_DontCreate, u"Vn", 1);
    EXPECT_TRUE(name.starts_with(usual + u"Vn"));
    // The name has the right form, but nothing may exist under it.
    EXPECT_FALSE(GetFileAttributes(name));
}

TEST(TempLocation, IsNowhereWithoutTheRoom) {
    // One kilobyte above the total size, not the free one, so the test does not depend on how full
    // that disk is.
    const std::uint64_t tooMuch = GetDiskFreeSpaceEx(GetTempPath())->total / 1024 + 1;
    EXPECT_EQ(GetTempLocation(TFT_TempFile, u"Vn", tooMuch), u"");
    EXPECT_EQ(GetLastError(), ERROR_DISK_FULL);
}

TEST(TempLocation, IsElsewhereOnceTheUsualFolderIsGone) {
    std::filesystem::path usual = toHostPath(GetTempPath());
    // A path that ends in a separator has no file name; without this step "-gone" would name
    // something inside the folder instead of its new name.
    if (!usual.has_filename()) usual = usual.parent_path();
    const std::filesystem::path gone = usual.string() + "-gone";
    rename(usual, gone);
    const std::u16string file = GetTempLocation(TFT_TempFile, u"Vn", 1);
    EXPECT_EQ(GetFileAttributes(file), FILE_ATTRIBUTE_NORMAL);
    EXPECT_TRUE(DeleteFile(file));
    // The other tests need the usual folder, so it has to get its name back.
    rename(gone, usual);
}

TEST(Places, BelongToTheUser) {
    const std::u16string folder = GetAppDataFolder();
    EXPECT_TRUE(folder.ends_with(u"\\Zembo\\Mavelin"));
    EXPECT_EQ(GetFileAttributes(folder), FILE_ATTRIBUTE_DIRECTORY);
    EXPECT_EQ(GetAppDataFolder(), folder);

    const TemporaryFolder own;
    EXPECT_TRUE(IsFolderWritable(own.path(u"")));
    // The writing check must leave nothing behind in the folder.
    EXPECT_TRUE(std::filesystem::is_empty(own.host()));
    EXPECT_FALSE(IsFolderWritable(own.path(u"none")));
}

TEST(Places, TellWhatIsThereAndWhatFits) {
    const TemporaryFolder own;
    own.write("a.wav", std::string(1024, 'a'));
    EXPECT_TRUE(FileExists(own.path(u"a.wav")));
    EXPECT_TRUE(FileExists(own.path(u"*.wav")));
    EXPECT_FALSE(FileExists(own.path(u"*.mp3")));

    const char16_t letter = attachVolume({.folder = own.host(), .capacity = 1 << 20});
    const std::u16string file = letter + std::u16string(u":\\new.iso");
    std::uint64_t shortfall = 0;
    EXPECT_TRUE(HasFreeSpace(file, 1000));
    // The volume holds 1024 kilobytes and a.wav takes one of them, so 1023 are free and 2048 -
    // 1023 = 1025 are lacking, give or take 4.
    EXPECT_FALSE(HasFreeSpace(file, 2048, &shortfall));
    EXPECT_NEAR(shortfall, 1025, 4);
    detachVolume(letter);
    // With the volume gone neither the file nor its parent gives an answer, so the room counts as
    // 0.
    EXPECT_FALSE(HasFreeSpace(file, 1));
    EXPECT_TRUE(HasFreeSpace(file, 0));
}

}  // namespace
}  // namespace tovan::launcher
