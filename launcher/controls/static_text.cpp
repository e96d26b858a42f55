/*
 * Draws the text of a label and decides what becomes of it when the room is too small: an
 * ellipsis, wrapping, hidden path folders or no text at all. OnCreate puts the skin's text into
 * the window and fits the size to it; later texts arrive through SetText, which keeps the shown
 * and the whole text equal until painting shortens the first. PaintBackground selects the font,
 * since the measuring that follows depends on it, and then goes through Layout and PaintText to
 * paintLayer. GDIPlusStaticText replaces just the layout and the drawing of a layer.
 */
#include "launcher/controls/static_text.h"

#include <algorithm>
#include <cmath>

#include "launcher/foundation/paths.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/window/paint.h"
#include "platform/window/window_font.h"

namespace tovan::launcher {
namespace {

// Swaps in both directions and so undoes itself: withOneFolderLess turns a path round, shortens it
// and turns it back without losing a backslash that was in it.
std::u16string withSlashesSwapped(std::u16string_view path) {
    std::u16string swapped(path);
    for (char16_t& each : swapped) each = each == u'/' ? u'\\' : each == u'\\' ? u'/' : each;
    return swapped;
}

/// Where the first word begins that is a path as the desktop writes it: "/srv/a" or "~/a".
std::size_t findShownPath(std::u16string_view text) {
    // The added space lets a path at the very beginning match, and it also evens out the space in
    // the pattern, so a position in spaced is that of the path in text: "To ~/a" gives 3. As npos
    // is the largest value, min takes the one that was found.
    const std::u16string spaced = u' ' + std::u16string(text);
    return std::min(spaced.find(u" /"), spaced.find(u" ~/"));
}

/// The same text when its path has no folder left to hide, or when it has no path.
std::u16string withOneFolderLess(std::u16string text) {
    // The subtraction below needs path to be a view into text itself, not into a copy.
    if (const std::u16string_view path = ExtractPathFromText(text); !path.empty()) {
        const auto start = static_cast<std::size_t>(path.data() - text.data());
        return text.replace(start, path.size(), AbbreviatePathOnce(path));
    }
    const std::size_t start = findShownPath(text);
    if (start == text.npos) return text;
    // Everything from the path to the end of the text is shortened as one path, so words that
    // follow it count as part of its last name.
    const std::u16string shorter = AbbreviatePathOnce(withSlashesSwapped(text.substr(start)));
    return text.substr(0, start) + withSlashesSwapped(shorter);
}

}  // namespace

WNDCLASSEX& TovanStaticText::kind() {
    static WNDCLASSEX kind = controlClass<TovanStaticText>(u"TovanStaticText");
    return kind;
}

const MessageMap& TovanStaticText::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanStaticText::OnCreate),
            on<WM_SETTEXT>(&TovanStaticText::OnSetText),
            on<WM_ENABLE>(&TovanStaticText::OnEnable),
            on<WM_NCHITTEST>(&TovanStaticText::OnNcHitTest),
            on<WM_GETDLGCODE>(&TovanStaticText::OnGetDlgCode),
        },
        XMLControlImpl::messages());
    return map;
}

// Attributes

void TovanStaticText::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLControlImpl::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    const auto color = [&](std::u16string_view attribute) {
        return skin.readColor(attributes, attribute);
    };
    color_ = color(u"normalText");
    disabledColor_ = color(u"disabledText");
    shadowColor_ = color(u"normalTextShadow");
    ground_ = color(u"staticBkgndClr");
    transparent_ = attributes.GetBool(u"transparent");
    shadow_ = attributes.GetBool(u"shadow");
    shadowOffset_ = attributes.getCoordinate(u"shadowOffset");
    endEllipsis_ = attributes.GetBool(u"endEllipsis");
    wrapsToo_ = attributes.GetBool(u"wrap");
    abbreviatePath_ = attributes.GetBool(u"abbreviatePath");
    onlyWhole_ = attributes.GetBool(u"onlyWhole");
    // Reposition overwrites height_ with the measured height, so the present one is kept here as
    // the floor.
    if (attributes.GetBool(u"growsWithText")) leastHeight_ = height_;
    const int fit = attributes.GetInt(u"createToFit");
    fit_ = fit == 1 ? Fit::width : fit == 2 ? Fit::height : Fit::no;

    if (const auto name = attributes.GetValue(u"font")) font_ = skin.findFont(*name);
    if (std::u16string text = skin.findText(attributes); !text.empty()) text_ = std::move(text);

    // Only the first attribute can say left or right; either can say top or bottom. Bottom is
    // checked last and wins over top in whichever order they come. Without a known word both
    // directions stay centred.
    const std::u16string first = attributes.GetString(u"textAlign");
    const std::u16string second = attributes.GetString(u"textAlign1");
    align_ = {};
    if (first == u"left") align_.across = DT_LEFT;
    if (first == u"right") align_.across = DT_RIGHT;
    if (first == u"top" || second == u"top") align_.down = DT_TOP;
    if (first == u"bottom" || second == u"bottom") align_.down = DT_BOTTOM;
}

void TovanStaticText::CopyState(const XMLControlImpl& other) {
    XMLControlImpl::CopyState(other);
    const auto* label = dynamic_cast<const TovanStaticText*>(&other);
    if (!label) return;
    ownColor_ = label->ownColor_;
    // Not a plain assignment, because the repaint and the parent's layout have to follow.
    SetText(label->text_);
}

// Messages

LRESULT TovanStaticText::OnCreate() {
    ModifyStyle(hwnd(), WS_TABSTOP, 0);
    // One that a dialog has made brings its own text.
    SetWindowText(hwnd(), text_.empty() ? GetWindowText(hwnd()) : text_);
    // Has to come after the window text is set: WM_SETTEXT brings a dialog's text into text_, and
    // that is what gets measured.
    fitToText();
    return 0;
}

Answer TovanStaticText::OnSetText(std::u16string_view text) {
    SetText(text);
    return passOn();
}

void TovanStaticText::SetText(std::u16string_view text) {
    // Abbreviate later shortens text_ alone, and PaintText takes a difference between the two as a
    // cut.
    text_ = text;
    wholeText_ = text;
    InvalidateBackground();
    InvalidateRect(hwnd());
    // A growing label gets its new height in Reposition, so the parent has to lay out its children
    // again.
    if (leastHeight_ && parent()) parent()->RepositionChildren();
}

void TovanStaticText::setTextColor(std::optional<COLORREF> color) {
    // exchange stores the new colour and returns the old one, so setting the same colour again
    // causes no repaint.
    if (std::exchange(ownColor_, color) == color) return;
    InvalidateBackground();
    InvalidateRect(hwnd());
}

Answer TovanStaticText::OnEnable() {
    InvalidateBackground();
    return passOn();
}

// Layout

LONG TovanStaticText::heightFor(std::u16string_view text) const {
    MemoryDC dc;
    dc.SelectFont(font());
    return dc.MeasureText(text, GetRect(), DT_WORDBREAK).height();
}

void TovanStaticText::Reposition(DeferredPositions& positions) {
    if (leastHeight_) {
        // The label's rectangle is worked out first, because heightFor wraps at its width. With a
        // floor of 20, a text 34 high makes the label 34 high, and one 12 high leaves it at 20.
        CalcRect(GetClientRect(GetParent(hwnd())));
        height_ = std::max(heightFor(text_), *leastHeight_);
    }
    XMLControlImpl::Reposition(positions);
}

Font TovanStaticText::font() const {
    // Without a font of its own the label returns an empty Font, which PaintBackground tests for
    // before selecting it.
    if (!font_) return {};
    if (!font_->GetHFont() && parent()) {
        // The skin gives only a size; the face is that of the window around.
        const Font outer = GetWindowFont(*parent());
        font_->SetFaceName((outer ? outer : Font::system()).description().face);
    }
    return font_->GetHFont();
}

// Words wrap unless the label has an ellipsis and no wrap; then a line runs on to the edge and
// ends in the ellipsis.
unsigned TovanStaticText::textFormat() const {
    // A "&" belongs to the text, as in "Simon & Garfunkel".
    return align_.across | DT_NOPREFIX | (endEllipsis_ ? DT_END_ELLIPSIS : 0U) |
           (wrapsToo_ || !endEllipsis_ ? DT_WORDBREAK : 0U);
}

RECT TovanStaticText::Layout(const DC& dc, const RECT& room) const {
    LONG height = dc.MeasureText(text_, room, textFormat()).height();
    // The ellipsis comes where the room ends.
    if (wrapsToo_) height = std::min(height, room.height());
    // One that is too high loses its end, not its beginning.
    LONG down = std::max<LONG>(room.height() - height, 0);
    // A room 50 high and a text 20 high leave 30: the text starts at 30 for the bottom, 15 for the
    // centre and 0 for the top. If nothing is left, all three start at 0.
    if (align_.down == DT_VCENTER) down /= 2;
    if (align_.down == DT_TOP) down = 0;
    return {room.left, room.top + down, room.right, room.top + down + height};
}

/// The next layout gives the label that size.
void TovanStaticText::fitToText() {
    if (fit_ == Fit::no || text_.empty()) return;
    MemoryDC dc;
    if (const Font own = font()) dc.SelectFont(own);
    // Fitting the width leaves out word break, so the narrow rectangle below does not limit the
    // measured width. Fitting the height breaks wherever it can, which puts about one word on each
    // line.
    unsigned format = align_.across | DT_NOPREFIX;
    if (fit_ == Fit::height) format |= DT_WORDBREAK;
    // So narrow that the height is enough for whatever width the layout will give.
    constexpr RECT kNarrow{0, 0, 10, 10};
    const SIZE size = dc.MeasureText(text_, kNarrow, format).size();
    // Only a side that already has a value takes the measured one.
    if (fit_ == Fit::width && width_) width_ = size.cx;
    if (fit_ == Fit::height && height_) height_ = size.cy;
}

bool TovanStaticText::TextFits(const DC& dc, const RECT& room, std::u16string_view text,
                               unsigned format) const {
    // With the ellipsis flag the measure could be that of the shortened text, which would always
    // seem to fit.
    const SIZE whole = dc.MeasureText(text, room, format & ~DT_END_ELLIPSIS).size();
    // Some labels are a little less high than the font would like.
    const LONG line = dc.GetTextMetrics().height;
    // The width has to fit exactly, while the height has half a line to spare. In a room 16 high
    // with lines of 20 the limit is 20 + 10 = 30: one line passes, two lines with 40 do not.
    return whole.cx <= room.width() && whole.cy < std::max(room.height(), line) + line / 2;
}

bool TovanStaticText::isCutOff() const {
    // Labels of these two kinds drop their text or shorten it, so they do not count as cut off.
    if (text_.empty() || onlyWhole_ || abbreviatePath_) return false;
    MemoryDC dc;
    if (const Font own = font()) dc.SelectFont(own);
    return !TextFits(dc, clientArea(), text_, textFormat());
}

void TovanStaticText::Abbreviate(const DC& dc, unsigned format) {
    while (!TextFits(dc, clientArea(), text_, format)) {
        std::u16string shorter = withOneFolderLess(text_);
        // An unchanged text means that no folder is left to hide; without this return the loop
        // would never end.
        if (shorter == text_) return;
        text_ = std::move(shorter);
    }
}

// What has no room

void TovanStaticText::SetToolTipText(std::u16string text) {
    // Once cleared, tellWholeText will not take the new tip away as if it were its own.
    tellsWhole_ = false;
    XMLControlImpl::SetToolTipText(std::move(text));
}

void TovanStaticText::tellWholeText(bool isCut) {
    // A tip from SetToolTipText has precedence. Otherwise a cut text adds the tool with the
    // present whole text, and one that fits again removes it once, while tellsWhole_ is still set.
    if (!toolTipText_.empty() || (!isCut && !tellsWhole_)) return;
    tellsWhole_ = isCut;
    const TOOLINFO tool = TOOLINFO::of(hwnd(), wholeText_, hwnd());
    isCut ? void(GetToolTipWindow().addTool(tool)) : GetToolTipWindow().deleteTool(tool);
}

// Painting

COLORREF TovanStaticText::textColor() const {
    const bool enabled = IsWindowEnabled(hwnd());
    // The colour from setTextColor rests while the label is disabled. A disabled label without a
    // disabledText colour falls back to the normal one.
    if (enabled && ownColor_) return *ownColor_;
    if (!enabled && disabledColor_) return *disabledColor_;
    return color_.value_or(GetSysColor(SysColor::windowText));
}

void TovanStaticText::paintGround(DC& dc) const {
    if (transparent_ && parent()) return;
    dc.FillRect(clientArea(), ground_ ? Brush(*ground_) : Brush(SysColor::window));
}

void TovanStaticText::PaintBackground(DC& dc) {
    paintGround(dc);
    // PaintText, which otherwise decides about the tip, is not reached without text, so an old tip
    // has to go here.
    if (text_.empty()) return tellWholeText(false);
    const auto saved = dc.save();
    if (const Font own = font()) dc.SelectFont(own);
    dc.SetBkTransparent(true);
    // Shortening comes before the check for onlyWhole_, so a path gets the chance to fit before it
    // is left out.
    if (abbreviatePath_) Abbreviate(dc, textFormat());
    if (onlyWhole_ && !TextFits(dc, clientArea(), text_, textFormat())) return;
    PaintText(dc, Layout(dc, clientArea()), textColor(), shadowColor_.value_or(RGB(0, 0, 0)));
}

void TovanStaticText::PaintText(DC& dc, const RECT& place, COLORREF color, COLORREF shadowColor) {
    // A shortened path usually fits, so only the comparison with wholeText_ shows that folders are
    // hidden.
    tellWholeText(text_ != wholeText_ || !TextFits(dc, clientArea(), text_, textFormat()));
    if (shadow_) paintLayer(dc, place.movedBy(shadowOffset_, shadowOffset_), shadowColor);
    paintLayer(dc, place, color);
}

void TovanStaticText::paintLayer(DC& dc, const RECT& place, COLORREF color) const {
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
    // Rounded up so that the last row of pixels is kept: 15.2 becomes 16. The height is not
    // limited to that of the room.
    const auto height = static_cast<LONG>(std::ceil(text.height));
    return {room.left, room.top, room.right, room.top + height};
}

void GDIPlusStaticText::paintLayer(DC& dc, const RECT& place, COLORREF color) const {
    dc.DrawString(text(), toRectF(place), stringFormat(), withAlpha(color));
}

}  // namespace tovan::launcher
