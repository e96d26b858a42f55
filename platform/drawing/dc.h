#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/base/geometry.h"
#include "platform/base/handle.h"
#include "platform/drawing/bitmap.h"
#include "platform/drawing/brush.h"
#include "platform/drawing/color.h"
#include "platform/drawing/font.h"
#include "platform/drawing/region.h"
#include "platform/drawing/text_format.h"

class QPainter;

namespace tovan {

class DC;
using HDC = Handle<DC>;

/// A line's look.
struct Pen {
    COLORREF color = 0;
    int width = 1;
    friend bool operator==(const Pen&, const Pen&) = default;
};

/// How copied pixels meet the ones that are there.
enum class RasterOp { copy, invert, and_ };

enum class Edge { raised, sunken };
enum EdgeSides : unsigned {
    BF_LEFT = 1,
    BF_TOP = 2,
    BF_RIGHT = 4,
    BF_BOTTOM = 8,
    BF_RECT = 15,
};
enum ButtonFrameState : unsigned {
    DFCS_INACTIVE = 0x100,
    DFCS_PUSHED = 0x200,
    DFCS_HOT = 0x1000,
};

/// A surface that is painted on, with the state that painting uses: font, colours, clipping and
/// origin. Its handle travels through messages, and who answers them paints on the same surface
/// with the state that the sender has set.
///
/// Where one comes from: PaintDC and ClientDC for a window (window/paint.h), MemoryDC for a bitmap.
class DC {
  public:
    DC(const DC&) = delete;
    DC& operator=(const DC&) = delete;
    virtual ~DC();

    HDC handle() const { return handle_; }
    /// The surface behind a handle that came in a message; null when it is gone.
    static DC* find(HDC handle);

    // State. Setters return what was set before.
    COLORREF SetTextColor(COLORREF color);
    COLORREF SetBkColor(COLORREF color);
    /// Whether text is drawn on what is there, instead of on the background colour.
    bool SetBkTransparent(bool transparent);
    Font SelectFont(const Font& font);
    Pen SelectPen(const Pen& pen);
    /// What closed shapes are filled with.
    Brush SelectBrush(const Brush& brush);
    COLORREF textColor() const { return state_.textColor; }
    COLORREF bkColor() const { return state_.bkColor; }
    bool bkTransparent() const { return state_.bkTransparent; }
    const Font& font() const { return state_.font; }

    /// Moves (0, 0) of everything that follows.
    void OffsetOrigin(POINT by);
    POINT origin() const { return state_.origin; }
    void IntersectClipRect(const RECT& rect);
    void IntersectClipRegion(const Region& region);
    void ExcludeClipRect(const RECT& rect);
    /// The part that painting can reach, in the DC's own coordinates.
    RECT GetClipBox() const;

    /// Puts the state back, clipping and origin too, when it goes out of scope.
    class Saved;
    [[nodiscard]] Saved save();

    // Areas and lines
    void FillRect(const RECT& rect, const Brush& brush);
    void FillRect(const RECT& rect, COLORREF color);
    void FillRegion(const Region& region, const Brush& brush);
    void FrameRect(const RECT& rect, COLORREF color);
    /// Closed shapes: outlined with the pen, filled with the brush.
    void Rectangle(const RECT& rect);
    void RoundRect(const RECT& rect, SIZE corner);
    void Ellipse(const RECT& rect);
    void Polygon(std::span<const POINT> points);
    void Line(POINT from, POINT to);
    void InvertRect(const RECT& rect);
    void GradientFill(const RECT& rect, COLORREF top, COLORREF bottom);

    // System shapes
    /// Draws the sides and returns the interior.
    RECT DrawEdge(const RECT& rect, Edge edge, unsigned sides = BF_RECT);
    RECT DrawButtonFrame(const RECT& rect, unsigned state);
    /// Inverts a dotted frame: drawn a second time it is gone.
    void DrawFocusRect(const RECT& rect);

    // Pictures
    void BitBlt(const RECT& to, const DC& source, POINT from, RasterOp op = RasterOp::copy);
    /// Takes the nearest pixel, without averaging.
    void StretchBlt(const RECT& to, const DC& source, const RECT& from);
    /// Lays premultiplied pixels over what is there, all of them weakened by `alpha`.
    void AlphaBlend(const RECT& to, const DC& source, const RECT& from, BYTE alpha,
                    bool perPixel = true);
    void DrawBitmap(POINT at, const Bitmap& picture, BYTE alpha = 255);
    void DrawBitmap(const RECT& to, const Bitmap& picture, const RECT& from, BYTE alpha = 255);
    COLORREF GetPixel(POINT at) const;

    // Text
    /// Draws as `format` says; returns the height of the text.
    int DrawText(std::u16string_view text, const RECT& rect, unsigned format);
    /// The rectangle that DrawText would need: its width may grow only without DT_WORDBREAK.
    RECT MeasureText(std::u16string_view text, const RECT& rect, unsigned format) const;
    void TextOut(POINT at, std::u16string_view text);
    SIZE GetTextExtent(std::u16string_view text) const;
    TEXTMETRIC GetTextMetrics() const;

  protected:
    struct State {
        COLORREF textColor = RGB(0, 0, 0);
        COLORREF bkColor = RGB(255, 255, 255);
        bool bkTransparent = false;
        Font font;
        Pen pen;
        Brush brush;
        POINT origin;
        Region clip;
    };

    /// Paints on the bitmap: where its (0, 0) lies, and what may be touched, in bitmap pixels.
    DC(const Bitmap& surface, POINT origin, const Region& clip);

    QPainter& painter() const;

  private:
    HDC handle_;
    Bitmap surface_;
    State state_;
    mutable std::unique_ptr<QPainter> painter_;
};

class DC::Saved {
  public:
    explicit Saved(DC& dc) : dc_(dc), state_(dc.state_) {}
    ~Saved();
    Saved(const Saved&) = delete;
    Saved& operator=(const Saved&) = delete;

  private:
    DC& dc_;
    State state_;
};

/// Paints into a bitmap of the caller's.
class MemoryDC : public DC {
  public:
    explicit MemoryDC(const Bitmap& bitmap);
    explicit MemoryDC(SIZE size) : MemoryDC(Bitmap::create(size)) {}

    const Bitmap& bitmap() const { return bitmap_; }

  private:
    Bitmap bitmap_;
};

}  // namespace tovan
