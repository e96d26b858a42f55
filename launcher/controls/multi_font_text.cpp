#include "launcher/controls/multi_font_text.h"

#include <algorithm>

#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

constexpr std::size_t kMostPieces = 999;
/// Far more lines than a window has.
constexpr std::size_t kMostParts = 2000;

SIZE sizeOf(const Font& font, std::u16string_view text) {
    MemoryDC dc;
    dc.SelectFont(font);
    return dc.MeasureText(text, {}, DT_SINGLELINE).size();
}

/// The longest beginning that ends before a blank and is no wider than that. A line is not left
/// empty because its first word is too long.
std::u16string_view beginning(const Font& font, std::u16string_view text, LONG width,
                              bool beginsLine) {
    std::u16string_view fitting;
    for (std::size_t end = text.find(u' ');; end = text.find(u' ', end + 1)) {
        const std::u16string_view longer = text.substr(0, end);
        const bool fits = sizeOf(font, longer).cx <= width;
        if (fits || (beginsLine && fitting.empty())) fitting = longer;
        if (!fits || end == text.npos) return fitting;
    }
}

}  // namespace

WNDCLASSEX& TovanStaticMultiFontText::windowClass() const {
    static WNDCLASSEX kind = controlClass<TovanStaticMultiFontText>(u"TovanStaticMultiFontText");
    return kind;
}

void TovanStaticMultiFontText::ReadAttributes(const XMLAttributeParser& attributes) {
    TovanStaticText::ReadAttributes(attributes);
    XMLSkin& skin = *GetSkin();
    pieces_.clear();
    while (pieces_.size() < kMostPieces) {
        const std::u16string number = format(u"%d", pieces_.size() + 1);
        Piece piece{.text = skin.findText(attributes, number),
                    .font = Font::system(),
                    .color = GetSysColor(SysColor::windowText)};
        if (piece.text.empty()) return;
        if (!pieces_.empty()) {
            // Without a font of its own it takes the first one's; the last colour goes on.
            piece.font = pieces_.front().font;
            piece.color = pieces_.back().color;
        }
        if (const auto name = attributes.GetValue(u"font" + number)) {
            if (const auto font = skin.findFont(*name)) piece.font = font->GetHFont();
        }
        piece.color = skin.readColor(attributes, u"color" + number).value_or(piece.color);
        pieces_.push_back(std::move(piece));
    }
}

auto TovanStaticMultiFontText::Layout() const -> std::vector<Part> {
    const LONG width = clientArea().width();
    std::vector<Part> parts;
    std::size_t lineBegin = 0;
    RECT line;
    const auto add = [&](const Piece& piece, std::u16string_view text) {
        const RECT place = RECT::at({line.right, line.top}, sizeOf(piece.font, text));
        parts.push_back({&piece, text, place});
        line.right = place.right;
        line.bottom = std::max(line.bottom, place.bottom);
    };
    const auto endLine = [&] {
        for (; lineBegin < parts.size(); ++lineBegin) {
            RECT& place = parts[lineBegin].place;
            place = place.movedBy(0, line.bottom - place.bottom);
        }
        line = {0, line.bottom, 0, line.bottom};
    };
    for (const Piece& piece : pieces_) {
        if (endEllipsis()) {
            if (line.right >= width) break;
            add(piece, piece.text);
            continue;
        }
        for (std::u16string_view rest = piece.text;;) {
            const auto fitting = beginning(piece.font, rest, width - line.right, line.right == 0);
            if (!fitting.empty()) add(piece, fitting);
            rest.remove_prefix(fitting.size());
            if (rest.empty() || parts.size() >= kMostParts) break;
            if (rest.front() == u' ') rest.remove_prefix(1);
            endLine();
        }
    }
    endLine();
    return parts;
}

void TovanStaticMultiFontText::PaintBackground(DC& dc) {
    paintGround(dc);
    Draw(dc);
}

void TovanStaticMultiFontText::Draw(DC& dc) const {
    const std::vector<Part> parts = Layout();
    if (parts.empty()) return;
    // Lines always begin at the left; "left" and "right" only keep the text from the middle.
    const auto [across, vertical] = alignment();
    const LONG room = clientArea().height() - parts.back().place.bottom;
    LONG down = 0;
    if (across == DT_CENTER && vertical == DT_VCENTER) down = room / 2;
    if (vertical == DT_BOTTOM) down = room;

    const auto saved = dc.save();
    dc.SetBkTransparent(true);
    for (const auto& [piece, text, place] : parts) {
        dc.SelectFont(piece->font);
        dc.SetTextColor(piece->color);
        dc.DrawText(text, place.movedBy(0, down), DT_SINGLELINE | DT_BOTTOM);
    }
}

}  // namespace tovan::launcher
