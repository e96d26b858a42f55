/*
 * Runs real copies between temporary folders, with a scripted user on an in-memory desktop. Each
 * test queues its key presses through answer() before it calls copy(), because copy() blocks until
 * the copying is over. The files' contents, "new" or "old", then show what was replaced.
 */
#include "platform/shell/copy_window.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <thread>

#include "platform/dialogs/dialog.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

class CopyWindow : public testing::Test {
  protected:
    // Copying the folder `from` into `to` lands in `to/from`, so all three files meet an older
    // one.
    CopyWindow() {
        for (const char* name : {"a", "b", "c"}) {
            folder_.write(std::string("from/") + name, "new");
            folder_.write(std::string("to/from/") + name, "old");
        }
    }

    bool copy() {
        const std::vector<std::u16string> sources{folder_.path(u"from")};
        return SHCopyFiles(owner_, sources, folder_.path(u"to"));
    }
    /// Does this as soon as the user is asked something.
    void answer(std::function<void()> step) {
        // Queues itself again until the active window has a Yes button, which the progress window
        // lacks.
        desktop_.then([=, this] { GetDlgItem(GetActiveWindow(), IDYES) ? step() : answer(step); });
    }
    std::string result() const {
        return folder_.read("to/from/a") + folder_.read("to/from/b") + folder_.read("to/from/c");
    }

    TemporaryFolder folder_;
    MemoryDesktop desktop_;
    TestWindow owner_{popup({0, 0, 600, 400})};
};

TEST_F(CopyWindow, ReplacesOnlyWhatTheUserSaysSo) {
    // One is replaced; a single answer keeps the others.
    answer([&] {
        EXPECT_FALSE(IsWindowEnabled(owner_));
        // The second answer is queued before the key that settles the first question.
        answer([&] {
            desktop_.tap('D', {VK_MENU});
            desktop_.tap('K', {VK_MENU});
        });
        desktop_.tap('R', {VK_MENU});
    });
    // Files kept by choice do not make the copy a failure.
    EXPECT_TRUE(copy());
    EXPECT_EQ(result(), "newoldold");
    EXPECT_TRUE(IsWindowEnabled(owner_));
}

TEST_F(CopyWindow, TellsWhatCannotBeCopied) {
    std::filesystem::remove_all(folder_.host() / "to/from");
    // A named pipe stands in for a file that cannot be copied.
    mkfifo((folder_.host() / "from/b2").c_str(), 0600);
    answer([&] { desktop_.tap('L', {VK_MENU}); });
    EXPECT_FALSE(copy());
    EXPECT_EQ(result(), "newnewnew");
}

TEST_F(CopyWindow, EndsWithoutAnAnswer) {
    answer([&] { desktop_.tap(VK_ESCAPE); });
    EXPECT_FALSE(copy());
    answer([&] { PostQuitMessage(3); });
    EXPECT_FALSE(copy());
    // The quit message must survive the inner loop, so that the program's own loop still ends with
    // its code.
    EXPECT_EQ(MessageLoop::run(), 3);
    EXPECT_EQ(result(), "oldoldold");
}

}  // namespace
}  // namespace tovan
