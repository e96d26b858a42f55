#include "launcher/controls/labels/markup.h"

#include <algorithm>

namespace tovan::launcher {
namespace {

/// Removes the tag from the front of the text, if it stands there.
bool take(std::u16string_view& text, std::u16string tag) {
    const bool small = text.starts_with(tag);
    for (char16_t& letter : tag) {
        if (letter >= u'a' && letter <= u'z') letter -= u'a' - u'A';
    }
    if (!small && !text.starts_with(tag)) return false;
    text.remove_prefix(tag.size());
    return true;
}

/// The tags that are open.
class OpenTags {
  public:
    /// Takes a tag that changes the style from the front of the text; false when there is none.
    bool read(std::u16string_view& text) {
        return nest(text, u"b", bold_) || nest(text, u"i", italic_) ||
               nest(text, u"u", underline_) || nest(text, u"strike", strike_) || readLink(text);
    }
    MarkupStyle style() const {
        return {bold_ > 0, italic_ > 0, underline_ > 0, strike_ > 0, link_};
    }

  private:
    static bool nest(std::u16string_view& text, const std::u16string& name, int& level) {
        const int step = take(text, u"<" + name + u">")    ? 1
                         : take(text, u"</" + name + u">") ? -1
                                                           : 0;
        level = std::max(0, level + step);
        return step != 0;
    }

    bool readLink(std::u16string_view& text) {
        if (take(text, u"</a>")) {
            link_ = false;
            return true;
        }
        if (text.find(u'>') == text.npos || !take(text, u"<a href=")) return false;
        text.remove_prefix(text.find(u'>') + 1);
        link_ = true;
        return true;
    }

    int bold_ = 0;
    int italic_ = 0;
    int underline_ = 0;
    int strike_ = 0;
    bool link_ = false;
};

/// The next word with the spaces before it, or the end of a line; never nothing.
std::u16string_view takeWord(std::u16string_view& text) {
    const std::size_t end = text.find_first_of(u" \n", text.find_first_not_of(u' '));
    const std::u16string_view word = text.substr(0, std::max<std::size_t>(end, 1));
    text.remove_prefix(word.size());
    return word;
}

std::u16string_view withoutIndent(std::u16string_view word) {
    return word.substr(std::min(word.find_first_not_of(u' '), word.size()));
}

}  // namespace

std::vector<MarkupRun> parseMarkup(std::u16string_view text) {
    std::vector<MarkupRun> runs;
    OpenTags tags;
    while (!text.empty()) {
        if (text.front() == u'<' && tags.read(text)) continue;
        if (runs.empty() || runs.back().style != tags.style()) runs.push_back({{}, tags.style()});
        if (take(text, u"<br>")) {
            runs.back().text += u'\n';
            continue;
        }
        if (text.front() != u'\r') runs.back().text += text.front();
        text.remove_prefix(1);
    }
    return runs;
}

std::vector<PlacedRun> WrapText(const std::vector<MarkupRun>& runs, SIZE line,
                                const MeasureRun& widthOf) {
    std::vector<PlacedRun> placed;
    POINT pen;
    for (const MarkupRun& run : runs) {
        std::u16string piece;
        const auto place = [&] {
            if (piece.empty()) return;
            const LONG width = widthOf(piece, run.style);
            placed.push_back({{piece, run.style}, RECT::at(pen, {width, line.cy})});
            pen.x += width;
            piece.clear();
        };
        const auto atLineStart = [&] { return pen.x == 0 && piece.empty(); };
        for (std::u16string_view rest = run.text; !rest.empty();) {
            const std::u16string_view word = takeWord(rest);
            const bool breaks = word == u"\n";
            if (breaks || (!atLineStart() &&
                           pen.x + widthOf(piece + std::u16string(word), run.style) >= line.cx)) {
                place();
                pen = {0, pen.y + line.cy};
            }
            if (!breaks) piece += atLineStart() ? withoutIndent(word) : word;
        }
        place();
    }
    return placed;
}

}  // namespace tovan::launcher
