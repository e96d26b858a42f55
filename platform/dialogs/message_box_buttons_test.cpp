/*
 * Checks that the help button of a box sends WM_HELP to the owner and answers nothing.
 */
#include "platform/dialogs/message_box_buttons.h"

#include "platform/controls/testing/test_dialog.h"

namespace tovan {
namespace {

using RareButtons = TestDialog;

TEST_F(RareButtons, HelpGoesToTheOwnerAndLeavesTheQuestionOpen) {
    desktop.then([&] {
        const HWND box = GetActiveWindow();
        EXPECT_EQ(GetWindowText(GetDlgItem(box, IDHELP)), u"&Help");
        click(GetDlgItem(box, IDHELP));
        // Only beeps: the last button is IDIGNORE, so Esc and closing have no answer here.
        SendMessage(box, WM_CLOSE);
        click(GetDlgItem(box, IDIGNORE));
    });
    EXPECT_EQ(MessageBox(dialog, u"Not saved.", {}, MB_ABORTRETRYIGNORE | MB_HELP), IDIGNORE);
    EXPECT_THAT(dialog.taken({WM_HELP}), testing::SizeIs(1));
}

}  // namespace
}  // namespace tovan
