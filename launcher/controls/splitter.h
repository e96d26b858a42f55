#pragma once

#include <array>
#include <optional>

#include "launcher/controls/command_router.h"
#include "launcher/skin/xml_window_impl.h"

namespace tovan::launcher {

/// A window that a bar divides into two panes. The user moves the bar; when the window's size
/// changes, the first pane keeps its own as far as the limits allow.
///
/// A pane is a window that stands in a "pane" element, or a child that the splitter names.
/// Positions are those of the bar's first edge, from the first edge of what is split.
class TovanSplitter : public XMLWindowImpl {
  public:
    /// As a position: in the middle, whatever the limits say.
    static constexpr int kMiddle = -1;

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    XMLWindow* AddChildFromNode(const XMLNode& node, int id) override;
    void PaintBackground(DC& dc) override { PaintSplitter(dc); }

    /// Takes the nearest place that the limits allow; true when that is another one than before.
    /// With `update` the panes follow.
    bool SetBarPosition(int position, bool update = true);
    /// What is split; without a rectangle the whole window.
    void SetSplitRect(std::optional<RECT> rect = std::nullopt, bool update = true);
    void LayoutPanes();

    /// Nothing while the splitter has no size, or shows a single pane.
    std::optional<RECT> GetBarRect() const;
    std::optional<RECT> GetPaneRect(std::size_t pane) const;
    bool IsOverBar(POINT point) const;

  protected:
    enum class Bar { vertical, horizontal };
    enum Style : unsigned { KeepFirstPane = 1, NonInteractive = 2, KeepSecondPane = 4 };

    explicit TovanSplitter(Bar bar) : vertical_(bar == Bar::vertical) {}

    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;

    /// The last word on a position that keeps the limits.
    virtual int AdjustBarPosition(int position, int /*extent*/) const { return position; }
    virtual void OnChildrenCreated() {}
    /// Where a double click puts the bar.
    virtual int GetDefaultBarPosition() const { return kMiddle; }

    unsigned style_ = KeepFirstPane;
    /// The pane that is shown alone, without a bar.
    std::optional<std::size_t> singlePane_;

  private:
    // Layout
    void ReadSystemMetrics(bool update);
    /// How far it reaches in the direction in which the bar moves.
    int extent() const { return vertical_ ? splitRect_.width() : splitRect_.height(); }
    /// What the panes share.
    int room() const { return extent() - barWidth_; }
    int along(POINT point) const { return vertical_ ? point.x : point.y; }
    RECT strip(int begin, int end) const;
    RECT barAt(int position) const { return strip(position, position + barWidth_); }
    int allowedPosition(int position) const;

    // Painting
    void PaintSplitter(DC& dc) const;
    void PaintBar(DC& dc) const;
    void PaintEmptyPane(DC& dc, std::size_t pane) const;
    void moveDragBar(std::optional<int> position);
    void InvertDragBar() const;

    LRESULT OnCreate();
    void OnSize();
    void OnSettingChange() { ReadSystemMetrics(true); }
    Answer OnChildMessage(const MSG& message);
    Answer OnCommand(const MSG& message) { return router_.RouteMessage(*this, message); }
    Answer OnSetFocus();
    LRESULT OnMouseActivate();

    // The bar in the user's hand
    bool grabs(POINT point) const { return !(style_ & NonInteractive) && IsOverBar(point); }
    int draggedTo(POINT mouse) const;
    Answer OnSetCursor();
    Answer OnLButtonDown(unsigned keys, POINT at);
    Answer OnMouseMove(unsigned keys, POINT at);
    Answer OnLButtonUp(unsigned keys, POINT at);
    void OnCaptureChanged() { moveDragBar(std::nullopt); }
    void OnLButtonDblClk();

    const bool vertical_;
    CommandMessageRouter router_;
    std::array<HWND, 2> panes_;
    /// The pane that was used last.
    std::size_t activePane_ = 0;

    RECT splitRect_;
    bool edged_ = false;
    int barWidth_ = 0;
    int smallestPane_ = 0;
    std::optional<int> position_;
    /// The size that the user has given the pane that is kept; there is not always room for that.
    int keptSize_ = 0;

    /// Where the bar would go if the user let go now, and where the mouse is when it is at 0.
    std::optional<int> dragBar_;
    int dragOffset_ = 0;

    int firstPosition_ = 0;
    // -1 where the skin gives none.
    std::array<int, 2> least_{-1, -1};
    std::array<int, 2> most_{-1, -1};
    std::optional<COLORREF> color_;
};

/// With a vertical bar, or with a horizontal one.
template <bool vertical>
class TovanSplitterT : public TovanSplitter {
  public:
    TovanSplitterT() : TovanSplitter(vertical ? Bar::vertical : Bar::horizontal) {}
};

}  // namespace tovan::launcher
