/*
 * Asks a question, or shows a notice, in a box that takes its size from the words. OnInitDialog()
 * fills in the texts and hides what is not wanted, and only then calls layOut(), which measures
 * the controls as they are by now. OnAnswer() stores the check box in question_ before it ends the
 * dialog, so dontAsk() can be asked once the window is gone.
 */
#include "launcher/dialogs/ask_dlg.h"

#include "launcher/dialogs/control_helpers.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/drawing/dc.h"

namespace tovan::launcher {
namespace {

enum AskControl { kDontAsk = 148, kQuestion = 149 };

constexpr LONG kMargin = 13;
constexpr LONG kButtonGap = 10;
constexpr LONG kCheckBoxGap = 17;
constexpr LONG kButtonPadding = 16;

// An empty name leaves the template's button alone. Otherwise the button grows to the right if it
// must and never shrinks: a text 70 wide needs 70 + 2 * 16 = 102, so a button of 75 becomes 102
// wide.
void nameButton(HWND dialog, int id, const std::u16string& name) {
    if (name.empty()) return;
    SetDlgItemText(dialog, id, name);
    RECT place = controlPlace(dialog, id);
    const LONG wanted =
        MemoryDC().MeasureText(name, {}, DT_SINGLELINE).width() + 2 * kButtonPadding;
    place.right = std::max(place.right, place.left + wanted);
    placeControl(dialog, id, place);
}

}  // namespace

AskDlg::AskDlg(Question question)
    : CDialogImpl(languageLibrary(), dialog::kAsk), question_(std::move(question)) {}

// The range covers the ids 1 to 7, and so also IDCANCEL, which Escape sends. The dialog then ends
// with an answer other than IDYES.
const MessageMap& AskDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&AskDlg::OnInitDialog),
        onCommandRange(IDOK, IDNO, &AskDlg::OnAnswer),
    };
    return map;
}

void AskDlg::OnInitDialog() {
    SetWindowText(hwnd(), question_.caption);
    SetDlgItemText(hwnd(), kQuestion, question_.text);
    CheckDlgButton(hwnd(), kDontAsk, question_.dontAsk);
    showControls(hwnd(), {kDontAsk}, question_.showDontAsk);
    nameButton(hwnd(), IDYES, question_.yes);
    nameButton(hwnd(), IDNO, question_.no);
    // The one button left is IDNO, so it must become the default, or Enter would go to the hidden
    // Yes.
    if (question_.okOnly) {
        showControls(hwnd(), {IDYES}, false);
        SetDlgItemText(hwnd(), IDNO, LoadResString(text::kButtonCloseNotice));
        SendMessage(hwnd(), DM_SETDEFID, IDNO);
    }
    layOut();
}

void AskDlg::layOut() {
    const SIZE yes = controlPlace(hwnd(), IDYES).size();
    const SIZE no = controlPlace(hwnd(), IDNO).size();
    const SIZE checkBox = controlPlace(hwnd(), kDontAsk).size();
    LONG besideButtons = question_.okOnly ? 0 : yes.cx + kButtonGap;
    if (question_.showDontAsk) besideButtons = checkBox.cx + kCheckBoxGap;

    const RECT room = controlPlace(hwnd(), kQuestion);
    // Wraps at the width the question has in the template and lets the height grow. DT_NOPREFIX
    // measures an ampersand as a character, not as the mark of a shortcut key.
    SIZE size = MemoryDC().MeasureText(question_.text, room, DT_WORDBREAK | DT_NOPREFIX).size();
    // Keeps the bottom row from overlapping under short words. With a check box of 120 and buttons
    // of 75, the width is at least 120 + 17 + 75 + 10 + 75 = 297.
    size.cx = std::max(size.cx, besideButtons + yes.cx + kButtonGap + no.cx);
    const RECT words = RECT::at(room.origin(), size);

    const LONG row = words.bottom + kMargin;
    // The buttons are placed from the right edge of the words: if that is 310 and both are 75
    // wide, No begins at 235 and Yes at 150.
    const LONG noLeft = words.right - no.cx;
    placeControl(hwnd(), kQuestion, words);
    placeControl(hwnd(), kDontAsk, RECT::at({words.left, row}, checkBox));
    placeControl(hwnd(), IDYES, RECT::at({noLeft - kButtonGap - yes.cx, row}, yes));
    placeControl(hwnd(), IDNO, RECT::at({noLeft, row}, no));
    resizeClientArea(hwnd(), {words.right + kMargin, row + no.cy + kMargin});
}

void AskDlg::OnAnswer(int id) {
    question_.dontAsk = IsDlgButtonChecked(hwnd(), kDontAsk);
    EndDialog(hwnd(), id);
}

}  // namespace tovan::launcher
