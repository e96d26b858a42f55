#include "launcher/foundation/mofs/file_spec.h"

#include <gtest/gtest.h>

#include "launcher/foundation/mofs/file_copy.h"
#include "platform/system/file_details.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/test_clock.h"

namespace tovan::launcher::mofs {
namespace {

namespace fs = std::filesystem;

int failureOf(auto work) {
    try {
        work();
    } catch (const BR_X& error) {
        return error.GetCode();
    }
    return kOk;
}

struct CancelsHalfWay : TovanStatus {
    void Update() override {
        if (GetPercentDone() >= 50) throw CancelException();
    }
};

struct Files : testing::Test {
    FileSpec at(TextView name) const { return FileSpec(folder.path(name)); }

    TemporaryFolder folder;
};

TEST_F(Files, ATreeIsCopiedWithProgressAndCancelledHalfWay) {
    for (const std::string name : {"a", "b", "sub/c"}) {
        folder.write("from/" + name, std::string(4096, name.back()));
    }
    folder.write("to/b", "old");
    fs::create_directory_symlink("..", folder.host() / "from/sub/up");

    CancelsHalfWay status;
    EXPECT_THROW(CopyTree(at(u"from"), at(u"to"), {}, true, &status), CancelException);
    EXPECT_TRUE(status.IsCancelled());
    EXPECT_EQ(status.GetCurrent(), 6144);
    EXPECT_EQ(folder.read("to/a"), folder.read("from/a"));
    EXPECT_EQ(folder.read("to/b"), "old");
    EXPECT_EQ(at(u"to").GetNumberOfEntries(), 2u);

    status.Reset();
    status.SetIgnoreCancel(true);
    CopyTree(at(u"from"), at(u"to"), {}, true, &status);
    EXPECT_EQ(status.GetPercentDone(), 100);
    EXPECT_EQ(folder.read("to/sub/c"), folder.read("from/sub/c"));
    EXPECT_EQ(fs::read_symlink(folder.host() / "to/sub/up"), "..");
}

TEST_F(Files, ARefusedCopyLeavesTheDestinationAsItWas) {
    folder.write("large", std::string(8192, 'x'));
    folder.write("stick/old", "old");
    attachVolume({.letter = u'S', .folder = folder.host() / "stick", .capacity = 4096});
    EXPECT_EQ(failureOf([&] { FileSpec(u"S:\\old").CopyFrom(at(u"large")); }), kDiskFull);
    detachVolume(u'S');
    {
        const FullDisk full(4096);
        EXPECT_EQ(failureOf([&] { at(u"stick\\old").CopyFrom(at(u"large")); }), kDiskFull);
    }
    EXPECT_EQ(folder.read("stick/old"), "old");
}

TEST_F(Files, NothingIsCopiedOntoOrIntoItself) {
    folder.write("a/file", "mine");
    folder.write("a/a/file", "other");
    fs::create_directory_symlink("a", folder.host() / "link");
    const std::pair<TextView, TextView> copies[] = {{u"a\\file", u"A\\FILE"},
                                                    {u"a\\file", u"link\\file"},
                                                    {u"a", u"a\\new"},
                                                    {u"a", u"link\\new"},
                                                    {u"a", u""}};
    for (const auto& copy : copies) {
        EXPECT_EQ(failureOf([&] { at(copy.second).CopyFrom(at(copy.first)); }), kParameterError);
    }
    EXPECT_EQ(folder.read("a/file"), "mine");
    EXPECT_FALSE(at(u"a\\new").Exists());
}

TEST_F(Files, NamesThatDifferOnlyInCaseAreNotMergedByACopy) {
    folder.write("from/notes", "small");
    folder.write("from/NOTES", "capital");
    EXPECT_EQ(failureOf([&] { at(u"to").CopyFrom(at(u"from")); }), kNameExists);
    EXPECT_FALSE(at(u"to").Exists());
}

TEST_F(Files, DeletingATreeFollowsNoLink) {
    folder.write("outside/kept", "kept");
    for (int file = 0; file < 150; ++file) folder.write("tree/" + std::to_string(file));
    at(u"outside").CreateAliasAt(at(u"tree\\link"));
    EXPECT_EQ(at(u"tree\\link").ResolveAlias().GetName(), u"outside");
    EXPECT_FALSE(at(u"tree").Find(u"kept").IsValid());
    EXPECT_EQ(at(u"tree").DeleteTree(), kOk);
    EXPECT_FALSE(at(u"tree").Exists());
    EXPECT_TRUE(at(u"").Find(u"kept").IsSame(at(u"outside\\kept")));
}

TEST_F(Files, DatesSurviveACopyInSummerAndInWinter) {
    const TestClock clock;
    folder.write("original");
    for (const FILETIME time : {utc(2024, 1, 15, 12), utc(2024, 7, 15, 12)}) {
        ASSERT_TRUE(SetFileTime(folder.path(u"original"), {}, time));
        at(u"copy").CopyFrom(at(u"original"));
        at(u"copy").SetBackupDate(at(u"copy").GetModifiedDate());
        const FileEntry copy = FindFiles(folder.path(u"copy")).at(0);
        EXPECT_EQ(copy.lastWrite, time);
        EXPECT_EQ(copy.lastAccess, time);
    }
}

TEST_F(Files, ACopyTakesBothForksAndTheFinderInformationButNoLock) {
    folder.write("original", "data");
    const FileSpec original = at(u"original");
    if (!(original.GetVolumeFlags() & kResourceForks)) GTEST_SKIP() << "no extended attributes";
    original.Open(OpenFile::forWriting | OpenFile::resourceFork).Write(std::array<std::byte, 9>{});
    original.SetTypeCreator(0x54455854, 7);
    original.SetAttributes(kLocked);
    EXPECT_TRUE(original.IsReadOnly());

    const FileSpec copy = at(u"copy");
    copy.CopyFrom(original);
    EXPECT_EQ(folder.read("copy"), "data");
    EXPECT_EQ(copy.GetResourceSize(), 9u);
    EXPECT_EQ(copy.GetTypeCreator(), std::pair(0x54455854u, 7u));
    EXPECT_FALSE(copy.IsReadOnly());
}

TEST_F(Files, AreListedInBatchesAndMovedWithoutReplacing) {
    for (const char* name : {"a", "b", "c"}) folder.write(name, name);
    std::size_t cookie = 0;
    EXPECT_EQ(at(u"").GetEntries(cookie, 2).size(), 2u);
    EXPECT_EQ(at(u"").GetEntries(cookie, 2).at(0).GetName(), u"c");
    EXPECT_EQ(failureOf([&] { at(u"a").MoveTo(at(u"b")); }), kNameExists);
    const FileSpec moved = at(u"a");
    moved.MoveTo(at(u"d"));
    EXPECT_FALSE(moved.Exists());
    EXPECT_EQ(moved.Delete(), kFileNotFound);
    EXPECT_EQ(folder.read("d"), "a");
    EXPECT_EQ(failureOf([] { FileSpec().IsDirectory(); }), kOutOfMemory);
    EXPECT_EQ(failureOf([] { FileSpec(u"\\\\server\\share"); }), kNetworkPath);
}

TEST_F(Files, AVolumeStaysLockedOrSaysThatItCannot) {
    EXPECT_EQ(failureOf([] { Volume(u"c:\\any").Lock(); }), kNotImplemented);
    EXPECT_TRUE(Volume(u"C:").GetRoot().IsRoot());
    attachVolume({.letter = u'R', .type = DRIVE_CDROM, .device = folder.write("device")});
    const Volume disc(u"R:");
    disc.Lock();
    EXPECT_FALSE(VolumeDevice(u'R').lock());
    disc.Unmount();
    EXPECT_TRUE(VolumeDevice(u'R').lock());
    detachVolume(u'R');
}

TEST(Status, ItsParentCancelsItAndItResetsTheLinkedOne) {
    struct Cancels : TovanStatus {
        void Update() override {
            if (isAsked) throw BR_X("DVer", kCancelled, u"");
        }
        bool isAsked = true;
    } parent;
    TovanStatus linked;
    TovanStatus status(&parent, &linked);
    EXPECT_EQ(failureOf([&] { status.SetStatusText(u"a"); }), kCancelled);
    EXPECT_TRUE(status.IsCancelled());

    parent.isAsked = false;
    linked.SetTotal(5);
    status.Reset();
    EXPECT_EQ(linked.GetTotal(), 0);
    EXPECT_FALSE(status.IsCancelled());
    parent.SetCancelled(true);
    EXPECT_TRUE(status.IsCancelled());
}

TEST(PathParts, CutAndJoin) {
    const std::pair<Text, TextView> cases[] = {
        {GetFolderPart(u"C:\\dir\\"), u"C:\\"},
        {GetVolumePart(u"c:\\a"), u"C:"},
        {TrimTrailingBackslash(u"C:\\"), u"C:\\"},
        {AppendLnk(u"C:\\a.txt"), u"C:\\a.lnk"},
        {AppendLnk(u"x.lnk.lnk"), u"x.lnk"},
        {AbbreviateMiddle(u"0123456789abcdef", 10), u"01 ... def"}};
    for (const auto& [result, expected] : cases) EXPECT_EQ(result, expected);
}

}  // namespace
}  // namespace tovan::launcher::mofs
