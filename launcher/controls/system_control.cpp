/*
 * Puts the skin's font, text and ground on system controls such as edit fields and buttons, while
 * their own window procedure goes on doing the work. The handlers in messages() come first and
 * hand on what the control needs through callReplaced or passOn. A transparent control gets its
 * parent's ground by way of the colour, custom draw and erase messages.
 */
#include "launcher/controls/system_control.h"

#include <cstdlib>

#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/base/text.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_font.h"

namespace tovan::launcher {
namespace {

/// Skins are light in some places and dark in others: the system's text colour, or its opposite.
COLORREF readableOn(COLORREF ground) {
    // Green counts most and blue least, roughly as the eye sees them; white gives 8 * 255 = 2040.
    const auto light = [](COLORREF color) {
        return 2 * GetRValue(color) + 5 * GetGValue(color) + GetBValue(color);
    };
    const auto distance = [&](SysColor color) {
        return std::abs(light(GetSysColor(color)) - light(ground));
    };
    // With black text on white windows as the system's colours, a ground of (9, 9, 9) has a light
    // of 72. That is 72 away from black and 1968 from white, so white is chosen. A tie keeps the
    // usual text colour.
    const bool usual = distance(SysColor::windowText) >= distance(SysColor::window);
    return GetSysColor(usual ? SysColor::windowText : SysColor::window);
}

}  // namespace

XMLControl::~XMLControl() {
    DestroyWindow(hwnd());
}

const MessageMap& XMLControl::messages() const {
    // The control paints itself, so this is not the map of other skinned windows.
    static const MessageMap map{
        on<WM_CREATE>(&XMLControl::OnCreate),
        on<WM_ENABLE>(&XMLControl::OnEnable),
        on<WM_SIZE>(&XMLControl::OnSize),
        on<WM_MOVE>(&XMLControl::OnMove),
        on<WM_ERASEBKGND>(&XMLControl::OnEraseBkgnd),
        on<WM_KEYDOWN>(&XMLControl::OnKeyDown),
        on<WM_SYSKEYDOWN>(&XMLControl::OnKey),
        onReflected<WM_CTLCOLORSTATIC>(&XMLControl::OnCtlColor),
        onReflected<WM_CTLCOLORBTN>(&XMLControl::OnCtlColor),
        onReflectedNotify(NM_CUSTOMDRAW, &XMLControl::OnCustomDraw),
    };
    return map;
}

// Creation

WNDCLASSEX XMLControl::superclass(std::u16string name, std::u16string_view extended) {
    // Everything but the name is taken from the existing class, its window procedure included.
    WNDCLASSEX kind = GetClassInfoEx(extended).value();
    kind.className = std::move(name);
    return kind;
}

void XMLControl::Attach(const XMLNode& node, XMLWindow& parent) {
    XMLWindowImpl::Attach(node, parent);
    // A window that already exists has its WM_CREATE behind it, so OnCreate can no longer furnish
    // it.
    if (IsWindow(hwnd())) furnish();
}

LRESULT XMLControl::OnCreate() {
    // The system's control has to set itself up first, since furnish sends it a font and a text.
    const LRESULT result = callReplaced();
    furnish();
    return result;
}

void XMLControl::furnish() {
    SendMessage(hwnd(), WM_SETFONT, font().handle().wparam());
    SetWindowText(hwnd(), text_);
    CreateChildWindows();
}

void XMLControl::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLWindow::ReadAttributes(attributes);
    transparent_ = attributes.GetBool(u"transparent", true);
    text_ = GetSkin()->findText(attributes);
}

Font XMLControl::font() const {
    if (const auto name = GetXMLNode().attribute(u"font")) {
        // A font name that the skin does not know also ends in the parent's font.
        if (const auto element = GetSkin()->findFont(*name)) return element->GetHFont();
    }
    return GetWindowFont(GetParent(hwnd()));
}

void XMLControl::OnEnable() {
    callReplaced();
    XMLWindowImpl::OnEnable();
}

// Ground

Answer XMLControl::OnCtlColor(DC& dc, HWND) {
    if (!transparent_ || !parent()) return passOn();
    // One pixel of the parent's ground stands for all of it, which is enough to choose a text
    // colour that can be read.
    MemoryDC below(SIZE{1, 1});
    parent()->DrawBackgroundForChild(hwnd(), below, {0, 0, 1, 1});
    dc.SetBkColor(below.GetPixel({}));
    dc.SetTextColor(readableOn(dc.bkColor()));
    dc.SetBkTransparent(true);
    // An empty brush keeps the control from painting over the ground that shows through.
    return Brush::null().handle().lparam();
}

Answer XMLControl::OnCustomDraw(NMCUSTOMDRAW& draw) {
    if (!transparent_) return passOn();
    // The ground is drawn before the control erases; the default answer then lets it draw the rest
    // on top.
    if (draw.drawStage == CDDS_PREERASE) DrawBackground(*draw.dc, draw.rect);
    return CDRF_DODEFAULT;
}

Answer XMLControl::OnEraseBkgnd(DC& dc) {
    // The system erases only if the control is opaque and the skin gives neither a colour nor an
    // image.
    if (!transparent_ && !bkgndColor_ && !GetXMLNode().selectSingleNode(u"image")) return passOn();
    DrawBackground(dc, clientArea());
    return true;
}

// Keyboard

Answer XMLControl::OnKeyDown(int key, LPARAM) {
    const std::u16string kind = GetClassName(hwnd());
    const bool edits = equalIgnoringCase(kind, u"EDIT") && (key == VK_DELETE || key == VK_BACK);
    const bool presses = equalIgnoringCase(kind, u"BUTTON") && key == VK_SPACE;
    // Delete and Backspace stay with an edit field and Space with a button, as they work by them.
    // Other keys, such as Enter in an edit field, go to OnKey.
    return edits || presses ? passOn() : OnKey();
}

}  // namespace tovan::launcher
