#include "launcher/controls/timecode/time_field.h"

#include "launcher/controls/parent_messages.h"
#include "platform/base/format.h"
#include "platform/controls/edit.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

const MessageMap& CTimeEditImpl::messages() const {
    static const MessageMap map{
        on<WM_SETFOCUS>(&CTimeEditImpl::OnSetFocus),
        on<WM_KILLFOCUS>(&CTimeEditImpl::OnKillFocus),
        on<WM_GETDLGCODE>(&CTimeEditImpl::OnGetDlgCode),
        on<WM_KEYDOWN>(&CTimeEditImpl::OnKeyDown),
        on<WM_CHAR>(&CTimeEditImpl::OnChar),
    };
    return map;
}

int CTimeEditImpl::number() const {
    constexpr std::size_t kMostDigits = 9;
    int number = 0;
    for (const char16_t digit : GetWindowText(hwnd()).substr(0, kMostDigits)) {
        if (digit < u'0' || digit > u'9') break;
        number = number * 10 + (digit - u'0');
    }
    return number;
}

void CTimeEditImpl::show(int number) {
    settled_ = number;
    SetWindowText(hwnd(), format(u"%02d", number));
    if (GetFocus() == hwnd()) Edit(hwnd()).selectAll();
}

void CTimeEditImpl::commit(HWND next) {
    const int before = settled_;
    if (number() > maximum) {
        MessageBeep();
        show(maximum);
    }
    settled_ = number();
    SendMessage(GetParent(hwnd()), kCommitted, next.wparam(), settled_ != before);
}

Answer CTimeEditImpl::OnSetFocus() {
    settled_ = number();
    Edit(hwnd()).selectAll();
    return passOn();
}

Answer CTimeEditImpl::OnKillFocus(HWND next) {
    const LRESULT result = callReplaced();
    commit(next);
    return result;
}

Answer CTimeEditImpl::OnKeyDown(int key) {
    if (key == VK_RETURN) {
        commit({});
    } else if (key == VK_TAB) {
        passFocusOn(hwnd(), isKeyDown(VK_SHIFT));
    } else {
        return passOn();
    }
    return 0;
}

void CTimeEditImpl::OnChar(char16_t character) {
    if (character == u'\t' || character == u'\r') return;
    callReplaced();
    const bool digit = character >= u'0' && character <= u'9';
    if (digit && GetWindowText(hwnd()).size() == 2) passFocusOn(hwnd(), false);
}

}  // namespace tovan::launcher
