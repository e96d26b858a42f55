#include "launcher/skin/bitmap_element.h"

#include <algorithm>

#include "launcher/foundation/errors.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/formats/png_picture.h"

namespace tovan::launcher {
namespace {

// Messages of the language library
constexpr int kNoFile = 6009;
constexpr int kNoPicture = 6011;

constexpr DWORD kOpaque = 0xFF000000;

Bitmap decodePicture(std::span<const std::byte> data) {
    if (auto picture = decodePng(data)) return Bitmap(std::move(*picture));
    return Bitmap::decode(data);
}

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

BitmapElement::BitmapElement(const XMLNode& definition) : SkinElement(definition) {
    const XMLAttributeParser attributes(definition);
    file_ = attributes.GetString(u"file");
    if (file_.empty()) throw TovanUIErr{kNoFile, name()};
    // Such a picture is only ever stretched as a whole.
    if (attributes.GetBool(u"gdiplus")) {
        alpha_ = true;
        return;
    }
    borders_ = {.left = attributes.GetInt(u"stretchLeft"),
                .top = attributes.GetInt(u"stretchTop"),
                .right = attributes.GetInt(u"stretchRight"),
                .bottom = attributes.GetInt(u"stretchBottom")};
    gradient_ = attributes.GetBool(u"gradient");
    alpha_ = attributes.GetBool(u"alpha");
    transparent_ = !alpha_ && attributes.GetBool(u"transparent");
    if (attributes.GetBool(u"tile")) filling_ = Filling::repeat;
    opacity_ =
        static_cast<BYTE>(std::clamp(attributes.GetInt(u"alphaLevel", 100), 0, 100) * 255 / 100);
    opaque_ = attributes.GetInt(u"bitdepth", 32) == 24;
}

void BitmapElement::Load(std::span<const std::byte> data, std::optional<ARGB> tint,
                         std::optional<ARGB> background, std::int64_t largestArea) {
    const auto painted = tint ? paintedIn(withoutAlpha(*tint), data) : std::nullopt;
    picture_ = decodePicture(painted ? std::as_bytes(std::span(*painted)) : data);
    const auto [width, height] = picture_.size();
    if (std::int64_t{width} * height > largestArea) picture_ = {};
    if (!picture_) throw TovanUIErr{kNoPicture, file_};
    if (opaque_) {
        for (DWORD& pixel : picture_.pixels()) pixel |= kOpaque;
    }
    if (tint && !painted) Colorize(withoutAlpha(*tint), gradient_ ? Tint::shift : Tint::replace);
    if (transparent_) {
        const DWORD key = picture_.pixels()[0] | kOpaque;
        for (DWORD& pixel : picture_.pixels())
            pixel = (pixel | kOpaque) == key ? 0 : pixel | kOpaque;
    }
    picture_ = forScreen(picture_);
    if (!picture_) throw TovanUIErr{kNoPicture, file_};
    if (background) {
        MemoryDC flat(Bitmap::create(picture_.size(), picture_.scale()));
        flat.FillRect(GetRect(), withoutAlpha(*background));
        Draw(flat, GetRect());
        picture_ = flat.bitmap();
        alpha_ = transparent_ = false;
    }
}

void BitmapElement::Draw(DC& dc, const RECT& target) const {
    if (target.empty() || !picture_) return;
    Bitmap shown = picture_;
    if (isStretched() && target.size() != picture_.size()) {
        shown = cutAndFilled(picture_, target.size(), borders_, filling_);
    } else if (filling_ == Filling::repeat) {
        shown = repeated(picture_, target.size());
    }
    const RECT all = RECT::at({}, shown.size());
    const bool keepsSize = transparent_ || shown != picture_;
    dc.AlphaBlend(keepsSize ? all.movedBy(target.origin()) : target, MemoryDC(shown), all,
                  alpha_ ? opacity_ : 255, alpha_ || transparent_);
}

void BitmapElement::Colorize(COLORREF color, Tint how) {
    for (DWORD& pixel : picture_.pixels()) {
        const DWORD alpha = pixel >> 24;
        const int red = pixel >> 16 & 0xFF;
        const int green = pixel >> 8 & 0xFF;
        const int blue = pixel & 0xFF;
        const bool isGrey = red == green && green == blue;
        const bool canShift = alpha == 255 && red && green && blue && (isGrey || !opaque_);
        if (how == Tint::shift && !canShift) continue;
        const auto changed = [&](int channel, int by) {
            if (how == Tint::shift)
                return static_cast<DWORD>(std::clamp(channel + by - 128, 0, 255));
            return static_cast<DWORD>(by) * alpha / 255;
        };
        pixel = alpha << 24 | changed(red, GetRValue(color)) << 16 |
                changed(green, GetGValue(color)) << 8 | changed(blue, GetBValue(color));
    }
}

Region BitmapElement::CreateRegion(bool byAlpha, std::optional<SIZE> fittedTo) const {
    if (!picture_) return {};
    Region region = byAlpha || transparent_
                        ? picture_.opaqueRegion()
                        : picture_.regionWithout(withoutAlpha(picture_.pixels()[0]));
    const RECT bounds = region.bounds();
    if (!fittedTo || bounds.empty()) return region;
    return region.scaledBy(static_cast<double>(fittedTo->cx) / bounds.width(),
                           static_cast<double>(fittedTo->cy) / bounds.height());
}

}  // namespace tovan::launcher
