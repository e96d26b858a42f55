/*
 * Tries finding, describing, copying, moving and deleting on real files, and with them temporary
 * files and walks through trees. The fixtures own a temporary folder, which tests fill through the
 * host's own calls, so that what is tested does not also prepare the test. Other processes are
 * started where a choice lasts as long as the process, or where one has to be killed. Tests that
 * need a second disk or an unused folder are skipped where there is none.
 */
#include "platform/system/folders.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <map>
#include <set>

#include "platform/base/last_error.h"
#include "platform/system/mounts.h"
#include "platform/system/temporary_files.h"
#include "platform/system/tree_record.h"
#include "platform/system/tree_walk.h"
#include "platform/testing/other_process.h"
#include "platform/testing/plugged_disks.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class Folders : public testing::Test {
  protected:
    // Keeps the order of FindFiles(), so that tests can check the sorting too. The pattern is
    // taken within the temporary folder.
    std::vector<std::u16string> find(std::u16string_view pattern) {
        std::vector<std::u16string> names;
        for (const FileEntry& entry : FindFiles(folder_.path(pattern))) names.push_back(entry.name);
        return names;
    }

    TemporaryFolder folder_;
};

TEST_F(Folders, OneThatCannotBeEnteredIsNotEmpty) {
    folder_.write("shut/file");
    // With the right to read but not to enter, the host lists the names and refuses to say what
    // they are.
    fs::permissions(folder_.host() / "shut", fs::perms::owner_read);
    // Root enters it all the same.
    EXPECT_TRUE(!find(u"shut\\*").empty() || GetLastError() == ERROR_ACCESS_DENIED);
    // The rights are given back so that the folder can be emptied and removed afterwards.
    fs::permissions(folder_.host() / "shut", fs::perms::owner_all);
}

TEST_F(Folders, FindNamesByPattern) {
    for (const char* name :
         {"qvdrv.dll", "QV.DLL", "qv.dll.bak", "readme", "!x", "b\xC3\x84", "B\xC3\xA4"})
        folder_.write(name);
    // The host keeps the two names with an umlaut apart although they differ only in case, so both
    // must be found, and in a fixed order.
    EXPECT_THAT(find(u"*"), ElementsAre(u".", u"..", u"!x", u"B\u00E4", u"b\u00C4", u"QV.DLL",
                                        u"qv.dll.bak", u"qvdrv.dll", u"readme"));
    // The dot in this pattern asks for none in the name: "readme" is found as well.
    EXPECT_EQ(find(u"*.*"), find(u"*"));
    EXPECT_THAT(find(u"qv*.dll"), ElementsAre(u"QV.DLL", u"qvdrv.dll"));
    // A pattern has to cover the whole name: "qv.dll.bak" has the letters in this order but does
    // not end with the last one.
    EXPECT_THAT(find(u"*V*D*L"), ElementsAre(u"QV.DLL", u"qvdrv.dll"));
    // The names with an umlaut have two characters, which the question marks use up, so nothing is
    // left for the third. One that counted bytes instead would go wrong here or in the next line.
    EXPECT_THAT(find(u"??\u00C4*"), IsEmpty());
    EXPECT_THAT(find(u"?\u00E4"), ElementsAre(u"B\u00E4", u"b\u00C4"));
    EXPECT_THAT(find(u"README"), ElementsAre(u"readme"));
    EXPECT_THAT(FindFiles(u"C:\\"), IsEmpty());
    EXPECT_THAT(find(u"none"), IsEmpty());
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    // A missing folder gives another reason than a missing name in a folder that exists.
    EXPECT_THAT(find(u"none\\*"), IsEmpty());
    EXPECT_EQ(GetLastError(), ERROR_PATH_NOT_FOUND);
}

TEST_F(Folders, ListFiftyThousandFilesInOrder) {
    constexpr int kFiles = 50'000;
    for (int i = 0; i < kFiles; ++i) {
        // 7919 and 50,000 have no common factor, so every number below 50,000 comes up exactly
        // once, but out of order: 0, 7919, 15838 and so on, with 5433 after 47514. The largest
        // product is below 396 million and fits an int.
        const int number = (i * 7919) % kFiles;
        // Odd and even numbers differ in the case of their prefix. Sorted by bytes, all the odd
        // ones would come first.
        std::ofstream(folder_.host() /
                      ((number % 2 ? "IMG_" : "img_") + std::to_string(100'000 + number)));
    }
    const auto entries = FindFiles(folder_.path(u"*"));
    ASSERT_EQ(entries.size(), kFiles + 2u);
    // The first two entries are "." and "..", and substr(4) drops the prefix, so that only the
    // digits are compared.
    for (int i = 0; i < kFiles; ++i) {
        ASSERT_EQ(entries[i + 2].name.substr(4), fromHostName(std::to_string(100'000 + i)));
    }
}

TEST_F(Folders, DescribeWhatTheyHold) {
    folder_.write("file", "12345");
    folder_.write(".hidden");
    folder_.write("folder/x");
    // A relative target counts from where the link stands, so this one leads to the folder beside
    // it and the next one to nothing.
    fs::create_directory_symlink("folder", folder_.host() / "link");
    fs::create_symlink("nowhere", folder_.host() / "broken");
    mkfifo((folder_.host() / "pipe").c_str(), 0666);
    // The first time is that of the last access, the second that of the last write: the start of
    // the year 2000 in UTC and 500 nanoseconds.
    const timespec times[] = {{.tv_sec = 0}, {.tv_sec = 946'684'800, .tv_nsec = 500}};
    utimensat(AT_FDCWD, (folder_.host() / "file").c_str(), times, 0);

    const FileEntry file = FindFiles(folder_.path(u"file")).at(0);
    EXPECT_EQ(file.size, 5u);
    EXPECT_EQ(FileTimeToSystemTime(file.lastWrite)->year, 2000);
    // A FILETIME counts steps of 100 nanoseconds, ten million to the second. The 500 nanoseconds
    // are thus a remainder of 5, which shows that fractions of a second survive.
    EXPECT_EQ(file.lastWrite % 10'000'000, 5u);

    const auto attributes = [&](std::u16string_view name) {
        return GetFileAttributes(folder_.path(name));
    };
    // The name is asked for in another case than it was written.
    EXPECT_EQ(attributes(u"FILE"), FILE_ATTRIBUTE_NORMAL);
    EXPECT_EQ(attributes(u".hidden"), FILE_ATTRIBUTE_HIDDEN);
    EXPECT_EQ(attributes(u"folder"), FILE_ATTRIBUTE_DIRECTORY);
    EXPECT_EQ(attributes(u"link"), FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_REPARSE_POINT);
    // Without a target there is nothing to add, and FILE_ATTRIBUTE_NORMAL stands only where no
    // other attribute does.
    EXPECT_EQ(attributes(u"broken"), FILE_ATTRIBUTE_REPARSE_POINT);
    EXPECT_EQ(attributes(u"pipe"), FILE_ATTRIBUTE_DEVICE);
    EXPECT_EQ(attributes(u"none"), std::nullopt);
}

TEST_F(Folders, LoseNothingByDeletingLinksAndFullFolders) {
    folder_.write("folder/x");
    fs::create_directory_symlink("folder", folder_.host() / "link");
    // A link to a folder counts as a folder here, though the host itself would unlink it like a
    // file.
    EXPECT_FALSE(DeleteFile(folder_.path(u"link")));
    EXPECT_TRUE(RemoveDirectory(folder_.path(u"link")));
    // That the folder is still not empty also proves that removing the link has left its content
    // alone.
    EXPECT_FALSE(RemoveDirectory(folder_.path(u"folder")));
    EXPECT_EQ(GetLastError(), ERROR_DIR_NOT_EMPTY);

    const std::u16string file = folder_.path(u"folder\\x");
    EXPECT_TRUE(SetFileAttributes(file, FILE_ATTRIBUTE_READONLY));
    // On the host the rights of the folder decide about deleting, not those of the file, so this
    // refusal has to come from DeleteFile() itself.
    EXPECT_FALSE(DeleteFile(file));
    EXPECT_EQ(GetLastError(), ERROR_ACCESS_DENIED);
    EXPECT_TRUE(SetFileAttributes(file, FILE_ATTRIBUTE_NORMAL));
    EXPECT_TRUE(DeleteFile(file));
    EXPECT_TRUE(RemoveDirectory(folder_.path(u"folder")));
    EXPECT_TRUE(CreateDirectory(folder_.path(u"Folder")));
    // The host would make a second folder beside "Folder", since it tells the case apart. It is
    // the search for the path that finds the one that exists.
    EXPECT_FALSE(CreateDirectory(folder_.path(u"folder")));
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
}

// Starts with a source of 3 MiB, long enough to be stopped midway, and a short target whose
// content shows whether it was touched. The paths can be built in the members' initializers
// because folder_ belongs to the base class and is there before them.
class CopiedFiles : public Folders {
  protected:
    CopiedFiles() {
        folder_.write("from", std::string(3 << 20, 'n'));
        folder_.write("to", "old");
    }
    const std::u16string from_ = folder_.path(u"from");
    const std::u16string to_ = folder_.path(u"to");
};

TEST_F(CopiedFiles, AreNeverTheirOwnOriginal) {
    fs::create_hard_link(folder_.host() / "to", folder_.host() / "second");
    fs::create_symlink("to", folder_.host() / "link");
    // Four ways to reach one file: its name, the name in another case, a second hard link and a
    // symbolic link. Comparing paths would miss the last two.
    for (const auto name : {u"to", u"TO", u"second", u"link"}) {
        EXPECT_FALSE(CopyFile(to_, folder_.path(name)));
        EXPECT_FALSE(CopyFile(folder_.path(name), to_));
        EXPECT_EQ(GetLastError(), ERROR_SHARING_VIOLATION);
    }
    EXPECT_EQ(folder_.read("to"), "old");
}

TEST_F(CopiedFiles, ReplaceTheTargetWholeOrNotAtAll) {
    EXPECT_FALSE(CopyFile(from_, to_, false));
    EXPECT_FALSE(CopyFile(folder_.path(u"none"), to_));
    // Lets the copy go on below 2 MiB, so it stops with a part of the 3 MiB already written.
    const auto stop = [](std::uint64_t copied) { return copied < 2 << 20; };
    EXPECT_FALSE(CopyFile(from_, to_, true, stop));
    EXPECT_EQ(GetLastError(), ERROR_CANCELLED);
    EXPECT_EQ(folder_.read("to"), "old");
    // The unfinished copy must not stay in the folder under a name of its own either.
    EXPECT_THAT(find(u"*"), ElementsAre(u".", u"..", u"from", u"to"));
    EXPECT_TRUE(CopyFile(from_, to_));
    EXPECT_EQ(folder_.read("to"), folder_.read("from"));
}

TEST_F(CopiedFiles, KeepTimeAndRightToRun) {
    const fs::path original = folder_.host() / "from";
    fs::permissions(original, fs::perms(0755));
    // An hour back, so that a copy with the time of its making cannot match by chance.
    fs::last_write_time(original, fs::last_write_time(original) - std::chrono::hours(1));
    EXPECT_TRUE(CopyFile(from_, folder_.path(u"new")));
    const fs::path copy = folder_.host() / "new";
    EXPECT_EQ(fs::last_write_time(copy), fs::last_write_time(original));
    EXPECT_EQ(fs::status(copy).permissions(), fs::perms(0755));
}

TEST_F(CopiedFiles, MoveWithoutReplacing) {
    EXPECT_FALSE(MoveFile(from_, to_));
    EXPECT_EQ(GetLastError(), ERROR_FILE_EXISTS);
    // The new name leads to the file itself, since case does not count. That must pass for
    // renaming and not for a target that is taken.
    EXPECT_TRUE(MoveFile(to_, folder_.path(u"TO")));
    EXPECT_THAT(find(u"*"), ElementsAre(u".", u"..", u"from", u"TO"));
    EXPECT_TRUE(CreateDirectory(folder_.path(u"sub")));
    EXPECT_TRUE(MoveFile(folder_.path(u"sub"), folder_.path(u"moved")));
    EXPECT_TRUE(MoveFile(from_, folder_.path(u"moved\\from")));
    EXPECT_THAT(find(u"*"), ElementsAre(u".", u"..", u"moved", u"TO"));
}

TEST_F(CopiedFiles, MoveToAnotherDisk) {
    struct stat here {
    }, there{};
    std::string other = "/dev/shm/test-XXXXXX";
    // mkdtemp() writes the letters it has chosen over the X's, so from here on the string is the
    // folder's real name.
    if (!mkdtemp(other.data())) GTEST_SKIP() << "no second disk";
    stat(folder_.host().c_str(), &here);
    stat(other.c_str(), &there);
    const bool moved = MoveFile(from_, fromHostPath(other) + u"\\from");
    // The size is read before the folder goes, and the folder goes before any check or skip can
    // leave the test, so nothing is left on the other disk.
    const auto size = moved ? fs::file_size(other + "/from") : 0;
    fs::remove_all(other);
    // On one and the same disk a plain rename would do, and the test would prove nothing.
    if (here.st_dev == there.st_dev) GTEST_SKIP() << "no second disk";
    EXPECT_TRUE(moved);
    EXPECT_EQ(size, 3u << 20);
    EXPECT_FALSE(fs::exists(folder_.host() / "from"));
}

TEST(TemporaryFiles, GetAnotherFolderWhenTheirsIsTaken) {
    // The folder is chosen once in a process.
    OtherProcess fresh([] {
        const fs::path usual = fs::temp_directory_path() / ("mavelin-" + std::to_string(getuid()));
        // A folder that is there already cannot be blocked without harm to whoever uses it, so the
        // test passes without trying anything.
        if (fs::exists(usual)) return true;
        // The link takes the usual name and leads to a folder that exists, so a mere look whether
        // a folder is there would be content with it.
        fs::create_directory_symlink(fs::temp_directory_path(), usual);
        const fs::path chosen = toHostPath(GetTempPath());
        // equivalent() follows links and compares the files themselves, so a path through the link
        // would be noticed as well.
        const bool isOwn = !fs::equivalent(chosen, usual);
        // The link is removed first in this chain, so that it goes even when one of the other
        // conditions fails.
        return fs::remove(usual) && isOwn && fs::status(chosen).permissions() == fs::perms(0700);
    });
    EXPECT_TRUE(fresh.succeeded());
}

TEST(TemporaryFiles, OfAKilledProcessGoWhenTheNextOneMakesSome) {
    const fs::path usual = fs::temp_directory_path() / ("mavelin-" + std::to_string(getuid()));
    // The other processes must be the first to use the folder, or files of this one would be among
    // the names.
    if (fs::exists(usual)) GTEST_SKIP() << "this process has chosen its folder already";
    const auto keepFile = [](std::u16string_view prefix) {
        // The process makes its file and then sleeps until it is killed, so the file belongs to a
        // living process for as long as the test needs it. It ends by itself only if no file could
        // be made.
        return [prefix] {
            const bool isMade = !GetTempFileName(GetTempPath(), prefix).empty();
            while (isMade) pause();
            return false;
        };
    };
    // Collects the first three letters of each file, as no more of a prefix gets into the name:
    // "Dead" shows up as "Dea". While the folder does not exist yet, the error code makes this an
    // empty set instead of an exception.
    const auto names = [&] {
        std::set<std::string> names;
        std::error_code failed;
        // Unlike a range's, this step may find that a folder has gone meanwhile.
        for (fs::recursive_directory_iterator each(usual, failed), end; each != end;
             each.increment(failed))
            if (!each->is_directory()) names.insert(each->path().filename().string().substr(0, 3));
        return names;
    };
    using Names = std::set<std::string>;
    OtherProcess running(keepFile(u"Run"));
    OtherProcess killed(keepFile(u"Dead"));
    // Both files must be there before one process is killed. Otherwise it might die without
    // leaving anything to clean up.
    ASSERT_TRUE(waitUntil([&] { return names() == Names{"Dea", "Run"}; }));
    killed.kill();
    OtherProcess next(keepFile(u"Next"));
    // The third process must clear away the file of the dead one and spare that of the one still
    // running.
    EXPECT_TRUE(waitUntil([&] { return names() == Names{"Nex", "Run"}; }));
}

/// Writes down a walk that stays out of folders called "closed" and passes over "*.tmp".
struct Diary final : TreeVisitor {
    // The walk runs within the constructor. That works because both members are ready before its
    // body, and because the class is final, so no override is still missing.
    Diary(const fs::path& top, bool readsAhead) : readsAhead(readsAhead) { walkTree(top, *this); }

    bool enter(const TreeEntry& folder) override {
        if (folder.name() == "closed") return false;
        lines.push_back("enter " + folder.path);
        return true;
    }
    void leave() override { lines.push_back("leave"); }
    void meet(const TreeEntry& entry) override {
        lines.push_back(entry.path + ' ' + std::to_string(entry.size));
    }
    // Once enter() has refused a folder, its files must not be asked about, not even by a walk
    // that reads ahead.
    bool wantsFile(const TreeEntry& folder, std::string_view name) const override {
        EXPECT_NE(folder.name(), "closed");
        return !name.ends_with(".tmp");
    }
    bool mayReadAhead(const TreeEntry& folder) const override {
        return readsAhead && folder.name() != "closed";
    }

    const bool readsAhead;
    std::vector<std::string> lines;
};

TEST_F(Folders, AWalkThatReadsAheadMeetsTheSameInTheSameOrder) {
    constexpr std::size_t kAlbums = 70;
    for (std::size_t i = 0; i < kAlbums; ++i) {
        for (const char* name : {".txt", "/song", "/song.tmp", "/disc/song", "/closed/song"})
            folder_.write(std::to_string(i) + name, std::string(i, 'x'));
    }
    const Diary plain(folder_.host(), false);
    // Seven lines for each album: its text file, entering it, its song, entering "disc", the song
    // there and leaving twice. The temporary file and the closed folder add none. With entering
    // and leaving the top that makes 2 + 490 = 492.
    EXPECT_EQ(plain.lines.size(), 2 + kAlbums * 7);
    // The lines hold paths and sizes in the order of the calls, so a single entry out of place
    // makes them differ.
    EXPECT_EQ(Diary(folder_.host(), true).lines, plain.lines);
}

TEST_F(Folders, AWalkIsNoFurtherThanWhatItHasRead) {
    struct Walk final : TreeVisitor {
        bool enter(const TreeEntry&) override { return true; }
        void leave() override {}
        // Notes how much had been reported as done by the time the file was met.
        void meet(const TreeEntry&) override { doneBefore.push_back(done); }
        void advance(double share) override { done += share; }
        double done = 0;
        std::vector<double> doneBefore;
    } walk;
    // The only file lies on a disk that may sleep.
    folder_.write("shelf/disk/music/song");
    walkTree(folder_.host(), walk);
    // Nothing may be reported while the folders above the file are entered. The shares add up to
    // the whole only at the end.
    EXPECT_THAT(walk.doneBefore, ElementsAre(0));
    EXPECT_DOUBLE_EQ(walk.done, 1);
}

TEST_F(Folders, AWalkPassesOverWhatIsTheFileSystemsOwn) {
    struct Walk final : TreeVisitor {
        explicit Walk(fs::path folder) : top(std::move(folder)) { walkTree(top, *this); }
        bool enter(const TreeEntry& folder) override {
            hasMet |= folder.name() == "lost+found";
            // Only the top is entered. The name is noted before the answer, so being asked about
            // the folder is enough to count as meeting it.
            return folder.path == top;
        }
        void leave() override {}
        void meet(const TreeEntry&) override {}
        const fs::path top;
        bool hasMet = false;
    };
    folder_.write("lost+found/file");
    EXPECT_TRUE(Walk(folder_.host()).hasMet) << "its user may have a folder of that name";
    // Nobody may mount a disk here.
    const fs::path disk = "/dev/shm";
    if (mountPointOf(disk) != disk) GTEST_SKIP() << "there is no second disk";
    // True only when the folder was made here, so one that belongs to the disk is not removed at
    // the end.
    const bool isOurs = fs::create_directory(disk / "lost+found");
    EXPECT_FALSE(Walk(disk).hasMet);
    if (isOurs) fs::remove(disk / "lost+found");
}

TEST_F(Folders, AWalkOfOneDiskAsksNoOtherThatIsMountedBelow) {
    folder_.write("home/Musik/a.mp3");
    folder_.write("home/Server/Nas/b.mp3");
    folder_.write("data/Musik/c.mp3");
    folder_.write("data/Nas/d.mp3");
    const auto makeLink = [&](const char* target, const char* name) {
        std::filesystem::create_symlink(folder_.host() / target, folder_.host() / name);
    };
    // Three links that differ in where they lead: to a file on another disk, to a file on the same
    // one, and to a folder.
    makeLink("home/Server/Nas/b.mp3", "home/Musik/b.mp3");
    makeLink("data/Musik/c.mp3", "home/Musik/c.mp3");
    makeLink("data", "home/data");
    // Makes two ordinary folders pass for mounted disks, so the test needs no right to mount
    // anything.
    const PluggedDisks disks(
        {{"N", folder_.host() / "home/Server/Nas"}, {"M", folder_.host() / "data/Nas"}});
    struct Walk : TreeVisitor {
        bool enter(const TreeEntry&) override { return true; }
        void leave() override {}
        void meet(const TreeEntry& entry) override { met[entry.kind].emplace(entry.name()); }
        std::map<TreeEntry::Kind, std::set<std::string>> met;
    };
    using enum TreeEntry::Kind;
    Walk home;
    walkDisk(folder_.host() / "home", home);
    // Only the link to a file on the same disk is met as a file. "Nas" is named but not entered,
    // so "b.mp3" appears only as the link to it. The map sorts by kind, so the pairs have to stand
    // in the order of the enumeration.
    EXPECT_THAT(home.met, ElementsAre(Pair(file, ElementsAre("a.mp3", "c.mp3")),
                                      Pair(link, ElementsAre("b.mp3", "data")),
                                      Pair(mountPoint, ElementsAre("Nas"))));
    Walk data;
    // A link is followed when it is the top of the walk, though the same link was only named when
    // it was met within "home".
    walkDisk(folder_.host() / "home/data", data);
    EXPECT_THAT(data.met,
                ElementsAre(Pair(file, ElementsAre("c.mp3")), Pair(mountPoint, ElementsAre("Nas"))))
        << "behind a link";
}

TEST_F(Folders, HoldMoreThanAWalkTellsOf) {
    folder_.write("music/song");
    const std::map<std::string, mode_t> streams = {{"fifo", S_IFIFO}, {"socket", S_IFSOCK}};
    for (const auto& [name, kind] : streams)
        ASSERT_EQ(mknod((folder_.host() / "music" / name).c_str(), kind | 0600, 0), 0);
    // The record is made from the folder first and then followed, so what is missing from the
    // names was left out in one of these two steps.
    TreeRecord music(folder_.host() / "music", TopLink::kept, [] { return false; });
    struct Names : TreeVisitor {
        bool enter(const TreeEntry&) override { return true; }
        void leave() override {}
        void meet(const TreeEntry& entry) override { met.emplace_back(entry.name()); }
        std::vector<std::string> met;
    } names;
    music.follow(names);
    EXPECT_THAT(names.met, ElementsAre("song"));
    for (const auto& [name, kind] : streams) {
        const std::string path = folder_.host() / "music" / name;
        // Asked for directly, a pipe or socket is still described, with a kind that keeps it apart
        // from files.
        EXPECT_EQ(lookAtEntry(path).kind, TreeEntry::Kind::special) << "chosen by itself";
    }
}

TEST_F(Folders, OfKilledProcessesGoAlsoBehindALinkAndNothingElseDoes) {
    folder_.write("disk/process-films/film", "x");
    // Beside it stands a folder whose name also begins with "process-" but which is somebody's
    // own. Only this one may go.
    folder_.write("disk/mavelin-process-killed/part", "x");
    fs::create_directory_symlink("disk", folder_.host() / "link");
    // Making the object clears away what dead processes have left, so the checks can follow at
    // once.
    const ProcessFolder behindLink(folder_.host() / "link");
    EXPECT_TRUE(fs::exists(folder_.host() / "disk/process-films/film"));
    EXPECT_FALSE(fs::exists(folder_.host() / "disk/mavelin-process-killed"));
    EXPECT_TRUE(fs::is_directory(toHostPath(behindLink.path())));
}

TEST(TemporaryFiles, AreMadeInAFolderOfTheUser) {
    const std::u16string name = GetTempFileName(GetTempPath(), u"QX!long");
    // Three characters of the prefix are used and the rest is dropped.
    EXPECT_TRUE(name.starts_with(GetTempPath() + u"QX!"));
    EXPECT_TRUE(name.ends_with(u".tmp"));
    // The file exists as soon as its name is given, which keeps the name from being given twice.
    EXPECT_EQ(FindFiles(name).at(0).size, 0u);
    EXPECT_EQ(fs::status(toHostPath(GetTempPath())).permissions(), fs::perms(0700));
    EXPECT_TRUE(DeleteFile(name));
    EXPECT_EQ(GetTempFileName(u"C:\\none\\none", u"x"), u"");
}

}  // namespace
}  // namespace tovan
