/*
 * Turns text into glyph runs ready to be painted at one scale, and keeps the results. layout drops
 * the flags that do not matter and asks kept, which looks the request up or calls arrange. arrange
 * cleans the text with displayed, lets QTextLayout break it, shortens what is too wide through
 * cut, and makes each line with toLine. Widths stay in units, while glyph positions are in pixels.
 * References from of and layout end when a cache drops their entry, which a later call may cause.
 */
#include "platform/drawing/font_face.h"

#include <QFontMetricsF>
#include <QRawFont>
#include <algorithm>
#include <cmath>
#include <functional>

#include "platform/drawing/font_data.h"
#include "platform/drawing/qt_application.h"
#include "platform/drawing/text_format.h"

namespace tovan {
namespace {

constexpr unsigned kEllipses = DT_END_ELLIPSIS | DT_WORD_ELLIPSIS | DT_PATH_ELLIPSIS;
// Alignment and other flags are masked out, so a text drawn both left and centred is laid out
// once.
constexpr unsigned kLayoutFormats =
    DT_WORDBREAK | DT_SINGLELINE | DT_EXPANDTABS | DT_NOPREFIX | kEllipses;

constexpr char16_t kEllipsis = u'\u2026';
// The order must match figureGaps_, which is indexed by the place in this string.
const QString kFigures("0123456789");

/// Enough for all that a window shows; a list that scrolls through its rows starts anew at times.
constexpr std::size_t kMostTexts = 2000;
constexpr std::size_t kMostFaces = 100;

QFont makeFont(const LOGFONT& description) {
    ensureQtApplication();
    QFont font;
    QStringList families{"Inter", "sans-serif"};
    if (!description.face.empty()) families.prepend(QString::fromStdU16String(description.face));
    font.setFamilies(families);
    font.setStyleHint(QFont::SansSerif);
    font.setStyleStrategy(
        static_cast<QFont::StyleStrategy>(QFont::PreferAntialias | QFont::NoSubpixelAntialias));
    // Even spacing between letters, and sharp horizontal strokes.
    font.setHintingPreference(QFont::PreferVerticalHinting);
    if (description.weight > 0)
        font.setWeight(static_cast<QFont::Weight>(std::clamp(description.weight, 1, 1000)));
    font.setItalic(description.italic);
    font.setUnderline(description.underline);
    font.setStrikeOut(description.strikeOut);

    constexpr int kLargest = 2000;
    // The bound comes before abs because the lowest integer has no positive counterpart. -13 gives
    // 13 pixels at once, while a positive height is that of a line: if the sample of 100 pixels is
    // 125 high, 20 gives 16.
    int size = description.height == 0 ? 13 : std::abs(std::max(description.height, -kLargest));
    if (description.height > 0) {
        constexpr int kSample = 100;
        font.setPixelSize(kSample);
        size = static_cast<int>(std::lround(size * kSample / QFontMetricsF(font).height()));
    }
    font.setPixelSize(std::clamp(size, 1, kLargest));
    return font;
}

struct DisplayedText {
    QString text;
    /// The character that a prefix stood before.
    qsizetype marked = -1;
};

/// Takes out what only gives directions: prefixes, line ends, tabs.
DisplayedText displayed(std::u16string_view text, unsigned format) {
    DisplayedText result;
    result.text.reserve(static_cast<qsizetype>(text.size()));
    // QTextLayout starts a new line at LineSeparator and not at a plain line feed.
    const char16_t lineEnd = format & DT_SINGLELINE ? u' ' : char16_t(QChar::LineSeparator);
    for (std::size_t i = 0; i < text.size(); ++i) {
        char16_t c = text[i];
        const char16_t next = i + 1 < text.size() ? text[i + 1] : u'\0';
        if (c == u'&' && !(format & DT_NOPREFIX)) {
            // "&File" becomes "File" with marked 0, and "R&&D" becomes "R&D" without a mark. With
            // several prefixes the last one counts. A lone one at the very end gives a place
            // behind the text, which no line contains.
            if (next != u'&') {
                result.marked = result.text.size();
                continue;
            }
            ++i;
        } else if (c == u'\r' || c == u'\n') {
            // A carriage return with a line feed is one line end, and one that closes the text is
            // dropped.
            if (c == u'\r' && next == u'\n') ++i;
            if (i + 1 == text.size()) break;
            c = lineEnd;
        } else if (c == u'\t' && !(format & DT_EXPANDTABS)) {
            c = u' ';
        }
        result.text += QChar(c);
    }
    return result;
}

/// Lays out a single line. The layout owns the line.
QTextLine singleLine(QTextLayout& layout, const QTextOption& option) {
    layout.setTextOption(option);
    layout.setCacheEnabled(true);
    layout.beginLayout();
    QTextLine line = layout.createLine();
    line.setLineWidth(FontFace::kUnlimited);
    layout.endLayout();
    return line;
}

}  // namespace

FontFace& FontFace::of(const Font& font, double scale) {
    struct Known {
        int look;
        double scale;
        std::unique_ptr<FontFace> face;
    };
    thread_local std::vector<Known> faces;
    const FontData& data = font ? *font.data() : *Font::system().data();
    auto found = std::ranges::find_if(
        faces, [&](const Known& known) { return known.look == data.look && known.scale == scale; });
    if (found == faces.end()) {
        // The list is ordered by last use, so the one at the back has waited longest. Asking for C
        // in A, B, C leaves C, A, B. The pointers keep each face at its address while the list is
        // moved about.
        if (faces.size() == kMostFaces) faces.pop_back();
        faces.push_back({data.look, scale, std::make_unique<FontFace>(data.description, scale)});
        found = std::prev(faces.end());
    }
    // What is in use moves to the front, so that it is found at once and the rest falls out.
    if (found != faces.begin()) std::rotate(faces.begin(), found, std::next(found));
    return *faces.front().face;
}

FontFace::FontFace(const LOGFONT& description, double scale)
    : scale_(scale), font_(makeFont(description)) {
    const QFontMetricsF metrics(font_);
    ascent_ = static_cast<int>(std::lround(metrics.ascent()));
    lineHeight_ = std::max(1, static_cast<int>(std::ceil(metrics.height() - 0.05)));
    averageWidth_ = metrics.averageCharWidth();
    underlineAt_ = std::max(1.0, std::round(metrics.underlinePos()));
    plain_.setWrapMode(QTextOption::NoWrap);
    plain_.setTabStopDistance(8 * averageWidth_);
    wrapping_ = plain_;
    // A word that is wider than the whole line is broken too: no part of a text gets lost.
    wrapping_.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    if (!description.evenFigures) return;
    for (const QChar figure : kFigures) figureGaps_.push_back(metrics.horizontalAdvance(figure));
    // If a 1 is 6 wide and the widest figure 8, the gap of the 1 is 2 and that of the widest is 0.
    const double widest = std::ranges::max(figureGaps_);
    for (double& gap : figureGaps_) gap = widest - gap;
}

std::size_t FontFace::RequestHash::operator()(const Request& request) const {
    const std::size_t numbers = request.format ^ static_cast<std::size_t>(request.width) << 20 ^
                                static_cast<std::size_t>(request.lines) << 44;
    return std::hash<std::u16string_view>()(request.text) ^ numbers * 0x9E3779B97F4A7C15;
}

const TextLayout& FontFace::layout(std::u16string_view text, unsigned format, int width,
                                   int lines) {
    format &= kLayoutFormats;
    if (format & DT_SINGLELINE) format &= ~static_cast<unsigned>(DT_WORDBREAK);
    // Most texts fit as they are, and then they look the same in every width.
    const TextLayout& whole = kept({text, format & ~(DT_WORDBREAK | kEllipses), 0, 0});
    const bool limited = format & (DT_WORDBREAK | kEllipses);
    // Lines are counted only where text is cut; without this, each limit would make an entry of
    // its own.
    if (!(format & kEllipses)) lines = kUnlimited;
    if (!limited || (whole.width <= width && static_cast<int>(whole.lines.size()) <= lines))
        return whole;
    // `whole` may not be read from here on, since kept can empty the map.
    return kept({text, format, std::max(width, 1), std::max(lines, 1)});
}

const TextLayout& FontFace::kept(const Request& request) {
    if (const auto found = kept_.find(request); found != kept_.end()) return found->second->layout;
    // This ends the layouts that this face has handed out so far.
    if (kept_.size() >= kMostTexts) kept_.clear();
    auto fresh = std::make_unique<Kept>(std::u16string(request.text), arrange(request));
    // The request's text belongs to the caller, so the key must point to the copy in Kept. That
    // one is on the heap and stays put when the map grows or the pointer moves.
    Request key = request;
    key.text = fresh->text;
    return kept_.emplace(key, std::move(fresh)).first->second->layout;
}

TextLayout FontFace::arrange(const Request& request) {
    const bool wraps = request.format & DT_WORDBREAK;
    const bool cuts = request.format & kEllipses;
    const DisplayedText shown = displayed(request.text, request.format);

    QTextLayout layout(shown.text, font_);
    layout.setTextOption(wraps ? wrapping_ : plain_);
    // Else the text is shaped a second time when its glyphs are asked for.
    layout.setCacheEnabled(true);
    layout.beginLayout();
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine())
        line.setLineWidth(wraps ? request.width : kUnlimited);
    layout.endLayout();

    TextLayout result;
    const int count = cuts ? std::min(layout.lineCount(), request.lines) : layout.lineCount();
    for (int i = 0; i < count; ++i) {
        const QTextLine line = layout.lineAt(i);
        const bool moreFollows = i + 1 == count && count < layout.lineCount();
        TextLine whole = toLine(line);
        if (cuts && (moreFollows || whole.width > request.width)) {
            // With two of three lines allowed, the second takes all the rest of the text, so that
            // it is filled up to the ellipsis instead of ending at its old break.
            QString text = shown.text.mid(line.textStart(), moreFollows ? -1 : line.textLength());
            text.replace(QChar(QChar::LineSeparator), u' ');
            text = cut(text, request.width, request.format & DT_PATH_ELLIPSIS);
            result.lines.push_back(toLine(text));
            if (count > 1) continue;
            // Doubled again, so that drawing the result with the same format shows the ampersand
            // instead of a mark.
            if (!(request.format & DT_NOPREFIX)) text.replace(u'&', QString("&&"));
            result.shortened = text.toStdU16String();
        } else {
            TextLine& added = result.lines.emplace_back(std::move(whole));
            const auto marked = static_cast<int>(shown.marked);
            if (marked >= line.textStart() && marked < line.textStart() + line.textLength()) {
                added.markFrom = line.cursorToX(marked);
                added.markTo = line.cursorToX(marked + 1);
            }
        }
    }
    for (const TextLine& line : result.lines) result.width = std::max(result.width, line.width);
    return result;
}

TextLine FontFace::toLine(const QTextLine& line) {
    TextLine result;
    result.begin = static_cast<std::size_t>(line.textStart());
    result.width = line.naturalTextWidth();
    // At a scale of 1.5, a glyph 5 units along the base line moves to 7.5 pixels, whichever line
    // of the text it is in.
    const QPointF baseLine(line.x(), line.y() + line.ascent());
    for (QGlyphRun& run : line.glyphRuns()) {
        auto positions = run.positions();
        for (QPointF& position : positions) position = (position - baseLine) * scale_;
        run.setPositions(positions);
        run.setRawFont(atScale(run.rawFont()));
        result.glyphs.push_back(run);
    }
    if (!figureGaps_.empty()) spreadFigures(result);
    return result;
}

void FontFace::spreadFigures(TextLine& line) const {
    double shift = 0;
    for (QGlyphRun& run : line.glyphs) {
        // Looked up for each run, because a fallback font numbers its glyphs differently.
        const auto figures = run.rawFont().glyphIndexesForString(kFigures);
        const auto glyphs = run.glyphIndexes();
        auto positions = run.positions();
        for (qsizetype i = 0; i < glyphs.size(); ++i) {
            const qsizetype figure = figures.indexOf(glyphs[i]);
            const double gap = figure < 0 ? 0 : figureGaps_[static_cast<std::size_t>(figure)];
            // Half the gap goes before the figure and half behind it. With gaps of 2, the figures
            // of "11" move by 1 and 3 units, and the line grows by 4.
            positions[i].rx() += (shift + gap / 2) * scale_;
            shift += gap;
        }
        run.setPositions(positions);
    }
    line.width += shift;
}

std::unique_ptr<QTextLayout> FontFace::layoutLine(std::u16string_view text) const {
    const QString shown = displayed(text, DT_SINGLELINE | DT_NOPREFIX).text;
    auto layout = std::make_unique<QTextLayout>(shown, font_);
    singleLine(*layout, plain_);
    return layout;
}

TextLine FontFace::toLine(const QString& text) {
    QTextLayout layout(text, font_);
    return toLine(singleLine(layout, plain_));
}

double FontFace::widthOf(const QString& text) {
    // Goes through toLine so that the widened figures count too.
    return toLine(text).width;
}

QString FontFace::cut(const QString& text, double width, bool path) {
    const qsizetype slash = std::max(text.lastIndexOf(u'\\'), text.lastIndexOf(u'/'));
    if (!path || slash <= 0) return cutBefore(text, QString(kEllipsis), width);
    // Of a path the file's name stays, behind as much of the beginning as there is room for.
    const QString name = kEllipsis + text.mid(slash);
    // The name carries the ellipsis and the slash: "C:\Music\a.mp3" may become "C:\Mu…\a.mp3". If
    // even the name is too wide, a width of 90 leaves up to 30 for its end, and the rest for its
    // beginning and the ellipsis between them.
    if (widthOf(name) <= width) return cutBefore(text, name, width);
    // The names of a series differ at their end.
    return cutBefore(name, kEllipsis + endOf(name, width / 3), width);
}

QString FontFace::endOf(const QString& text, double width) {
    const QTextLayout layout(text, font_);
    int begin = static_cast<int>(text.size());
    while (begin > 0) {
        // Steps by whole characters as the user sees them, so no surrogate pair is torn. If even
        // the last one is too wide, the result is empty.
        const int before = layout.previousCursorPosition(begin);
        if (widthOf(text.mid(before)) > width) break;
        begin = before;
    }
    return text.mid(begin);
}

QString FontFace::cutBefore(const QString& text, const QString& end, double width) {
    const double endWidth = widthOf(end);
    QTextLayout layout(text, font_);
    const QTextLine line = singleLine(layout, plain_);
    // A first guess from the uncut line; the loop measures the joined text and steps back until it
    // fits. `end` is returned even when it is itself wider than the room.
    int length = line.xToCursor(std::max(width - endWidth, 0.0), QTextLine::CursorOnCharacter);
    while (length > 0) {
        QString begin = text.left(length);
        // Before a bare ellipsis "Hello …" becomes "Hello…"; before the name of a path, blanks
        // stay.
        if (end.size() == 1) {
            while (begin.endsWith(u' ')) begin.chop(1);
        }
        // Letters may stand a little closer or wider in their new company.
        if (widthOf(begin + end) <= width) return begin + end;
        length = layout.previousCursorPosition(length);
    }
    return end;
}

QRawFont FontFace::atScale(const QRawFont& font) {
    if (scale_ == 1) return font;
    const auto known = std::ranges::find(scaled_, font, &std::pair<QRawFont, QRawFont>::first);
    if (known != scaled_.end()) return known->second;
    QRawFont larger = font;
    larger.setPixelSize(font.pixelSize() * scale_);
    return scaled_.emplace_back(font, larger).second;
}

bool FontFace::covers(std::u16string_view text) const {
    const QRawFont font = QRawFont::fromFont(font_);
    // toUcs4 joins surrogate pairs, so characters beyond 16 bits are tested whole. An empty text
    // counts as covered.
    return std::ranges::all_of(QStringView(text).toUcs4(),
                               [&](char32_t c) { return font.supportsCharacter(c); });
}

}  // namespace tovan
