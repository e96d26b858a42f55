#include "launcher/frames/frame_dialogs.h"

#include "launcher/dialogs/dialog_helpers.h"

namespace tovan::launcher {

std::optional<std::u16string> chooseProjectToOpen(HWND, std::u16string_view) {
    return std::nullopt;
}

std::optional<std::u16string> chooseProjectName(HWND, std::u16string_view) {
    return std::nullopt;
}

bool editOptions(HWND) {
    return false;
}

void showAbout(std::u16string_view text) {
    ShowAppMessageBox(text);
}

std::unique_ptr<CWindowImpl> showNotice(std::u16string_view text) {
    ShowAppMessageBox(text);
    return nullptr;
}

void chooseMatchedDisc(MatchedDiscs<Ostrel>&) {}

void offerDiscSubmission(SubmittedDisc<Ostrel>&) {}

}  // namespace tovan::launcher
