#pragma once

#include <optional>

#include "platform/controls/toolbar.h"
#include "platform/menus/menu.h"
#include "platform/window/message_loop.h"

namespace tovan {

/// A toolbar that shows a menu: each item of its first level is a button that opens below itself.
/// Alt and F10 lead into it from everywhere in the frame, and Alt with an underlined letter opens
/// the menu that has it. The frame gets what the user chooses, by WM_COMMAND, and before a menu
/// opens WM_MENUSELECT with its position and WM_INITMENUPOPUP.
///
/// For its size and its buttons, look at it as a Toolbar(bar).
class CommandBar final : public CWindowImpl {
  public:
    /// The menu may be changed at any time.
    void attachMenu(const Menu& menu);
    const Menu& menu() const { return menu_; }

  private:
    static constexpr int kNone = -1;

    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override;
    const MessageMap& messages() const override;

    Toolbar toolbar() const { return Toolbar(hwnd()); }
    HWND frame() const { return GetParent(hwnd()); }
    /// Makes the buttons anew if the menu has others.
    void followMenu();

    Answer created();
    Answer paint(DC* given);
    void press(unsigned keys, POINT mouse);
    Answer pressKey(int key, LPARAM details);
    Answer type(char16_t letter);
    LRESULT wantedKeys() { return DLGC_WANTALLKEYS; }
    /// Keys that lead into the bar while the focus is elsewhere.
    bool seeKey(const MSG& message);
    void enter();
    void leave();

    bool openByLetter(char16_t letter);
    /// Lets the user go from one menu to the next until something is chosen or none is open.
    void open(int index, bool byKeyboard);
    UINT chooseFromOpen();
    /// What the user does beside the open menu; true when another one is to open, or none.
    bool goOn(const MSG& message);

    Menu menu_;
    std::optional<MessageFilter> keys_;
    /// Alt is down, and no other key has been pressed since.
    bool altAlone_ = false;
    /// Had the focus before the bar.
    HWND focusBefore_;

    struct Opened {
        int index = kNone;
        bool byKeyboard = false;
    };
    Opened open_;
    Opened next_;
};

}  // namespace tovan
