#include "launcher/controls/lists/tree.h"

#include <utility>

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/strip_cutter.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/base/format.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/tree_view.h"

namespace tovan::launcher {

WNDCLASSEX& XMLTree::windowClass() const {
    static WNDCLASSEX kind = superclass(u"XMLTree", u"SysTreeView32");
    return kind;
}

DWORD XMLTree::defaultStyle() const {
    return XMLControl::defaultStyle() | WS_TABSTOP | TVS_FULLROWSELECT | TVS_SHOWSELALWAYS |
           treeStyles_;
}

const MessageMap& XMLTree::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&XMLTree::OnCreate),
            onReflectedNotify(NM_CUSTOMDRAW, &XMLTree::OnCustomDraw),
        },
        XMLControl::messages());
    return map;
}

void XMLTree::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControl::ReadAttributes(attributes);
    constexpr std::pair<std::u16string_view, DWORD> kStyles[] = {
        {u"lines", TVS_HASLINES},
        {u"linesAtRoot", TVS_LINESATROOT},
        {u"expandButtons", TVS_HASBUTTONS}};
    for (const auto& [name, style] : kStyles) {
        if (attributes.GetBool(name)) treeStyles_ |= style;
    }
    if (const auto name = attributes.GetValue(u"hotFont")) {
        hotFont_ = GetSkin()->findFont(*name);
        treeStyles_ |= TVS_TRACKSELECT;
    }
}

LRESULT XMLTree::OnCreate() {
    ModifyStyleEx(hwnd(), 0, WS_EX_CLIENTEDGE);
    if (const LRESULT refusal = XMLControl::OnCreate()) return refusal;
    const XMLAttributeParser attributes(GetXMLNode());
    CreateImageList(attributes);
    ApplyColors(attributes);
    TreeView(hwnd()).setItemHeight(attributes.getCoordinate(u"itemHeight"));
    return 0;
}

/// It ends before a picture that the skin lacks: later ones would get wrong numbers.
void XMLTree::CreateImageList(const XMLAttributeParser& attributes) {
    const StripCutter cutter(hwnd());
    ImageList images;
    for (int i = 0; const auto name = attributes.GetValue(format(u"image_%d", i)); ++i) {
        const auto strip = GetSkin()->findBitmap(*name);
        if (!strip) break;
        if (!images) {
            const SIZE size = strip->picture().size();
            const LONG width = attributes.getCoordinate(u"iconWidth");
            images = ImageList(SIZE{width > 0 ? width : size.cx, size.cy});
        }
        if (!cutter.add(images, strip->picture())) break;
    }
    if (images) TreeView(hwnd()).setImageList(images);
}

void XMLTree::ApplyColors(const XMLAttributeParser& attributes) {
    constexpr std::pair<std::u16string_view, TreeColor> kColors[] = {
        {u"lineColor", TreeColor::lines},
        {u"itemText", TreeColor::text},
        {u"itemBkgn", TreeColor::ground},
        {u"bkgndColor", TreeColor::ground}};
    for (const auto& [name, which] : kColors) {
        if (const auto color = GetSkin()->readColor(attributes, name))
            TreeView(hwnd()).setColor(which, *color);
    }
}

LRESULT XMLTree::OnCustomDraw(NMCUSTOMDRAW& draw) {
    if (draw.drawStage == CDDS_PREPAINT) return CDRF_NOTIFYITEMDRAW;
    if (draw.drawStage != CDDS_ITEMPREPAINT || draw.itemState != CDIS_HOT || !hotFont_)
        return CDRF_DODEFAULT;
    draw.dc->SelectFont(hotFont_->CreateGdiPlusFont());
    return CDRF_NEWFONT;
}

}  // namespace tovan::launcher
