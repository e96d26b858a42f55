/*
 * Reads and changes the links between windows: parent, owner, children and the neighbours above
 * and below. Lookups go through with() and hand back handles, empty where a link leads nowhere.
 * SetParent() is the one function that changes the tree, and its steps depend on their order,
 * because siblingsOf() picks the list by the parent that is set at that moment.
 */
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/window/internal/activation.h"
#include "platform/window/internal/other_processes.h"
#include "platform/window/internal/painting.h"
#include "platform/window/internal/picture.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

/// Who is inside of whom, and above whom.
namespace tovan {

namespace {

HWND handleOf(const WindowData* window) {
    return window ? window->handle : HWND();
}

WindowList& siblingsOf(WindowData& window) {
    return window.parent ? window.parent->children : window.thread->topLevels;
}

}  // namespace

// A window without a parent answers with its owner, so a result does not prove that the window
// lies inside another.
HWND GetParent(HWND window) {
    return with(window,
                [](WindowData& data) { return data.parent ? data.parent->handle : data.owner; });
}

HWND SetParent(HWND window, HWND parent) {
    return with(window, [&](WindowData& data) {
        const HWND before = handleOf(data.parent);
        WindowData* next = WindowThread::ownWindow(parent);
        // An empty handle makes the window top-level, but a handle that ownWindow() does not find
        // is refused. So is a circle: if B is inside A, putting A into B fails.
        const bool possible = next ? next != &data && !next->isInside(data) : !parent;
        if (!possible) {
            SetLastError(ERROR_INVALID_PARAMETER);
            return HWND();
        }
        if (next == data.parent) return before;
        if (data.visible()) uncover(data, data.place);
        siblingsOf(data).remove(data);
        // data.parent is still the old one here: a window that was top-level gives up its entry
        // and its picture.
        if (!data.parent) {
            TopLevels::all().remove(window);
            data.picture.reset();
        }
        data.parent = next;
        siblingsOf(data).insert(data, nullptr);
        invalidate(data, data.bounds(), true, Spread::children);
        tellDesktop(data);
        return before;
    });
}

HWND GetOwner(HWND window) {
    return with(window, [](WindowData& data) { return data.owner; });
}

HWND GetTopLevelWindow(HWND window) {
    return with(window, [](WindowData& data) { return data.topLevel().handle; });
}

bool IsChild(HWND ancestor, HWND window) {
    return with(window, [&](WindowData& data) {
        const WindowData* outer = WindowThread::ownWindow(ancestor);
        return outer && data.isInside(*outer);
    });
}

HWND GetFirstChild(HWND window) {
    return with(window, [](WindowData& data) { return handleOf(data.children.top()); });
}

HWND GetNextSibling(HWND window) {
    return with(window, [](WindowData& data) { return handleOf(data.below); });
}

HWND GetPreviousSibling(HWND window) {
    return with(window, [](WindowData& data) { return handleOf(data.above); });
}

// Looks at direct children only; if two share the number, the first in the list wins.
HWND GetDlgItem(HWND parent, int id) {
    return with(parent, [&](WindowData& data) {
        for (const WindowData& child : data.children) {
            if (child.id == id) return child.handle;
        }
        return HWND();
    });
}

HWND FindWindow(std::u16string_view className) {
    const HWND own = TopLevels::all().find(className);
    return own ? own : findInOtherProcesses(className);
}

}  // namespace tovan
