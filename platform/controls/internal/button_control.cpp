/*
 * Runs the window class "BUTTON": push buttons, check boxes, radio buttons, group boxes and
 * owner-drawn buttons, told apart by the type bits of the window's style. Handlers for mouse,
 * keyboard and BM_ messages change a few flags and ask for a redraw, and paint turns the flags
 * into a ButtonLook for the painters. The mouse, Space and BM_CLICK end in click(), which sets the
 * marks of the automatic types and then tells the owner. A push button with the focus can stand in
 * for its dialog's default button until the focus leaves.
 */
#include "platform/controls/internal/button_control.h"

#include <utility>

#include "platform/dialogs/dialog.h"
#include "platform/dialogs/dialog_procedure.h"
#include "platform/window/input.h"
#include "platform/window/window.h"

namespace tovan {

namespace {

// CS_DBLCLKS is what brings WM_LBUTTONDBLCLK. Without it the second of two quick clicks would come
// as a plain press and pressTwice would not run.
const ControlClass<ButtonControl> kButtonClass({
    .className = u"BUTTON",
    .style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW,
});

}  // namespace

const MessageMap& ButtonControl::messages() const {
    // Built at the first call and shared by all buttons, so it holds pointers to members and
    // nothing of a single button.
    static const MessageMap map(
        {
            on<WM_CREATE>(&ButtonControl::created),
            on<WM_LBUTTONDOWN>(&ButtonControl::press),
            on<WM_LBUTTONDBLCLK>(&ButtonControl::pressTwice),
            on<WM_MOUSEMOVE>(&ButtonControl::followMouse),
            on<WM_LBUTTONUP>(&ButtonControl::release),
            on<WM_CAPTURECHANGED>(&ButtonControl::loseMouse),
            on<WM_KEYDOWN>(&ButtonControl::pressKey),
            on<WM_KEYUP>(&ButtonControl::releaseKey),
            on<WM_SETFOCUS>(&ButtonControl::focusCame),
            on<WM_KILLFOCUS>(&ButtonControl::focusLeft),
            on<WM_NCHITTEST>(&ButtonControl::hitTest),
            on<WM_GETDLGCODE>(&ButtonControl::wantedKeys),
            on<BM_CLICK>(&ButtonControl::clickByProgram),
            on<BM_GETCHECK>(&ButtonControl::checkState),
            on<BM_SETCHECK>(&ButtonControl::setCheck),
            on<BM_GETSTATE>(&ButtonControl::state),
            on<BM_SETSTATE>(&ButtonControl::showPressed),
            on<BM_SETSTYLE>(&ButtonControl::setType),
        },
        commonMessages());
    return map;
}

bool ButtonControl::isRadioButton() const {
    return type() == BS_RADIOBUTTON || type() == BS_AUTORADIOBUTTON;
}

Answer ButtonControl::created() {
    // What the frame surrounds belongs to others.
    if (type() == BS_GROUPBOX) ModifyStyleEx(window(), 0, WS_EX_TRANSPARENT);
    return passOn();
}

// Painting

ButtonLook ButtonControl::look() const {
    return {.text = text(),
            .enabled = enabled(),
            .hot = hot(),
            .pressed = pressed(),
            .checked = checked_,
            .focusMark = showsFocus(),
            .mnemonics = showsMnemonics()};
}

void ButtonControl::paint(DC& dc) {
    const RECT area = client();
    const ButtonLook state = look();
    switch (type()) {
        case BS_OWNERDRAW:
            return letOwnerPaint(dc);
        case BS_GROUPBOX:
            // Paints the ground behind the title alone. The rest of the box is transparent and
            // shows what lies within the frame.
            paintGround(dc, groupTitle(dc, area, state), WM_CTLCOLORSTATIC);
            return paintGroupBox(dc, area, state);
        case BS_CHECKBOX:
        case BS_AUTOCHECKBOX:
            paintGround(dc, area, WM_CTLCOLORSTATIC);
            return paintCheckBox(dc, area, state);
        case BS_RADIOBUTTON:
        case BS_AUTORADIOBUTTON:
            paintGround(dc, area, WM_CTLCOLORSTATIC);
            return paintRadioButton(dc, area, state);
        default:
            paintGround(dc, area, WM_CTLCOLORBTN);
            return paintPushButton(dc, area, state, type() == BS_DEFPUSHBUTTON);
    }
}

void ButtonControl::letOwnerPaint(DC& dc) {
    paintGround(dc, client(), WM_CTLCOLORBTN);
    UINT state = 0;
    if (pressed()) state |= ODS_SELECTED;
    if (!enabled()) state |= ODS_DISABLED;
    if (hot()) state |= ODS_HOTLIGHT;
    if (focused()) state |= ODS_FOCUS;
    // Tells an owner that the button has the focus but that its mark is not to be shown now.
    if (focused() && !showsFocus()) state |= ODS_NOFOCUSRECT;
    DRAWITEMSTRUCT button{
        .type = ODT_BUTTON, .action = ODA_DRAWENTIRE, .state = state, .dc = &dc, .rect = client()};
    askOwner(button);
}

// Mouse and keyboard

void ButtonControl::press() {
    // held_ is set last, because moving the focus and the capture sends messages, and a
    // loseMouse() among them would clear it again.
    SetFocus(window());
    SetCapture(window());
    held_ = over_ = true;
    redraw();
}

Answer ButtonControl::followMouse(unsigned, POINT mouse) {
    // Redraws only when the mouse crosses the edge. Dragged off the button it looks released,
    // dragged back it looks pressed again, and held_ stays set throughout.
    if (held_ && over_ != client().contains(mouse)) {
        over_ = !over_;
        redraw();
    }
    return passOn();
}

void ButtonControl::release(unsigned, POINT mouse) {
    // A release that no press on this button came before, such as the one after BN_DOUBLECLICKED,
    // does nothing.
    if (!held_) return;
    ReleaseCapture();
    loseMouse();
    // Comes last, so the owner finds a button that is already released. Letting go outside the
    // button calls the click off.
    if (client().contains(mouse)) click();
}

void ButtonControl::pressTwice() {
    // Other buttons take the double click as a second press, so two quick clicks on an automatic
    // check box turn it twice.
    const bool tells = type() == BS_OWNERDRAW || has(BS_NOTIFY);
    if (tells) {
        command(BN_DOUBLECLICKED);
    } else {
        press();
    }
}

Answer ButtonControl::pressKey(int key, LPARAM) {
    if (key != VK_SPACE) return passOn();
    // The click waits until the key goes up; repeated key-down messages merely set the flag again.
    keyHeld_ = true;
    redraw();
    return 0;
}

Answer ButtonControl::releaseKey(int key, LPARAM) {
    // Space may have been pressed while another window had the focus; such a release is no click
    // here.
    if (key != VK_SPACE || !keyHeld_) return passOn();
    loseMouse();
    click();
    return 0;
}

void ButtonControl::loseMouse() {
    held_ = keyHeld_ = false;
    redraw();
}

Answer ButtonControl::focusCame() {
    if (type() == BS_PUSHBUTTON) becomeDefault();
    if (has(BS_NOTIFY)) command(BN_SETFOCUS);
    return passOn();
}

Answer ButtonControl::focusLeft() {
    // Asks held_ first, so that a capture which belongs to another window is left alone.
    if (held_) ReleaseCapture();
    loseMouse();
    giveDefaultBack();
    if (has(BS_NOTIFY)) command(BN_KILLFOCUS);
    return passOn();
}

Answer ButtonControl::hitTest() {
    // Lets mouse messages through to the windows that the frame surrounds.
    return type() == BS_GROUPBOX ? Answer(HTTRANSPARENT) : passOn();
}

LRESULT ButtonControl::wantedKeys() const {
    switch (type()) {
        case BS_PUSHBUTTON:
            return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
        case BS_DEFPUSHBUTTON:
            return DLGC_BUTTON | DLGC_DEFPUSHBUTTON;
        case BS_RADIOBUTTON:
        case BS_AUTORADIOBUTTON:
            return DLGC_BUTTON | DLGC_RADIOBUTTON;
        case BS_GROUPBOX:
            return DLGC_STATIC;
        default:
            return DLGC_BUTTON;
    }
}

// What owners ask for

void ButtonControl::clickByProgram() {
    // SendMessage reaches disabled windows too, so this has to ask. The two messages then take the
    // path of a real click, with focus and capture.
    if (!enabled()) return;
    SendMessage(window(), WM_LBUTTONDOWN);
    SendMessage(window(), WM_LBUTTONUP);
}

void ButtonControl::setCheck(bool checked) {
    if (isPushButton() || type() == BS_GROUPBOX || type() == BS_OWNERDRAW) return;
    // The Tab key leads to the one that is chosen.
    if (isRadioButton()) ModifyStyle(window(), WS_TABSTOP, checked ? WS_TABSTOP : 0);
    if (std::exchange(checked_, checked) != checked) redraw();
}

LRESULT ButtonControl::state() const {
    return checkState() | (pressed() ? BST_PUSHED : 0) | (focused() ? BST_FOCUS : 0);
}

void ButtonControl::showPressed(bool pressed) {
    if (std::exchange(shownPressed_, pressed) != pressed) redraw();
}

void ButtonControl::setType(WPARAM style, LPARAM) {
    ModifyStyle(window(), BS_TYPEMASK, static_cast<DWORD>(style) & BS_TYPEMASK);
}

void ButtonControl::click() {
    // The mark changes before the command goes out, so an owner that asks for it while handling
    // BN_CLICKED gets the new one. BS_CHECKBOX and BS_RADIOBUTTON leave the mark to the owner.
    if (type() == BS_AUTOCHECKBOX) setCheck(!checked_);
    if (type() == BS_AUTORADIOBUTTON) checkAloneInGroup();
    command(BN_CLICKED);
}

void ButtonControl::becomeDefault() {
    // DM_GETDEFID lies in the WM_USER range, where another class may give the same number another
    // meaning, so only a dialog is asked.
    if (GetClassName(parent()) != dialogClass().className) return;
    const auto answer = static_cast<std::uintptr_t>(SendMessage(parent(), DM_GETDEFID));
    if (HIWORD(answer) != DC_HASDEFID) return;
    replacedDefault_ = GetDlgItem(parent(), LOWORD(answer));
    SendMessage(replacedDefault_, BM_SETSTYLE, BS_PUSHBUTTON);
    setType(BS_DEFPUSHBUTTON, true);
}

void ButtonControl::giveDefaultBack() {
    // Emptied at once, so a second call does nothing. If the type has been changed in the
    // meantime, both buttons keep what they have.
    const HWND before = std::exchange(replacedDefault_, HWND());
    if (!before || type() != BS_DEFPUSHBUTTON) return;
    setType(BS_PUSHBUTTON, true);
    SendMessage(before, BM_SETSTYLE, BS_DEFPUSHBUTTON);
}

void ButtonControl::checkAloneInGroup() {
    setCheck(true);
    const HWND dialog = parent();
    // Goes round the group until it is back at this button. Members that do not answer with
    // DLGC_RADIOBUTTON, such as check boxes, keep their marks.
    for (HWND other = GetNextDlgGroupItem(dialog, window(), false); other && other != window();
         other = GetNextDlgGroupItem(dialog, other, false)) {
        if (SendMessage(other, WM_GETDLGCODE) & DLGC_RADIOBUTTON) SendMessage(other, BM_SETCHECK);
    }
}

}  // namespace tovan
