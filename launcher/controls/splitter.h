#pragma once

#include <algorithm>
#include <array>
#include <optional>

#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

/// A window that a bar divides into two panes. The user moves the bar; when the window's size
/// changes, the first pane keeps its own as far as the limits allow.
///
/// A pane is a window that stands in a "pane" element, or a child that the splitter names.
class TovanSplitter : public XMLWindow {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    XMLWindow* AddChildFromNode(const XMLNode& node, int id) override;
    void PaintBackground(DC& dc) override;

    /// From the first edge; the nearest place that the limits allow.
    void SetBarPosition(int position);

  protected:
    enum class Bar { upright, level };
    explicit TovanSplitter(Bar bar) : upright_(bar == Bar::upright) {}

    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;

  private:
    /// How far it reaches in the direction in which the bar moves.
    int extent() const;
    int along(POINT point) const { return upright_ ? point.x : point.y; }
    RECT strip(int begin, int end) const;
    int edge() const;
    int barWidth() const;
    RECT barAt(int position) const { return strip(position, position + barWidth()); }
    RECT pane(std::size_t which) const;

    int withinLimits(int position) const;
    int middle() const { return std::max(0, (extent() - barWidth()) / 2); }
    void moveBar(int position);

    LRESULT OnCreate();
    void OnSize();
    Answer OnChildMessage(const MSG& message);
    Answer OnSetFocus();
    LRESULT OnMouseActivate();

    // The bar
    bool isOverBar(POINT point) const { return barAt(position_).contains(point); }
    Answer OnSetCursor();
    Answer OnPress(unsigned keys, POINT at);
    Answer OnMouseMove(unsigned keys, POINT at);
    Answer OnRelease(unsigned keys, POINT at);
    void OnCaptureChanged() { showGhost(kNowhere); }
    void OnDoubleClick();
    void showGhost(int position);

    static constexpr int kNowhere = -1;
    const bool upright_;
    std::array<HWND, 2> panes_;
    /// The pane that was used last.
    std::size_t activePane_ = 0;

    int position_ = kNowhere;
    /// Where the user has put the bar; there is not always room for that.
    int wanted_ = kNowhere;
    /// Where the bar would go if the user let go now, and where in the bar the mouse holds it.
    int ghost_ = kNowhere;
    int grip_ = 0;

    int firstPosition_ = 0;
    // -1 where the skin gives none.
    std::array<int, 2> least_{-1, -1};
    std::array<int, 2> most_{-1, -1};
    std::optional<COLORREF> color_;
};

/// With an upright bar, or with a level one.
template <bool upright>
class TovanSplitterT : public TovanSplitter {
  public:
    TovanSplitterT() : TovanSplitter(upright ? Bar::upright : Bar::level) {}
};

}  // namespace tovan::launcher
