#pragma once

#include <initializer_list>

#include "platform/window/window.h"

/// What dialogs do to their controls, by id.
namespace tovan::launcher {

inline void enableControls(HWND dialog, std::initializer_list<int> ids, bool enabled) {
    for (const int id : ids) EnableWindow(GetDlgItem(dialog, id), enabled);
}

/// What is hidden is disabled too, so that no key reaches it.
inline void showControls(HWND dialog, std::initializer_list<int> ids, bool shown) {
    enableControls(dialog, ids, shown);
    for (const int id : ids) ShowWindow(GetDlgItem(dialog, id), shown ? Show::show : Show::hide);
}

inline RECT controlPlace(HWND dialog, int id) {
    return GetPlace(GetDlgItem(dialog, id));
}

inline void placeControl(HWND dialog, int id, const RECT& place) {
    MoveWindow(GetDlgItem(dialog, id), place);
}

inline void resizeClientArea(HWND dialog, SIZE client) {
    const SIZE whole = GetWindowRect(dialog).size();
    const SIZE inner = GetClientRect(dialog).size();
    const SIZE size{client.cx + whole.cx - inner.cx, client.cy + whole.cy - inner.cy};
    SetWindowPos(dialog, {}, RECT::at({}, size), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

}  // namespace tovan::launcher
