/*
 * Builds a window's own command menu the first time it is asked for and keeps it in the window's
 * data, where later requests find it again. Each request also brings the enabled state of five
 * commands in line with the window's present extent and style before the menu is returned.
 */
#include "platform/menus/system_menu.h"

#include "platform/resources/standard_texts.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_values.h"

namespace tovan {

namespace {

Menu makeSystemMenu() {
    const Menu menu = Menu::create();
    menu.append({.id = SC_RESTORE, .text = standardText(StandardText::restore)});
    menu.append({.id = SC_MOVE, .text = standardText(StandardText::move)});
    menu.append({.id = SC_SIZE, .text = standardText(StandardText::size)});
    menu.append({.id = SC_MINIMIZE, .text = standardText(StandardText::minimize)});
    menu.append({.id = SC_MAXIMIZE, .text = standardText(StandardText::maximize)});
    menu.append({.separator = true});
    menu.append({.id = SC_CLOSE,
                 .text = standardText(StandardText::close) + u"\tAlt+F4",
                 .isDefault = true});
    return menu;
}

void enable(const Menu& menu, UINT id, bool enabled) {
    // An item that find() does not turn up is passed over, so a menu that lacks one of the
    // commands still works.
    if (MenuItem* item = menu.find(id)) item->enabled = enabled;
}

}  // namespace

Menu GetSystemMenu(HWND window) {
    return with(window, [](WindowData& data) {
        if (!data.systemMenu) data.systemMenu = std::make_unique<Menu>(makeSystemMenu());
        const Menu& menu = *data.systemMenu;
        const SizeKind extent = extentOf(data);
        const bool restored = extent == SizeKind::restored;
        // Close is left alone here. A maximized window, for example, gets Restore enabled but
        // Move, Size and Maximize disabled.
        enable(menu, SC_RESTORE, !restored);
        enable(menu, SC_MOVE, restored);
        enable(menu, SC_SIZE, restored && isSizable(data));
        enable(menu, SC_MINIMIZE, data.style & WS_MINIMIZEBOX && extent != SizeKind::minimized);
        enable(menu, SC_MAXIMIZE, data.style & WS_MAXIMIZEBOX && extent != SizeKind::maximized);
        return menu;
    });
}

bool isSystemMenu(HWND window, const Menu& menu) {
    // A window whose menu was not yet requested answers false, and none is built for the question.
    return with(window,
                [&](WindowData& data) { return data.systemMenu && *data.systemMenu == menu; });
}

}  // namespace tovan
