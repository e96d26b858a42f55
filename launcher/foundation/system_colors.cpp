#include "launcher/foundation/system_colors.h"

#include <algorithm>
#include <string_view>

#include "platform/base/format.h"
#include "platform/drawing/color.h"

namespace tovan::launcher {
namespace {

struct NamedColor {
    std::u16string_view name;
    SysColor color;
};

constexpr NamedColor kColors[] = {
    {u"threeddkshadow.sysclr", SysColor::darkShadow3d},
    {u"threedface.sysclr", SysColor::buttonFace},
    {u"threedhighlight.sysclr", SysColor::buttonHighlight},
    {u"threedlight.sysclr", SysColor::light3d},
    {u"threedshadow.sysclr", SysColor::buttonShadow},
    {u"activeborder.sysclr", SysColor::activeBorder},
    {u"activecaption.sysclr", SysColor::activeCaption},
    {u"appworkspace.sysclr", SysColor::appWorkspace},
    {u"background.sysclr", SysColor::background},
    {u"btntext.sysclr", SysColor::buttonText},
    {u"captiontext.sysclr", SysColor::captionText},
    {u"gradientactivecaption.sysclr", SysColor::gradientActiveCaption},
    {u"gradientinactivecaption.sysclr", SysColor::gradientInactiveCaption},
    {u"graytext.sysclr", SysColor::grayText},
    {u"highlight.sysclr", SysColor::highlight},
    {u"highlighttext.sysclr", SysColor::highlightText},
    {u"hotlight.sysclr", SysColor::hotLight},
    {u"inactiveborder.sysclr", SysColor::inactiveBorder},
    {u"inactivecaption.sysclr", SysColor::inactiveCaption},
    {u"inactivecaptiontext.sysclr", SysColor::inactiveCaptionText},
    {u"infobk.sysclr", SysColor::infoBackground},
    {u"infotext.sysclr", SysColor::infoText},
    {u"menu.sysclr", SysColor::menu},
    {u"menutext.sysclr", SysColor::menuText},
    {u"scrollbar.sysclr", SysColor::scrollBar},
    {u"window.sysclr", SysColor::window},
    {u"windowframe.sysclr", SysColor::windowFrame},
    {u"windowtext.sysclr", SysColor::windowText},
};

}  // namespace

void AddXMLAttribute(const XMLNode& element, std::u16string_view name, std::u16string_view value) {
    element.setAttribute(name, value);
}

void AddSystemColors(const XMLDocument& skin) {
    const std::vector<XMLNode> sections = skin.documentElement().children();
    const auto colors = std::ranges::find(sections, u"colors", &XMLNode::name);
    if (colors == sections.end()) return;
    for (const auto& [name, which] : kColors) {
        const XMLNode element = colors->appendElement(name);
        const COLORREF color = GetSysColor(which);
        AddXMLAttribute(element, u"red", format(u"%d", GetRValue(color)));
        AddXMLAttribute(element, u"green", format(u"%d", GetGValue(color)));
        AddXMLAttribute(element, u"blue", format(u"%d", GetBValue(color)));
        AddXMLAttribute(element, u"alpha", u"0");
    }
}

}  // namespace tovan::launcher
