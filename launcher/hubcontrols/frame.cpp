/*
 * Implements a container that sits between its children and its own parent: notifications and
 * commands from the children are sent on, and the parent can recolour the ground or take over the
 * painting by message. OnCreate, OnCtlColor and PaintBackground all consult noFrame_, so
 * ReadAttributes has to run before the window is created.
 */
#include "launcher/hubcontrols/frame.h"

#include "launcher/controls/parent_messages.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<Frame> frameFactory(u"frame");

}  // namespace

WNDCLASSEX& Frame::windowClass() const {
    static WNDCLASSEX kind = controlClass<Frame>(u"TovanFrame");
    return kind;
}

const MessageMap& Frame::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&Frame::OnCreate),
            onMessage(WM_NOTIFY, &Frame::ForwardNotify),
            onMessage(WM_COMMAND, &Frame::ForwardCommand),
            onMessage(kSetBrushColor, &Frame::OnSetBrushColor),
            onMessage(kSetOwnerPaint, &Frame::OnSetOwnerPaint),
            on<WM_CTLCOLORSTATIC>(&Frame::OnCtlColor),
            onReflected<WM_CTLCOLORSTATIC>(&Frame::OnCtlColor),
            reflectNotifications(),
        },
        XMLControlImpl::messages());
    return map;
}

void Frame::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControlImpl::ReadAttributes(attributes);
    noFrame_ = attributes.GetBool(u"noFrame");
}

LRESULT Frame::OnCreate() {
    // Lets keyboard navigation such as Tab go into the children.
    ModifyStyleEx(hwnd(), 0, WS_EX_CONTROLPARENT);
    ModifyStyleEx(hwnd(), noFrame_ ? WS_EX_CLIENTEDGE : 0, noFrame_ ? 0 : WS_EX_CLIENTEDGE);
    return XMLControlImpl::OnCreate();
}

LRESULT Frame::ForwardNotify(const MSG& message) {
    // The parent's answer goes back to the child that asked; ForwardCommand drops it.
    return SendMessage(GetParent(hwnd()), message.message, message.wparam, message.lparam);
}

void Frame::OnSetBrushColor(const MSG& message) {
    brush_ = Brush(static_cast<COLORREF>(message.wparam));
    InvalidateBackground();
    // Static children paint their ground with the brush that OnCtlColor hands out, so they are
    // stale too.
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

Answer Frame::OnCtlColor(DC& dc, HWND) {
    dc.SetBkTransparent(true);
    dc.SetTextColor(GetSysColor(SysColor::windowText));
    return noFrame_ ? passOn() : Answer(brush_.handle().lparam());
}

void Frame::PaintBackground(DC& dc) {
    if (noFrame_) return XMLControlImpl::PaintBackground(dc);
    dc.FillRect(clientArea(), brush_);
}

void Frame::PaintDoubleBuffered(DC& dc, const RECT& area) {
    if (ownerPaint_) return OnOwnerPaint(dc);
    XMLControlImpl::PaintDoubleBuffered(dc, area);
}

void Frame::OnOwnerPaint(DC& dc) {
    // The record lives on this stack and borrows the DC, so the parent has to paint during the
    // notification and keep neither.
    NMFRAMEPAINT record{{}, &dc};
    notifyParent(hwnd(), FN_PAINT, record);
}

}  // namespace tovan::launcher
