#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "platform/base/geometry.h"
#include "platform/base/handle.h"
#include "platform/drawing/bitmap.h"
#include "platform/drawing/brush.h"
#include "platform/drawing/color.h"
#include "platform/drawing/font.h"
#include "platform/drawing/region.h"
#include "platform/drawing/string_format.h"
#include "platform/drawing/text_format.h"

namespace tovan {

class Canvas;
class FontFace;
struct TextLayout;

class DC;
using HDC = Handle<DC>;

/// A line's look. A width of 0 draws none.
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
/// Nothing of it is a button at rest.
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
///
/// Coordinates count units. A surface for a finer screen has more pixels (scale.h); edges still
/// fall between pixels, and lines have the same width everywhere.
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
    /// Where (0, 0) lies on the surface.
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
    void RoundRect(const RECT& rect, SIZE corner);
    void Ellipse(const RECT& rect);
    void Polygon(std::span<const POINT> points);
    /// Without the last point.
    void Line(POINT from, POINT to);
    /// Inverts as much as the pattern is bright. A second time restores.
    void InvertRect(const RECT& rect, const Brush& pattern);
    void GradientFill(const RECT& rect, COLORREF top, COLORREF bottom);

    // System shapes
    /// Draws the sides and returns the interior.
    RECT DrawEdge(const RECT& rect, Edge edge, unsigned sides = BF_RECT);
    RECT DrawButtonFrame(const RECT& rect, unsigned state);
    /// Marks the focus by exchanging the colours along the edge: drawn a second time it is gone.
    void DrawFocusRect(const RECT& rect);

    // Pictures
    /// Copying within one surface is safe, as for scrolling.
    void BitBlt(const RECT& to, const DC& source, POINT from, RasterOp op = RasterOp::copy);
    /// Takes the nearest pixel, without averaging.
    void StretchBlt(const RECT& to, const DC& source, const RECT& from);
    /// Lays premultiplied pixels over what is there, all of them weakened by `alpha`.
    void AlphaBlend(const RECT& to, const DC& source, const RECT& from, BYTE alpha,
                    bool perPixel = true);
    /// The same with a picture; one that is stretched stays smooth.
    void DrawBitmap(POINT at, const Bitmap& picture, BYTE alpha = 255);
    void DrawBitmap(const RECT& to, const Bitmap& picture, const RECT& from, BYTE alpha = 255);
    /// 0xFFFFFFFF where there is no pixel.
    COLORREF GetPixel(POINT at) const;

    // Text
    /// Draws as `format` says; returns the height of the text. `shown` gets the text as it stands
    /// there, which an ellipsis may have shortened.
    int DrawText(std::u16string_view text, const RECT& rect, unsigned format,
                 std::u16string* shown = nullptr);
    /// The rectangle that DrawText would need: its width may grow only without DT_WORDBREAK.
    RECT MeasureText(std::u16string_view text, const RECT& rect, unsigned format) const;
    void TextOut(POINT at, std::u16string_view text);
    SIZE GetTextExtent(std::u16string_view text) const;
    TEXTMETRIC GetTextMetrics() const;
    /// The path, shortened in the middle until it is no wider than that.
    std::u16string PathCompactPath(std::u16string_view path, int width) const;

    /// Text in colours with transparency. It begins at the top of the rectangle and is cut at its
    /// edges.
    void DrawString(std::u16string_view text, const RectF& layout, const StringFormat& format,
                    const TextBrush& brush);
    /// The part of the rectangle that DrawString would cover.
    RectF MeasureString(std::u16string_view text, const RectF& layout,
                        const StringFormat& format) const;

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

    /// Paints on the bitmap: where its (0, 0) lies, and what may be touched, in units from the
    /// bitmap's corner.
    DC(const Bitmap& surface, POINT origin, const Region& clip);

  private:
    /// The pixels to paint on, with the clipping in force.
    Canvas& canvas() const;
    void clipTo(Region clip);
    RECT toPixels(const RECT& rect) const;
    int lineWidth(int units) const;
    void fill(const RECT& pixels, COLORREF color);
    void frame(const RECT& pixels, int width, COLORREF color);
    void blend(const RECT& to, const Bitmap& picture, const RECT& from, BYTE alpha, bool perPixel);
    FontFace& face() const;
    void drawLines(const TextLayout& layout, const RectF& area, unsigned format,
                   const TextBrush& brush);

    HDC handle_;
    std::unique_ptr<Canvas> canvas_;
    State state_;
    mutable bool clipIsCurrent_ = false;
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

/// Paints into a bitmap of the caller's, or into a new one for what will be shown.
class MemoryDC : public DC {
  public:
    /// Without a bitmap it only measures.
    explicit MemoryDC(const Bitmap& bitmap = {});
    explicit MemoryDC(SIZE size) : MemoryDC(Bitmap::createForScreen(size)) {}

    const Bitmap& bitmap() const { return bitmap_; }

  private:
    Bitmap bitmap_;
};

}  // namespace tovan
