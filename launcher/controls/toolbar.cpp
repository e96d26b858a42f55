#include "launcher/controls/toolbar.h"

#include <algorithm>
#include <utility>

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/resources/resources.h"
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

}  // namespace

const MessageMap& TovanToolbar::messages() const {
    static const MessageMap map({on<WM_COMMAND>(&TovanToolbar::OnCommand)}, XMLControl::messages());
    return map;
}

bool TovanToolbar::CreateFromXML(const XMLNode& node, XMLWindow& parent, int id) {
    if (!XMLControl::CreateFromXML(node, parent, id)) return false;
    if (const auto toolbar = XMLAttributeParser(node).GetValue(u"toolbar")) LoadToolbar(*toolbar);
    return true;
}

void TovanToolbar::LoadToolbar(std::u16string_view id) {
    const XMLNode definition = GetSkin()->SelectSingleNode(
        format(u"//TovanSkinDefinition/Toolbars/Toolbar[@id = \"%s\"]", id));
    if (!definition) return;
    const XMLAttributeParser attributes(definition);
    const auto length = [&](std::u16string_view name) {
        return std::clamp(attributes.GetInt(name), 0, kLargestImage);
    };
    const SIZE image{length(u"width"), length(u"height")};
    const Toolbar toolbar(hwnd());
    constexpr std::pair<std::u16string_view, ToolImages> kStrips[] = {
        {u"normal", ToolImages::normal},
        {u"disabled", ToolImages::disabled},
        {u"hot", ToolImages::hot}};
    for (const auto& [name, which] : kStrips) {
        const auto strip = attributes.GetValue(name);
        if (!strip || image.cx == 0) continue;
        const Bitmap picture = GetSkin()->RequireBitmap(*strip)->picture();
        ImageList images({image.cx, picture.size().cy});
        images.Add(picture);
        toolbar.setImageList(images, which);
    }
    addButtons(definition);
    toolbar.setButtonSize({image.cx + kAir, image.cy + kAir});
}

void TovanToolbar::addButtons(const XMLNode& definition) {
    const Toolbar toolbar(hwnd());
    int image = 0;
    for (const XMLNode& node : definition.children()) {
        if (node.type() != XMLNodeType::element) continue;
        const XMLAttributeParser attributes(node);
        TBBUTTON button{.style = styleOf(node.name()) | attributes.GetStyle(u"style")};
        if (button.style & TBSTYLE_SEP) {
            button.image = kSeparatorWidth;
            button.state = 0;
        } else {
            button.image = image++;
            button.command = attributes.GetInt(u"cmdID");
            const std::u16string text = attributes.GetString(u"stringID");
            if (!text.empty()) {
                button.text = LoadString(static_cast<UINT>(GetSkin()->GetStringID(text)));
            }
        }
        toolbar.addButton(button);
    }
}

Answer TovanToolbar::OnCommand(int, int code, HWND) {
    if (code != 0) return passOn();
    const MSG& message = currentMessage();
    PostMessage(GetParent(hwnd()), message.message, message.wparam, message.lparam);
    return 0;
}

}  // namespace tovan::launcher
