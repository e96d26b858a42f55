/*
 * Paints a framed hint over a replaced STATIC window, taking its text and font from the skin or
 * from code. text_ is what gets painted, and OnSetText keeps it equal to the window text. A text
 * set before creation waits in text_ until OnCreate hands it to the window.
 */
#include "launcher/hubcontrols/help_tip.h"

#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/shell/drag_drop.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_font.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<CHelpTip> helpTipFactory(u"helpTip");

}  // namespace

WNDCLASSEX& CHelpTip::windowClass() const {
    static WNDCLASSEX kind = controlClass<CHelpTip>(u"HelpTip", u"STATIC");
    return kind;
}

const MessageMap& CHelpTip::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&CHelpTip::OnCreate),
            on<WM_DESTROY>(&CHelpTip::OnDestroy),
            on<WM_SETTEXT>(&CHelpTip::OnSetText),
        },
        XMLControlImpl::messages());
    return map;
}

HWND CHelpTip::Create(const RECT& place, HWND parent) {
    return create({.x = place.left,
                   .y = place.top,
                   .cx = place.width(),
                   .cy = place.height(),
                   .parent = parent});
}

void CHelpTip::ReadAttributes(const XMLAttributeParser& attributes) {
    SkinUIObject::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    if (const auto name = attributes.GetValue(u"font")) {
        // An unknown font name leaves font_ as it was, and OnCreate then sends no font.
        if (const auto element = skin.findFont(*name)) font_ = element->GetHFont();
    }
    if (const auto key = attributes.GetValue(u"string")) text_ = skin.findString(*key);
}

LRESULT CHelpTip::OnCreate() {
    const LRESULT result = callReplaced();
    if (font_) SendMessage(hwnd(), WM_SETFONT, font_.handle().wparam());
    // Setting the text comes back through OnSetText, which assigns text_, so a copy is passed and
    // not a view of text_ itself.
    SetWindowText(hwnd(), std::u16string(text_));
    SetWindowPos(hwnd(), HWND_TOP, {}, SWP_NOMOVE | SWP_NOSIZE);
    return result;
}

Answer CHelpTip::OnDestroy() {
    RevokeDragDrop(hwnd());
    return passOn();
}

void CHelpTip::SetText(std::u16string_view text) {
    // With a window, OnSetText stores the text on the way. Without one the call fails, and the
    // text is kept here for OnCreate.
    if (!SetWindowText(hwnd(), text)) text_ = text;
}

Answer CHelpTip::OnSetText(std::u16string_view text) {
    text_ = text;
    return passOn();
}

void CHelpTip::Show(bool show) {
    ShowWindow(hwnd(), show ? Show::normal : Show::hide);
}

void CHelpTip::SetDropTarget(IUnknown* target) {
    // A window takes one drop target at a time, so the former one has to go before another can be
    // registered. An object without IDropTarget leaves the hint with none.
    RevokeDragDrop(hwnd());
    if (const auto drops = ComPtr<IUnknown>(target).query<IDropTarget>()) {
        RegisterDragDrop(hwnd(), drops.get());
    }
}

void CHelpTip::PaintDoubleBuffered(DC& dc, const RECT&) {
    const RECT client = clientArea();
    const auto saved = dc.save();
    dc.FillRect(client, GetSysColor(SysColor::infoBackground));
    dc.FrameRect(client, GetSysColor(SysColor::buttonShadow));
    if (const Font font = GetWindowFont(hwnd())) dc.SelectFont(font);
    dc.SetBkTransparent(true);
    dc.SetTextColor(GetSysColor(SysColor::infoText));
    dc.DrawText(text_, {6, 3, client.right - 3, client.bottom - 3}, DT_WORDBREAK);
}

}  // namespace tovan::launcher
