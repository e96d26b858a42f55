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

QFont pageFont() {
    QFont font(QStringList{"Inter", "sans-serif"});
    font.setPixelSize(kTextSize * textResolution() / kUsualResolution);
    font.setStyleStrategy(QFont::NoSubpixelAntialias);
    font.setHintingPreference(QFont::PreferVerticalHinting);
    return font;
}

/// Where the characters of a block stand, from `begin` to before `end`.
void addPlaces(std::vector<RECT>& places, const QTextBlock& block, int begin, int end) {
    const QPointF origin = block.document()->documentLayout()->blockBoundingRect(block).topLeft();
    for (int i = 0; i < block.layout()->lineCount(); ++i) {
        const QTextLine line = block.layout()->lineAt(i);
        const int from = std::max(begin, line.textStart());
        const int to = std::min(end, line.textStart() + line.textLength());
        if (from >= to) continue;
        const QRect place = QRectF(QPointF(line.cursorToX(from), line.y()),
                                   QPointF(line.cursorToX(to), line.y() + line.height()))
                                .translated(origin)
                                .toAlignedRect();
        places.push_back(RECT::at({place.x(), place.y()}, {place.width(), place.height()}));
    }
}

}  // namespace

class HtmlPage::Document final : public QTextDocument {
  public:
    explicit Document(std::u16string_view address) : address_(address) {}

  private:
    QVariant loadResource(int type, const QUrl& name) override {
        const auto file = readLocalFile(resolveAddress(address_, name.toString().toStdU16String()));
        if (!file) return {};
        const QByteArray bytes = QByteArray::fromStdString(*file);
        const QVariant resource =
            type == ImageResource ? QVariant(QImage::fromData(bytes)) : QString::fromUtf8(bytes);
        addResource(type, name, resource);
        return resource;
    }

    const std::u16string_view address_;
};

HtmlPage::HtmlPage(std::string_view html, std::u16string address)
    : address_(std::move(address)),
      document_((ensureQtApplication(), std::make_unique<Document>(address_))) {
    document_->setUndoRedoEnabled(false);
    document_->setUseDesignMetrics(true);
    document_->setDefaultFont(pageFont());
    document_->setDocumentMargin(kMargin);
    document_->setIndentWidth(kMargin);
    document_->setDefaultStyleSheet("a { color: " + toQt(GetSysColor(SysColor::hotLight)).name() +
                                    " }");
    document_->setHtml(QString::fromUtf8(html.data(), std::ssize(html)));
}

HtmlPage::~HtmlPage() = default;

std::unique_ptr<HtmlPage> HtmlPage::saying(std::u16string_view text) {
    return std::make_unique<HtmlPage>(QStringView(text).toString().toHtmlEscaped().toStdString(),
                                      std::u16string());
}

void HtmlPage::layOut(LONG width) {
    if (document_->textWidth() == width) return;
    document_->setTextWidth(width);
    findLinks();
}

LONG HtmlPage::height() const {
    return static_cast<LONG>(std::ceil(document_->size().height()));
}

void HtmlPage::findLinks() {
    links_.clear();
    for (QTextBlock block = document_->begin(); block.isValid(); block = block.next()) {
        QString before;
        for (const QTextLayout::FormatRange& run : block.textFormats()) {
            const QString reference = run.format.anchorHref();
            // Bold words within a link are runs of their own.
            if (!reference.isEmpty() && reference != before) {
                links_.push_back({resolveAddress(address_, reference.toStdU16String())});
            }
            if (!reference.isEmpty()) {
                addPlaces(links_.back().places, block, run.start, run.start + run.length);
            }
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
    painter.scale(picture.scale(), picture.scale());
    painter.translate(0, -top);
    QAbstractTextDocumentLayout::PaintContext context;
    context.clip = toQt(RECT::at({0, top}, size));
    context.palette.setColor(QPalette::Text, toQt(dc.textColor()));
    document_->documentLayout()->draw(&painter, context);
    painter.end();
    dc.DrawBitmap(POINT(), picture);
}

}  // namespace tovan
