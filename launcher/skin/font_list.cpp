#include "launcher/skin/font_list.h"

#include <set>

#include "platform/base/text.h"
#include "platform/drawing/dc.h"

namespace tovan::launcher {
namespace {

/// A family that isn't made for texts.
constexpr std::u16string_view kHidden = u"Sydnie";
constexpr BYTE kAntialiased = 4;

std::set<std::u16string> installedFaces() {
    std::set<std::u16string> faces;
    for (const FontFamily& family : EnumFontFamilies()) {
        if (family.type == TRUETYPE_FONTTYPE && !equalIgnoringCase(family.face, kHidden)) {
            faces.insert(family.face);
        }
    }
    return faces;
}

FontListEntry measure(const std::u16string& face) {
    const Font own(LOGFONT{.height = 20, .weight = 400, .quality = kAntialiased, .face = face});
    const bool showsOwnName = own.covers(face);
    MemoryDC screen;
    screen.SelectFont(showsOwnName ? own : Font::system());
    const SIZE size = screen.GetTextExtent(face);
    return {own.description(), showsOwnName, size.cy, size.cx};
}

}  // namespace

FontList& FontList::instance() {
    static FontList list;
    return list;
}

void FontList::prepare() {
    if (entries_.valid()) return;
    // The names are asked for here: the first question starts the font system, which must belong to
    // the user-interface thread. Opening each font is what takes the time.
    entries_ = std::async(std::launch::async, [faces = installedFaces()] {
        std::vector<FontListEntry> entries;
        for (const std::u16string& face : faces) entries.push_back(measure(face));
        return entries;
    });
}

const std::vector<FontListEntry>& FontList::GetFonts() {
    prepare();
    return entries_.get();
}

}  // namespace tovan::launcher
