#include "launcher/controls/timecode/timecode_text.h"

#include "launcher/controls/parent_messages.h"
#include "launcher/skin/drag_data.h"
#include "platform/controls/look.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/metrics.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

const MessageMap& TovanTimecodeStaticText::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanTimecodeStaticText::OnCreate),
            on<WM_NCHITTEST>(&TovanTimecodeStaticText::OnNcHitTest),
            on<WM_LBUTTONDOWN>(&TovanTimecodeStaticText::OnLButtonDown),
            on<WM_MOUSEMOVE>(&TovanTimecodeStaticText::OnMouseMove),
            on<WM_LBUTTONUP>(&TovanTimecodeStaticText::OnLButtonUp),
            on<WM_LBUTTONDBLCLK>(&TovanTimecodeStaticText::OnLButtonDblClk),
            on<WM_SETFOCUS>(&TovanTimecodeStaticText::OnFocusChanged),
            on<WM_KILLFOCUS>(&TovanTimecodeStaticText::OnFocusChanged),
            on<WM_KEYDOWN>(&TovanTimecodeStaticText::OnKeyDown),
        },
        TovanStaticText::messages());
    return map;
}

LRESULT TovanTimecodeStaticText::OnCreate() {
    // Other labels lose it.
    const DWORD tabStop = GetWindowStyle(hwnd()) & WS_TABSTOP;
    const LRESULT result = TovanStaticText::OnCreate();
    ModifyStyle(hwnd(), 0, tabStop);
    return result;
}

void TovanTimecodeStaticText::PaintDoubleBuffered(DC& dc, const RECT& area) {
    TovanStaticText::PaintDoubleBuffered(dc, area);
    if (showsFocus()) look::paintFocusRing(dc, clientArea());
}

std::optional<Seconds> TovanTimecodeStaticText::ParseText() const {
    if (text().empty()) return std::nullopt;
    bool ok = true;
    const Seconds time(text(), kMode, &ok);
    return ok ? std::optional(time) : std::nullopt;
}

void TovanTimecodeStaticText::OnLButtonDown(unsigned, POINT at) {
    SetCapture(hwnd());
    dragRect_ = RECT::at(at, {}).grownBy(GetSystemMetrics(SM_CXDRAG), GetSystemMetrics(SM_CYDRAG));
}

void TovanTimecodeStaticText::OnMouseMove(unsigned, POINT at) {
    if (GetCapture() != hwnd() || dragRect_.contains(at)) return;
    ReleaseCapture();
    drag();
}

void TovanTimecodeStaticText::OnLButtonUp() {
    if (GetCapture() == hwnd()) ReleaseCapture();
}

ComPtr<IDataObject> TovanTimecodeStaticText::CreateDataObject() const {
    const auto data = makeObject<CDataObjectImpl>();
    data->SetData(GetTextFormatEtc(), {TYMED_HGLOBAL, CreateTextHGlobal(text())}, true);
    if (const auto time = ParseText()) {
        data->SetData(GetTimecodeFormatEtc(), {TYMED_HGLOBAL, CreateTimecodeHGlobal(*time, kMode)},
                      true);
    }
    return data;
}

void TovanTimecodeStaticText::drag() {
    DWORD effect = DROPEFFECT_NONE;
    DoDragDrop(CreateDataObject().get(), makeObject<CDropSourceImpl>().get(), DROPEFFECT_COPY,
               &effect, text());
}

Answer TovanTimecodeStaticText::OnFocusChanged() {
    InvalidateRect(hwnd());
    return passOn();
}

Answer TovanTimecodeStaticText::OnKeyDown(int key) {
    if (key != VK_SPACE) return passOn();
    choose();
    return 0;
}

void TovanTimecodeStaticText::choose() {
    const auto time = ParseText();
    if (!time) return MessageBeep(Beep::warning);
    const LPARAM value = newValue(time->GetSeconds());
    if (!PostMessage(GetParent(hwnd()), kTimeChosen, static_cast<WPARAM>(value), kMode))
        takeValue(value);
}

}  // namespace tovan::launcher
