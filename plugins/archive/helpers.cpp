/*
 * Joins texts, finds elements of the skin by id, and orders, shows or hides controls.
 */
#include "plugins/archive/helpers.h"

#include <ranges>

#include "platform/window/input.h"

namespace tovan::ferrow {

std::u16string joined(const std::vector<std::u16string>& texts, std::u16string_view between) {
    std::u16string all;
    for (const std::u16string& text : texts) {
        // An empty text leaves no separator behind: "a", "" and "b" with ", " between give "a, b".
        if (text.empty()) continue;
        if (!all.empty()) all += between;
        all += text;
    }
    return all;
}

ComPtr<IHubXMLWindow> skinElement(const plugin::TaskHost& host, std::u16string_view id) {
    ComPtr<IUnknown> object;
    host.ui().FindChildXMLWindow(id, idOf<IHubXMLWindow>, &object);
    return object.query<IHubXMLWindow>();
}

void raiseControls(const plugin::TaskHost& host, std::initializer_list<std::u16string_view> ids) {
    // Each control goes to the very top, so the last one raised ends uppermost. Going backwards
    // through {a, b} raises b, then a, and leaves a above b.
    for (const std::u16string_view id : std::views::reverse(ids)) {
        SetWindowPos(host.control(id), HWND_TOP, {}, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
}

void offerControl(HWND control, bool offered) {
    ShowWindow(control, offered ? Show::noActivate : Show::hide);
    EnableWindow(control, offered);
}

}  // namespace tovan::ferrow
