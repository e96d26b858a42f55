#include "launcher/skin/font_list.h"

#include <map>
#include <set>

#include "platform/drawing/dc.h"

namespace tovan::launcher {
namespace {

/// A family that isn't made for texts.
constexpr std::u16string_view kHidden = u"Sydnie";

std::vector<std::u16string> readFonts() {
    std::set<std::u16string> faces;
    for (const FontFamily& family : EnumFontFamilies()) {
        if (family.type == TRUETYPE_FONTTYPE && family.face != kHidden) faces.insert(family.face);
    }
    return {faces.begin(), faces.end()};
}

FontSample makeSample(const std::u16string& face) {
    const Font own(LOGFONT{.height = 20, .weight = 400, .quality = 4, .face = face});
    MemoryDC screen;
    screen.SelectFont(own.covers(face) ? own : Font::system());
    return {screen.font(), screen.GetTextExtent(face)};
}

}  // namespace

const std::vector<std::u16string>& GetFonts() {
    static const std::vector<std::u16string> fonts = readFonts();
    return fonts;
}

const FontSample& GetFontSample(const std::u16string& face) {
    static std::map<std::u16string, FontSample> samples;
    const auto found = samples.find(face);
    return found != samples.end() ? found->second : samples[face] = makeSample(face);
}

}  // namespace tovan::launcher
