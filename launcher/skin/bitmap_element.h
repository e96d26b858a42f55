#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "launcher/skin/fitted_picture.h"
#include "launcher/skin/skin_element.h"
#include "platform/drawing/dc.h"

namespace tovan::launcher {

/// A picture of the skin, drawn at its own size, stretched, cut into nine pieces, or tiled.
///
/// Drawings (SVG) are painted for the screen's scale and stay sharp on every screen. Pictures made
/// of pixels are grown for finer screens once, when they are loaded.
class BitmapElement : public SkinElement {
  public:
    explicit BitmapElement(const XMLNode& definition);

    /// The package entry or file that holds the picture.
    const std::u16string& file() const { return file_; }
    /// Reads the picture. A tint recolours it, or only what a drawing paints in "currentColor"; a
    /// background flattens it onto that colour. Throws a TovanUIErr when it is damaged or covers a
    /// larger area than that.
    void Load(std::span<const std::byte> data, std::optional<ARGB> tint,
              std::optional<ARGB> background, std::int64_t largestArea);

    void Draw(DC& dc, const RECT& target) const;
    /// (0, 0, width, height).
    RECT GetRect() const { return RECT::at({}, picture_.size()); }
    const Bitmap& picture() const { return picture_; }
    bool hasAlpha() const { return alpha_; }
    bool isStretched() const { return borders_ != StretchBorders(); }

    /// Gives every pixel the colour, or shifts only the pixels by the colour's distance from the
    /// middle grey, so that light and shadow stay.
    enum class Tint { replace, shift };
    void Colorize(COLORREF color, Tint how);

    /// Where the picture shows something: by its alpha, else everywhere but in the colour of its
    /// top-left pixel. A size stretches that to the outline of a window.
    Region CreateRegion(bool byAlpha, std::optional<SIZE> fittedTo = std::nullopt) const;

  private:
    std::u16string file_;
    StretchBorders borders_;
    Filling filling_ = Filling::stretch;
    Bitmap picture_;
    bool gradient_ = false;
    bool alpha_ = false;
    bool transparent_ = false;
    BYTE opacity_ = 255;
    /// Such a picture has no transparency, whatever its file says.
    bool opaque_ = false;
};

}  // namespace tovan::launcher
