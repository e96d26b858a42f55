/*
 * Tests the copy job against real files in a temporary folder, with "from" as the source and "to"
 * as the destination. Each test arranges the files, sets the answers in onBegin, onReplace and
 * onFailure, and runs copy(), which drives the job to its end. The fixture notes the questions
 * about replacing and failing in asked, so the tests check what was asked as well as what was
 * copied. Several tests call copy() more than once; the files and asked carry over from one run to
 * the next, while the job is a new one.
 */
#include "engine/disclib/copy_file_job.h"

#include <gmock/gmock.h>

#include <thread>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/testing/bad_sector.h"
#include "platform/testing/second_disk.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Failure = CopyDecisions::Failure;

/// Copies "from" to "to", and is asked about what stands in the way.
class CopyFiles : public testing::Test {
  protected:
    CopyFiles() {
        folder.write("from/a", "new a");
        folder.write("from/b", "new b");
        std::filesystem::create_directory(folder.host() / "to");
    }

    // Returns the final result. The callbacks look up onBegin, onReplace and onFailure when they
    // are called, so a test may change the answers between two runs.
    HRESULT copy(bool isSync = false) {
        std::vector<CopyPlace> places;
        for (const std::u16string& name : names) {
            places.push_back({folder.path(u"from\\") + name, folder.path(u"to\\") + name});
        }
        job = std::make_unique<CopyFileJob>(
            folder.path(u"to"), places, isSync,
            CopyFileJob::Questions{
                .begin = [&](const auto& unreadable) { return onBegin(unreadable); },
                .replace = [&](const std::u16string& target) { return replace(target); },
                .failed = [&](LONG error,
                              const std::u16string& path) { return fail(error, path); }});
        EXPECT_EQ(job->Start(Operation::write), S_OK);
        // The questions are answered on this thread, so it has to dispatch messages while it
        // waits; blocking here would leave the worker without an answer.
        MessageLoop::runUntil([&] { return job->Poll() != kJobRunning; });
        return job->Poll();
    }

    TemporaryFolder folder;
    std::vector<std::u16string> names{u"a", u"b"};
    std::unique_ptr<CopyFileJob> job;
    std::vector<std::string> asked;
    std::function<bool(const std::vector<CopyFileJob::Skipped>&)> onBegin = [](const auto&) {
        return true;
    };
    std::function<ReplaceResultType()> onReplace = [] { return RRT_No; };
    std::function<Failure()> onFailure = [] { return Failure::skip; };
    LONG lastError = 0;

  private:
    ReplaceResultType replace(const std::u16string& target) {
        asked.push_back("replace " + nameOf(target));
        return onReplace();
    }
    Failure fail(LONG error, const std::u16string& path) {
        lastError = error;
        asked.push_back("failed " + nameOf(path));
        return onFailure();
    }
    static std::string nameOf(const std::u16string& path) { return toUtf8(fileName(path)); }
};

TEST_F(CopyFiles, AskBeforeTheyReplaceAnything) {
    folder.write("to/a", "old a");
    folder.write("to/b", "old b");
    folder.write("to/own", "own");
    EXPECT_EQ(copy(), kJobDone);
    // A no for each file still ends as done, with both old files in place.
    EXPECT_THAT(asked, ElementsAre("replace a", "replace b"));
    EXPECT_EQ(folder.read("to/a"), "old a");
    onReplace = [] { return RRT_YesToAll; };
    EXPECT_EQ(copy(), kJobDone);
    // Two questions are left from the first run. The second adds one, for a, whose yes to all
    // covers b.
    EXPECT_EQ(asked.size(), 3u);
    EXPECT_EQ(folder.read("to/b"), "new b");
    EXPECT_EQ(folder.read("to/own"), "own");
}

TEST_F(CopyFiles, CountNoTimeInWhichSomebodyThinks) {
    using Clock = std::chrono::steady_clock;
    using Seconds = std::chrono::duration<double>;
    folder.write("to/a", "old a");
    Seconds thought{};
    onReplace = [&] {
        const auto began = Clock::now();
        std::this_thread::sleep_for(std::chrono::milliseconds(1500));
        thought = Clock::now() - began;
        return RRT_Yes;
    };
    const auto began = Clock::now();
    EXPECT_EQ(copy(), kJobDone);
    // The duration is in whole seconds. If copying takes 0.2 s besides the sleep, the right side
    // is 0.2 and the duration must be 0; with the sleep counted it would be 1.
    EXPECT_LE(job->GetStatus().duration, (Clock::now() - began - thought) / Seconds(1));
}

TEST_F(CopyFiles, LeaveAloneWhatIsThereAlready) {
    EXPECT_EQ(copy(true), kJobDone);
    // Of the same size, and a moment later.
    const auto changed = folder.write("from/b", "NEW B");
    // The size is the same, so the time has to give the change away. As onReplace says no, finding
    // "NEW B" afterwards also shows that nobody was asked.
    last_write_time(changed,
                    last_write_time(folder.host() / "to/b") + std::chrono::milliseconds(500));
    permissions(folder.host() / "from/a", std::filesystem::perms::owner_read);
    // A second name for the present copy. Had a new file taken the place of to/a, the witness
    // would be left with a link count of 1.
    std::filesystem::create_hard_link(folder.host() / "to/a", folder.host() / "witness");
    EXPECT_EQ(copy(true), kJobDone);
    EXPECT_EQ(folder.read("to/b"), "NEW B");
    EXPECT_EQ(hard_link_count(folder.host() / "witness"), 2u);
    // The content was left alone, yet the changed permission of the source has reached the copy.
    EXPECT_EQ(status(folder.host() / "to/a").permissions(), std::filesystem::perms::owner_read);
}

TEST_F(CopyFiles, AskOnceAboutAllThatCannotBeRead) {
    std::filesystem::remove(folder.host() / "from/a");
    // A folder where a file is expected, which cannot be read as one.
    std::filesystem::create_directory(folder.host() / "from/c");
    names.push_back(u"c");
    std::vector<CopyFileJob::Skipped> unreadable;
    const auto answer = [&](bool goesOn) {
        onBegin = [&, goesOn](const auto& files) {
            unreadable = files;
            return goesOn;
        };
        return copy();
    };
    EXPECT_EQ(answer(false), kJobCancelled);
    // A no at the beginning keeps back even b, which could be read.
    EXPECT_FALSE(std::filesystem::exists(folder.host() / "to/b"));
    EXPECT_EQ(answer(true), kJobDone);
    EXPECT_EQ(folder.read("to/b"), "new b");
    EXPECT_THAT(unreadable,
                ElementsAre(CopyFileJob::Skipped{folder.path(u"from\\a"), FET_MissingFile},
                            CopyFileJob::Skipped{folder.path(u"from\\c"), FET_BusyFile}));
    EXPECT_THAT(asked, IsEmpty());
    // What was known before the beginning is not repeated among the skipped files.
    EXPECT_THAT(job->skipped(), IsEmpty());
}

TEST_F(CopyFiles, TryAgainLeaveOutOrEnd) {
    const auto vanish = [&] {
        // onBegin runs after the plan is made, so the file is counted as readable and then missing
        // when its turn comes. remove() returns true if the file was there, which lets the copy
        // begin.
        onBegin = [&](const auto&) { return std::filesystem::remove(folder.host() / "from/a"); };
        return copy();
    };
    onFailure = [&] {
        folder.write("from/a", "back");
        return Failure::retry;
    };
    EXPECT_EQ(vanish(), kJobDone);
    EXPECT_EQ(folder.read("to/a"), "back");

    // Clears the copies of the first round, which would otherwise raise questions about replacing.
    std::filesystem::remove_all(folder.host() / "to");
    std::filesystem::create_directory(folder.host() / "to");
    onFailure = [] { return Failure::skip; };
    EXPECT_EQ(vanish(), kJobDone);
    EXPECT_THAT(job->skipped(),
                ElementsAre(CopyFileJob::Skipped{folder.path(u"from\\a"), FET_MissingFile}));
    EXPECT_EQ(folder.read("to/b"), "new b");

    std::filesystem::remove(folder.host() / "to/b");
    folder.write("from/a");
    onFailure = [] { return Failure::cancel; };
    EXPECT_EQ(vanish(), kJobCancelled);
    // a comes before b, so cancelling at a means that b is not reached.
    EXPECT_FALSE(std::filesystem::exists(folder.host() / "to/b"));
}

TEST_F(CopyFiles, TellOnceOfAFolderThatIsGone) {
    for (const char* const name : {"from/deep/1", "from/deep/2", "from/deep/3"}) folder.write(name);
    names = {u"deep\\1", u"deep\\2", u"deep\\3", u"b"};
    std::filesystem::create_directory(folder.host() / "to/deep");
    const auto move = [&](const char* from) {
        onBegin = [this, from](const auto&) {
            std::filesystem::rename(folder.host() / from, folder.host() / "elsewhere");
            return true;
        };
        return copy();
    };
    EXPECT_EQ(move("from/deep"), kJobDone);
    EXPECT_THAT(asked, ElementsAre("failed deep"));
    EXPECT_EQ(lastError, ERROR_PATH_NOT_FOUND);
    // Three files were in the folder, but it is asked about and listed once, under its own name.
    EXPECT_EQ(job->skipped().size(), 1u);
    EXPECT_EQ(folder.read("to/b"), "new b");

    asked.clear();
    names = {u"a", u"b"};
    // Puts the folder back and frees the name "elsewhere" for the next move.
    std::filesystem::rename(folder.host() / "elsewhere", folder.host() / "from/deep");
    // onFailure still says skip, but without a destination the copy ends all the same.
    EXPECT_EQ(move("to"), kJobCancelled);
    EXPECT_THAT(asked, ElementsAre("failed to"));
    EXPECT_EQ(lastError, ERROR_NOT_READY);
}

TEST_F(CopyFiles, TellOfTheDiskAndNotOfTheFileThatFailsRightBeforeItIsGone) {
    const SecondDisk stick(folder.host() / "from/Stick");
    if (!stick.isAnother()) GTEST_SKIP() << "there is no second disk";
    for (const char* const name : {"1", "2"}) folder.write(std::string("from/Stick/") + name, "x");
    names = {u"Stick\\1", u"Stick\\2", u"b"};
    std::filesystem::create_directory(folder.host() / "to/Stick");
    const BadSector sector(stick.content() / "1", 0);
    // Unplugs the disk once the bad sector has been read, so the read error comes first and the
    // loss of the disk after it. The stop token ends the wait if the copy never reads the sector;
    // otherwise the join at the end of the test would hang.
    const std::jthread owner([&](const std::stop_token& stop) {
        while (sector.reads() == 0 && !stop.stop_requested()) std::this_thread::yield();
        stick.unplug();
    });
    EXPECT_EQ(copy(), kJobDone);
    EXPECT_THAT(asked, ElementsAre("failed Stick"));
    EXPECT_EQ(lastError, ERROR_PATH_NOT_FOUND);
    EXPECT_EQ(folder.read("to/b"), "new b");
}

TEST_F(CopyFiles, MayGoWhileAQuestionIsOpen) {
    folder.write("to/a", "old a");
    onReplace = [&] {
        // The client closes while its dialog is up.
        job->Cancel();
        return RRT_Yes;
    };
    EXPECT_EQ(copy(), kJobCancelled);
    EXPECT_EQ(folder.read("to/a"), "old a");
}

}  // namespace
}  // namespace tovan::engine
