#include "engine/disclib/copy_file_job.h"

#include <gmock/gmock.h>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {
namespace {

using testing::ElementsAre;
using Failure = CopyDecisions::Failure;

/// Copies "from" to "to", and is asked about what stands in the way.
class CopyFiles : public testing::Test {
  protected:
    CopyFiles() {
        folder.write("from/a", "new a");
        folder.write("from/b", "new b");
        std::filesystem::create_directory(folder.host() / "to");
    }

    HRESULT copy(bool keepsUnchanged = false) {
        std::vector<CopyPlace> places;
        for (const char16_t* name : {u"a", u"b"}) {
            places.push_back({folder.path(u"from\\") + name, folder.path(u"to\\") + name});
        }
        job = std::make_unique<CopyFileJob>(
            places, keepsUnchanged,
            CopyFileJob::Questions{
                .replace = [&](const std::u16string& target) { return replace(target); },
                .failed = [&](LONG, const std::u16string& path) { return fail(path); }});
        EXPECT_EQ(job->Start(Operation::write), S_OK);
        MessageLoop::runUntil([&] { return job->Poll() != kJobRunning; });
        return job->Poll();
    }

    TemporaryFolder folder;
    std::unique_ptr<CopyFileJob> job;
    std::vector<std::string> asked;
    std::function<ReplaceResultType()> onReplace = [] { return RRT_No; };
    std::function<Failure()> onFailure = [] { return Failure::skip; };

  private:
    ReplaceResultType replace(const std::u16string& target) {
        asked.push_back("replace " + nameOf(target));
        return onReplace();
    }
    Failure fail(const std::u16string& path) {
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
    EXPECT_THAT(asked, ElementsAre("replace a", "replace b"));
    EXPECT_EQ(folder.read("to/a"), "old a");
    onReplace = [] { return RRT_YesToAll; };
    EXPECT_EQ(copy(), kJobDone);
    EXPECT_EQ(asked.size(), 3u);
    EXPECT_EQ(folder.read("to/b"), "new b");
    EXPECT_EQ(folder.read("to/own"), "own");
}

TEST_F(CopyFiles, LeaveAloneWhatIsThereAlready) {
    EXPECT_EQ(copy(), kJobDone);
    // Of the same size, and a moment later.
    const auto changed = folder.write("from/b", "NEW B");
    last_write_time(changed,
                    last_write_time(folder.host() / "to/b") + std::chrono::milliseconds(500));
    permissions(folder.host() / "from/a", std::filesystem::perms::owner_read);
    EXPECT_EQ(copy(true), kJobDone);
    EXPECT_THAT(asked, ElementsAre("replace b"));
    EXPECT_EQ(status(folder.host() / "to/a").permissions(), std::filesystem::perms::owner_read);
}

TEST_F(CopyFiles, TryAgainLeaveOutOrEnd) {
    std::filesystem::remove(folder.host() / "from/a");
    onFailure = [&] {
        folder.write("from/a", "back");
        return Failure::retry;
    };
    EXPECT_EQ(copy(), kJobDone);
    EXPECT_EQ(folder.read("to/a"), "back");

    std::filesystem::remove_all(folder.host() / "to");
    std::filesystem::create_directory(folder.host() / "to");
    std::filesystem::remove(folder.host() / "from/a");
    onFailure = [] { return Failure::skip; };
    EXPECT_EQ(copy(), kJobDone);
    EXPECT_THAT(job->skipped(), ElementsAre(CopyFileJob::Skipped{folder.path(u"from\\a")}));
    EXPECT_EQ(folder.read("to/b"), "new b");

    std::filesystem::remove(folder.host() / "to/b");
    onFailure = [] { return Failure::cancel; };
    EXPECT_EQ(copy(), kJobCancelled);
    EXPECT_FALSE(std::filesystem::exists(folder.host() / "to/b"));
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
