/*
 * Runs copyTo() and planCopy() on real files in a temporary folder, and checks what lies there
 * afterwards, which errors were told and how much room was planned. Three host functions are
 * replaced for the whole program; two flags make the disk fail late or hold no holes, and a test
 * that sets one must set it back for the others. The fixture lists sources as places, folders
 * before their contents, and passes them on with decisions that skip whatever is in the way and
 * note each error. No EarlierCopies is given, so existing files always lead to a question.
 */
#include "platform/shell/copy_tree.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "platform/base/last_error.h"
#include "platform/system/paths.h"
#include "platform/system/unfinished_copies.h"
#include "platform/testing/killed_writer.h"
#include "platform/testing/temporary_folder.h"

namespace {
bool diskFailsLate = false;
bool diskHasHoles = true;
}  // namespace

/// Takes the place of the host's, which cannot be made to fail.
extern "C" [[gnu::visibility("default")]] int syncfs(int) noexcept {
    // This matters only together with -1: TargetDisks::write() then turns it into the error that
    // IsNotDoneUntilTheDiskHasIt expects.
    errno = EIO;
    return diskFailsLate ? -1 : 0;
}

/// As on FAT.
extern "C" [[gnu::visibility("default")]] int ftruncate(int file, off_t size) noexcept {
    // Allocating the whole range gives it real blocks, so no hole is left. A size of zero is left
    // out because posix_fallocate() refuses an empty range.
    if (!diskHasHoles && size > 0 && posix_fallocate(file, 0, size) != 0) return -1;
    // The system call is made directly, since ftruncate() would lead back into this function.
    return static_cast<int>(syscall(SYS_ftruncate, file, size));
}

/// As with some drivers behind FUSE, which want both times.
extern "C" [[gnu::visibility("default")]] int futimens(int file, const timespec* times) noexcept {
    // Claims success but sets nothing when either time is left out, so a caller that gives only
    // one ends up with a wrong time. `times` must not be null here.
    if (times[0].tv_nsec == UTIME_OMIT || times[1].tv_nsec == UTIME_OMIT) return 0;
    return static_cast<int>(syscall(SYS_utimensat, file, nullptr, times, 0));
}

namespace tovan {
namespace {

namespace fs = std::filesystem;
using enum CopyDecisions::Existing;
using testing::ElementsAre;
using testing::IsEmpty;

class CopyTree : public testing::Test {
  protected:
    /// Copies files, links and whole folders into the folder "to".
    bool copy(const std::vector<std::u16string>& sources) {
        // No place stands for "to" itself, so a test has to create it beforehand.
        std::vector<CopyPlace> places;
        for (const std::u16string& source : sources) {
            list(toHostPath(folder_.path(source)), folder_.host() / "to", places);
        }
        return copyTo(places, decisions_);
    }

    static void list(const fs::path& source, const fs::path& into, std::vector<CopyPlace>& places) {
        using enum CopyPlace::Kind;
        const fs::path target = into / source.filename();
        // The link is asked about first, because is_directory() follows links: a link to a folder
        // would otherwise be listed with all that lies behind it.
        const auto kind = is_symlink(source) ? link : is_directory(source) ? folder : file;
        places.push_back({fromHostPath(source.native()), fromHostPath(target.native()), kind});
        if (kind != folder) return;
        // The folder is in the list by now, as copyTo() needs it. The order among its entries is
        // up to the file system, so no test may count on it.
        for (const fs::path& inner : fs::directory_iterator(source)) list(inner, target, places);
    }

    TemporaryFolder folder_;
    std::vector<DWORD> failures_;
    CopyDecisions decisions_{
        .existing = [](const std::u16string&) { return skip; },
        .failed =
            [this](const std::u16string&, DWORD error) {
                failures_.push_back(error);
                // Written in full, since a bare `skip` is here the one of Existing.
                return CopyDecisions::Failure::skip;
            },
    };
};

TEST_F(CopyTree, ClearsAwayWhatAKilledCopyHasLeft) {
    folder_.write("from/file", std::string(3 << 20, 'f'));
    fs::create_directory(folder_.host() / "to");
    const auto dieHalfway = [&] {
        // The first report of progress kills the process, so raise() does not return. The file has
        // 3 MiB so that this happens before the copy is whole.
        decisions_.progress = [](const std::u16string&, std::uint64_t) { return raise(SIGKILL); };
        copy({u"from\\file"});
    };
    // The child dies in place of the test program. It also sets `progress` only in its own memory,
    // so the second copy below runs undisturbed.
    const pid_t child = fork();
    if (child == 0) {
        dieHalfway();
        _exit(0);
    }
    ASSERT_EQ(waitpid(child, nullptr, 0), child);
    // Something was begun, but not under the final name: a half copy must not look like a whole
    // one.
    ASSERT_FALSE(fs::is_empty(folder_.host() / "to"));
    EXPECT_FALSE(exists(folder_.host() / "to/file"));

    EXPECT_TRUE(copy({u"from\\file"}));
    EXPECT_TRUE(fs::remove(folder_.host() / "to/file"));
    // With the good copy removed, anything still here would be what the killed one had left.
    EXPECT_TRUE(fs::is_empty(folder_.host() / "to"));
}

TEST_F(CopyTree, BringsEverythingAndMergesFolders) {
    const fs::path deep = folder_.write("from/a/deep/x", "x");
    // An hour back, so that the time of copying cannot match by chance.
    fs::last_write_time(deep, fs::last_write_time(deep) - std::chrono::hours(1));
    folder_.write("from/a/read me", "new");
    folder_.write("from/a/Read Me", "other");
    folder_.write("to/a/there", "stays");
    folder_.write("to/a/read me", "old");
    fs::create_directory(folder_.host() / "from/a/empty");

    // Skipping by decision is no failure, so this is true although "read me" stays old.
    EXPECT_TRUE(copy({u"from\\a"}));
    EXPECT_EQ(folder_.read("to/a/deep/x"), "x");
    EXPECT_EQ(fs::last_write_time(folder_.host() / "to/a/deep/x"), fs::last_write_time(deep));
    EXPECT_EQ(folder_.read("to/a/there"), "stays");
    EXPECT_EQ(folder_.read("to/a/read me"), "old");
    EXPECT_TRUE(fs::is_directory(folder_.host() / "to/a/empty"));

    // A copy that may not be written to must be replaceable as well.
    fs::permissions(folder_.host() / "to/a/read me", fs::perms(0444));
    decisions_.existing = [](const std::u16string&) { return replace; };
    EXPECT_TRUE(copy({u"from\\a"}));
    // Two names that differ in case are two files, however often they are copied.
    EXPECT_EQ(folder_.read("to/a/read me"), "new");
    EXPECT_EQ(folder_.read("to/a/Read Me"), "other");
    EXPECT_THAT(failures_, IsEmpty());
}

TEST_F(CopyTree, NeitherWritesThroughALinkNorPutsOneInPlaceOfAFile) {
    folder_.write("from/folder/x", "new");
    fs::create_symlink("unplugged", folder_.host() / "from/link");
    folder_.write("elsewhere/x", "not ours");
    folder_.write("to/from/link", "the last copy");
    // The text counts from the link's own folder, to/from, and so leads to "elsewhere". Were the
    // link kept as a folder, x would be written there.
    fs::create_directory_symlink("../../elsewhere", folder_.host() / "to/from/folder");
    decisions_.existing = [](const std::u16string&) { return replace; };
    // The folder's link is replaced after the question. For "link" there is no question:
    // copyLink() refuses to remove anything but another link, which makes the one failure.
    EXPECT_FALSE(copy({u"from"}));
    EXPECT_EQ(folder_.read("to/from/folder/x"), "new");
    EXPECT_EQ(folder_.read("elsewhere/x"), "not ours");
    EXPECT_EQ(folder_.read("to/from/link"), "the last copy");
    EXPECT_THAT(failures_, ElementsAre(ERROR_ALREADY_EXISTS));
}

TEST_F(CopyTree, PutsAFolderInPlaceOfAFileOrLeavesItOutWhole) {
    folder_.write("from/notes/deep/x", "new");
    folder_.write("to/from/notes", "old");
    // makeFolder() returns false for "notes", and copyTo() then passes over "deep" and x, whose
    // parents are left out. No failure is told.
    EXPECT_TRUE(copy({u"from"}));
    EXPECT_EQ(folder_.read("to/from/notes"), "old");
    EXPECT_THAT(failures_, IsEmpty());
    decisions_.existing = [](const std::u16string&) { return replace; };
    EXPECT_TRUE(copy({u"from"}));
    EXPECT_EQ(folder_.read("to/from/notes/deep/x"), "new");
}

TEST_F(CopyTree, KeepsHolesWhereTheDiskHasThem) {
    const fs::path source = folder_.write("from/disk", "begin");
    fs::resize_file(source, 4 << 20);
    // Opening for both reading and writing keeps the content. Only the blocks around "begin" and
    // "middle" hold data; the rest of the 4 MiB is holes.
    std::fstream(source).seekp(3 << 20) << "middle";
    fs::create_directory(folder_.host() / "to");
    CopyPlace place{folder_.path(u"from\\disk"), folder_.path(u"to\\disk")};
    EXPECT_LT(planCopy({&place, 1}).bytes, 1 << 20);
    EXPECT_TRUE(copy({u"from\\disk"}));
    EXPECT_TRUE(folder_.read("to/disk") == folder_.read("from/disk"));
    struct stat copied {};
    stat((folder_.host() / "to/disk").c_str(), &copied);
    // st_blocks counts units of 512 bytes: 1000 are 500 KiB, while a copy without holes would take
    // 8192.
    EXPECT_LT(copied.st_blocks, 1000);

    diskHasHoles = false;
    std::uint64_t written = 0;
    decisions_.existing = [](const std::u16string&) { return replace; };
    decisions_.progress = [&](const std::u16string&, std::uint64_t bytes) {
        // The assignment is also the answer: any number but zero lets the copy go on. The last one
        // reported remains for the check below.
        return written = bytes;
    };
    // Without holes on the target, the plan counts the full size of the source, though that still
    // has its own.
    EXPECT_EQ(planCopy({&place, 1}).bytes, 4 << 20);
    EXPECT_TRUE(copy({u"from\\disk"}));
    EXPECT_EQ(written, 4 << 20);
    EXPECT_TRUE(folder_.read("to/disk") == folder_.read("from/disk"));
    diskHasHoles = true;
}

TEST_F(CopyTree, NeedsNoRoomForWhatItReplaces) {
    constexpr std::size_t kLarge = 1 << 20;
    std::vector<CopyPlace> places;
    // The order decides the peak: with "new" first, "a" would need its 1 MiB on top of that one,
    // and the room would be 2 MiB.
    for (const std::string name : {"a", "b", "grown", "new"}) {
        const fs::path source = folder_.write("from/" + name, std::string(kLarge, 'n'));
        places.push_back(
            {fromHostPath(source.native()), fromHostPath((folder_.host() / "to" / name).native())});
    }
    for (const char* name : {"to/a", "to/b"}) folder_.write(name, std::string(kLarge, 'o'));
    folder_.write("to/grown", std::string(kLarge / 2, 'o'));
    const CopyPlan plan = planCopy(places);
    EXPECT_EQ(plan.bytes, 4 * kLarge);
    // "a" and "b" each need 1 MiB for a while and give it back. "grown" gives back only half, so
    // 0.5 MiB stays taken when "new" needs its 1 MiB: 1.5 MiB in all.
    EXPECT_EQ(plan.room, kLarge / 2 + kLarge);
}

TEST_F(CopyTree, NeedsTheRoomThatManySmallFilesTake) {
    for (int file = 0; file < 100; ++file) folder_.write("from/" + std::to_string(file), "1");
    fs::create_directory(folder_.host() / "to");
    std::vector<CopyPlace> places;
    list(folder_.host() / "from", folder_.host() / "to", places);
    // Each file is rounded up to a block, and the new folder counts as one more: with blocks of
    // 4096 bytes the room is 101 * 4096 = 413696.
    const CopyPlan plan = planCopy(places);
    EXPECT_EQ(plan.bytes, 100u);
    ASSERT_TRUE(copyTo(places, decisions_));
    std::uint64_t taken = 0;
    for (const fs::path& copy : fs::recursive_directory_iterator(folder_.host() / "to")) {
        struct stat status {};
        ASSERT_EQ(lstat(copy.c_str(), &status), 0);
        taken += static_cast<std::uint64_t>(status.st_blocks) * S_BLKSIZE;
    }
    EXPECT_GT(taken, plan.bytes);
    // The plan may ask for more than is used in the end, but not for less.
    EXPECT_GE(plan.room, taken);
}

TEST_F(CopyTree, GetsTheRoomBackThatAnInterruptedOneHasTaken) {
    folder_.write("from/sub/large", "large");
    const auto ofKilled = folder_.write(unfinishedCopyOfKilled("to/sub"), "half");
    const auto ofOtherComputer =
        folder_.write("to/sub/.unfinished-copy-99999999-2000000000-0", "half");
    // This UnfinishedCopy ends with the statement and leaves only its path. The file written there
    // afterwards belongs to no copy at work, unlike that of `atWork`, which lives to the end of
    // the test.
    const std::string ofLostDisk = UnfinishedCopy(ofKilled.parent_path()).path();
    std::ofstream(ofLostDisk) << "half; the disk is back";
    const UnfinishedCopy atWork(ofKilled.parent_path());
    std::ofstream(atWork.path()) << "half";
    CopyPlace place{folder_.path(u"from\\sub\\large"), folder_.path(u"to\\sub\\large")};
    // Planning alone has to clear up, since what is left over would count as taken room.
    planCopy({&place, 1});
    EXPECT_FALSE(exists(ofKilled));
    EXPECT_TRUE(exists(ofOtherComputer));
    EXPECT_FALSE(fs::exists(ofLostDisk));
    EXPECT_TRUE(fs::exists(atWork.path()));
}

TEST_F(CopyTree, LeavesNothingOnADiskThatWasUnpluggedAndCameBackElsewhere) {
    const fs::path disk = folder_.host() / "to", now = folder_.host() / "to1";
    folder_.write("from/large", std::string(3 << 20, 'l'));
    fs::create_directory(disk);
    std::string half;
    decisions_.progress = [&](const std::u16string&, std::uint64_t) {
        // The first report moves the folder away under the running copy, whose paths then lead
        // nowhere. The only entry in it is the unfinished file.
        if (fs::exists(disk)) fs::rename(disk, now);
        half = fs::directory_iterator(now)->path();
        return true;
    };
    EXPECT_FALSE(copy({u"from\\large"}));
    ASSERT_TRUE(fs::exists(half));

    decisions_.progress = {};
    CopyPlace place{folder_.path(u"from\\large"), folder_.path(u"to1\\large")};
    planCopy({&place, 1});
    EXPECT_TRUE(fs::is_empty(now)) << "before anybody asks for room";
    EXPECT_TRUE(copyTo({&place, 1}, decisions_));
    EXPECT_EQ(std::distance(fs::directory_iterator(now), {}), 1);
}

TEST_F(CopyTree, TellsWhatTheTargetCanNeverHold) {
    const fs::path source = folder_.write("from/large", std::string(2 << 20, 'l'));
    fs::create_directory(folder_.host() / "to");
    const std::u16string longName(300, u'n');
    const CopyPlace named{fromHostPath(source.native()), folder_.path(u"to\\" + longName)};
    EXPECT_FALSE(copyTo({&named, 1}, decisions_));

    // As on FAT, but with a lower limit.
    std::signal(SIGXFSZ, SIG_IGN);
    // With the signal ignored, a write beyond the limit fails with an error instead of ending the
    // process.
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit is lowered, because a process without privileges could not raise the
    // hard one again. It holds for the whole process and is therefore set back right after the
    // copy.
    const rlimit low{.rlim_cur = 1 << 20, .rlim_max = usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &low);
    EXPECT_FALSE(copy({u"from\\large"}));
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_THAT(failures_, ElementsAre(ERROR_NOT_SUPPORTED, ERROR_NOT_SUPPORTED));
    EXPECT_TRUE(fs::is_empty(folder_.host() / "to"));
}

TEST_F(CopyTree, NumbersSourcesOfOneName) {
    folder_.write("one/song.mp3", "1");
    folder_.write("two/song.mp3", "2");
    fs::create_directory(folder_.host() / "to");
    EXPECT_TRUE(copy({u"one\\song.mp3", u"two\\song.mp3"}));
    EXPECT_EQ(folder_.read("to/song.mp3"), "1");
    // HostPlaces remembers the names given away in this run. Without that, the second song would
    // meet the first as an existing file and be skipped.
    EXPECT_EQ(folder_.read("to/song (2).mp3"), "2");
}

TEST_F(CopyTree, AsksWhatToDoAboutFailures) {
    folder_.write("from/x", "x");
    fs::create_directory(folder_.host() / "to");
    decisions_.failed = [&](const std::u16string& source, DWORD error) {
        EXPECT_EQ(source, folder_.path(u"from\\later"));
        EXPECT_EQ(error, ERROR_FILE_NOT_FOUND);
        // The missing file appears before the answer, so attempt() succeeds on its second try. A
        // failure answered with retry does not make the whole copy incomplete.
        folder_.write("from/later", "at last");
        return CopyDecisions::Failure::retry;
    };
    EXPECT_TRUE(copy({u"from\\later", u"from\\x"}));
    EXPECT_EQ(folder_.read("to/later"), "at last");

    folder_.write("from/large", std::string(3 << 20, 'l'));
    decisions_.progress = [](const std::u16string&, std::uint64_t) { return false; };
    // Once cancelled, retries() no longer calls `failed`, whose expectations would not hold here,
    // and copyTo() stops before it makes the folder "from".
    EXPECT_FALSE(copy({u"from\\large", u"from"}));
    EXPECT_FALSE(fs::exists(folder_.host() / "to/from"));
}

TEST_F(CopyTree, KeepsTheLastGoodCopyOfAFileThatChangesMeanwhile) {
    const fs::path source = folder_.write("from/large", std::string(3 << 20, 'l'));
    // With an old time, the write during the copy is sure to change it, however coarse the clock.
    fs::last_write_time(source, fs::last_write_time(source) - std::chrono::hours(1));
    folder_.write("to/large", "good");
    decisions_.existing = [](const std::u16string&) { return replace; };
    decisions_.progress = [&](const std::u16string&, std::uint64_t) {
        // Overwrites the first byte, so the size stays the same and cannot give the change away.
        return std::fstream(source).put('x').good();
    };
    EXPECT_FALSE(copy({u"from\\large"}));
    EXPECT_THAT(failures_, ElementsAre(ERROR_SHARING_VIOLATION));
    EXPECT_TRUE(folder_.read("to/large") == "good");
}

TEST_F(CopyTree, IsNotDoneUntilTheDiskHasIt) {
    folder_.write("from/x", "x");
    fs::create_directory(folder_.host() / "to");
    diskFailsLate = true;
    EXPECT_FALSE(copy({u"from"}));
    diskFailsLate = false;
    // Told just once, through `failed`, as `notKept` is not set: both folders lie on one device
    // and so share one entry in TargetDisks.
    EXPECT_THAT(failures_, ElementsAre(ERROR_IO_DEVICE));
}

}  // namespace
}  // namespace tovan
