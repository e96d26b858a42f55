/*
 * Lays out HTML with Qt's text document and paints the part that is scrolled into view. Callers
 * measure in units that are multiplied by the page's scale to give document pixels; results are
 * divided by it again. The constructor loads the page, layOut() breaks the lines and finds the
 * links, and height and painting rely on that layout. Pictures and style sheets are read from
 * local files when the document asks for them.
 */
#include "platform/browser/internal/html_page.h"

#include <QAbstractTextDocumentLayout>
#include <QTextBlock>
#include <QTextDocument>
#include <QUrl>
#include <cmath>

#include "platform/browser/internal/addresses.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/qt_application.h"
#include "platform/drawing/scale.h"

namespace tovan {
namespace {

constexpr int kTextSize = 13;
constexpr int kUsualResolution = 96;
constexpr int kMargin = 24;

QFont pageFont(double scale) {
    QFont font(QStringList{"Inter", "sans-serif"});
    // At scale 1.5 and a resolution of 96 the size is 19.5, which is rounded to 20 pixels.
    font.setPixelSize(
        static_cast<int>(std::lround(scale * kTextSize * textResolution() / kUsualResolution)));
    font.setStyleStrategy(QFont::NoSubpixelAntialias);
    font.setHintingPreference(QFont::PreferVerticalHinting);
    return font;
}

/// Where the characters of a block stand, from `begin` to before `end`.
void addPlaces(std::vector<RECT>& places, const QTextBlock& block, int begin, int end,
               double scale) {
    // Lines count from the corner of their block, so the block's place in the document has to be
    // added.
    const QPointF origin = block.document()->documentLayout()->blockBoundingRect(block).topLeft();
    for (int i = 0; i < block.layout()->lineCount(); ++i) {
        const QTextLine line = block.layout()->lineAt(i);
        // Cuts the range to this line, so a link that wraps gets one rectangle per line: 5 to 20
        // with a break at 12 gives 5 to 12 and 12 to 20.
        const int from = std::max(begin, line.textStart());
        const int to = std::min(end, line.textStart() + line.textLength());
        if (from >= to) continue;
        const QPointF start = (QPointF(line.cursorToX(from), line.y()) + origin) / scale;
        const QPointF end =
            (QPointF(line.cursorToX(to), line.y() + line.height()) + origin) / scale;
        // Rounds outwards, so that no edge of a letter is left out: 10.3 to 20.6 becomes 10 to 21.
        const QRect place = QRectF(start, end).toAlignedRect();
        places.push_back(RECT::at({place.x(), place.y()}, {place.width(), place.height()}));
    }
}

}  // namespace

// A text document that takes its resources from local files relative to the page and lays itself
// out for a resolution of its own.
class HtmlPage::Document final : public QTextDocument {
  public:
    Document(std::u16string_view address, double scale)
        : address_(address), screen_(1, 1, QImage::Format_RGB32) {
        // Margins and pictures follow the resolution of that.
        constexpr double kInchesPerMeter = 1 / 0.0254;
        // Scale 1 gives 96 dots per inch, or 3780 per meter. The image is a single pixel, since
        // only its resolution is used.
        const int dots = static_cast<int>(std::lround(scale * kUsualResolution * kInchesPerMeter));
        screen_.setDotsPerMeterX(dots);
        screen_.setDotsPerMeterY(dots);
        documentLayout()->setPaintDevice(&screen_);
    }

  private:
    QVariant loadResource(int type, const QUrl& name) override {
        // A name that resolves to a web address is no local file, so nothing is loaded for it.
        const auto file = readLocalFile(resolveAddress(address_, name.toString().toStdU16String()));
        if (!file) return {};
        const QByteArray bytes = QByteArray::fromStdString(*file);
        const QVariant resource =
            type == ImageResource ? QVariant(QImage::fromData(bytes)) : QString::fromUtf8(bytes);
        // Stored under its name, so that the document finds it next time without reading the file
        // again. A failed read is not stored.
        addResource(type, name, resource);
        return resource;
    }

    // Only a view of the page's string, which therefore has to outlive the document and stay
    // unchanged.
    const std::u16string_view address_;
    QImage screen_;
};

// The document is built from the members for address and scale, so they have to be initialized
// before it. The comma makes sure that the Qt application exists before any document does.
HtmlPage::HtmlPage(std::string_view html, std::u16string address)
    : address_(std::move(address)),
      scale_(screenScale()),
      document_((ensureQtApplication(), std::make_unique<Document>(address_, scale_))) {
    document_->setUndoRedoEnabled(false);
    document_->setUseDesignMetrics(true);
    document_->setDefaultFont(pageFont(scale_));
    document_->setDocumentMargin(kMargin);
    document_->setIndentWidth(kMargin);
    document_->setDefaultStyleSheet("a { color: " + toQt(GetSysColor(SysColor::hotLight)).name() +
                                    " }");
    // Comes last, because a default style sheet affects only HTML that is set after it.
    document_->setHtml(QString::fromUtf8(html.data(), std::ssize(html)));
}

HtmlPage::~HtmlPage() = default;

std::unique_ptr<HtmlPage> HtmlPage::saying(std::u16string_view text) {
    // Escaped, so that "<" and "&" in the text are shown and not read as markup.
    return std::make_unique<HtmlPage>(QStringView(text).toString().toHtmlEscaped().toStdString(),
                                      std::u16string());
}

void HtmlPage::layOut(LONG width) {
    // Both sides come from the same product, so an unchanged width compares equal and costs no new
    // layout.
    if (document_->textWidth() == width * scale_) return;
    document_->setTextWidth(width * scale_);
    // Line breaks have moved, so the old rectangles no longer fit.
    findLinks();
}

LONG HtmlPage::height() const {
    // Rounded up, so that the last line is not cut: 301 pixels at scale 1.5 give 201.
    return static_cast<LONG>(std::ceil(document_->size().height() / scale_));
}

void HtmlPage::findLinks() {
    links_.clear();
    for (QTextBlock block = document_->begin(); block.isValid(); block = block.next()) {
        // Begins empty in each block, so a link that runs through two paragraphs becomes two
        // entries.
        QString before;
        for (const QTextLayout::FormatRange& run : block.textFormats()) {
            const QString reference = run.format.anchorHref();
            // Bold words within a link are runs of their own.
            if (!reference.isEmpty() && reference != before) {
                links_.push_back({resolveAddress(address_, reference.toStdU16String())});
            }
            if (!reference.isEmpty()) {
                // The first run of a link has just added the entry, and later runs with the same
                // reference add their places to it.
                addPlaces(links_.back().places, block, run.start, run.start + run.length, scale_);
            }
            // Plain text between two links leaves this empty, so the same target after it counts
            // as a new link.
            before = reference;
        }
    }
    std::erase_if(links_, [](const Link& link) { return link.places.empty(); });
}

void HtmlPage::paint(DC& dc, SIZE size, LONG top) const {
    const Bitmap picture = Bitmap::createForScreen(size);
    if (!picture) return;
    QImage pixels = picture.data()->view();
    // On a transparent ground Qt draws letters too bold.
    pixels.fill(toQt(dc.bkColor()));
    QPainter painter(&pixels);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // Turns document pixels into those of the picture, whose scale may differ from the page's. The
    // shift and the clip below are therefore in document pixels: a top of 100 at scale 1.5 moves
    // the page up by 150.
    painter.scale(picture.scale() / scale_, picture.scale() / scale_);
    painter.translate(0, -top * scale_);
    QAbstractTextDocumentLayout::PaintContext context;
    context.clip = QRectF(0, top * scale_, size.cx * scale_, size.cy * scale_);
    context.palette.setColor(QPalette::Text, toQt(dc.textColor()));
    document_->documentLayout()->draw(&painter, context);
    // The painter has to finish with the pixels before the picture is drawn.
    painter.end();
    dc.DrawBitmap(POINT(), picture);
}

}  // namespace tovan
