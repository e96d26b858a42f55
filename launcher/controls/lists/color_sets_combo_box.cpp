#include "launcher/controls/lists/color_sets_combo_box.h"

#include <algorithm>

#include "platform/controls/combo_box.h"
#include "platform/controls/control_styles.h"

namespace tovan::launcher {
namespace {

constexpr LONG kItemHeight = 16;
constexpr LONG kGap = 2;

COLORREF laidOver(const Swatch& swatch, int grey) {
    const int opacity = std::min<int>(swatch.opacity, 100);
    const auto mixed = [&](int channel) {
        return static_cast<BYTE>((opacity * (channel - grey) + grey * 100) / 100);
    };
    return RGB(mixed(GetRValue(swatch.color)), mixed(GetGValue(swatch.color)),
               mixed(GetBValue(swatch.color)));
}

}  // namespace

void DrawChequerSwatch(DC& dc, const RECT& rect, int cell, const Swatch& swatch) {
    if (cell < 1) return;
    const COLORREF shades[] = {laidOver(swatch, 255), laidOver(swatch, 192)};
    for (int row = 0; row * cell < rect.height(); ++row) {
        for (int column = 0; column * cell < rect.width(); ++column) {
            const RECT square =
                RECT::at(rect.origin() + POINT{column * cell, row * cell}, {cell, cell});
            dc.FillRect(square.intersected(rect), shades[(row + column) % 2]);
        }
    }
}

WNDCLASSEX& CComboBoxColorSets::windowClass() const {
    static WNDCLASSEX kind = superclass(u"ComboBoxColorSets", u"COMBOBOX");
    return kind;
}

DWORD CComboBoxColorSets::defaultStyle() const {
    return XMLControl::defaultStyle() | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_SORT |
           CBS_HASSTRINGS;
}

const MessageMap& CComboBoxColorSets::messages() const {
    static const MessageMap map(
        {
            onReflected<WM_DRAWITEM>(&CComboBoxColorSets::DrawItem),
            onReflected<WM_MEASUREITEM>(&CComboBoxColorSets::MeasureItem),
            onReflected<WM_DELETEITEM>(&CComboBoxColorSets::DeleteItem),
        },
        XMLControl::messages());
    return map;
}

int CComboBoxColorSets::addColorSet(std::u16string_view text, const ColorSet& colors) {
    return sets_.add(ComboBox(hwnd()), text, colors);
}

std::optional<Swatch> CComboBoxColorSets::GetColor(int item, int number) const {
    const ColorSet* const set = sets_.find(ComboBox(hwnd()), item);
    if (!set || number < 0 || number >= std::ssize(*set)) return std::nullopt;
    return (*set)[static_cast<std::size_t>(number)];
}

void CComboBoxColorSets::MeasureItem(MEASUREITEMSTRUCT& item) {
    item.width = clientArea().width();
    // The closed field stays as tall as those beside it.
    if (item.item >= 0) item.height = kItemHeight;
}

void CComboBoxColorSets::DrawItem(DRAWITEMSTRUCT& item) {
    const auto text = ComboBox(hwnd()).text(item.item);
    if (!text) return;
    DC& dc = *item.dc;
    const auto saved = dc.save();
    const bool selected = item.state & ODS_SELECTED;
    // The closed field has its ground already.
    if (selected || !(item.state & ODS_COMBOBOXEDIT)) {
        dc.FillRect(item.rect, Brush(selected ? SysColor::highlight : SysColor::window));
    }

    RECT room = item.rect.grownBy(-kGap, 0);
    const LONG side = std::min(room.height(), kItemHeight) - 2 * kGap;
    for (int number = 2; const auto swatch = GetColor(item.item, number); --number) {
        const RECT frame =
            RECT::at({room.right - side, room.top + (room.height() - side) / 2}, {side, side});
        const RECT inside = frame.grownBy(-1, -1);
        dc.FrameRect(frame, GetSysColor(SysColor::grayText));
        DrawChequerSwatch(dc, inside, inside.height() / 2, *swatch);
        room.right -= side + kGap;
    }

    dc.SetBkTransparent(true);
    dc.SetTextColor(GetSysColor(selected ? SysColor::highlightText : SysColor::windowText));
    if (item.state & ODS_DISABLED) dc.SetTextColor(GetSysColor(SysColor::grayText));
    dc.DrawText(*text, room, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    if (item.state & ODS_FOCUS) dc.DrawFocusRect(item.rect);
}

}  // namespace tovan::launcher
