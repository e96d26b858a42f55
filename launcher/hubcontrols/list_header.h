#pragma once

#include <optional>

#include "launcher/controls/control.h"
#include "launcher/hubcontrols/task_list_style.h"

namespace tovan::launcher {

/// What categories and "more" tabs share: a header that tells its parent NM_CLICK and can flash,
/// and perhaps rows below it. They are made by their owner, whose style outlives them.
class ListHeader : public XMLControlImpl {
  public:
    void PaintDoubleBuffered(DC& target, const RECT& area) override;
    /// The owner places it.
    void Reposition(DeferredPositions&) override {}

    RECT GetHeaderRect() const { return rowRect(kHeader); }
    bool isFlashing() const { return flashing_; }
    void StopFlash();

  protected:
    /// Rows count from 0.
    static constexpr int kHeader = -1;

    struct Row {
        int index = kHeader;
        bool flashes = false;
        /// Lies on the ground of the row.
        const BitmapElement* bar = nullptr;
        const BitmapElement* barAbove = nullptr;
        COLORREF ground = 0;
    };

    explicit ListHeader(const TaskListStyle& style) : style_(style) {}

    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override { return WS_CHILD | WS_CLIPSIBLINGS | WS_TABSTOP; }

    virtual int shownRows() const { return 0; }
    virtual bool isClickable(int) const { return true; }
    /// By the mouse, Enter or the space bar.
    virtual void click(int row);
    virtual void paint(DC& dc) = 0;
    virtual bool showsCursor() const { return showsFocus(); }

    RECT rowRect(int row) const;
    void paintGround(DC& dc, const Row& row) const;
    /// A title between two places, and at its right end an icon.
    void paintTitle(DC& dc, std::u16string_view title, LONG left,
                    const BitmapElement* indicator) const;
    void startFlash(DWORD period);
    void redraw();

    /// Where the key would take the cursor; nothing when it leaves the window.
    virtual std::optional<int> rowForKey(int) const { return std::nullopt; }
    Answer OnKeyDown(int key, LPARAM details);

    const TaskListStyle& style_;
    /// The row that the keyboard works on.
    int cursor_ = kHeader;

  private:
    std::optional<int> clickableRowAt(POINT point) const;
    void setHot(std::optional<int> row);

    void OnMouseMove(unsigned keys, POINT at);
    void OnMouseLeave() { setHot(std::nullopt); }
    Answer OnSetCursor();
    void OnLButtonDown(unsigned keys, POINT at);
    void OnLButtonUp(unsigned keys, POINT at);
    LRESULT OnGetDlgCode(const MSG& question) const;
    Answer OnFocusChanged();
    void OnTimer();

    std::optional<int> hot_;
    std::optional<int> pressed_;
    bool flashing_ = false;
    bool flashPhase_ = false;
};

}  // namespace tovan::launcher
