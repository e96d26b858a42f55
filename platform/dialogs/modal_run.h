#pragma once

#include <optional>

#include "platform/window/input_pause.h"

/// What DoModal() is made of.
namespace tovan {

/// Keeps the user from the window that a dialog belongs to.
class OwnerPause {
  public:
    /// The window may be one inside of the owner.
    explicit OwnerPause(HWND owner);

  private:
    std::optional<InputPause> pause_;
};

/// For what appears by itself: waits until it would neither cover another dialog nor cut short what
/// its user is doing. Only work on a stack of its own can; any other follows from what they do.
/// False when the program ends first.
[[nodiscard]] bool waitForUser();

/// A modal dialog, known to EndDialog() as long as this exists. Any of a thread's dialogs may end
/// first, but none under a dialog that it has opened, or under one of its own handlers.
class ModalRun {
  public:
    ModalRun(HWND dialog, HWND owner);
    ~ModalRun();
    ModalRun(const ModalRun&) = delete;
    ModalRun& operator=(const ModalRun&) = delete;

    /// Shows the dialog and runs messages until it is ended.
    int untilEnd();
    void end(int result) { result_ = result; }

    /// On the calling thread; null for a dialog that is not modal.
    static ModalRun* of(HWND dialog);
    /// The newest of the calling thread that waits for the user and for no other dialog; none while
    /// there is none.
    static HWND openDialog();
    /// The window itself or, while it waits for dialogs, the last of those: it must neither cover
    /// the new one nor take input.
    static HWND ownerFor(HWND wanted);

  private:
    bool isOver() const;

    const HWND dialog_;
    const HWND owner_;
    std::optional<int> result_;
};

}  // namespace tovan
