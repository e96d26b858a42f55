/*
 * Lets the pages derived from it read their fields and object to what was typed. Both refuse and
 * mayKeepLetters note the window of a field in faulty_ before they show a message, so that
 * faultyField can say where the keyboard belongs once a check has come back false.
 */
#include "plugins/audio/dialogs/edit_page.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/dialogs/message_box_buttons.h"
#include "plugins/framework/far_east_text.h"

namespace tovan::brantor {

EditPage::EditPage(const plugin::TaskHost& host, int dialogId, bool doubleByteCdText)
    : CDialogImpl(host.library(), static_cast<UINT>(dialogId)),
      host_(host),
      doubleByteCdText_(doubleByteCdText) {}

std::u16string EditPage::field(int id) const {
    return std::u16string(trim(GetDlgItemText(hwnd(), id)));
}

std::u16string EditPage::code(int id) const {
    std::u16string text = field(id);
    std::erase_if(text, [](char16_t letter) { return letter == u'-' || letter == u' '; });
    return text;
}

bool EditPage::refuse(int id, std::u16string_view message) {
    faulty_ = GetDlgItem(hwnd(), id);
    host_.messageBox(host_.skinText(message));
    return false;
}

// Without a box, the answer is yes. Otherwise the first field with a lead byte is marked, and any
// button but Yes counts as a refusal.
bool EditPage::mayKeepLetters(std::initializer_list<int> ids) {
    if (doubleByteCdText_ || !plugin::IsFarEastUserLanguage()) return true;
    const int* const found =
        std::ranges::find_if(ids, [&](int id) { return plugin::HasDBCSLeadByte(field(id)); });
    if (found == ids.end()) return true;
    faulty_ = GetDlgItem(hwnd(), *found);
    return host_.messageBox(host_.skinText(u"audioCDTask.cdtext.redbook.estr"),
                            MB_YESNO | MB_ICONQUESTION | kEnterAgrees,
                            {host_.hubText(hub_text::kVerbKeep),
                             host_.skinText(u"audioTask.button.change.estr")}) == IDYES;
}

}  // namespace tovan::brantor
