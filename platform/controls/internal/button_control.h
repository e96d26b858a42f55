#pragma once

#include "platform/controls/button.h"
#include "platform/controls/control.h"
#include "platform/controls/internal/button_painter.h"

namespace tovan {

class ButtonControl final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override;

    DWORD type() const { return style() & BS_TYPEMASK; }
    bool isPushButton() const { return type() <= BS_DEFPUSHBUTTON; }
    bool isRadioButton() const;
    bool pressed() const { return (held_ && over_) || keyHeld_ || shownPressed_; }
    ButtonLook look() const;
    void letOwnerPaint(DC& dc);

    // Mouse and keyboard
    void press();
    Answer followMouse(unsigned keys, POINT mouse);
    void release(unsigned keys, POINT mouse);
    void pressTwice();
    Answer pressKey(int key, LPARAM details);
    Answer releaseKey(int key, LPARAM details);
    void loseMouse();
    Answer focusCame();
    Answer focusLeft();
    Answer hitTest();
    LRESULT wantedKeys() const;

    // What owners ask for
    void clickByProgram();
    LRESULT checkState() const { return checked_ ? BST_CHECKED : 0; }
    void setCheck(bool checked);
    LRESULT state() const;
    void showPressed(bool pressed);
    void setType(WPARAM style, LPARAM repaint);
    Answer created();

    void click();
    void checkAloneInGroup();
    /// Enter presses the push button with the focus, so in a dialog that one looks like it.
    void becomeDefault();
    void giveDefaultBack();

    bool checked_ = false;
    /// Held by the mouse, which is over the button.
    bool held_ = false;
    bool over_ = false;
    bool keyHeld_ = false;
    bool shownPressed_ = false;
    /// The dialog's own default button, while this one stands in for it.
    HWND replacedDefault_;
};

}  // namespace tovan
