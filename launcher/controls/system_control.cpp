#include "launcher/controls/system_control.h"

#include <cstdlib>

#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/base/text.h"
#include "platform/controls/control_styles.h"
#include "platform/dialogs/dialog.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

/// Skins are light in some places and dark in others: the system's text colour, or its opposite.
COLORREF readableOn(COLORREF ground) {
    const auto light = [](COLORREF color) {
        return 2 * GetRValue(color) + 5 * GetGValue(color) + GetBValue(color);
    };
    const auto distance = [&](SysColor color) {
        return std::abs(light(GetSysColor(color)) - light(ground));
    };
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
        on<WM_SIZE>(&XMLControl::OnSize),
        on<WM_MOVE>(&XMLControl::OnMove),
        on<WM_ERASEBKGND>(&XMLControl::OnErase),
        on<WM_KEYDOWN>(&XMLControl::OnKeyDown),
        on<WM_SYSKEYDOWN>(&XMLControl::OnKey),
        onReflected<WM_CTLCOLORSTATIC>(&XMLControl::OnAskForGround),
        onReflected<WM_CTLCOLORBTN>(&XMLControl::OnAskForGround),
    };
    return map;
}

bool XMLControl::CreateFromXML(const XMLNode& node, XMLWindow& parent, int id) {
    CREATESTRUCT description = describe(node, parent, id);
    const XMLAttributeParser attributes(node);
    if (kind_.empty()) kind_ = attributes.GetString(u"class");
    const bool isDefault = kind_ == u"button" && description.style & BS_DEFPUSHBUTTON;
    description.className = kind_;
    description.text = text_;
    description.style |= defaultStyle();
    if (!subclass(CreateWindowEx(description))) return false;
    SendMessage(hwnd(), WM_SETFONT, fontFor(attributes).handle().wparam());
    CreateChildWindows();
    if (isDefault) SendMessage(parent, DM_SETDEFID, static_cast<WPARAM>(id));
    if (!startsVisible()) ShowWindow(hwnd(), Show::hide);
    return true;
}

void XMLControl::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLWindow::ReadAttributes(attributes);
    transparent_ = attributes.GetBool(u"transparent", true);
    text_ = GetSkin()->FindText(attributes);
}

Font XMLControl::fontFor(const XMLAttributeParser& attributes) const {
    if (const auto name = attributes.GetValue(u"font")) {
        if (const auto element = GetSkin()->FindFont(*name)) return element->font();
    }
    return Font(HFONT::from(static_cast<std::uintptr_t>(SendMessage(*parent(), WM_GETFONT))));
}

// Ground

Answer XMLControl::OnAskForGround(DC& dc, HWND) {
    if (!transparent_) return passOn();
    MemoryDC below(SIZE{1, 1});
    parent()->DrawBackgroundForChild(hwnd(), below, {0, 0, 1, 1});
    dc.SetBkColor(below.GetPixel({}));
    dc.SetTextColor(readableOn(dc.bkColor()));
    dc.SetBkTransparent(true);
    return Brush::null().handle().lparam();
}

Answer XMLControl::OnErase(DC& dc) {
    if (!transparent_ && !bkgndColor_) return passOn();
    DrawBackground(dc, clientArea());
    return true;
}

// Keyboard

Answer XMLControl::OnKeyDown(int key, LPARAM) {
    const std::u16string kind = GetClassName(hwnd());
    const bool edits = equalIgnoringCase(kind, u"EDIT") && (key == VK_DELETE || key == VK_BACK);
    const bool presses = equalIgnoringCase(kind, u"BUTTON") && key == VK_SPACE;
    return edits || presses ? passOn() : OnKey();
}

}  // namespace tovan::launcher
