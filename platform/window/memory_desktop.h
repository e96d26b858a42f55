#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string_view>
#include <thread>

#include "platform/window/desktop.h"

namespace tovan {

/// A screen in memory, with a mouse and a keyboard that tests use as a person would.
///
/// Each step of that person is over when the call returns: the thread's messages have been handled.
/// A step that opens a dialog returns when the dialog is closed, so what is to happen in it is said
/// before, by then().
class MemoryDesktop : public Desktop {
  public:
    explicit MemoryDesktop(SIZE size = {1280, 1024}, double scale = 1);
    ~MemoryDesktop() override;

    // What there is to see
    /// The whole screen, or the part of it that a window takes.
    Bitmap picture() const;
    Bitmap picture(HWND window) const;
    Cursor cursor() const;
    int beeps() const;
    /// The window that has asked for attention last; none since the person has come to one.
    HWND callingWindow() const;

    // The person
    void moveMouse(POINT to);
    void press(MouseButton button = MouseButton::left);
    void release(MouseButton button = MouseButton::left);
    void click(POINT at, MouseButton button = MouseButton::left);
    void doubleClick(POINT at);
    /// Before they see what has come up there.
    void clickBlindly(POINT at);
    /// Positive away from oneself.
    void turnWheel(int notches);
    void pressKey(int key);
    void releaseKey(int key);
    /// Presses the key while others are held.
    void tap(int key, std::initializer_list<int> held = {});
    void type(std::u16string_view text);
    /// Writes without a look at the screen. Before all other keys the person sees what is there.
    void typeBlindly(std::u16string_view text);
    /// Goes to a window, or with none to another program.
    void switchTo(HWND window);
    /// Copies files in another program.
    void copyFiles(std::vector<std::u16string> paths);
    /// Does this as soon as the thread has nothing to do and waits for the person.
    void then(std::function<void()> step);

    // Time
    /// From now on time passes only here, and in no time while the program waits for it.
    void stopClock();
    void passTime(DWORD milliseconds);

    Screen screen() const override;
    void show(HWND window, const TopLevel& how) override;
    void remove(HWND window) override;
    void raise(HWND window) override;
    void paint(HWND window, const Bitmap& picture, const Region& changed) override;
    void activate(HWND window) override;
    void callAttention(HWND window) override;
    HWND activeWindow() const override;
    bool isUserElsewhere() const override;
    void grabMouse(HWND window) override;
    void setCursor(const Cursor& cursor) override;
    std::u16string clipboardText() const override;
    void setClipboardText(std::u16string_view text) override;
    std::vector<std::u16string> clipboardFiles() const override;
    void beep() override;
    bool idle(std::optional<DWORD> until) override;

  private:
    struct Step {
        std::thread::id thread;
        std::function<void()> run;
    };

    void sendMouse(MouseEvent event);
    void sendKey(int key, bool down, std::u16string_view text = {}, bool repeats = false);

    const Screen screen_;
    Desktop* const before_;
    mutable std::mutex changing_;
    std::map<HWND, Bitmap> pictures_;
    HWND active_;
    HWND calling_;
    bool isElsewhere_ = false;
    HWND grab_;
    HWND pressed_;
    HWND hovered_;
    POINT mouse_;
    HeldKeys held_;
    std::set<int> down_;
    bool looks_ = true;
    Cursor cursor_;
    std::u16string clipboardText_;
    std::vector<std::u16string> clipboardFiles_;
    std::vector<Step> steps_;
    int beeps_ = 0;
    bool clockStopped_ = false;
};

}  // namespace tovan
