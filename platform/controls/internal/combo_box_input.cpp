#include "platform/controls/internal/combo_box_control.h"
#include "platform/controls/internal/row_view.h"
#include "platform/window/input.h"

/// What mouse and keyboard do with a combo box.
namespace tovan {

namespace {

constexpr int kPage = 8;

}  // namespace

bool ComboBoxControl::focused() const {
    const HWND focus = GetFocus();
    return focus && (focus == window() || focus == edit());
}

void ComboBoxControl::press() {
    SetFocus(window());
    showDropDown(!isOpen());
}

Answer ComboBoxControl::pressKey(int key, LPARAM details) {
    if (key == VK_F4) {
        showDropDown(!isOpen());
        return 0;
    }
    if (isOpen()) {
        if (key == VK_RETURN || key == VK_ESCAPE) {
            close(key == VK_RETURN);
            return 0;
        }
        return SendMessage(list_->list(), WM_KEYDOWN, static_cast<WPARAM>(key), details);
    }
    if (isWritable() && (key == VK_RETURN || key == VK_ESCAPE)) {
        endEdit(key == VK_RETURN ? EditEnd::enter : EditEnd::escape);
        return 0;
    }
    const auto next = rowByKey(key, selected(), items().count(), kPage);
    if (!next) return passOn();
    choose(*next);
    return 0;
}

Answer ComboBoxControl::pressSystemKey(int key, LPARAM) {
    if (key != VK_DOWN && key != VK_UP) return passOn();
    showDropDown(!isOpen());
    return 0;
}

void ComboBoxControl::type(char16_t letter) {
    if (letter < u' ') return;
    const int from = isOpen() ? list_->list().selected() : selected();
    const int found =
        search_.find(letter, from, items().count(), [this](int i) { return items()[i].text; });
    if (found < 0) return;
    if (isOpen()) {
        list_->list().select(found);
    } else {
        choose(found);
    }
}

LRESULT ComboBoxControl::dialogCode(const MSG& question) const {
    const LRESULT usual = DLGC_WANTARROWS | DLGC_WANTCHARS;
    const auto* key = reinterpret_cast<const MSG*>(question.lparam);
    const bool ends =
        key && key->message == WM_KEYDOWN && (key->wparam == VK_RETURN || key->wparam == VK_ESCAPE);
    return ends && (isOpen() || textChanged_) ? usual | DLGC_WANTALLKEYS : usual;
}

Answer ComboBoxControl::focusCame() {
    if (edit()) {
        SetFocus(edit());
        Edit(edit()).selectAll();
        return 0;
    }
    command(CBN_SETFOCUS);
    return passOn();
}

Answer ComboBoxControl::focusLeft() {
    if (edit()) return passOn();
    close(false);
    command(CBN_KILLFOCUS);
    return passOn();
}

Answer ComboBoxControl::enabledChanged(bool enabled) {
    if (edit()) EnableWindow(edit(), enabled);
    return passOn();
}

}  // namespace tovan
