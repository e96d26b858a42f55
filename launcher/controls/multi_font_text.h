#pragma once

#include <vector>

#include "launcher/controls/static_text.h"

namespace tovan::launcher {

/// A label whose text is made of pieces, each with a font and a colour of its own. They follow each
/// other like the words of one paragraph, and all that stands in a line has the same lower edge.
class TovanStaticMultiFontText : public TovanStaticText {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintBackground(DC& dc) override;

  protected:
    WNDCLASSEX& windowClass() const override;

  private:
    struct Piece {
        std::u16string text;
        Font font;
        COLORREF color;
    };
    /// What of a piece stands in one line.
    struct Part {
        const Piece* piece;
        std::u16string_view text;
        RECT place;
    };
    using TovanStaticText::Layout;
    /// From (0, 0) down.
    std::vector<Part> Layout() const;
    void Draw(DC& dc) const;

    std::vector<Piece> pieces_;
};

}  // namespace tovan::launcher
