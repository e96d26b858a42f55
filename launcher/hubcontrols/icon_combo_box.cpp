#include "launcher/hubcontrols/icon_combo_box.h"

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/color_element.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/controls/look.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<IconComboBox> iconComboBoxFactory(u"iconComboBox");

constexpr LONG kIconMargin = 2;
// Before the text
constexpr LONG kTextInset = 3;
constexpr LONG kFramedTextInset = 10;
/// What the open list needs beside its rows and the field.
constexpr LONG kListAir = 20;

Font fontOf(XMLSkin& skin, const XMLAttributeParser& attributes, std::u16string_view attribute) {
    const auto name = attributes.GetValue(attribute);
    const auto element = name ? skin.findFont(*name) : nullptr;
    return element ? element->GetHFont() : Font();
}

}  // namespace

WNDCLASSEX& IconComboBox::windowClass() const {
    static WNDCLASSEX kind = controlClass<IconComboBox>(u"IconComboBox", u"COMBOBOX");
    return kind;
}

DWORD IconComboBox::defaultStyle() const {
    return XMLControlImpl::defaultStyle() | WS_TABSTOP | CBS_DROPDOWNLIST;
}

const MessageMap& IconComboBox::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&IconComboBox::OnCreate),
            on<WM_WINDOWPOSCHANGING>(&IconComboBox::OnWindowPosChanging),
            onMessage(kComboBoxRequests.add, &IconComboBox::OnItemsChanged),
            onMessage(kComboBoxRequests.insert, &IconComboBox::OnItemsChanged),
            onMessage(kComboBoxRequests.remove, &IconComboBox::OnItemsChanged),
            on<WM_LBUTTONDOWN>(&IconComboBox::OnLButtonDown),
            on<WM_LBUTTONDBLCLK>(&IconComboBox::OnLButtonDown),
            on<WM_KEYDOWN>(&IconComboBox::OnKeyDown),
            on<WM_SYSKEYDOWN>(&IconComboBox::OnSysKeyDown),
            on<WM_MOUSEMOVE>(&IconComboBox::OnMouseMove),
            on<WM_MOUSELEAVE>(&IconComboBox::OnMouseLeave),
            onMessage(WM_CTLCOLORLISTBOX, &IconComboBox::OnCtlColorListBox),
        },
        XMLControlImpl::messages());
    return map;
}

void IconComboBox::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControlImpl::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    if (const auto name = attributes.GetValue(u"icon")) icon_ = skin.findBitmap(*name);
    if (attributes.has(u"iconPadTop")) iconPadTop_ = attributes.getCoordinate(u"iconPadTop");
    iconPadRight_ = attributes.getCoordinate(u"iconPadRight");
    iconPadLeft_ = attributes.getCoordinate(u"iconPadLeft");
    font_ = fontOf(skin, attributes, u"font");
    fontDropDown_ = fontOf(skin, attributes, u"fontDropDown");
    noBorder_ = attributes.GetBool(u"noBorder");
    iconNextToText_ = attributes.GetBool(u"iconNextToText");
    textColor_ =
        skin.readColor(attributes, u"textColor").value_or(GetSysColor(SysColor::windowText));
    highlightColor_ = skin.findColor(u"iconcomboboxHighlight.eclr");
    const std::u16string align = attributes.GetString(u"textAlignHoriz");
    textAlign_ = align == u"left" ? DT_LEFT : align == u"right" ? DT_RIGHT : DT_CENTER;
}

LRESULT IconComboBox::OnCreate() {
    const LRESULT result = XMLControlImpl::OnCreate();
    SendMessage(hwnd(), WM_SETFONT, (fontDropDown_ ? fontDropDown_ : font_).handle().wparam());
    const LONG frame = clientArea().height() - items().fieldHeight();
    if (layoutSize().cy > frame) items().setFieldHeight(layoutSize().cy - frame);
    return result;
}

// The list

Answer IconComboBox::OnWindowPosChanging(WINDOWPOS& next) {
    // A combo box takes the height that it is given for that of its open list.
    const ComboBox box = items();
    next.place.bottom =
        next.place.top + box.count() * box.itemHeight() + box.fieldHeight() + kListAir;
    return passOn();
}

LRESULT IconComboBox::OnItemsChanged() {
    const LRESULT result = callReplaced();
    MoveWindow(hwnd(), GetPlace(hwnd()));
    InvalidateRect(hwnd());
    return result;
}

LRESULT IconComboBox::OnCtlColorListBox(const MSG& question) {
    return DefWindowProc(hwnd(), question.message, question.wparam, question.lparam);
}

// Mouse and keyboard

Answer IconComboBox::OnLButtonDown() {
    if (offersChoice()) return passOn();
    SetFocus(hwnd());
    return 0;
}

Answer IconComboBox::OnKeyDown(int key, LPARAM) {
    return key == VK_F4 && !offersChoice() ? Answer(0) : passOn();
}

Answer IconComboBox::OnSysKeyDown(int key, LPARAM) {
    return (key == VK_DOWN || key == VK_UP) && !offersChoice() ? Answer(0) : passOn();
}

// The combo box behind repaints for both.
Answer IconComboBox::OnMouseMove() {
    hot_ = true;
    return passOn();
}

Answer IconComboBox::OnMouseLeave() {
    hot_ = false;
    return passOn();
}

// Painting

int IconComboBox::GetIconAreaWidth() const {
    if (!icon_ || !offersChoice() || !IsWindowEnabled(hwnd())) return 0;
    return iconPadRight_ + icon_->GetRect().width() + kIconMargin;
}

LONG IconComboBox::textInset() const {
    const bool opens = offersChoice() && IsWindowEnabled(hwnd());
    if (opens && !noBorder_) return kFramedTextInset;
    // A mere name stands flush with the lines around it, unless the focus ring is there.
    return opens || showsFocus() ? kTextInset : 0;
}

RECT IconComboBox::iconPlace(const RECT& text) const {
    const RECT client = clientArea();
    const SIZE size = icon_->GetRect().size();
    const LONG atEnd = client.right - GetIconAreaWidth();
    return RECT::at({iconNextToText_ ? std::min(text.right + iconPadLeft_, atEnd) : atEnd,
                     iconPadTop_.value_or((client.height() - size.cy) / 2)},
                    size);
}

void IconComboBox::paintFrame(DC& dc) {
    const RECT client = clientArea();
    const COLORREF ground = dc.GetPixel({client.width() / 2, client.height() / 2});
    const COLORREF face = look::lifted(ground, textColor_, hot_, items().isDropped());
    const ARGB line = drawnColor(highlightColor_.value_or(0));
    const auto saved = dc.save();
    dc.SelectBrush(face == ground ? Brush::null() : Brush(face));
    dc.SelectPen({mixed(ground, withoutAlpha(line), (line >> 24) / 255.0),
                  highlightColor_ && !noBorder_ ? 1 : 0});
    dc.RoundRect(client, look::cornerOf(client));
}

void IconComboBox::PaintDoubleBuffered(DC& target, const RECT& area) {
    const RECT client = clientArea();
    const bool opens = offersChoice() && IsWindowEnabled(hwnd());
    MemoryDC dc(client.size());
    DrawBackground(dc, client);
    if (opens) paintFrame(dc);

    RECT room = client;
    room.left += textInset();
    if (const int icon = GetIconAreaWidth()) room.right -= icon + iconPadLeft_;
    if (font_) dc.SelectFont(font_);
    dc.SetBkTransparent(true);
    dc.SetTextColor(textColor_);
    const std::u16string text =
        fitText(dc, items().text(items().selected()).value_or(u""), room.width());
    const LONG spare = std::max<LONG>(0, room.width() - dc.GetTextExtent(text).cx);
    const LONG before = textAlign_ == DT_LEFT ? 0 : textAlign_ == DT_RIGHT ? spare : spare / 2;
    const RECT place{room.left + before, room.top, room.right - (spare - before), room.bottom};
    dc.DrawText(text, place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);

    if (opens && icon_) icon_->Draw(dc, iconPlace(place));
    if (showsFocus()) look::paintFocusRing(dc, client);
    target.BitBlt(area, dc, area.origin());
}

}  // namespace tovan::launcher
