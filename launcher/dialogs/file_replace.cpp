/*
 * Asks in a modal dialog what to do about a file and translates the pressed button into a
 * ReturnType. OnInitDialog() fills in the texts and hides what the question does not offer, then
 * closes the gaps between the buttons and makes room for a long text. OnAnswer() ends the dialog
 * with the button's own id, which ask() maps.
 */
#include "launcher/dialogs/file_replace.h"

#include "launcher/dialogs/control_helpers.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/foundation/texts.h"
#include "platform/controls/static_text.h"
#include "platform/dialogs/system_icon.h"
#include "platform/drawing/dc.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

enum ReplaceControl {
    kNo = 139,
    kReplaceIcon = 140,
    kReplaceText = 141,
    kYes = 142,
    kYesToAll = 143
};

// The order matters to arrangeButtons(), which hands out the places from the right.
constexpr int kButtonsFromRight[] = {IDCANCEL, kNo, kYesToAll, kYes};

}  // namespace

FileReplace::FileReplace(Question question)
    : CDialogImpl(languageLibrary(), dialog::kFileReplace), question_(std::move(question)) {}

ReturnType FileReplace::ask(HWND owner) {
    switch (DoModal(owner)) {
        case kYes:
            return RT_Yes;
        case kYesToAll:
            return RT_YesToAll;
        case kNo:
            return RT_No;
        default:
            return RT_Cancel;
    }
}

const MessageMap& FileReplace::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&FileReplace::OnInitDialog),
        onCommandRange(kNo, kYesToAll, &FileReplace::OnAnswer),
    };
    return map;
}

void FileReplace::OnInitDialog() {
    StaticText(GetDlgItem(hwnd(), kReplaceIcon)).setIcon(LoadIcon(SystemIcon::question));
    // A title that is given wins over titleId; with neither, the caption is empty.
    const bool byId = question_.title.empty() && question_.titleId != 0;
    SetWindowText(hwnd(), byId ? LoadResString(question_.titleId) : question_.title);
    SetDlgItemText(hwnd(), kReplaceText, question_.text);
    if (!question_.yes.empty()) SetDlgItemText(hwnd(), kYes, question_.yes);
    if (!question_.yesToAll.empty()) SetDlgItemText(hwnd(), kYesToAll, question_.yesToAll);
    if (!question_.no.empty()) SetDlgItemText(hwnd(), kNo, question_.no);
    showControls(hwnd(), {IDCANCEL}, question_.showCancel);
    showControls(hwnd(), {kYesToAll}, question_.showApplyAll);
    // Needs the unwanted buttons hidden already, and fitToText() then moves the rest from their
    // new places.
    arrangeButtons();
    fitToText();
    // A hasty Enter must not cost a file.
    SetFocus(GetDlgItem(hwnd(), kNo));
    markHarmless(GetDlgItem(hwnd(), kNo));
}

void FileReplace::arrangeButtons() {
    std::vector<RECT> places;
    // All places are read before any button moves, as the moves would change them.
    for (const int id : kButtonsFromRight) places.push_back(controlPlace(hwnd(), id));
    auto place = places.begin();
    for (const int id : kButtonsFromRight) {
        // A button that is not offered counts as disabled here and uses up no place. Without
        // Cancel, No goes to the far right, Yes to all takes the place of No, and Yes that of Yes
        // to all.
        if (IsWindowEnabled(GetDlgItem(hwnd(), id))) placeControl(hwnd(), id, *place++);
    }
}

void FileReplace::fitToText() {
    RECT words = controlPlace(hwnd(), kReplaceText);
    const RECT needed = MemoryDC().MeasureText(question_.text, words, DT_WORDBREAK | DT_NOPREFIX);
    // Room is only added: a text of 65 in a field of 40 gives 25, a short one 0.
    const LONG more = std::max(0, needed.height() - words.height());
    words.bottom += more;
    placeControl(hwnd(), kReplaceText, words);
    for (const int id : kButtonsFromRight) {
        placeControl(hwnd(), id, controlPlace(hwnd(), id).movedBy(0, more));
    }
    const RECT client = GetClientRect(hwnd());
    resizeClientArea(hwnd(), {client.width(), client.height() + more});
}

void FileReplace::OnAnswer(int id) {
    EndDialog(hwnd(), id);
}

}  // namespace tovan::launcher
