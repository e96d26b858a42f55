#include "launcher/controls/toolbar.h"

#include <algorithm>
#include <utility>

#include "launcher/controls/customize_toolbar.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/skin_limits.h"
#include "launcher/skin/strip_cutter.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/base/com_error.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

/// Around the picture of a button, both sides together.
constexpr LONG kAir = 7;
constexpr int kSeparatorWidth = 8;
constexpr int kLargestImage = 256;

UINT styleOf(std::u16string_view tag) {
    if (equalIgnoringCase(tag, u"check")) return TBSTYLE_CHECK;
    // Skins are written that way.
    if (equalIgnoringCase(tag, u"seperator")) return TBSTYLE_SEP;
    return TBSTYLE_BUTTON;
}

SIZE imageSize(const XMLNode& definition) {
    const XMLAttributeParser attributes(definition);
    const auto length = [&](std::u16string_view name) {
        return std::clamp(attributes.GetInt(name), 0, kLargestImage);
    };
    return {length(u"width"), length(u"height")};
}

}  // namespace

WNDCLASSEX& TovanToolbar::windowClass() const {
    static WNDCLASSEX kind = superclass(u"TovanToolbar", u"ToolbarWindow32");
    return kind;
}

const MessageMap& TovanToolbar::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanToolbar::OnCreate),
            on<WM_SYSCOLORCHANGE>(&TovanToolbar::OnSysColorChange),
            on<WM_COMMAND>(&TovanToolbar::OnCommand),
            onMessage(TB_CUSTOMIZE, &TovanToolbar::OnCustomize),
        },
        XMLControl::messages());
    return map;
}

LRESULT TovanToolbar::OnCreate() {
    if (const LRESULT refusal = XMLControl::OnCreate()) return refusal;
    if (const auto id = GetXMLNode().attribute(u"toolbar")) LoadToolbar(*id);
    return 0;
}

XMLNode TovanToolbar::definition() const {
    for (const XMLNode& toolbar :
         GetSkin()->GetDocument().selectNodes(u"//TovanSkinDefinition/Toolbars/Toolbar")) {
        if (toolbar.attribute(u"id") == definitionId_) return toolbar;
    }
    return {};
}

void TovanToolbar::LoadToolbar(std::u16string_view id) {
    definitionId_ = id;
    const XMLNode definition = this->definition();
    if (!definition) return;
    setImageLists(definition);
    addButtons(definition);
    const SIZE image = imageSize(definition);
    const Toolbar toolbar(hwnd());
    toolbar.setBitmapSize(image);
    toolbar.setButtonSize({image.cx + kAir, image.cy + kAir});
}

Answer TovanToolbar::OnSysColorChange() {
    if (const XMLNode definition = this->definition()) setImageLists(definition);
    return passOn();
}

void TovanToolbar::setImageLists(const XMLNode& definition) {
    constexpr std::pair<std::u16string_view, ToolImages> kStrips[] = {
        {u"normal", ToolImages::normal},
        {u"disabled", ToolImages::disabled},
        {u"hot", ToolImages::hot}};
    const LONG width = imageSize(definition).cx;
    const StripCutter cutter(hwnd());
    for (const auto& [attribute, which] : kStrips) {
        const auto name = definition.attribute(attribute);
        if (!name || width == 0) continue;
        const auto strip = GetSkin()->findBitmap(*name);
        if (!strip) throw _com_error(E_FAIL);
        ImageList images({width, strip->picture().size().cy});
        cutter.add(images, strip->picture());
        Toolbar(hwnd()).setImageList(images, which);
    }
}

void TovanToolbar::addButtons(const XMLNode& definition) {
    const Toolbar toolbar(hwnd());
    int image = 0;
    int count = 0;
    for (const XMLNode& node : definition.children()) {
        if (node.type() != XMLNodeType::element) continue;
        if (++count > skin_limit::kToolbarButtons) {
            GetSkin()->logOnce(format(u"The toolbar %s has too many buttons", definitionId_));
            return;
        }
        const XMLAttributeParser attributes(node);
        TBBUTTON button{.style = styleOf(node.name()) | attributes.getStyle(u"style")};
        if (button.style & TBSTYLE_SEP) {
            button.image = kSeparatorWidth;
            button.state = 0;
        } else {
            button.image = image++;
            button.command = attributes.GetInt(u"cmdID");
            const std::u16string text = attributes.GetString(u"stringID");
            if (!text.empty()) {
                button.text = LoadResString(GetSkin()->GetStringID(text));
            }
        }
        toolbar.addButton(button);
    }
}

bool TovanToolbar::OnCustomize() {
    CustomizeToolBar(hwnd()).DoModal();
    return true;
}

Answer TovanToolbar::OnCommand(int, int code, HWND) {
    if (code != 0) return passOn();
    const MSG& message = currentMessage();
    PostMessage(GetParent(hwnd()), message.message, message.wparam, message.lparam);
    return 0;
}

}  // namespace tovan::launcher
