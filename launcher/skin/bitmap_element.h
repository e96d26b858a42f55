#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "launcher/skin/dib_section.h"
#include "launcher/skin/skin_element.h"
#include "platform/drawing/dc.h"

namespace tovan {

/// The borders that cut a picture into nine pieces: corners keep their size, edges and centre grow.
struct StretchBorders {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    bool any() const { return left > 0 || top > 0 || right > 0 || bottom > 0; }
};

/// A picture of the skin, drawn at its own size, stretched, cut into nine pieces, or tiled.
class BitmapElement : public SkinElement {
  public:
    BitmapElement(std::u16string name, const XMLAttributeParser& attributes);

    /// The package entry or file that holds the picture.
    const std::u16string& file() const { return file_; }
    /// Decodes the picture. A tint recolours it; a background flattens it onto that colour.
    void Load(std::span<const std::byte> data, std::optional<ARGB> tint,
              std::optional<ARGB> background);

    void Draw(DC& dc, const RECT& target) const;
    /// (0, 0, width, height).
    RECT GetRect() const;
    const DIBSection& dib() const { return dib_; }
    bool hasAlpha() const { return alpha_; }
    bool isStretched() const { return borders_.any(); }

  private:
    std::u16string file_;
    StretchBorders borders_;
    DIBSection dib_;
    bool gradient_ = false;
    bool alpha_ = false;
    bool transparent_ = false;
    bool smooth_ = false;
    bool tile_ = false;
    BYTE opacity_ = 255;
    int bitdepth_ = 32;
};

}  // namespace tovan
