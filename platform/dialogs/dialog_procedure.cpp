/*
 * Gives dialogs the behaviour that their own message maps leave open. For each message
 * DialogProcedure makes a short-lived DialogAnswers, which holds nothing but the window handle,
 * and asks its map; what stays unanswered goes to DefWindowProc(). Which button is the default is
 * stored in the buttons' own styles and looked up there each time.
 */
#include "platform/dialogs/dialog_procedure.h"

#include "platform/controls/button.h"
#include "platform/dialogs/dialog.h"
#include "platform/window/input.h"

namespace tovan {

namespace {

/// A dialog while it answers one message.
class DialogAnswers final : public MessageTarget {
  public:
    explicit DialogAnswers(HWND dialog) : dialog_(dialog) {}
    static const MessageMap& messages();

  private:
    // Sent as a command so that the dialog's own map can answer it first and keep the dialog open.
    void close() { SendMessage(dialog_, WM_COMMAND, IDCANCEL); }
    Answer command(int id, int code, HWND control);
    bool erase(DC& dc);
    void focusCame();
    LRESULT defaultButton() const;
    void setDefaultButton(WPARAM id, LPARAM);

    HWND findDefaultButton() const;

    const HWND dialog_;
};

const MessageMap& DialogAnswers::messages() {
    static const MessageMap map{
        on<WM_CLOSE>(&DialogAnswers::close),
        on<WM_COMMAND>(&DialogAnswers::command),
        on<WM_ERASEBKGND>(&DialogAnswers::erase),
        on<WM_SETFOCUS>(&DialogAnswers::focusCame),
        on<DM_GETDEFID>(&DialogAnswers::defaultButton),
        on<DM_SETDEFID>(&DialogAnswers::setDefaultButton),
    };
    return map;
}

Answer DialogAnswers::command(int id, int code, HWND control) {
    // Controls have other codes for what is no click.
    const bool given = code == BN_CLICKED || !control;
    // A page is not ended, but the dialog around it.
    const bool isPage = GetWindowStyle(dialog_) & WS_CHILD;
    // A command without a control, such as the one from close(), counts as given whatever its
    // code.
    if (!given || isPage || id < IDOK || id > IDNO) return passOn();
    EndDialog(dialog_, id);
    return 0;
}

bool DialogAnswers::erase(DC& dc) {
    // The dialog is asked for its own brush, so its map can choose the ground.
    const LRESULT brush =
        SendMessage(dialog_, WM_CTLCOLORDLG, dc.handle().wparam(), dialog_.lparam());
    dc.FillRect(GetClientRect(dialog_), Brush(HBRUSH::from(static_cast<std::uintptr_t>(brush))));
    return true;
}

void DialogAnswers::focusCame() {
    const HWND first = GetNextDlgTabItem(dialog_, {}, false);
    // A button that has the focus is what Enter presses.
    const bool isButton = SendMessage(first, WM_GETDLGCODE) & DLGC_UNDEFPUSHBUTTON;
    const HWND preset = isButton ? findDefaultButton() : HWND();
    focusDialogControl(preset ? preset : first);
}

HWND DialogAnswers::findDefaultButton() const {
    HWND button = GetFirstChild(dialog_);
    while (button && !(SendMessage(button, WM_GETDLGCODE) & DLGC_DEFPUSHBUTTON)) {
        button = GetNextSibling(button);
    }
    return button;
}

LRESULT DialogAnswers::defaultButton() const {
    const HWND button = findDefaultButton();
    // For button 1 the answer is 0x534B0001; without a default button it is 0.
    return button ? MAKELONG(static_cast<WORD>(GetDlgCtrlID(button)), DC_HASDEFID) : 0;
}

void DialogAnswers::setDefaultButton(WPARAM id, LPARAM) {
    // The old button must lose its style first. With the new one marked already,
    // findDefaultButton() could return that one, if it stands earlier, and take the style away
    // again.
    SendMessage(findDefaultButton(), BM_SETSTYLE, BS_PUSHBUTTON, true);
    SendMessage(GetDlgItem(dialog_, static_cast<int>(id)), BM_SETSTYLE, BS_DEFPUSHBUTTON, true);
}

class DialogProcedure final : public WindowProcedure {
  public:
    LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) override {
        DialogAnswers dialog(window);
        const Answer own =
            DialogAnswers::messages().answer(dialog, {window, message, wparam, lparam});
        return own ? *own : DefWindowProc(window, message, wparam, lparam);
    }
};

}  // namespace

WNDCLASSEX& dialogClass() {
    // Static, because the window class keeps a pointer to it.
    static DialogProcedure procedure;
    static WNDCLASSEX kind{.className = u"#32770",
                           .style = CS_DBLCLKS,
                           .procedure = &procedure,
                           .cursor = Cursor(SystemCursor::arrow)};
    return kind;
}

}  // namespace tovan
