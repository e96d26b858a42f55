#pragma once

#include <array>
#include <vector>

#include "platform/controls/control.h"
#include "platform/controls/tool_tip.h"
#include "platform/controls/toolbar.h"

namespace tovan {

class ToolbarControl final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;

    // Buttons
    int count() { return static_cast<int>(buttons_.size()); }
    const TBBUTTON* find(int index);
    int indexOf(int command);
    void insertButton(int index, const TBBUTTON& button);
    void deleteButton(int index);
    void buttonsChanged();
    void setStateBit(int command, UINT bit, bool set);
    bool canPress(int index);

    // Layout: toolbar_layout.cpp
    void setImageList(ToolImages which, const ImageList& images);
    void setButtonSize(SIZE size);
    void setButtonWidth(int least, int most);
    void setBitmapSize(SIZE size);
    void setMaxTextRows(int rows);
    int textRows() { return maxTextRows_ > 0 ? 1 : 0; }
    void setExtendedStyle(DWORD style);
    void autoSize();
    SIZE buttonSize();
    SIZE imageSize() const;
    bool showsText(const TBBUTTON& button) const;
    /// Without the arrow.
    SIZE sizeOf(const TBBUTTON& button) const;
    /// Where all buttons stand; hidden ones take no room.
    std::vector<RECT> places();
    RECT itemRect(int index);
    int hitTest(POINT point);

    // Mouse and keyboard
    int hotItem() { return hot_; }
    void setHotItem(int index);
    Answer followMouse(unsigned keys, POINT point);
    Answer mouseLeft();
    void press(unsigned keys, POINT point);
    void release(unsigned keys, POINT point);
    void loseMouse();
    Answer pressKey(int key, LPARAM details);
    LRESULT wantedKeys() { return DLGC_WANTARROWS; }
    Answer focusCame();
    Answer focusLeft();
    void showTip(int index, const MSG& move);
    void supplyTip(NMTTDISPINFO& tip);
    LRESULT tellOwner(int id, NMHDR& record);
    Answer ended();
    /// The next button from there that can be pressed; `from` when there is none.
    int neighbour(int from, int step);
    static bool opens(const TBBUTTON& button) {
        return button.style & (TBSTYLE_DROPDOWN | BTNS_WHOLEDROPDOWN);
    }
    bool opensAt(int index, POINT point);
    void open(int index);
    void click(int index);
    /// Lets the neighbours come up that belong together with the button.
    void releaseGroup(int index);

    // Painting: toolbar_painting.cpp
    bool erase(DC& dc);
    void paint(DC& dc) override;
    void paintButton(DC& dc, int index, const RECT& rect);
    void paintFace(DC& dc, const RECT& rect, bool hot, bool down, bool checked);
    void paintContent(DC& dc, const TBBUTTON& button, RECT room, bool hot);
    void paintImage(DC& dc, const TBBUTTON& button, POINT at, bool hot);

    /// Between an image and the text beside it.
    static constexpr LONG kTextGap = 6;
    /// The part of a button that opens something.
    static constexpr LONG kArrowWidth = 16;

    std::vector<TBBUTTON> buttons_;
    std::array<ImageList, 3> images_;
    SIZE buttonSize_;
    SIZE bitmapSize_;
    int leastWidth_ = 0;
    int mostWidth_ = 0;
    int maxTextRows_ = 1;
    DWORD extra_ = 0;
    int hot_ = -1;
    /// Held by the mouse.
    int pressed_ = -1;
    ToolTip tip_;
    /// The button that the tip knows.
    TOOLINFO tool_;
};

}  // namespace tovan
