#include "platform/controls/combo_edit.h"

#include "platform/window/input.h"

namespace tovan {

ComboEdit::ComboEdit(HWND comboBox) : comboBox_(comboBox) {
    subclass(CreateWindowEx({.className = u"EDIT",
                             .style = WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL,
                             .parent = comboBox}));
}

const MessageMap& ComboEdit::messages() const {
    static const MessageMap map{
        onMessage(WM_KEYDOWN, &ComboEdit::pressKey),
        onMessage(WM_SYSKEYDOWN, &ComboEdit::pressKey),
        onMessage(WM_GETDLGCODE, &ComboEdit::dialogCode),
    };
    return map;
}

Answer ComboEdit::pressKey(const MSG& key) {
    switch (key.wparam) {
        case VK_UP:
        case VK_DOWN:
        case VK_PRIOR:
        case VK_NEXT:
        case VK_F4:
        case VK_RETURN:
        case VK_ESCAPE:
            return SendMessage(comboBox_, key.message, key.wparam, key.lparam);
        default:
            return passOn();
    }
}

LRESULT ComboEdit::dialogCode(const MSG& question) {
    return callReplaced() | SendMessage(comboBox_, WM_GETDLGCODE, question.wparam, question.lparam);
}

}  // namespace tovan
