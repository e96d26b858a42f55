#include "launcher/controls/parent_messages.h"

#include <memory>

#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/messages.h"
#include "platform/window/window.h"

namespace tovan::launcher {

void sendCommandToParent(HWND control, int code) {
    const DWORD what = MAKELONG(static_cast<WORD>(GetDlgCtrlID(control)), static_cast<WORD>(code));
    SendMessage(GetParent(control), WM_COMMAND, what, control.lparam());
}

LRESULT notifyParent(HWND control, int code, NMHDR& record) {
    record = {control, static_cast<WPARAM>(GetDlgCtrlID(control)), code};
    return SendMessage(GetParent(control), WM_NOTIFY, record.idFrom,
                       reinterpret_cast<LPARAM>(&record));
}

void passFocusOn(HWND control, bool backwards) {
    SendMessage(control, WM_CHANGEUISTATE, MAKELONG(UIS_CLEAR, UISF_HIDEFOCUS));
    PostMessage(GetTopLevelWindow(control), WM_NEXTDLGCTL, backwards);
}

LPARAM newValue(double value) {
    return reinterpret_cast<LPARAM>(new double(value));
}

double takeValue(LPARAM block) {
    return *std::unique_ptr<double>(reinterpret_cast<double*>(block));
}

}  // namespace tovan::launcher
