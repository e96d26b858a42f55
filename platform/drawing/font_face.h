#pragma once

#include <QFont>
#include <QGlyphRun>
#include <QTextLayout>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/drawing/font.h"

namespace tovan {

struct TextLine {
    /// Where it begins in the text, which counts without prefixes.
    std::size_t begin = 0;
    /// In pixels, from the beginning of the base line.
    QList<QGlyphRun> glyphs;
    /// In units, like all that follows.
    double width = 0;
    /// The character that the prefix marks; nothing when both are the same.
    double markFrom = 0;
    double markTo = 0;
};

struct TextLayout {
    std::vector<TextLine> lines;
    double width = 0;
    /// What stands there, when a text of one line had to be cut.
    std::optional<std::u16string> shortened;
};

/// A font as it is drawn at one scale. Measures and texts that were laid out are kept, because
/// windows draw the same texts again and again. Every thread has faces of its own.
class FontFace {
  public:
    /// None gives the system's font. Valid until the next call.
    static FontFace& of(const Font& font, double scale);

    FontFace(const LOGFONT& description, double scale);

    int lineHeight() const { return lineHeight_; }
    int ascent() const { return ascent_; }
    double averageWidth() const { return averageWidth_; }
    /// Of the lines that mark characters.
    double underlineAt() const { return underlineAt_; }

    static constexpr int kUnlimited = 1 << 20;

    /// Lays a text out as `format` says. The limits matter to formats that break or cut lines.
    /// Valid until the next call.
    const TextLayout& layout(std::u16string_view text, unsigned format, int width = kUnlimited,
                             int lines = kUnlimited);

    /// A text in one line, to ask where its characters stand.
    std::unique_ptr<QTextLayout> layoutLine(std::u16string_view text) const;

    bool covers(std::u16string_view text) const;

  private:
    struct Request {
        std::u16string_view text;
        unsigned format;
        int width;
        int lines;
        friend bool operator==(const Request&, const Request&) = default;
    };
    struct RequestHash {
        std::size_t operator()(const Request& request) const;
    };
    struct Kept {
        std::u16string text;
        TextLayout layout;
    };

    const TextLayout& kept(const Request& request);
    TextLayout arrange(const Request& request);
    TextLine toLine(const QTextLine& line);
    TextLine toLine(const QString& text);
    /// Gives all figures the room of the widest one.
    void spreadFigures(TextLine& line) const;
    QString cut(const QString& text, double width, bool path);
    /// As much of the beginning as there is room for, and that end.
    QString cutBefore(const QString& text, const QString& end, double width);
    QString endOf(const QString& text, double width);
    double widthOf(const QString& text);
    QRawFont atScale(const QRawFont& font);

    double scale_;
    QFont font_;
    QTextOption plain_;
    QTextOption wrapping_;
    int lineHeight_ = 0;
    int ascent_ = 0;
    double averageWidth_ = 0;
    double underlineAt_ = 0;
    /// What each figure lacks to the widest one, where all are to be equally wide.
    std::vector<double> figureGaps_;
    std::unordered_map<Request, std::unique_ptr<Kept>, RequestHash> kept_;
    /// Fonts of glyphs, and the same in the size that this scale needs.
    std::vector<std::pair<QRawFont, QRawFont>> scaled_;
};

}  // namespace tovan
