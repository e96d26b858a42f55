/*
 * Turns a picture definition and its file into pixels that are ready for the screen, and draws
 * them. The constructor settles how the picture is shown, Load prices the data before it decodes,
 * recolours and grows it, and Draw then picks between blending, cutting and repeating. Flattening
 * runs through Draw as well, so Load has to fill the picture first. Outlines are worked out on
 * demand and kept.
 */
#include "launcher/skin/bitmap_element.h"

#include <algorithm>
#include <utility>

#include "launcher/foundation/errors.h"
#include "launcher/skin/skin_errors.h"
#include "launcher/skin/skin_limits.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/drawing/picture_survey.h"
#include "platform/drawing/scale.h"
#include "platform/formats/png_picture.h"

namespace tovan::launcher {
namespace {

/// A drawing (SVG) that leaves some of its colours to the skin, with this one there. Nothing for
/// any other picture.
std::optional<std::string> paintedIn(COLORREF color, std::span<const std::byte> data) {
    constexpr std::string_view kOpen = "currentColor";
    std::string_view rest(reinterpret_cast<const char*>(data.data()), data.size());
    // Without the word the caller decodes the data as it is and recolours the pixels instead.
    if (rest.find(kOpen) == rest.npos) return std::nullopt;
    const std::string name =
        toUtf8(format(u"#%02x%02x%02x", GetRValue(color), GetGValue(color), GetBValue(color)));
    std::string drawing;
    // With pure red, fill="currentColor" becomes fill="#ff0000". Only the view of the input moves
    // on; the result is a string of its own.
    for (std::size_t at; (at = rest.find(kOpen)) != rest.npos;) {
        drawing.append(rest.substr(0, at)).append(name);
        rest.remove_prefix(at + kOpen.size());
    }
    return drawing.append(rest);
}

/// Reading a byte of a file takes about as long as making so many pixels.
constexpr int kPixelsToByte = 4;

std::int64_t areaOf(SIZE size) {
    // Widened before multiplying: 100000 x 100000 wouldn't fit into 32 bits.
    return std::int64_t{size.cx} * size.cy;
}

/// Of decoding, in pixels. A drawing may cover itself with every shape, and cross all its rows with
/// every few bytes of a path.
double costOf(const PictureSurvey& picture) {
    constexpr double kShapesToPicture = 8;
    constexpr double kRowsToPixel = 2;
    constexpr double kScansToPicture = 10;
    // However small the drawing is
    constexpr double kPixelsToShape = 128;
    constexpr double kFewestRows = 16;
    constexpr double kPixelsToDashedEdge = 1 << 19;
    const double scale = screenScale();
    const double pixels = static_cast<double>(areaOf(picture.size)) * scale * scale;
    if (picture.shapes == 0) {
        // Up to 10 scans cost no more than the bare pixels; 30 scans cost three times as much.
        return pixels * std::max(1.0, static_cast<double>(picture.scans) / kScansToPicture);
    }
    const auto shapes = static_cast<double>(picture.shapes);
    const auto letters = static_cast<double>(picture.letters);
    // At scale 1, a drawing of 100 x 100 with 16 shapes, no letters and no dashes costs 10000 * 2
    // + 16 * 128 = 22048.
    return pixels * std::max(1.0, shapes / kShapesToPicture) + shapes * kPixelsToShape +
           letters * std::max(kFewestRows, picture.size.cy * scale) / kRowsToPixel +
           (picture.hasDashes ? (shapes + letters) * kPixelsToDashedEdge : 0);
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
    if (file_.empty()) throw TovanUIErr{skin_error::kNoFile, name()};
    gdiplus_ = attributes.GetBool(u"gdiplus");
    alpha_ = gdiplus_ || attributes.GetBool(u"alpha");
    // The settings below keep their defaults for these pictures: stretched, fully opaque and 32
    // bits deep.
    if (gdiplus_) return;
    gradient_ = attributes.GetBool(u"gradient");
    // Alpha wins when a definition asks for both.
    transparent_ = !alpha_ && attributes.GetBool(u"transparent");
    if (attributes.GetBool(u"tile")) filling_ = Filling::repeat;
    // Percent become a byte: 50 gives 127, and 900 is first cut down to 100, which gives 255.
    opacity_ =
        static_cast<BYTE>(std::clamp(attributes.GetInt(u"alphaLevel", 100), 0, 100) * 255 / 100);
    bitdepth_ = attributes.GetInt(u"bitdepth", 32) == 24 ? 24 : 32;
}

bool BitmapElement::mayRead(std::uint64_t bytes, std::int64_t budget) {
    // Compares by value across signed and unsigned, where a plain <= would turn a negative budget
    // into a huge one. A budget of 1000 admits files of up to 250 bytes.
    return std::cmp_less_equal(bytes, budget / kPixelsToByte);
}

void BitmapElement::Load(std::span<const std::byte> data, std::optional<ARGB> tint,
                         std::optional<ARGB> background, std::int64_t budget) {
    if (!mayRead(data.size(), budget)) throw TovanUIErr{skin_error::kNoPicture, file_};
    // Set before anything else can fail, so that a file refused below still counts for its bytes.
    cost_ = std::ssize(data) * kPixelsToByte;
    const bool tints = tint && !gdiplus_;
    const auto painted = tints ? paintedIn(withoutAlpha(*tint), data) : std::nullopt;
    // From here on the survey and the decoder see the painted text, which has to live until
    // decoding is done.
    if (painted) data = std::as_bytes(std::span(*painted));
    const auto survey = surveyPicture(data);
    const double cost = survey ? costOf(*survey) : 0;
    if (!survey || areaOf(survey->size) > skin_limit::kArea || cost > static_cast<double>(budget)) {
        throw TovanUIErr{skin_error::kNoPicture, file_};
    }
    // Added before decoding, so a picture that turns out to be damaged is charged for the attempt.
    cost_ += static_cast<std::int64_t>(cost);
    DIBSection read;
    if (pngSize(data)) {
        read.CreateFromPNG(data, bitdepth_);
    } else {
        read.SetBitmap(Bitmap::decode(data), bitdepth_);
    }
    if (!read) throw TovanUIErr{skin_error::kNoPicture, file_};
    // A painted drawing has its tint already; colouring all its pixels would also change the
    // shapes that have colours of their own.
    if (tints && !painted) read.Colorize(withoutAlpha(*tint), gradient_);
    // Before the picture is grown, which mixes the key colour with its neighbours.
    if (transparent_) read = read.keyedOut();
    if (!read || !dib_.SetBitmap(forScreen(read.bitmap()), read.bitsPerPixel())) {
        throw TovanUIErr{skin_error::kNoPicture, file_};
    }
    if (background && !gdiplus_) {
        // Made at the picture's own scale, so that flattening loses none of the pixels grown for
        // the screen.
        MemoryDC flat(Bitmap::create(dib_.size(), picture().scale()));
        flat.FillRect(GetRect(), withoutAlpha(*background));
        Draw(flat, GetRect());
        dib_.SetBitmap(flat.bitmap(), bitdepth_);
        // The ground is now part of the pixels. From here on Draw copies them as they are, and the
        // opacity isn't applied a second time.
        alpha_ = transparent_ = false;
    }
}

void BitmapElement::Draw(DC& dc, const RECT& target) const {
    if (target.empty() || !dib_) return;
    if (gdiplus_) return DrawGdiPlus(dc, target);
    Bitmap shown = picture();
    // A picture with a key colour keeps its own size at the target's corner, unless it is cut or
    // repeated below.
    RECT place = transparent_ ? RECT::at(target.origin(), dib_.size()) : target;
    const bool cut = isStretched() && target.size() != dib_.size();
    if (cut || filling_ == Filling::repeat) {
        const RECT whole = cut ? filledPart(target, dib_.size(), borders_) : target;
        const bool huge = areaOf(whole.size()) > skin_limit::kArea;
        // A huge target gets pixels only for what the clip box shows. The part is counted from the
        // corner of the whole, so the pattern doesn't shift: with a target from x = 100 and a clip
        // box from x = 5000, it begins at 4900.
        place = huge ? whole.intersected(dc.GetClipBox()) : whole;
        const RECT part = place.movedBy(POINT() - whole.origin());
        shown = cut ? cutAndFilled(shown, whole.size(), part, borders_, filling_)
                    : repeated(shown, part);
    }
    dc.AlphaBlend(place, MemoryDC(shown), RECT::at({}, shown.size()), alpha_ ? opacity_ : 255,
                  alpha_ || transparent_);
}

void BitmapElement::DrawGdiPlus(DC& dc, const RECT& target) const {
    dc.DrawBitmap(target, picture(), GetRect());
}

Region BitmapElement::outline(bool byAlpha, std::optional<SIZE> fittedTo) const {
    // Index 0 is the outline by colour, 1 the one by alpha. It is kept at the picture's own size
    // and fitted anew for each caller.
    std::optional<Region>& known = outlines_[byAlpha];
    if (!known) {
        // Loading has given the key colour an alpha of 0, so a transparent picture is outlined by
        // alpha either way.
        const Region exact = dib_.CreateRegion(byAlpha || transparent_);
        // An outline of too many rectangles is replaced by the one rectangle around it.
        known = exact.rects().size() > skin_limit::kOutlineRects ? Region(exact.bounds()) : exact;
    }
    return fittedTo ? fitted(*known, *fittedTo) : *known;
}

}  // namespace tovan::launcher
