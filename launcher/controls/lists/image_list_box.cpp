#include "launcher/controls/lists/image_list_box.h"

#include <algorithm>

#include "launcher/skin/xml_attribute_parser.h"
#include "platform/controls/list_box.h"

namespace tovan::launcher {
namespace {

constexpr int kUsualSide = 50;
constexpr LONG kFrameWidth = 4;
constexpr COLORREF kFrameColor = RGB(255, 0, 0);

}  // namespace

WNDCLASSEX& TovanListBox::windowClass() const {
    static WNDCLASSEX kind = superclass(u"ListBoxCtrl", u"LISTBOX");
    return kind;
}

const MessageMap& TovanListBox::messages() const {
    static const MessageMap map(
        {
            onReflected<WM_DRAWITEM>(&TovanListBox::DrawItem),
            onReflected<WM_MEASUREITEM>(&TovanListBox::MeasureItem),
            onReflected<WM_DELETEITEM>(&TovanListBox::DeleteItem),
        },
        XMLControl::messages());
    return map;
}

void TovanListBox::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControl::ReadAttributes(attributes);
    itemSize_ = {attributes.getCoordinate(u"itemWidth", kUsualSide),
                 attributes.getCoordinate(u"itemHeight", kUsualSide)};
}

int TovanListBox::addItem(Bitmap picture, std::u16string_view caption) {
    return pictures_.add(ListBox(hwnd()), caption, std::move(picture));
}

void TovanListBox::MeasureItem(MEASUREITEMSTRUCT& item) {
    item.width = itemSize_.cx;
    item.height = itemSize_.cy;
}

void TovanListBox::DrawItem(DRAWITEMSTRUCT& item) {
    DC& dc = *item.dc;
    const auto saved = dc.save();
    dc.IntersectClipRect(item.rect);
    dc.FillRect(item.rect, Brush(SysColor::window));
    const ListBox list(hwnd());
    const Bitmap* const picture = pictures_.find(list, item.item);
    if (!picture) return;

    RECT room = item.rect.grownBy(-kFrameWidth, -kFrameWidth);
    dc.DrawBitmap({room.left + std::max(0, room.width() - picture->size().cx) / 2, room.top},
                  *picture);
    room.top += picture->size().cy;
    dc.SetBkTransparent(true);
    dc.SetTextColor(
        GetSysColor(IsWindowEnabled(hwnd()) ? SysColor::windowText : SysColor::grayText));
    dc.DrawText(list.text(item.item).value_or(u""), room,
                DT_SINGLELINE | DT_VCENTER | DT_CENTER | DT_NOPREFIX);

    if (!(item.state & ODS_SELECTED)) return;
    dc.FillRegion(Region(item.rect) - Region(item.rect.grownBy(-kFrameWidth, -kFrameWidth)),
                  Brush(kFrameColor));
    if (item.state & ODS_FOCUS) dc.DrawFocusRect(item.rect.grownBy(-1, -1));
}

}  // namespace tovan::launcher
