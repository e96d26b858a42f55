#pragma once

#include "launcher/controls/static_text.h"

namespace tovan::launcher {

/// What the player says about a track: lines from the top down, each cut short by itself.
class TrackInfoText : public TovanStaticText {
  protected:
    RECT Layout(const DC& dc, const RECT& room) const override;
    void PaintText(DC& dc, const RECT& place, COLORREF color, COLORREF) override {
        DrawLines(dc, place, color);
    }

  private:
    struct Line {
        std::u16string_view text;
        RECT place;
    };

    std::vector<Line> LayoutLines(const DC& dc, const RECT& room) const;
    void DrawLines(DC& dc, const RECT& room, COLORREF color) const;
};

}  // namespace tovan::launcher
