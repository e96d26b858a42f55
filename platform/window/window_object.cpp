/*
 * Ties an object to the messages of a window. handle() asks the object's message map first and
 * then the procedure that was replaced. Each message in progress has a Running record in a list
 * that starts at the object, which lets currentMessage() find it and lets the destructor tell
 * calls still on a stack that the object is gone.
 */
#include "platform/window/window_object.h"

#include <utility>

#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"

namespace tovan {

/// A message in the middle of being handled. They nest, but on several stacks, so any may end
/// first.
class CWindowImpl::Running {
  public:
    Running(CWindowImpl& by, const MSG& what)
        : object(&by),
          message(what),
          stack(WindowThread::current().waits.stack()),
          outer(std::exchange(by.running_, this)) {}
    Running(const Running&) = delete;
    ~Running() {
        if (!object) return;
        // Searched for, not simply taken off the head, because a record of another coroutine may
        // have been put in front meanwhile.
        Running** place = &object->running_;
        while (*place != this) place = &(*place)->outer;
        *place = outer;
    }

    /// Null once it is gone.
    CWindowImpl* object;
    const MSG message;
    const Coroutine* const stack;
    Running* outer;
};

CWindowImpl::~CWindowImpl() {
    // From here on the records no longer touch the object's list when they end.
    for (Running* running = running_; running; running = running->outer) running->object = nullptr;
    if (!IsWindow(window_) || GetWindowProcedure(window_) != this) return;
    // The virtual functions of the derived class are gone, so the window answers alone from here
    // on.
    SetWindowProcedure(window_, replaced_);
    if (!subclassed_) DestroyWindow(window_);
}

WNDCLASSEX& CWindowImpl::windowClass() const {
    static WNDCLASSEX plain;
    return plain;
}

HWND CWindowImpl::create(CREATESTRUCT description) {
    WNDCLASSEX& kind = windowClass();
    if (!RegisterClassEx(kind)) return {};
    subclassed_ = false;
    replaced_ = kind.procedure;
    description.className = kind.className;
    description.style |= defaultStyle();
    // The handle is not stored here: handle() takes it from the first message that reaches the
    // object.
    description.object = this;
    return CreateWindowEx(description);
}

bool CWindowImpl::subclass(HWND window) {
    if (window_ || !IsWindow(window)) return false;
    window_ = window;
    subclassed_ = true;
    replaced_ = SetWindowProcedure(window, this);
    return true;
}

HWND CWindowImpl::unsubclass() {
    if (!window_ || GetWindowProcedure(window_) != this) return {};
    SetWindowProcedure(window_, std::exchange(replaced_, &defaultWindowProcedure));
    return std::exchange(window_, HWND());
}

const MSG& CWindowImpl::currentMessage() const {
    // Another coroutine's message may be nearer the head, so the newest record of the caller's own
    // stack counts. Call this only while such a message is being handled; otherwise the search
    // runs past the end of the list.
    const Coroutine* const stack = WindowThread::current().waits.stack();
    const Running* running = running_;
    while (running->stack != stack) running = running->outer;
    return running->message;
}

Answer CWindowImpl::ProcessWindowMessage(const MSG& message) {
    Running running(*this, message);
    return messages().answer(*this, running.message);
}

LRESULT CWindowImpl::callReplaced(const MSG& message) {
    return CallWindowProc(replaced_, message);
}

LRESULT CWindowImpl::handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    if (!window_) window_ = window;
    // Kept here: the object may be gone when its handler or the replaced procedure returns.
    const WNDPROC replaced = replaced_;
    Running running(*this, {window, message, wparam, lparam});
    const Answer own = messages().answer(*this, running.message);
    const LRESULT result = own ? *own : CallWindowProc(replaced, running.message);
    // No member may be read before this test of the record, since the object may have been
    // deleted.
    if (message == WM_NCDESTROY && running.object) letGo();
    return result;
}

void CWindowImpl::letGo() {
    const HWND window = std::exchange(window_, HWND());
    replaced_ = &defaultWindowProcedure;
    // Read before OnFinalMessage(), which may end an object that its window doesn't own.
    const bool owned = ownedByWindow_;
    OnFinalMessage(window);
    if (owned) delete this;
}

}  // namespace tovan
