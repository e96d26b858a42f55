#pragma once

#include <optional>

#include "platform/window/procedure.h"

/// What DoModal() is made of.
namespace tovan {

/// Keeps the user from a window until it goes; then the keyboard returns to where it was.
class OwnerPause {
  public:
    /// The window may be one inside of the owner.
    explicit OwnerPause(HWND owner);
    ~OwnerPause();
    OwnerPause(const OwnerPause&) = delete;
    OwnerPause& operator=(const OwnerPause&) = delete;

  private:
    HWND focus_;
    /// None when the window took no input before.
    HWND owner_;
};

/// A modal dialog, known to EndDialog() as long as this exists. Dialogs of one thread nest.
class ModalRun {
  public:
    explicit ModalRun(HWND dialog);
    ~ModalRun();
    ModalRun(const ModalRun&) = delete;
    ModalRun& operator=(const ModalRun&) = delete;

    /// Shows the dialog and runs messages until it is ended.
    int untilEnd();
    void end(int result) { result_ = result; }
    /// Nothing while the user has not answered. Afterwards the dialog may still have to wait for
    /// what a message has begun behind it.
    std::optional<int> result() const { return result_; }

    /// On the calling thread; null for a dialog that is not modal.
    static ModalRun* of(HWND dialog);
    /// Of the calling thread; null while it has none.
    static HWND innermostDialog() { return innermost_ ? innermost_->dialog_ : HWND(); }
    /// The window itself or, while it waits for dialogs, the innermost of those. That one cannot
    /// end before a new one has, so it must neither cover it nor take input.
    static HWND ownerFor(HWND wanted);

  private:
    static thread_local ModalRun* innermost_;

    const HWND dialog_;
    ModalRun* const outer_;
    std::optional<int> result_;
};

}  // namespace tovan
