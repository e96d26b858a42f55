/*
 * Tries File, ReplacementFile and the functions around them on real files in a temporary folder.
 * The first tests are about claims: who may open a file together with whom, within one process,
 * between two, and after the holder has died. Then come reading and writing, limits and FIFOs. The
 * last ones replace files and look at the content, the rights and the names in the folder
 * afterwards, since a leftover copy would show up there as an extra name.
 */
#include "platform/system/files.h"

#include <gmock/gmock.h>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/descriptor.h"
#include "platform/system/folders.h"
#include "platform/testing/other_process.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;

std::span<const std::byte> bytes(std::string_view text) {
    return std::as_bytes(std::span(text));
}

class Files : public testing::Test {
  protected:
    // stat() follows links, so for a link this gives the rights of the file it leads to.
    mode_t modeOf(const std::string& name) {
        struct stat status {};
        stat((folder_.host() / name).c_str(), &status);
        return status.st_mode & 07777;
    }
    std::vector<std::string> names() {
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(folder_.host()))
            names.push_back(entry.path().filename());
        // The host lists a folder in no particular order, so the names are sorted to be compared.
        std::ranges::sort(names);
        return names;
    }

    TemporaryFolder folder_;
    // Built from folder_, and so has to be declared after it.
    const std::u16string log_ = folder_.path(u"session.log");
};

// Each pair is opened in both orders, as the outcome must not depend on who comes first. Both
// sides have to agree: a reader that shares reading alone keeps out a writer, however much that
// writer shares.
TEST_F(Files, OpenOnlyTogetherWithWhatOthersAllow) {
    struct Case {
        Access access;
        Share share;
        Access otherAccess;
        Share otherShare;
        bool together;
    };
    using enum Access;
    const Case cases[] = {
        {read, Share::read, read, Share::read, true},
        {read, Share::readWrite, write, Share::read, true},
        {read, Share::read, write, Share::readWrite, false},
        {read, Share::readWrite, read, Share::none, false},
        {write, Share::none, read, Share::readWrite, false},
        {write, Share::write, write, Share::write, true},
        {write, Share::write, readWrite, Share::readWrite, false},
        {readWrite, Share::readWrite, readWrite, Share::readWrite, true},
    };
    folder_.write("session.log", "text");
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        const auto first = [&] { return File(log_, c.access, c.share, Disposition::openExisting); };
        const auto second = [&] {
            return File(log_, c.otherAccess, c.otherShare, Disposition::openExisting);
        };
        {
            // Held in a scope of its own, so that the first file is free again before the other
            // order is tried.
            const File held = first();
            ASSERT_TRUE(held);
            EXPECT_EQ(bool(second()), c.together);
        }
        const File held = second();
        ASSERT_TRUE(held);
        // Cleared first, so that an error from an earlier pair cannot pass for one of this open.
        SetLastError(ERROR_SUCCESS);
        EXPECT_EQ(bool(first()), c.together);
        EXPECT_EQ(GetLastError(), c.together ? ERROR_SUCCESS : ERROR_SHARING_VIOLATION);
    }
}

TEST_F(Files, HeldByOneProcessAreNotEmptiedByAnother) {
    // The holder shares nothing, so besides a second open also deleting, moving, copying and
    // replacing have to fail, and the text has to survive all of them.
    File log(log_, Access::write, Share::none, Disposition::createAlways);
    ASSERT_TRUE(log.write(bytes("first start")));
    EXPECT_TRUE(OtherProcess([&] {
                    const File second(log_, Access::write, Share::none, Disposition::createAlways);
                    return !second && GetLastError() == ERROR_SHARING_VIOLATION;
                }).succeeded());
    EXPECT_FALSE(DeleteFile(log_));
    EXPECT_FALSE(MoveFile(log_, folder_.path(u"other.log")));
    EXPECT_FALSE(CopyFile(log_, folder_.path(u"other.log")));
    EXPECT_FALSE(replaceFile(log_, bytes("lost")));
    EXPECT_TRUE(log.close());
    EXPECT_EQ(folder_.read("session.log"), "first start");
    // This File is a temporary that is gone at the end of the statement; what it leaves is the
    // emptied file.
    EXPECT_TRUE(File(log_, Access::write, Share::none, Disposition::createAlways));
    EXPECT_EQ(folder_.read("session.log"), "");
}

TEST_F(Files, AreFreeOnceTheirProcessHasDied) {
    OtherProcess holder([&] {
        const File held(log_, Access::write, Share::none, Disposition::createNew);
        // Written after the open, so once this name appears the other process has the file.
        folder_.write("held");
        // Keeps the process, and with it the claim, alive until it is killed.
        return pause() == 0;
    });
    ASSERT_TRUE(waitUntil([&] { return fs::exists(folder_.host() / "held"); }));
    EXPECT_FALSE(File(log_, Access::read, Share::readWrite, Disposition::openExisting));
    // A killed process runs no destructors, so the claim has to end without any help from its
    // holder.
    holder.kill();
    EXPECT_TRUE(File(log_, Access::read, Share::readWrite, Disposition::openExisting));
}

// Four threads make and delete files in one folder, so the inode that one of them frees may go to
// the new file of another while the old claim still stands. Making a file has to wait for that
// claim instead of failing.
TEST_F(Files, CanBeMadeWhileOthersAreDeleted) {
    std::vector<std::jthread> threads;
    for (const char16_t name : std::u16string_view(u"abcd")) {
        // Each thread keeps its own copy of the path, since it runs on after this pass of the
        // loop.
        threads.emplace_back([path = folder_.path(std::u16string(1, name))] {
            for (int i = 0; i < 3000; ++i) {
                ASSERT_TRUE(File(path, Access::write, Share::none, Disposition::createNew))
                    << GetLastError();
                ASSERT_TRUE(DeleteFile(path));
            }
        });
    }
}

TEST_F(Files, ReadAndWriteFromAnyPosition) {
    File file(log_, Access::readWrite, Share::none, Disposition::createNew);
    EXPECT_TRUE(file.write(bytes("0123456789")));
    // Four before the end of ten bytes is position 6, so the block of eight gets just four bytes
    // and the position ends at 10.
    EXPECT_TRUE(file.seek(-4, File::From::end));
    std::array<std::byte, 8> block;
    EXPECT_EQ(file.read(block), 4u);
    EXPECT_EQ(file.position(), 10u);
    EXPECT_TRUE(file.resize(3) && file.flush());
    EXPECT_EQ(file.size(), 3u);
    // A position before the start of the file is refused.
    EXPECT_FALSE(file.seek(-1));
    EXPECT_FALSE(File(log_, Access::write, Share::none, Disposition::createNew));
    EXPECT_FALSE(File(folder_.path(u""), Access::read, Share::read, Disposition::openExisting));
}

TEST_F(Files, AreReadWholeOrNotAtAll) {
    folder_.write("a", std::string(5000, 'a'));
    // The limit itself is still allowed; one byte less refuses the same file.
    EXPECT_EQ(readFile(folder_.path(u"a"), 5000)->size(), 5000u);
    EXPECT_FALSE(readFile(folder_.path(u"a"), 4999));
    // The host makes up some files while they are read, and gives them no size.
    EXPECT_GT(readFile(u"C:\\proc\\self\\maps")->size(), 0u);
    EXPECT_FALSE(readFile(folder_.path(u"none\\a")));
    // Here the folder is missing and not just the file, which has an error of its own.
    EXPECT_EQ(GetLastError(), ERROR_PATH_NOT_FOUND);
}

/// Whoever writes to it would take that for a reader.
TEST_F(Files, AreNotLookedForInAFifo) {
    const std::string fifo = folder_.host() / "fifo";
    ASSERT_EQ(mkfifo(fifo.c_str(), 0600), 0);
    // The watch reports any open of the FIFO, even one that is closed again at once.
    const Descriptor watch(inotify_init1(IN_NONBLOCK | IN_CLOEXEC));
    ASSERT_GE(inotify_add_watch(watch.get(), fifo.c_str(), IN_OPEN), 0);
    EXPECT_FALSE(File(folder_.path(u"fifo"), Access::read, Share::read, Disposition::openExisting));
    std::array<char, 4096> events{};
    // Without an event, a read that does not block fails with -1.
    EXPECT_EQ(read(watch.get(), events.data(), events.size()), -1) << "it was opened";
}

TEST_F(Files, ReplacedOnesKeepRightsAndLinks) {
    folder_.write("real/project", "old");
    // The link is relative to its own folder, and has to stay a link while the file behind it is
    // replaced.
    fs::create_symlink("real/project", folder_.host() / "project");
    chmod((folder_.host() / "project").c_str(), 0640);
    // Stays open throughout: a reader does not keep the file from being replaced.
    const File reader(folder_.path(u"project"), Access::read, Share::read,
                      Disposition::openExisting);
    // The capital letter is meant: the name is to be found whatever its case.
    EXPECT_TRUE(replaceFile(folder_.path(u"Project"), bytes("new")));
    EXPECT_EQ(folder_.read("real/project"), "new");
    EXPECT_EQ(modeOf("project"), 0640u);
    EXPECT_TRUE(fs::is_symlink(folder_.host() / "project"));
    EXPECT_THAT(names(), ElementsAre("project", "real"));

    EXPECT_TRUE(SetFileAttributes(folder_.path(u"project"), FILE_ATTRIBUTE_READONLY));
    EXPECT_FALSE(replaceFile(folder_.path(u"project"), bytes("newer")));
    EXPECT_EQ(GetLastError(), ERROR_ACCESS_DENIED);
}

TEST_F(Files, AreSavedOverWhatADeadProcessHasLeft) {
    const std::u16string project = folder_.path(u"project");
    const pid_t writer = fork();
    if (writer == 0) {
        const ReplacementFile half(project);
        // Ends the process without running the destructor of half, so its unfinished copy stays in
        // the folder.
        _exit(0);
    }
    ASSERT_EQ(waitpid(writer, nullptr, 0), writer);
    // The target was never made, so this one name is the leftover.
    ASSERT_EQ(names().size(), 1u);

    // A second unfinished copy, whose process still lives: clearing away the dead one must not
    // touch it, or its commit() below would fail.
    ReplacementFile living(folder_.path(u"other"));
    EXPECT_TRUE(replaceFile(project, bytes("whole")));
    EXPECT_TRUE(living.commit());
    EXPECT_THAT(names(), ElementsAre("other", "project"));
}

TEST_F(Files, StayAsTheyWereUntilTheNewOneIsWhole) {
    folder_.write("disc.iso", "old");
    {
        ReplacementFile image(folder_.path(u"disc.iso"));
        EXPECT_TRUE(image.file().write(bytes("half")));
        EXPECT_TRUE(image.path().ends_with(u".iso"));
        // Until commit() the target keeps its old content, though the new one is already being
        // written.
        EXPECT_EQ(folder_.read("disc.iso"), "old");
    }
    EXPECT_THAT(names(), ElementsAre("disc.iso"));

    // Somebody else may take the name while the file is being written.
    ReplacementFile added(folder_.path(u"new.iso"), ReplacementFile::Existing::refuse);
    // The name was free when added was made, so the refusal has to come from commit().
    folder_.write("new.iso", "theirs");
    EXPECT_FALSE(added.commit());
    EXPECT_EQ(GetLastError(), ERROR_FILE_EXISTS);
    EXPECT_EQ(folder_.read("new.iso"), "theirs");
}

TEST_F(Files, GiveWayOnlyToWhatIsStillWantedAndAsTheirUserHasAgreed) {
    using enum ReplacementFile::Existing;
    const std::u16string song = folder_.path(u"song.mp3");
    // Gives the name under which the file ended up, or an empty one if opening, writing or
    // commit() failed.
    const auto write = [&](ReplacementFile::Existing existing, bool isWanted) {
        ReplacementFile file(song, existing);
        const bool isDone = file && file.file().write(bytes("new")) &&
                            file.commit(ReplacementFile::Flush::now, [&] { return isWanted; });
        return isDone ? fileName(file.target()) : std::u16string();
    };
    folder_.write("song.mp3", "old");
    fs::permissions(folder_.host() / "song.mp3", fs::perms(0444));
    // The file is read-only, which plain replace respects. The next two fail for another reason:
    // isWanted says no.
    EXPECT_EQ(write(replace, true), u"");
    EXPECT_EQ(write(replaceProtected, false), u"");
    EXPECT_EQ(write(keep, false), u"");
    EXPECT_EQ(GetLastError(), ERROR_CANCELLED);
    EXPECT_THAT(names(), ElementsAre("song.mp3"));
    EXPECT_EQ(write(keep, true), u"song (2).mp3");
    // Number 2 is taken by the call before, so the next free one is 3.
    EXPECT_EQ(write(keep, true), u"song (3).mp3");
    EXPECT_EQ(folder_.read("song.mp3"), "old");
    EXPECT_EQ(write(replaceProtected, true), u"song.mp3");
    EXPECT_EQ(folder_.read("song.mp3"), "new");
    // The old file had 0444; the one that replaces it can be written by its owner again.
    EXPECT_EQ(modeOf("song.mp3"), 0644u);
}

}  // namespace
}  // namespace tovan
