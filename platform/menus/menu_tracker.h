#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/menus/menu_window.h"
#include "platform/window/message_record.h"

namespace tovan {

/// Lets the user choose from a menu and from those that open out of it, with mouse and keyboard.
class MenuTracker {
  public:
    /// Sees what the menus have no use for: the mouse outside of them, and the arrow keys that lead
    /// out of the first one. True closes the menus.
    using Outside = std::function<bool(const MSG&)>;

    /// The owner gets WM_INITMENUPOPUP and WM_MENUSELECT if it is to be told.
    MenuTracker(HWND owner, bool tellsOwner, Outside outside = {});

    /// Opens the menu below a rectangle of the screen, and runs messages until it is closed.
    /// `index` is its position in the menu that it belongs to. The chosen command, or 0.
    /// `flags` are those of TrackPopupMenu that tell how it appears.
    int run(const Menu& menu, const RECT& anchor, int index = 0, bool byKeyboard = false,
            UINT flags = 0);

  private:
    bool see(MSG& message);
    bool done() const;

    // Mouse
    void move(const MSG& message);
    void press(const MSG& message);
    void release(POINT mouse);
    /// The innermost menu there, or -1.
    int levelAt(POINT mouse) const;

    // Keyboard
    void pressKey(MSG& message);
    void type(char16_t letter);
    void leave(const MSG& message);

    // Menus
    void open(const Menu& menu, const RECT& anchor, PopupSide side, int opener, UINT flags = 0);
    void closeFrom(int level);
    void select(int level, int item);
    /// What pressing the item does: opens its menu, or ends with its command.
    void choose(int level, int item, bool byKeyboard);
    void openSelected(int level, bool byKeyboard);
    MenuWindow& at(int level) const { return *levels_[static_cast<std::size_t>(level)]; }
    int last() const { return static_cast<int>(levels_.size()) - 1; }

    const HWND owner_;
    const bool tellsOwner_;
    const Outside outside_;
    const HWND foreground_;
    /// Each opened by an item of the one before.
    std::vector<std::unique_ptr<MenuWindow>> levels_;
    /// The mouse rests on an item whose menu is about to open.
    WPARAM timer_ = 0;
    int waiting_ = 0;
    /// The button that opened the menu may still be down: letting go of it chooses nothing unless
    /// the mouse has moved.
    POINT begun_;
    bool moved_ = false;
    bool ended_ = false;
    int chosen_ = 0;
};

}  // namespace tovan
