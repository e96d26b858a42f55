/*
 * Brings windows into being and takes them down, with the messages that belong to each step. A new
 * window is linked to its thread and its parent, or to the top-level windows, before it gets its
 * first message. The end runs in two passes over the tree: announceEnd() tells everyone while all
 * is still in place, then end() removes from the inside out. Handlers may destroy windows while a
 * message is being sent, so the code pins a window and checks whether it is gone, or finds it
 * again by its handle.
 */
#include <utility>

#include "platform/base/last_error.h"
#include "platform/window/internal/activation.h"
#include "platform/window/internal/other_processes.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

/// The beginning and the end of windows.
namespace tovan {

namespace {

/// Fills in what the caller has left to the desktop.
void choosePlace(CREATESTRUCT& create) {
    const bool choosesAny = create.x == CW_USEDEFAULT || create.cx == CW_USEDEFAULT;
    const bool overlapped = (create.style & (WS_CHILD | WS_POPUP)) == 0;
    // A work area of 1600 by 1000 at 0, 0 gives a window of 1200 by 750 at 200, 125. A default x
    // or cx also replaces what the caller gave for y or cy. The size comes first, as centring
    // needs it.
    if (choosesAny && overlapped) {
        const RECT area = desktop().screen().workArea;
        if (create.cx == CW_USEDEFAULT) {
            create.cx = area.width() * 3 / 4;
            create.cy = area.height() * 3 / 4;
        }
        if (create.x == CW_USEDEFAULT) {
            create.x = area.left + (area.width() - create.cx) / 2;
            create.y = area.top + (area.height() - create.cy) / 2;
        }
    }
    // Children and popups get 0 for what was left open, as does a y or cy that was left open
    // alone.
    for (LONG* value : {&create.x, &create.y, &create.cx, &create.cy}) {
        if (*value == CW_USEDEFAULT) *value = 0;
    }
}

WindowData& makeWindow(const CREATESTRUCT& create, std::shared_ptr<const RegisteredClass> kind,
                       WindowData* parent) {
    auto* window = new WindowData;
    // Read before the next line moves the class out of kind. A procedure given by the caller goes
    // before that of the class.
    window->procedure = create.object ? create.object : kind->procedure;
    window->kind = std::move(kind);
    // The window counts as hidden until CreateWindowEx() shows it, after WM_CREATE has been
    // answered.
    window->style = create.style & ~WS_VISIBLE;
    window->exStyle = create.exStyle;
    window->id = create.id;
    window->place =
        RECT::at({create.x, create.y}, {std::max(create.cx, 0), std::max(create.cy, 0)});
    window->parent = parent;
    WindowThread& thread = WindowThread::current();
    thread.add(*window);
    if (parent) {
        // New children go to the end of the tab order.
        parent->children.insert(*window, parent->children.bottom());
        window->interfaceState = parent->interfaceState;
    } else {
        window->owner = GetTopLevelWindow(create.parent);
        openToOtherProcesses();
        thread.topLevels.insert(*window, nullptr);
        tellDesktop(*window);
    }
    window->client = clientArea(*window);
    return *window;
}

/// Tells all windows around a child that it has come or will go.
void notifyParents(const WindowData& child, UINT event) {
    const WPARAM what = MAKELONG(static_cast<WORD>(event), static_cast<WORD>(child.id));
    const LPARAM handle = child.handle.lparam();
    const WindowData* window = &child;
    // The first window with WS_EX_NOPARENTNOTIFY ends the climb. All who are told get the id and
    // handle of the child itself, not of the window between.
    while (window->parent && !(window->exStyle & WS_EX_NOPARENTNOTIFY)) {
        const HWND parent = window->parent->handle;
        SendMessage(parent, WM_PARENTNOTIFY, what, handle);
        // The handler may have destroyed the parent, so it is looked up again.
        window = WindowThread::ownWindow(parent);
        if (!window) return;
    }
}

void letGo(WindowData& window) {
    WindowThread& thread = *window.thread;
    thread.timers.killAll(window.handle);
    forgetInput(window);
    if (window.parent) {
        window.parent->children.remove(window);
    } else {
        thread.topLevels.remove(window);
        TopLevels::all().remove(window.handle);
    }
    // Last, as the steps above still need the window's handle and its links.
    thread.remove(window);
}

/// WM_DESTROY goes from the outside to the inside, WM_NCDESTROY the other way.
void announceEnd(WindowData& window) {
    const WindowPin pin(window);
    // Makes DestroyWindow() refuse this window when a handler calls it, and CreateWindowEx()
    // refuse it as a parent.
    window.ending = true;
    SendMessage(window.handle, WM_DESTROY);
    // Goes through handles and looks each one up, as a handler may destroy siblings.
    for (const HWND child : handlesOf(window.children)) {
        if (WindowData* data = WindowThread::ownWindow(child)) announceEnd(*data);
    }
}

void end(WindowData& window) {
    // Set here too for windows that announceEnd() has not been through, such as one that has
    // refused WM_NCCREATE. The loop below ends because each child leaves the list in letGo().
    window.ending = true;
    while (WindowData* child = window.children.top()) end(*child);
    SendMessage(window.handle, WM_NCDESTROY);
    letGo(window);
}

void destroyOwnedWindows(HWND owner) {
    for (const auto& [window, how] : TopLevels::all().list()) {
        if (how.owner == owner) DestroyWindow(window);
    }
}

}  // namespace

HWND CreateWindowEx(const CREATESTRUCT& description) {
    // A copy, as choosePlace() fills it in. WM_NCCREATE and WM_CREATE then show the handlers the
    // place that was chosen.
    CREATESTRUCT create = description;
    auto kind = findWindowClass(create.className);
    if (!kind) {
        SetLastError(ERROR_CANNOT_FIND_WND_CLASS);
        return {};
    }
    WindowData* parent = nullptr;
    if (create.style & WS_CHILD) {
        parent = WindowThread::ownWindow(create.parent);
        // A parent that is ending may have told its children already; a new one would miss
        // WM_DESTROY.
        if (!parent || parent->ending) {
            SetLastError(ERROR_INVALID_WINDOW_HANDLE);
            return {};
        }
    }
    choosePlace(create);

    WindowData& window = makeWindow(create, std::move(kind), parent);
    const WindowPin pin(window);
    const HWND handle = window.handle;
    const auto record = reinterpret_cast<LPARAM>(&create);
    // A refusal here leads only to WM_NCDESTROY, while -1 for WM_CREATE takes the whole way
    // through DestroyWindow().
    if (!SendMessage(handle, WM_NCCREATE, 0, record)) {
        if (!window.gone) end(window);
        return {};
    }
    if (SendMessage(handle, WM_CREATE, 0, record) == -1) {
        DestroyWindow(handle);
        return {};
    }
    // The handler may have destroyed the window and still have answered something other than -1.
    if (window.gone) return {};
    // From here on the parents hear of its end; they are not told about a window that failed
    // earlier.
    window.created = true;
    sendSize(window);
    sendMove(window);
    notifyParents(window, WM_CREATE);
    if (create.style & WS_VISIBLE) ShowWindow(handle, Show::show);
    return window.gone ? HWND() : handle;
}

bool DestroyWindow(HWND window) {
    return with(window, [](WindowData& data) {
        // A second call from a handler ends here, so each window goes through this once.
        if (data.ending) return false;
        data.ending = true;
        destroyOwnedWindows(data.handle);
        if (data.created) notifyParents(data, WM_DESTROY);
        hideForEnd(data);
        announceEnd(data);
        end(data);
        return true;
    });
}

// Sends neither WM_DESTROY nor WM_NCDESTROY. The children go first, as letGo() takes out a single
// window.
void endSilently(WindowData& window) {
    while (WindowData* child = window.children.top()) endSilently(*child);
    letGo(window);
}

bool IsWindow(HWND window) {
    return windowNumbers().find(window) != nullptr;
}

}  // namespace tovan
