#include "launcher/controls/static_text.h"

#include <cmath>

#include "launcher/foundation/paths.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

WNDCLASSEX& TovanStaticText::kind() {
    static WNDCLASSEX kind = controlClass<TovanStaticText>(u"TovanStaticText");
    return kind;
}

const MessageMap& TovanStaticText::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanStaticText::OnCreate),
            on<WM_SETTEXT>(&TovanStaticText::OnSetText),
            on<WM_ENABLE>(&TovanStaticText::OnEnableChanged),
            on<WM_NCHITTEST>(&TovanStaticText::OnHitTest),
            on<WM_GETDLGCODE>(&TovanStaticText::OnGetDialogCode),
        },
        XMLControlImpl::messages());
    return map;
}

// Attributes

void TovanStaticText::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControlImpl::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    const auto color = [&](std::u16string_view attribute) {
        return skin.ReadColor(attributes, attribute);
    };
    color_ = color(u"normalText");
    disabledColor_ = color(u"disabledText");
    shadowColor_ = color(u"normalTextShadow");
    ground_ = color(u"staticBkgndClr");
    transparent_ = attributes.GetBool(u"transparent");
    shadow_ = attributes.GetBool(u"shadow");
    shadowOffset_ = attributes.GetInt(u"shadowOffset");
    endEllipsis_ = attributes.GetBool(u"endEllipsis");
    abbreviatePath_ = attributes.GetBool(u"abbreviatePath");
    const int fit = attributes.GetInt(u"createToFit");
    fit_ = fit == 1 ? Fit::width : fit == 2 ? Fit::height : Fit::no;

    if (const auto name = attributes.GetValue(u"font")) font_ = skin.FindFont(*name);
    if (std::u16string text = skin.FindText(attributes); !text.empty()) text_ = std::move(text);

    align_ = {};
    for (const auto name : {u"textAlign", u"textAlign1"}) {
        const std::u16string side = attributes.GetString(name);
        if (side == u"left") align_.across = DT_LEFT;
        if (side == u"right") align_.across = DT_RIGHT;
        if (side == u"top") align_.down = DT_TOP;
        if (side == u"bottom") align_.down = DT_BOTTOM;
    }
}

// Messages

LRESULT TovanStaticText::OnCreate() {
    ModifyStyle(hwnd(), WS_TABSTOP, 0);
    // One that a dialog has made brings its own text.
    SetWindowText(hwnd(), text_.empty() ? GetWindowText(hwnd()) : text_);
    fitToText();
    return 0;
}

Answer TovanStaticText::OnSetText(std::u16string_view text) {
    SetText(text);
    return passOn();
}

void TovanStaticText::SetText(std::u16string_view text) {
    text_ = text;
    InvalidateBackground();
    InvalidateRect(hwnd());
}

void TovanStaticText::SetTextColor(COLORREF color) {
    ownColor_ = color;
    InvalidateBackground();
    InvalidateRect(hwnd());
}

Answer TovanStaticText::OnEnableChanged() {
    InvalidateBackground();
    return passOn();
}

// Layout

Font TovanStaticText::font() const {
    if (!font_) return {};
    if (!font_->font() && parent()) {
        // The skin gives only a size; the face is that of the window around.
        const Font outer(HFONT::from(SendMessage(*parent(), WM_GETFONT)));
        font_->SetFaceName((outer ? outer : Font::system()).description().face);
    }
    return font_->font();
}

unsigned TovanStaticText::textFormat() const {
    return align_.across | (endEllipsis_ ? DT_END_ELLIPSIS : DT_WORDBREAK);
}

RECT TovanStaticText::Layout(const DC& dc, const RECT& room) const {
    const LONG height = dc.MeasureText(text_, room, textFormat()).height();
    LONG down = room.height() - height;
    if (align_.down == DT_VCENTER) down /= 2;
    if (align_.down == DT_TOP) down = 0;
    return {room.left, room.top + down, room.right, room.top + down + height};
}

/// The next layout gives the label that size.
void TovanStaticText::fitToText() {
    if (fit_ == Fit::no || text_.empty()) return;
    MemoryDC dc;
    if (const Font own = font()) dc.SelectFont(own);
    unsigned format = align_.across;
    if (fit_ == Fit::height) format |= DT_WORDBREAK;
    const SIZE size = dc.MeasureText(text_, clientArea(), format).size();
    if (fit_ == Fit::width && width_) width_ = size.cx;
    if (fit_ == Fit::height && height_) height_ = size.cy;
}

/// Hides folders of a path in the text, one after the other, until it fits.
void TovanStaticText::abbreviatePath(const DC& dc, const RECT& room) {
    const auto fits = [&] {
        const unsigned format = textFormat() & ~DT_END_ELLIPSIS;
        return dc.MeasureText(text_, room, format).width() <= room.width();
    };
    while (!fits()) {
        const std::u16string_view path = ExtractPathFromText(text_);
        const std::u16string shorter = AbbreviatePathOnce(path);
        if (path.empty() || shorter == path) return;
        text_.replace(static_cast<std::size_t>(path.data() - text_.data()), path.size(), shorter);
    }
}

// Painting

COLORREF TovanStaticText::textColor() const {
    const bool enabled = IsWindowEnabled(hwnd());
    if (enabled && ownColor_) return *ownColor_;
    if (!enabled && disabledColor_) return *disabledColor_;
    return color_.value_or(GetSysColor(SysColor::windowText));
}

void TovanStaticText::PaintGround(DC& dc) const {
    if (transparent_ && parent()) return;
    dc.FillRect(clientArea(), ground_ ? Brush(*ground_) : Brush(SysColor::window));
}

void TovanStaticText::PaintBackground(DC& dc) {
    PaintGround(dc);
    if (text_.empty()) return;
    const RECT client = clientArea();
    const auto saved = dc.save();
    if (const Font own = font()) dc.SelectFont(own);
    dc.SetBkTransparent(true);
    if (abbreviatePath_) abbreviatePath(dc, client);
    const RECT place = Layout(dc, client);
    if (shadow_) {
        PaintText(dc, place.movedBy(shadowOffset_, shadowOffset_), shadowColor_.value_or(0));
    }
    PaintText(dc, place, textColor());
}

void TovanStaticText::PaintText(DC& dc, const RECT& place, COLORREF color) const {
    dc.SetTextColor(color);
    dc.DrawText(text_, place, textFormat());
}

// Between whole pixels

StringFormat GDIPlusStaticText::stringFormat() const {
    StringFormat format{.alignment = StringAlignment::centre, .trim = endEllipsis()};
    if (alignment().across == DT_LEFT) format.alignment = StringAlignment::near;
    if (alignment().across == DT_RIGHT) format.alignment = StringAlignment::far;
    return format;
}

RECT GDIPlusStaticText::Layout(const DC& dc, const RECT& room) const {
    const RectF text = dc.MeasureString(this->text(), toRectF(room), stringFormat());
    const auto height = static_cast<LONG>(std::ceil(text.height));
    return {room.left, room.top, room.right, room.top + height};
}

void GDIPlusStaticText::PaintText(DC& dc, const RECT& place, COLORREF color) const {
    dc.DrawString(text(), toRectF(place), stringFormat(), withAlpha(color));
}

}  // namespace tovan::launcher
