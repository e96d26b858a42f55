#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <span>

#include "launcher/skin/dib_section.h"
#include "launcher/skin/fitted_picture.h"
#include "launcher/skin/skin_element.h"

namespace tovan::launcher {

/// What is cut into nine pieces to take another size.
class StretchableElement : public SkinElement {
  public:
    bool isStretched() const { return borders_ != StretchBorders(); }

  protected:
    explicit StretchableElement(const XMLNode& definition);

    StretchBorders borders_;
};

/// A picture of the skin, drawn at its own size, stretched, cut into nine pieces, or tiled.
///
/// Drawings (SVG) are painted for the screen's scale and stay sharp on every screen. Pictures made
/// of pixels are grown for finer screens once, when they are loaded.
class BitmapElement : public StretchableElement {
  public:
    explicit BitmapElement(const XMLNode& definition);

    /// The package entry or file that holds the picture.
    const std::u16string& file() const { return file_; }
    /// Reads the picture. A tint recolours it, or only what a drawing paints in "currentColor"; a
    /// background flattens it onto that colour; "gdiplus" pictures take neither. Throws a
    /// TovanUIErr when it is damaged, or before it is decoded when it would cost more than the
    /// budget.
    void Load(std::span<const std::byte> data, std::optional<ARGB> tint,
              std::optional<ARGB> background, std::int64_t budget);
    /// The memory and the work that loading has taken, in pixels; also when it has failed.
    std::int64_t cost() const { return cost_; }
    /// Whether the budget allows for a file of that size at all.
    static bool mayRead(std::uint64_t bytes, std::int64_t budget);

    void Draw(DC& dc, const RECT& target) const;
    /// Stretches it smoothly as a whole.
    void DrawGdiPlus(DC& dc, const RECT& target) const;
    /// (0, 0, width, height).
    RECT GetRect() const { return RECT::at({}, dib_.size()); }
    DIBSection& dib() { return dib_; }
    const Bitmap& picture() const { return dib_.bitmap(); }
    bool hasAlpha() const { return alpha_; }

    /// Where the picture shows something: by its alpha, else everywhere but in the colour of its
    /// top-left pixel. A size stretches that to the outline of a window.
    Region outline(bool byAlpha, std::optional<SIZE> fittedTo = std::nullopt) const;

  private:
    std::u16string file_;
    Filling filling_ = Filling::stretch;
    DIBSection dib_;
    /// By colour and by alpha. Hundreds of windows may ask for them.
    mutable std::array<std::optional<Region>, 2> outlines_;
    std::int64_t cost_ = 0;
    bool gdiplus_ = false;
    bool gradient_ = false;
    bool alpha_ = false;
    bool transparent_ = false;
    BYTE opacity_ = 255;
    int bitdepth_ = 32;
};

}  // namespace tovan::launcher
