#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "launcher/core/tasks/task_news.h"
#include "platform/dialogs/message_box.h"

namespace tovan::launcher {

/// A dialog that no click has opened: a drive, a disk, another program or a run has come to that.
/// It waits until its user is at its task and free to answer, and is news until then. Who leaves
/// the task puts it off. What still runs on the stack of a click is the answer to that, and comes
/// at once.
struct LateDialog {
    GUID task = kLauncherItself;
    TaskNews::Kind kind = TaskNews::Kind::notice;
    /// For the news.
    std::u16string text;
    /// Whether it still holds; always, if empty.
    std::function<bool()> matters;

    /// Gets the window that the dialog belongs to.
    using Show = std::function<void(HWND owner)>;
    /// Returns when `show` has. False when nobody needs an answer any more.
    bool ask(const Show& show) const;
    /// For what has one answer only. Who tells goes on while it waits, so `show` uses nothing of
    /// theirs.
    void tell(const Show& show) const;
};

// Message boxes, which also go by themselves when they hold no longer.

/// The button, as of MessageBox(); IDCANCEL when nobody needs an answer any more.
int askLate(const LateDialog& question, UINT type,
            std::initializer_list<std::u16string_view> buttons = {});
/// With an OK.
void tellLate(const LateDialog& message, UINT icon = MB_ICONINFORMATION);
inline void tellLate(std::u16string_view text, UINT icon = MB_ICONINFORMATION) {
    tellLate({.text = std::u16string(text)}, icon);
}

}  // namespace tovan::launcher
