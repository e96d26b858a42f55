/*
 * Splits the control's text at newlines and stacks the pieces as rectangles one text height tall,
 * with measuring and painting both relying on the same split so that their places agree.
 */
#include "launcher/hubcontrols/track_info_text.h"

#include "launcher/skin/xml_window_factory.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TrackInfoText> trackInfoTextFactory(u"trackinfotext");

}  // namespace

std::vector<TrackInfoText::Line> TrackInfoText::LayoutLines(const DC& dc, const RECT& room) const {
    const std::u16string_view all = text();
    RECT place = RECT::at(room.origin(), {room.width(), dc.GetTextMetrics().height});
    std::vector<Line> lines;
    // Start may equal the size, so a closing newline still yields an empty last line: "a\n" gives
    // "a" and "". Empty text gives no lines.
    for (std::size_t start = 0; !all.empty() && start <= all.size();) {
        const std::size_t end = std::min(all.find(u'\n', start), all.size());
        lines.push_back({all.substr(start, end - start), place});
        place = place.movedBy(0, place.height());
        start = end + 1;
    }
    return lines;
}

RECT TrackInfoText::Layout(const DC& dc, const RECT& room) const {
    const auto lines = LayoutLines(dc, room);
    // The lines share one width and run downwards, so the first and last places together span all
    // of them.
    return lines.empty() ? RECT() : lines.front().place.united(lines.back().place);
}

void TrackInfoText::DrawLines(DC& dc, const RECT& room, COLORREF color) const {
    const auto saved = dc.save();
    dc.SetTextColor(color);
    dc.SetBkTransparent(true);
    for (const auto& [line, place] : LayoutLines(dc, room)) {
        dc.DrawText(line, place,
                    alignment().across | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    }
}

}  // namespace tovan::launcher
