/*
 * Makes fonts from descriptions and lists the installed families. A Font shares a FontData, which
 * holds the description and a number from numberOfLook. FontFace finds its faces by that number
 * and the scale, so fonts made separately from equal descriptions share one face. Questions about
 * glyphs, such as covers, go on to FontFace.
 */
#include "platform/drawing/font.h"

#include <QFontDatabase>
#include <map>
#include <mutex>
#include <tuple>

#include "platform/drawing/font_data.h"
#include "platform/drawing/font_face.h"
#include "platform/drawing/qt_application.h"

namespace tovan {

template class Counted<FontData>;

namespace {

/// Programs make the same few fonts again and again; what is known about them is kept by number.
int numberOfLook(const LOGFONT& font) {
    using Key = std::tuple<LONG, LONG, bool, bool, bool, bool, std::u16string>;
    static std::mutex changing;
    static std::map<Key, int> numbers;
    std::scoped_lock lock(changing);
    const int next = static_cast<int>(numbers.size());
    // charset and quality are left out, and makeFont does not read them either. A field that
    // changes how a font is drawn must join the key, or FontFace would give one look's face to
    // another.
    const Key key(font.height, font.weight, font.italic, font.underline, font.strikeOut,
                  font.evenFigures, font.face);
    // A known key keeps its old number, and `next` is dropped. Nothing is ever removed, so the
    // size is a number not yet given.
    return numbers.try_emplace(key, next).first->second;
}

struct Script {
    QFontDatabase::WritingSystem system;
    BYTE charset;
    std::u16string_view name;
};

constexpr Script kScripts[] = {
    {QFontDatabase::Latin, 0, u"Western"},
    {QFontDatabase::Greek, 161, u"Greek"},
    {QFontDatabase::Cyrillic, 204, u"Cyrillic"},
    {QFontDatabase::Hebrew, 177, u"Hebrew"},
    {QFontDatabase::Arabic, 178, u"Arabic"},
    {QFontDatabase::Thai, 222, u"Thai"},
    {QFontDatabase::Vietnamese, 163, u"Vietnamese"},
    {QFontDatabase::Japanese, 128, u"Japanese"},
    {QFontDatabase::Korean, 129, u"Hangul"},
    {QFontDatabase::SimplifiedChinese, 134, u"CHINESE_GB2312"},
    {QFontDatabase::TraditionalChinese, 136, u"CHINESE_BIG5"},
    {QFontDatabase::Symbol, 2, u"Symbol"},
};

}  // namespace

FontData::FontData(const LOGFONT& wanted) : description(wanted), look(numberOfLook(wanted)) {}

Font::Font(const LOGFONT& description) : Counted(std::make_shared<FontData>(description)) {}

const Font& Font::system() {
    static const Font font(LOGFONT{.height = -13, .face = u"Inter"});
    return font;
}

const LOGFONT& Font::description() const {
    // Handed out by reference for an empty font, so it must outlive the call.
    static const LOGFONT none;
    return data_ ? data_->description : none;
}

bool Font::covers(std::u16string_view text) const {
    return FontFace::of(*this, 1).covers(text);
}

std::vector<FontFamily> EnumFontFamilies() {
    ensureQtApplication();
    std::vector<FontFamily> found;
    for (const QString& face : QFontDatabase::families()) {
        if (QFontDatabase::isPrivateFamily(face)) continue;
        const auto systems = QFontDatabase::writingSystems(face);
        const unsigned type =
            QFontDatabase::isSmoothlyScalable(face) ? TRUETYPE_FONTTYPE : RASTER_FONTTYPE;
        // A family for Latin and Greek gives two entries; one that has none of these scripts gives
        // none.
        for (const Script& script : kScripts) {
            if (systems.contains(script.system))
                found.push_back(
                    {face.toStdU16String(), std::u16string(script.name), script.charset, type});
        }
    }
    return found;
}

}  // namespace tovan
