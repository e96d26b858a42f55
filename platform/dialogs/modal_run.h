#pragma once

#include <functional>
#include <optional>

#include "platform/window/input_pause.h"

/// What DoModal() is made of.
namespace tovan {

/// Keeps the user from the window that a dialog belongs to.
class OwnerPause {
  public:
    /// The window may be one inside of the owner.
    explicit OwnerPause(HWND owner) { begin(owner); }
    void begin(HWND owner);
    void end() { pause_.reset(); }

  private:
    std::optional<InputPause> pause_;
};

/// For what appears by itself: waits until it would neither cover another dialog nor cut short what
/// its user is doing. Only work on a stack of its own can; any other follows from what they do.
/// False when the program ends first.
[[nodiscard]] bool waitForUser();

/// As long as this exists, the dialogs that are opened on the calling stack can be put off: they
/// vanish without an answer, and come back later as they were. Only a stack of its own can wait for
/// that.
class [[nodiscard]] PostponableDialogs {
  public:
    /// Waits until a dialog that was put off may come back, and returns the window that it belongs
    /// to from then on; none when it ends instead, as by its close button. Throws when nobody needs
    /// an answer any more. Without this function the dialogs have to stay.
    using ComeBack = std::function<HWND()>;
    struct Manner {
        ComeBack comeBack;
        /// Also for what matters more; see ModalRun::clearWay().
        bool makesWay = false;
    };

    explicit PostponableDialogs(ComeBack comeBack, bool makesWay = false);
    ~PostponableDialogs();
    PostponableDialogs(const PostponableDialogs&) = delete;
    PostponableDialogs& operator=(const PostponableDialogs&) = delete;

    /// That of the calling stack; empty where dialogs have to stay.
    static Manner current();

  private:
    const void* const stack_;
    const Manner manner_;
};

/// Puts off the dialog that waits for the user. False when there is none, or it has to stay.
bool putOffDialog();

/// A modal dialog, known to EndDialog() as long as this exists. Any of a thread's dialogs may end
/// first, but none under a dialog that it has opened, or under one of its own handlers.
class ModalRun {
  public:
    ModalRun(HWND dialog, HWND owner, OwnerPause& pause);
    ~ModalRun();
    ModalRun(const ModalRun&) = delete;
    ModalRun& operator=(const ModalRun&) = delete;

    /// Shows the dialog and runs messages until it is ended.
    int untilEnd();
    void end(int result) { result_ = result; }
    /// See PostponableDialogs.
    bool putOff();

    /// On the calling thread; null for a dialog that is not modal.
    static ModalRun* of(HWND dialog);
    /// The newest of the calling thread that waits for the user and for no other dialog; none while
    /// there is none.
    static HWND openDialog();
    /// That one, unless it makes way.
    static HWND dialogInTheWay();
    /// Puts it off if it makes way.
    static void clearWay();
    /// The window itself or, while it waits for dialogs, the last of those: it must neither cover
    /// the new one nor take input.
    static HWND ownerFor(HWND wanted);

  private:
    bool isOver() const;
    bool canBePutOff() const;
    void comeBack();

    const HWND dialog_;
    HWND owner_;
    OwnerPause& pause_;
    const PostponableDialogs::Manner manner_ = PostponableDialogs::current();
    bool isPutOff_ = false;
    std::optional<int> result_;
};

}  // namespace tovan
