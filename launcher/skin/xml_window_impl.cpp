#include "launcher/skin/xml_window_impl.h"

#include "launcher/skin/skin_app.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

const MessageMap& XMLWindowImpl::messages() const {
    static const MessageMap map{
        on<WM_CREATE>(&XMLWindowImpl::OnCreate),
        on<WM_SIZE>(&XMLWindowImpl::OnSize),
        on<WM_MOVE>(&XMLWindowImpl::OnMove),
        on<WM_ENABLE>(&XMLWindowImpl::OnEnable),
        on<WM_PAINT>(&XMLWindowImpl::OnPaintHelper),
        on<WM_PRINTCLIENT>(&XMLWindowImpl::OnPrintClient),
        on<WM_ERASEBKGND>(&XMLWindowImpl::OnEraseBkgnd),
        on<WM_KEYDOWN>(&XMLWindowImpl::OnKey),
        on<WM_SYSKEYDOWN>(&XMLWindowImpl::OnKey),
        onMessages(WM_CTLCOLORMSGBOX, WM_CTLCOLORSTATIC, &XMLWindowImpl::OnControlColor),
    };
    return map;
}

// Creation

bool XMLWindowImpl::CreateFromXML(const XMLNode& node, XMLWindow& parent, int id) {
    CREATESTRUCT description = describe(node, parent, id);
    if (parent.isDialog()) AdjustCreateStyle(description.style);
    if (!create(description)) return false;
    if (!startsVisible()) ShowWindow(hwnd(), Show::hide);
    return true;
}

CREATESTRUCT XMLWindowImpl::describe(const XMLNode& node, XMLWindow& parent, int id) {
    Attach(node, parent);
    const XMLAttributeParser attributes(node);
    const RECT place = CalcRect(GetClientRect(parent));
    return {.style = attributes.getStyle(u"style"),
            .exStyle = attributes.getStyle(u"exStyle"),
            .x = place.left,
            .y = place.top,
            .cx = place.width(),
            .cy = place.height(),
            .parent = parent,
            .id = id};
}

bool XMLWindowImpl::startsVisible() const {
    return XMLAttributeParser(GetXMLNode()).GetBool(u"visible", true);
}

void XMLWindowImpl::Attach(const XMLNode& node, XMLWindow& parent) {
    parent_ = &parent;
    SetXMLNode(node);
    if (IsWindow(hwnd())) keepPlace(GetPlace(hwnd()));
}

LRESULT XMLWindowImpl::OnCreate() {
    const LRESULT result = callReplaced();
    if (!parent_) {
        // Marks of the focus appear once the keyboard is used.
        SendMessage(hwnd(), WM_CHANGEUISTATE, MAKELONG(UIS_SET, UISF_HIDEFOCUS));
    }
    CreateChildWindows();
    return result;
}

// Layout

LRESULT XMLWindowImpl::OnSize() {
    const LRESULT result = callReplaced();
    fitToSize();
    return result;
}

Answer XMLWindowImpl::OnMove() {
    // Something else shows through now.
    if (parent_) InvalidateBackground();
    return passOn();
}

// Painting

void XMLWindowImpl::OnEnable() {
    RedrawWindow(hwnd(), nullptr, RDW_UPDATENOW | RDW_ERASE | RDW_INVALIDATE);
}

void XMLWindowImpl::OnPaintHelper(DC* given) {
    const RECT client = GetClientRect(hwnd());
    if (given) return PaintDoubleBuffered(*given, client.intersected(given->GetClipBox()));
    PaintDC dc(hwnd());
    PaintDoubleBuffered(dc, dc.updateRect().empty() ? client : dc.updateRect());
}

LRESULT XMLWindowImpl::OnPrintClient(DC& dc, LPARAM) {
    // By message, so that a class with its own WM_PAINT is printed as it is seen.
    return SendMessage(hwnd(), WM_PAINT, dc.handle().wparam());
}

Answer XMLWindowImpl::OnControlColor(const MSG& message) {
    const HWND control = reflectionTarget(message);
    if (!control || control == hwnd()) return passOn();
    return SendMessage(control, message.message + OCM_BASE, message.wparam, message.lparam);
}

// Keyboard

Answer XMLWindowImpl::OnKey() {
    return GetSkinApp().PreTranslateKey(currentMessage()) ? Answer(0) : passOn();
}

}  // namespace tovan::launcher
