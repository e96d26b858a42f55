#pragma once

#include <bitset>
#include <map>
#include <memory>

#include "platform/display/appearance.h"
#include "platform/display/frame.h"

namespace tovan::display {

/// The side of the display that has the screen, on the process's first thread. What the program
/// wants arrives as calls, one after another; ScreenDesktop is its other side.
class DisplayServer {
  public:
    explicit DisplayServer(DisplayState& state);
    DisplayServer(const DisplayServer&) = delete;
    DisplayServer& operator=(const DisplayServer&) = delete;
    ~DisplayServer();

    // What the program wants
    void show(HWND window, const TopLevel& how, const std::shared_ptr<ShownPicture>& picture);
    void refresh(HWND window);
    void remove(HWND window);
    void raise(HWND window);
    void activate(HWND window);
    void activateForUser(HWND window);
    void callAttention(HWND window);
    void grabMouse(HWND window);
    void drag(HWND window, int part, SIZE least, SIZE most);
    void setCaret(const std::optional<RECT>& caret);
    void setLeastSize(HWND window, SIZE least);

    // What frames need
    const Appearance& appearance() const { return appearance_; }
    const std::optional<RECT>& caret() const { return caret_; }
    bool hasWindowManager() const { return hasWindowManager_; }
    /// Whether the window has asked for the keyboard and not got it yet.
    bool wantsKeyboard(const Frame& frame) const { return frame.window() == wantsKeyboard_; }
    /// While the user is in another program, nothing of this one comes to the front.
    bool isUserElsewhere() const;
    /// The time of the display at which the user has last clicked or pressed a key here.
    std::uint32_t lastUse() const { return lastUse_; }
    /// Whoever has clicked or pressed a key here is not elsewhere.
    void used(std::uint64_t time);
    /// The window can be seen, so it can have the keyboard and the mouse.
    void appeared(const Frame& frame);
    /// A window that hears a key has the keyboard. Qt does not say so when it was gone for a
    /// moment.
    void typed(const Frame& frame);
    /// A window that is clicked has the keyboard by then, though a busy machine says so only later.
    /// Else the program would take the click for one that shall only wake the window.
    void clicked(const Frame& frame);
    void pressed(QPoint place);

  private:
    Frame* find(HWND window) const;
    /// The user has gone to another program, though Qt, which waits for a moment, has not said so.
    bool hasUserJustLeft() const;
    /// While no window here has the keyboard, as during the start: somebody has pressed keys that
    /// were not for this program.
    bool isWritingElsewhere() const;
    /// Until it is known where the keyboard is. Who goes on writing meanwhile stays in front.
    void followStart();
    void lookForWindowManager();
    void forgetWish(HWND window);
    void followFocus();
    void setActive(HWND window);
    void updateGrab();
    void updateModality();

    DisplayState& state_;
    Appearance appearance_;
    std::map<HWND, Frame*> frames_;
    std::optional<RECT> caret_;
    bool hasWindowManager_ = false;
    /// At first long ago, so that what their user has in front of them was used later.
    std::uint32_t lastUse_ = GetTickCount() - (1U << 30);
    /// Keys pressed or let go of until then were for this program. By this computer's clock; the
    /// display may be another's.
    DWORD ownKeysUntil_ = GetTickCount();
    QTimer starting_;
    /// Held since before the start, which one of them may have brought about.
    std::bitset<256> startingKeys_;

    /// Has asked for the keyboard and not got it yet.
    HWND wantsKeyboard_;
    QTimer activating_;
    /// What the program has asked for, and who has it.
    HWND wantsMouse_;
    HWND hasMouse_;
    QObject listener_;
};

}  // namespace tovan::display
