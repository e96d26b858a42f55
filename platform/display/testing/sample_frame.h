#pragma once

#include <string>

#include "platform/window/window_object.h"

namespace tovan::display {

/// A list that is open until somebody clicks: on it, or anywhere on the screen.
class SampleMenu final : public CWindowImpl {
  public:
    void open(HWND owner, POINT at);

  private:
    const MessageMap& messages() const override;
    DWORD defaultStyle() const override { return WS_POPUP; }
    void paint();
    void close() { DestroyWindow(*this); }
};

/// A frame of its own drawing, with round corners. It can be dragged by its upper part, shows what
/// is written, marks where it was clicked, opens a menu at the right button and closes at Escape.
/// At the end of the session it is busy at first, with a question that nobody answers. It calls
/// twice for a user who has left it.
class SampleFrame final : public CWindowImpl {
  public:
    static constexpr RECT kPlace{100, 80, 420, 280};

    SampleFrame();

  private:
    const MessageMap& messages() const override;
    DWORD defaultStyle() const override { return WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN; }
    void resized(SizeKind kind, SIZE size);
    void paint();
    LRESULT hitTest(POINT screen);
    void write(char16_t character);
    void mark(unsigned keys, POINT at);
    void openMenu(unsigned keys, POINT at);
    void press(int key, LPARAM details);
    Answer activate(int how, HWND other);
    void end();
    LRESULT mayEnd(const MSG&);

    std::u16string text_;
    POINT mark_{20, 60};
    SampleMenu menu_;
    bool busy_ = true;
};

}  // namespace tovan::display
