/*
 * Builds a dialog window from its description in a resource library and runs it, either modally or
 * in the program's own message loop. DoModal() and create() take the same path: make() creates the
 * hidden window, its controls and the keyboard filter, then start() centres it and sends
 * WM_INITDIALOG. The object keeps only a reference to the description, and one object can be shown
 * again after its window is gone. CenterWindow() and the helpers for numbered controls work on
 * other windows too.
 */
#include "platform/dialogs/dialog.h"

#include <algorithm>
#include <stdexcept>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/list_box.h"
#include "platform/dialogs/dialog_procedure.h"
#include "platform/dialogs/modal_run.h"
#include "platform/drawing/dc.h"
#include "platform/window/input.h"
#include "platform/window/work_area.h"

namespace tovan {

namespace {

[[noreturn]] void fail(const std::u16string& what) {
    throw std::runtime_error(toUtf8(what));
}

const DialogTemplate& descriptionOf(HMODULE library, UINT id) {
    if (const DialogTemplate* found = findDialog(library, id)) return *found;
    fail(format(u"%s has no dialog %u", GetModuleFileName(library), id));
}

/// From quarters of a character's width and eighths of its height.
RECT toPixels(const RECT& units) {
    // Adding half the divisor rounds to the nearest pixel: with characters 7 wide, 5 units give
    // (35 + 2) / 4 = 9. Edges are converted rather than sizes, so controls that touch in the
    // description still touch in pixels.
    const TEXTMETRIC font = MemoryDC().GetTextMetrics();
    const auto across = [&](LONG x) { return (x * font.averageCharWidth + 2) / 4; };
    const auto down = [&](LONG y) { return (y * font.height + 4) / 8; };
    return {across(units.left), down(units.top), across(units.right), down(units.bottom)};
}

void makeControl(HWND dialog, const ControlTemplate& description) {
    const RECT place = toPixels(description.place);
    const HWND control = CreateWindowEx({.className = description.className,
                                         .text = description.text,
                                         .style = description.style,
                                         .x = place.left,
                                         .y = place.top,
                                         .cx = place.width(),
                                         .cy = place.height(),
                                         .parent = dialog,
                                         .id = static_cast<int>(description.id)});
    // The exception passes through make(), which destroys the half-built dialog.
    if (!control) {
        fail(format(u"The control %u of a dialog was not made: %s", description.id,
                    description.className));
    }
    // Entries of anything but a list box go to a combo box, so a description may give entries to
    // these two classes only.
    const bool isListBox = equalIgnoringCase(description.className, u"LISTBOX");
    for (const std::u16string_view entry : description.entries) {
        isListBox ? ListBox(control).addString(entry) : ComboBox(control).addString(entry);
    }
}

}  // namespace

CDialogImpl::CDialogImpl(HMODULE library, UINT id) : description_(descriptionOf(library, id)) {}

// An empty map leaves every message to the procedure of the dialog class. It is static because the
// caller gets a reference.
const MessageMap& CDialogImpl::messages() const {
    static const MessageMap none{};
    return none;
}

WNDCLASSEX& CDialogImpl::windowClass() const {
    return dialogClass();
}

HWND CDialogImpl::create(HWND owner, LPARAM param) {
    make(owner);
    start(param);
    return window_;
}

int CDialogImpl::DoModal(HWND owner, LPARAM param) {
    owner = ModalRun::ownerFor(owner);
    // Once the owner takes input again, so that the keyboard returns there.
    const struct End {
        CDialogImpl& dialog;
        ~End() { DestroyWindow(dialog.window_); }
    } end{*this};
    // Locals are destroyed in reverse order, so the run and this pause go before `end` does. That
    // holds as well when make() or start() throws.
    OwnerPause pause(owner);
    make(owner);
    ModalRun run(window_, owner, pause);
    start(param);
    return run.untilEnd();
}

// Reads the description alone, so it works before there is a window. Icons are STATIC controls too
// and are skipped by their style. A label "&Name" gives "Name".
std::u16string CDialogImpl::firstText() const {
    const auto label = std::ranges::find_if(description_.controls, [](const auto& control) {
        const bool isText = (control.style & SS_TYPEMASK) != SS_ICON;
        return control.className == u"STATIC" && isText && !control.text.empty();
    });
    if (label == description_.controls.end()) return description_.title;
    std::u16string text = label->text;
    std::erase(text, u'&');
    return text;
}

void CDialogImpl::make(HWND owner) {
    const SIZE size = toPixels(RECT::at({}, description_.size)).size();
    const HWND dialog = CWindowImpl::create({.text = description_.title,
                                             .style = description_.style,
                                             .exStyle = WS_EX_CONTROLPARENT,
                                             .cx = size.cx,
                                             .cy = size.cy,
                                             .parent = owner});
    if (!dialog) return;
    // Whoever uses the keyboard in the owner goes on doing so.
    const LRESULT hidden =
        owner ? SendMessage(owner, WM_QUERYUISTATE) : static_cast<LRESULT>(UISF_HIDEFOCUS);
    // The low word says what to do, the high word which flags: without an owner the focus marks
    // start hidden.
    SendMessage(dialog, WM_UPDATEUISTATE, MAKELONG(UIS_SET, static_cast<WORD>(hidden)));
    try {
        for (const ControlTemplate& each : description_.controls) makeControl(dialog, each);
    } catch (...) {
        DestroyWindow(dialog);
        throw;
    }
    // The style is read anew for each message, since a dialog can be turned into a child after
    // create(). A repeated showing replaces the filter of the previous window.
    keys_.emplace([dialog](MSG& message) {
        // A page leaves the keys to the dialog around it.
        return !(GetWindowStyle(dialog) & WS_CHILD) && IsDialogMessage(dialog, message);
    });
}

void CDialogImpl::start(LPARAM param) {
    const HWND dialog = window_;
    CenterWindow(dialog);
    // If the handler leaves the origin alone, the dialog is centred again with its new size; if it
    // moves the window, that place stays.
    const POINT place = GetWindowRect(dialog).origin();
    SendMessage(dialog, WM_INITDIALOG, GetNextDlgTabItem(dialog, {}, false).wparam(), param);
    // It may have another size now.
    if (GetWindowRect(dialog).origin() == place) CenterWindow(dialog);
}

void CenterWindow(HWND window) {
    const HWND owner = GetOwner(window);
    const RECT screen = workAreaOf(owner);
    const RECT around = IsWindowVisible(owner) && !IsIconic(owner) ? GetWindowRect(owner) : screen;
    const SIZE size = GetWindowRect(window).size();
    const auto middle = [](LONG from, LONG to, LONG length, LONG first, LONG last) {
        // For a frame from 100 to 700 and a length of 200 this gives 300. The outer max() comes
        // last, so a window larger than the screen keeps its left or top edge visible.
        return std::max(first, std::min((from + to - length) / 2, last - length));
    };
    POINT at{middle(around.left, around.right, size.cx, screen.left, screen.right),
             middle(around.top, around.bottom, size.cy, screen.top, screen.bottom)};
    // Only an owner that has no owner itself counts as a frame, and only a dialog at least as high
    // as it is moved away. Below is tried before above; without room in either place the dialog
    // stays in the middle.
    const bool hidesFrame = owner && !GetOwner(owner) && size.cy >= around.height();
    // The window manager puts its title bar above the dialog.
    constexpr LONG kTitleBar = 40;
    if (hidesFrame && around.bottom + kTitleBar + size.cy <= screen.bottom) {
        at.y = around.bottom + kTitleBar;
    } else if (hidesFrame && around.top - size.cy - kTitleBar >= screen.top) {
        at.y = around.top - size.cy;
    }
    SetWindowPos(window, {}, RECT::at(at, size), SWP_NOZORDER | SWP_NOACTIVATE);
}

void SetDlgItemText(HWND dialog, int id, std::u16string_view text) {
    SetWindowText(GetDlgItem(dialog, id), text);
}

std::u16string GetDlgItemText(HWND dialog, int id) {
    return GetWindowText(GetDlgItem(dialog, id));
}

void CheckDlgButton(HWND dialog, int id, bool checked) {
    Button(GetDlgItem(dialog, id)).check(checked);
}

bool IsDlgButtonChecked(HWND dialog, int id) {
    return Button(GetDlgItem(dialog, id)).checked();
}

}  // namespace tovan
