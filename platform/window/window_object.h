#pragma once

#include <utility>

#include "platform/window/message_map.h"
#include "platform/window/window_class.h"

namespace tovan {

/// Something that has a window. It stands wherever a window's handle is asked for.
class CWindow {
  public:
    CWindow() = default;
    explicit CWindow(HWND window) : window_(window) {}

    HWND hwnd() const { return window_; }
    operator HWND() const { return window_; }

  protected:
    HWND window_;
};

/// An object that answers its window's messages: first by its own message map, then by the
/// procedure that it replaced.
///
/// Either create() makes a window for the object, or subclass() puts the object in front of a
/// window that exists. The object must outlive its window, or be owned by it (see `ownedByWindow`);
/// it may be destroyed while it handles a message.
class CWindowImpl : public CWindow, public WindowProcedure, public MessageTarget {
  public:
    CWindowImpl() = default;
    CWindowImpl(const CWindowImpl&) = delete;
    CWindowImpl& operator=(const CWindowImpl&) = delete;
    /// Destroys the window if it is still there, or gives it its old procedure back.
    ~CWindowImpl() override;

    /// Makes the window. Class name and object are filled in here; styles are added to the class's
    /// own defaultStyle().
    HWND create(CREATESTRUCT description);
    bool subclass(HWND window);
    /// Gives the window its old procedure back, if nobody else stands in front of this object.
    HWND unsubclass();

    /// Makes the caller the owner of an object that its window has made for itself. False when the
    /// window doesn't own it.
    bool takeFromWindow() { return std::exchange(ownedByWindow_, false); }

    /// The object in front of a window, if it is of this kind.
    template <class Object = CWindowImpl>
    static Object* of(HWND window) {
        return dynamic_cast<Object*>(IsWindow(window) ? GetWindowProcedure(window) : nullptr);
    }

    /// What the message map makes of a message, without asking the replaced procedure.
    Answer ProcessWindowMessage(const MSG& message);

  protected:
    /// The class of the windows that create() makes; registered at first use. Built once:
    /// `static WNDCLASSEX c{...}; return c;`
    virtual WNDCLASSEX& windowClass() const;
    virtual DWORD defaultStyle() const {
        return WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN;
    }
    virtual const MessageMap& messages() const = 0;
    /// The window is gone; the last call from it.
    virtual void OnFinalMessage(HWND) {}

    /// The message that is being handled.
    const MSG& currentMessage() const;
    /// Lets the replaced procedure handle the current message, or another one.
    LRESULT callReplaced() { return callReplaced(currentMessage()); }
    LRESULT callReplaced(const MSG& message);

    LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) override;

  private:
    template <class Object>
    friend class ObjectMaker;

    class Running;

    void letGo();

    WNDPROC replaced_ = &defaultWindowProcedure;
    Running* running_ = nullptr;
    bool subclassed_ = false;
    bool ownedByWindow_ = false;
};

/// The procedure of a class whose windows make their own object when they are created without one,
/// as a dialog does. The window owns that object.
template <class Object>
class ObjectMaker final : public WindowProcedure {
  public:
    /// `replaced` gets what the objects leave: the superclass's procedure.
    explicit ObjectMaker(WNDPROC replaced = &defaultWindowProcedure) : replaced_(replaced) {}

    LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) override {
        const bool hasObject = GetWindowProcedure(window) != this;
        if (hasObject || message != WM_NCCREATE) {
            return replaced_->handle(window, message, wparam, lparam);
        }
        CWindowImpl* object = new Object;
        object->window_ = window;
        object->replaced_ = replaced_;
        object->ownedByWindow_ = true;
        SetWindowProcedure(window, object);
        return object->handle(window, message, wparam, lparam);
    }

  private:
    WNDPROC replaced_;
};

}  // namespace tovan
