#include "launcher/skin/bitmap_element.h"

#include <algorithm>

#include "launcher/foundation/errors.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

// Messages of the language library
constexpr int kNoFile = 6009;
constexpr int kNoPicture = 6011;

/// A drawing (SVG) that leaves some of its colours to the skin, with this one there. Nothing for
/// any other picture.
std::optional<std::string> paintedIn(COLORREF color, std::span<const std::byte> data) {
    constexpr std::string_view kOpen = "currentColor";
    std::string drawing(reinterpret_cast<const char*>(data.data()), data.size());
    std::size_t at = drawing.find(kOpen);
    if (at == drawing.npos) return std::nullopt;
    const std::string name =
        toUtf8(format(u"#%02x%02x%02x", GetRValue(color), GetGValue(color), GetBValue(color)));
    for (; at != drawing.npos; at = drawing.find(kOpen, at)) {
        drawing.replace(at, kOpen.size(), name);
    }
    return drawing;
}

}  // namespace

StretchableElement::StretchableElement(const XMLNode& definition) : SkinElement(definition) {
    const XMLAttributeParser attributes(definition);
    borders_ = {.left = attributes.GetInt(u"stretchLeft"),
                .top = attributes.GetInt(u"stretchTop"),
                .right = attributes.GetInt(u"stretchRight"),
                .bottom = attributes.GetInt(u"stretchBottom")};
}

BitmapElement::BitmapElement(const XMLNode& definition) : StretchableElement(definition) {
    const XMLAttributeParser attributes(definition);
    file_ = attributes.GetString(u"file");
    if (file_.empty()) throw TovanUIErr{kNoFile, name()};
    gdiplus_ = attributes.GetBool(u"gdiplus");
    alpha_ = gdiplus_ || attributes.GetBool(u"alpha");
    if (gdiplus_) return;
    gradient_ = attributes.GetBool(u"gradient");
    transparent_ = !alpha_ && attributes.GetBool(u"transparent");
    if (attributes.GetBool(u"tile")) filling_ = Filling::repeat;
    opacity_ =
        static_cast<BYTE>(std::clamp(attributes.GetInt(u"alphaLevel", 100), 0, 100) * 255 / 100);
    bitdepth_ = attributes.GetInt(u"bitdepth", 32) == 24 ? 24 : 32;
}

void BitmapElement::Load(std::span<const std::byte> data, std::optional<ARGB> tint,
                         std::optional<ARGB> background, std::int64_t largestArea) {
    const auto painted = tint ? paintedIn(withoutAlpha(*tint), data) : std::nullopt;
    if (painted) data = std::as_bytes(std::span(*painted));
    DIBSection read;
    if (!read.CreateFromPNG(data, bitdepth_)) read.SetBitmap(Bitmap::decode(data), bitdepth_);
    const auto [width, height] = read.size();
    if (!read || std::int64_t{width} * height > largestArea) throw TovanUIErr{kNoPicture, file_};
    if (tint && !painted) read.Colorize(withoutAlpha(*tint), gradient_);
    // Before the picture is grown, which mixes the key colour with its neighbours.
    if (transparent_) read = read.keyedOut();
    if (!read || !dib_.SetBitmap(forScreen(read.bitmap()), read.bitsPerPixel())) {
        throw TovanUIErr{kNoPicture, file_};
    }
    if (background) {
        MemoryDC flat(Bitmap::create(dib_.size(), picture().scale()));
        flat.FillRect(GetRect(), withoutAlpha(*background));
        Draw(flat, GetRect());
        dib_.SetBitmap(flat.bitmap(), bitdepth_);
        alpha_ = transparent_ = false;
    }
}

void BitmapElement::Draw(DC& dc, const RECT& target) const {
    if (target.empty() || !dib_) return;
    if (gdiplus_) return DrawGdiPlus(dc, target);
    Bitmap shown = picture();
    RECT place = transparent_ ? RECT::at(target.origin(), dib_.size()) : target;
    if (isStretched() && target.size() != dib_.size()) {
        place = filledPart(target, dib_.size(), borders_);
        shown = cutAndFilled(shown, place.size(), borders_, filling_);
    } else if (filling_ == Filling::repeat) {
        place = target;
        shown = repeated(shown, place.size());
    }
    dc.AlphaBlend(place, MemoryDC(shown), RECT::at({}, shown.size()), alpha_ ? opacity_ : 255,
                  alpha_ || transparent_);
}

void BitmapElement::DrawGdiPlus(DC& dc, const RECT& target) const {
    dc.DrawBitmap(target, picture(), GetRect());
}

Region BitmapElement::outline(bool byAlpha, std::optional<SIZE> fittedTo) const {
    return dib_.CreateRegion(byAlpha || transparent_, fittedTo);
}

}  // namespace tovan::launcher
