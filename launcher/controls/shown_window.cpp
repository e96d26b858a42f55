#include "launcher/controls/shown_window.h"

#include "launcher/controls/static_text.h"
#include "launcher/skin/xml_skin.h"
#include "platform/window/input.h"
#include "platform/window/input_pause.h"

namespace tovan::launcher {

void presentWindow(HWND window, bool shown, bool enabled) {
    if (!window) return;
    const bool usable = shown && enabled;
    if (!usable && (GetFocus() == window || IsChild(window, GetFocus())))
        SetFocus(GetParent(window));
    if (IsWindowEnabled(window) != usable) EnableWindow(window, usable);
    const bool isShown = GetWindowStyle(window) & WS_VISIBLE;
    if (isShown != shown) ShowWindow(window, shown ? Show::noActivate : Show::hide);
}

void presentCommand(HWND button, bool shown, bool enabled) {
    const bool isNew = shown && !(GetWindowStyle(button) & WS_VISIBLE);
    presentWindow(button, shown, enabled);
    if (isNew) expectNewAim(button);
}

void joinTabOrder(HWND window) {
    ModifyStyle(window, 0, WS_TABSTOP);
    ModifyStyleEx(window, 0, WS_EX_CONTROLPARENT);
}

void changeText(HWND window, std::u16string_view text) {
    if (GetWindowText(window) != text) SetWindowText(window, text);
}

void showAsWarning(const XMLWindow& view, std::u16string_view id, bool warns) {
    auto* const label = view.child<TovanStaticText>(id);
    if (!label) return;
    const auto color = warns ? view.GetSkin()->findColor(u"chrome.bad.eclr") : std::nullopt;
    label->setTextColor(color ? std::optional(withoutAlpha(*color)) : std::nullopt);
}

HWND childWindow(const XMLWindow& view, std::u16string_view id) {
    const XMLWindow* child = view.FindChildWindow(id);
    return child ? child->hwnd() : HWND();
}

}  // namespace tovan::launcher
