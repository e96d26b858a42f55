#include "platform/window/message_map.h"

#include "platform/dialogs/dialog.h"
#include "platform/window/error_guard.h"
#include "platform/window/message_loop.h"

namespace tovan {

namespace {

/// What a message gets when its handler has failed.
Answer answerAfterError(const MSG& message) {
    switch (message.message) {
        case WM_CREATE:
            return -1;
        case WM_COMMAND:
            // A dialog would close, and what was entered would be lost. It can always be left.
            return LOWORD(message.wparam) == IDCANCEL ? passOn() : Answer(0);
        default:
            return passOn();
    }
}

}  // namespace

Answer MessageMap::answer(MessageTarget& target, const MSG& message) const {
    const Answer failed = answerAfterError(message);
    for (const MessageMap* map = this; map; map = map->rest_) {
        if (Answer answer = guarded([&] { return map->ownAnswer(target, message); }, failed)) {
            return answer;
        }
    }
    return passOn();
}

Answer MessageMap::ownAnswer(MessageTarget& target, const MSG& message) const {
    for (const Entry& entry : entries_) {
        if (message.message < entry.first || message.message > entry.last) continue;
        if (Answer answer = entry.call(target, message)) return answer;
    }
    return passOn();
}

namespace {

template <class Record>
const Record& recordOf(const MSG& message) {
    return *reinterpret_cast<const Record*>(message.lparam);
}

}  // namespace

HWND reflectionTarget(const MSG& message) {
    switch (message.message) {
        case WM_COMMAND:
        case WM_HSCROLL:
        case WM_VSCROLL:
        case WM_VKEYTOITEM:
        case WM_CHARTOITEM:
        case WM_CTLCOLORMSGBOX:
        case WM_CTLCOLOREDIT:
        case WM_CTLCOLORLISTBOX:
        case WM_CTLCOLORBTN:
        case WM_CTLCOLORDLG:
        case WM_CTLCOLORSCROLLBAR:
        case WM_CTLCOLORSTATIC:
            return HWND::from(message.lparam);
        case WM_NOTIFY:
            return message.lparam ? recordOf<NMHDR>(message).hwndFrom : HWND();
        case WM_PARENTNOTIFY: {
            const UINT event = LOWORD(message.wparam);
            return event == WM_CREATE || event == WM_DESTROY ? HWND::from(message.lparam) : HWND();
        }
        case WM_DRAWITEM:
            return recordOf<DRAWITEMSTRUCT>(message).window;
        case WM_DELETEITEM:
            return recordOf<DELETEITEMSTRUCT>(message).window;
        case WM_COMPAREITEM:
            return recordOf<COMPAREITEMSTRUCT>(message).window;
        case WM_MEASUREITEM: {
            const auto& item = recordOf<MEASUREITEMSTRUCT>(message);
            return item.type == ODT_MENU ? HWND() : GetDlgItem(message.window, item.id);
        }
        default:
            return HWND();
    }
}

MessageMap::Entry reflectNotifications() {
    return {0, WM_USER - 1, [](MessageTarget&, const MSG& m) -> Answer {
                const HWND control = reflectionTarget(m);
                if (!control || control == m.window) return passOn();
                return SendMessage(control, m.message + OCM_BASE, m.wparam, m.lparam);
            }};
}

}  // namespace tovan
