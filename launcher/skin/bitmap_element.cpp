#include "launcher/skin/bitmap_element.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "launcher/foundation/errors.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/drawing/scale.h"
#include "platform/formats/png_picture.h"

namespace tovan {
namespace {

// Messages of the language library
constexpr int kNoFile = 6009;
constexpr int kNoPicture = 6011;

constexpr DWORD kOpaque = 0xFF000000;

/// For each pixel along one side of a target, the pixel of the picture that is seen there.
using Places = std::vector<LONG>;
constexpr LONG kNothing = -1;

/// Where a pixel of a piece comes from that is stretched to a length, or repeated over it. The last
/// repetition is squeezed into what is left.
LONG placeInPiece(LONG at, LONG piece, LONG length, bool tile) {
    if (tile) {
        const LONG start = at - at % piece;
        length = std::min(piece, length - start);
        at -= start;
    }
    return static_cast<LONG>((2 * std::int64_t{at} + 1) * piece / (2 * std::int64_t{length}));
}

/// Cuts a side of the picture at two borders. The ends keep their length, and the middle fills what
/// is between them.
Places cutAndFill(LONG size, LONG target, LONG first, LONG second, bool tile) {
    first = std::clamp(first, 0, size);
    // Without a second border there is no far end; what lies behind a first one isn't shown then.
    if (second <= 0) second = size = first > 0 ? first : size;
    second = std::clamp(second, first, size);

    LONG head = first;
    LONG tail = size - second;
    LONG& shortened = tail > 0 ? tail : head;
    shortened = std::clamp(target - (head + tail - shortened), 0, shortened);

    struct Piece {
        LONG from;
        LONG size;
        LONG length;
    };
    Places places;
    for (const auto& [from, piece, length] :
         {Piece{0, first, head}, Piece{first, second - first, target - head - tail},
          Piece{second, size - second, tail}}) {
        for (LONG at = 0; at < length; ++at) {
            places.push_back(piece > 0 ? from + placeInPiece(at, piece, length, tile) : kNothing);
        }
    }
    places.resize(static_cast<std::size_t>(target));
    return places;
}

Places repeat(LONG size, LONG target) {
    Places places(static_cast<std::size_t>(target));
    std::ranges::generate(places, [size, at = LONG{0}]() mutable { return at++ % size; });
    return places;
}

/// Puts a picture together from rows and columns of another one.
void assemble(const Bitmap& target, const Bitmap& source, const Places& columns,
              const Places& rows) {
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const std::span<DWORD> to = target.row(static_cast<int>(y));
        if (rows[y] == kNothing) continue;
        if (y > 0 && rows[y] == rows[y - 1]) {
            std::ranges::copy(target.row(static_cast<int>(y) - 1), to.begin());
            continue;
        }
        const DWORD* const from = source.row(rows[y]).data();
        std::ranges::transform(columns, to.begin(),
                               [from](LONG x) { return x == kNothing ? 0 : from[x]; });
    }
}

/// Gives a picture the pixels of the screen. It first grows by whole pixels, which keeps its lines
/// sharp.
Bitmap forScreen(const Bitmap& picture) {
    const double scale = screenScale();
    if (picture.scale() == scale) return picture;
    const SIZE size = picture.size();
    const double grown = std::ceil(scale);
    const Bitmap large = Bitmap::create(size, grown);
    const auto [width, height] = large.pixelSize();
    assemble(large, picture, cutAndFill(size.cx, width, 0, 0, false),
             cutAndFill(size.cy, height, 0, 0, false));
    if (grown == scale) return large;
    const RECT all = RECT::at({}, size);
    MemoryDC fitted(Bitmap::create(size, scale));
    fitted.DrawBitmap(all, large, all);
    return fitted.bitmap();
}

Bitmap decodePicture(std::span<const std::byte> data) {
    if (auto picture = decodePng(data)) return Bitmap(std::move(*picture));
    return Bitmap::decode(data);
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
    tile_ = attributes.GetBool(u"tile");
    opacity_ =
        static_cast<BYTE>(std::clamp(attributes.GetInt(u"alphaLevel", 100), 0, 100) * 255 / 100);
    opaque_ = attributes.GetInt(u"bitdepth", 32) == 24;
}

void BitmapElement::Load(std::span<const std::byte> data, std::optional<ARGB> tint,
                         std::optional<ARGB> background, std::int64_t largestArea) {
    picture_ = decodePicture(data);
    const auto [width, height] = picture_.size();
    if (!picture_ || std::int64_t{width} * height > largestArea) {
        picture_ = {};
        throw TovanUIErr{kNoPicture, file_};
    }
    if (opaque_) {
        for (DWORD& pixel : picture_.pixels()) pixel |= kOpaque;
    }
    if (tint) Colorize(withoutAlpha(*tint), gradient_ ? Tint::shift : Tint::replace);
    if (transparent_) {
        const DWORD key = picture_.pixels()[0] | kOpaque;
        for (DWORD& pixel : picture_.pixels())
            pixel = (pixel | kOpaque) == key ? 0 : pixel | kOpaque;
    }
    picture_ = forScreen(picture_);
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
    const bool arranged = tile_ || (isStretched() && target.size() != picture_.size());
    const Bitmap shown = arranged ? arrange(target.size()) : picture_;
    const RECT all = RECT::at({}, shown.size());
    const RECT place = transparent_ ? RECT::at(target.origin(), all.size()) : target;
    const bool isSolid = !alpha_ && !transparent_;
    dc.AlphaBlend(place, MemoryDC(shown), all, alpha_ ? opacity_ : 255, !isSolid);
}

Bitmap BitmapElement::arrange(SIZE size) const {
    const double scale = picture_.scale();
    const Bitmap result = Bitmap::create(size, scale);
    const auto [width, height] = result.pixelSize();
    const SIZE pixels = picture_.pixelSize();
    if (!isStretched()) {
        assemble(result, picture_, repeat(pixels.cx, width), repeat(pixels.cy, height));
        return result;
    }
    const auto border = [scale](int units) {
        return static_cast<LONG>(std::lround(units * scale));
    };
    assemble(result, picture_,
             cutAndFill(pixels.cx, width, border(borders_.left), border(borders_.right), tile_),
             cutAndFill(pixels.cy, height, border(borders_.top), border(borders_.bottom), tile_));
    return result;
}

void BitmapElement::Colorize(COLORREF color, Tint how) {
    const int channels[] = {GetBValue(color), GetGValue(color), GetRValue(color)};
    for (DWORD& pixel : picture_.pixels()) {
        const DWORD alpha = pixel >> 24;
        const int blue = pixel & 0xFF, green = pixel >> 8 & 0xFF, red = pixel >> 16 & 0xFF;
        const bool isGrey = red == green && green == blue;
        if (how == Tint::shift && (alpha < 255 || !red || !green || !blue || (opaque_ && !isGrey)))
            continue;
        const auto changed = [&](int channel, int by) {
            if (how == Tint::shift)
                return static_cast<DWORD>(std::clamp(channel + by - 128, 0, 255));
            return static_cast<DWORD>(by) * alpha / 255;
        };
        pixel = alpha << 24 | changed(red, channels[2]) << 16 | changed(green, channels[1]) << 8 |
                changed(blue, channels[0]);
    }
}

Region BitmapElement::CreateRegion(bool byAlpha, std::optional<SIZE> fittedTo) const {
    if (!picture_) return {};
    Region region = byAlpha || transparent_
                        ? picture_.opaqueRegion()
                        : picture_.regionWithout(withoutAlpha(picture_.pixels()[0]));
    const RECT bounds = region.bounds();
    if (!fittedTo || bounds.empty()) return region;
    return region.scaledBy(double(fittedTo->cx) / bounds.width(),
                           double(fittedTo->cy) / bounds.height());
}

}  // namespace tovan
