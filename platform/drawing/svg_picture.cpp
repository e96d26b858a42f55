#include "platform/drawing/svg_picture.h"

#include <QHash>
#include <QImageReader>
#include <QPainter>
#include <QSvgRenderer>
#include <QXmlStreamReader>
#include <algorithm>

#include "platform/base/last_error.h"
#include "platform/drawing/bitmap_data.h"

namespace tovan {
namespace {

/// The renderer recurses.
constexpr std::size_t kDeepestNesting = 64;

/// Even loading a drawing walks through all of them.
constexpr std::int64_t kMostShapes = 200'000;

struct Element {
    std::int64_t letters = 0;
    std::vector<std::size_t> children;
    /// The ids that a "use" names.
    QStringList uses;
};

/// The elements of a drawing in the order of the file.
struct Outline {
    std::vector<Element> elements;
    QMultiHash<QString, std::size_t> ids;
    bool hasDashes = false;
};

/// Of a style sheet or a style.
bool asksForDashes(QStringView style) {
    constexpr QStringView kProperty = u"dasharray";
    return style.count(kProperty) > style.count(u"dasharray:none") || style.contains(u'\\');
}

void addElement(Outline& outline, const QXmlStreamReader& xml) {
    Element& element = outline.elements.emplace_back();
    for (const QXmlStreamAttribute& attribute : xml.attributes()) {
        const QStringView name = attribute.name(), value = attribute.value();
        if (name == u"id") outline.ids.insert(value.toString(), outline.elements.size() - 1);
        if (name == u"href" && xml.name() == u"use") element.uses += value.mid(1).toString();
        if (name == u"d" || name == u"points") element.letters += value.size();
        if (name == u"style" ? asksForDashes(value)
                             : name == u"stroke-dasharray" && value != u"none") {
            outline.hasDashes = true;
        }
    }
}

/// Nothing when the drawing isn't complete in itself: the renderer would open any file that an
/// image or a style sheet names, and expand any entity.
std::optional<Outline> readOutline(const QByteArray& file) {
    Outline outline;
    std::vector<std::size_t> open;
    QXmlStreamReader xml(file);
    while (!xml.atEnd()) {
        xml.readNext();
        if (xml.isDTD() && !xml.entityDeclarations().isEmpty()) return std::nullopt;
        if (xml.processingInstructionTarget() == u"xml-stylesheet") return std::nullopt;
        if (xml.isEndElement()) open.pop_back();
        if (xml.isCharacters() && !xml.isWhitespace() && !open.empty()) {
            outline.elements[open.back()].letters += xml.text().size();
            outline.hasDashes = outline.hasDashes || asksForDashes(xml.text());
        }
        if (!xml.isStartElement()) continue;
        const std::size_t index = outline.elements.size();
        if (xml.name() == u"image" || open.size() == kDeepestNesting || index == kMostShapes) {
            return std::nullopt;
        }
        if (!open.empty()) outline.elements[open.back()].children.push_back(index);
        open.push_back(index);
        addElement(outline, xml);
    }
    if (xml.hasError() || outline.elements.empty()) return std::nullopt;
    return outline;
}

/// Walks as the renderer would. False when that goes too deep or too far, as in a circle.
bool addWork(const Outline& outline, std::size_t index, std::size_t depth, PictureSurvey& work) {
    if (depth == kDeepestNesting || ++work.shapes > kMostShapes) return false;
    const Element& element = outline.elements[index];
    work.letters += element.letters;
    const auto add = [&](std::size_t part) { return addWork(outline, part, depth + 1, work); };
    return std::ranges::all_of(element.children, add) &&
           std::ranges::all_of(element.uses, [&](const QString& id) {
               const auto [first, last] = outline.ids.equal_range(id);
               return std::all_of(first, last, add);
           });
}

/// Without the size. Nothing for a drawing that must not be loaded.
std::optional<PictureSurvey> workOf(const QByteArray& file) {
    const auto outline = readOutline(file);
    if (!outline) return std::nullopt;
    PictureSurvey work{.hasDashes = outline->hasDashes};
    return addWork(*outline, 0, 0, work) ? std::optional(work) : std::nullopt;
}

/// Selectors backtrack, and each stop of a gradient copies all before it, already in loading.
bool isWorkForeseeable(const QByteArray& file) {
    constexpr int kMostStops = 256;
    int stops = 0;
    for (QXmlStreamReader xml(file); !xml.atEnd();) {
        if (xml.readNext() != QXmlStreamReader::StartElement) continue;
        if (xml.name() == u"style" || (xml.name() == u"stop" && ++stops > kMostStops)) return false;
    }
    return true;
}

}  // namespace

bool isSvg(const QByteArray& file) {
    const QByteArray begin = file.left(256);
    return begin.contains('<') && !begin.contains('\0');
}

bool readsSvg(const QImageReader& reader) {
    return reader.format().startsWith("svg");
}

std::optional<PictureSurvey> surveySvg(const QByteArray& file) {
    auto survey = workOf(file);
    QSvgRenderer drawing;
    if (!survey || !isWorkForeseeable(file) || !drawing.load(file)) return std::nullopt;
    const QSize own = drawing.defaultSize();
    survey->size = {own.width(), own.height()};
    return survey;
}

Bitmap paintSvg(const QByteArray& file, std::optional<SIZE> size) {
    QSvgRenderer drawing;
    if (!workOf(file) || !drawing.load(file)) {
        SetLastError(ERROR_INVALID_DATA);
        return {};
    }
    drawing.setAspectRatioMode(Qt::KeepAspectRatio);
    const QSize own = drawing.defaultSize();
    const Bitmap picture = Bitmap::createForScreen(size.value_or(SIZE{own.width(), own.height()}));
    if (!picture) return {};
    QImage target = picture.data()->view();
    QPainter painter(&target);
    drawing.render(&painter);
    return picture;
}

}  // namespace tovan
