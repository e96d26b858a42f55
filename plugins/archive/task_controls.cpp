/*
 * Finds the controls of a task's window by their skin ids, reads skin colors and sets the order of
 * controls.
 */
#include "plugins/archive/task_controls.h"

#include <ranges>

#include "platform/window/input.h"

namespace tovan::ferrow {

ComPtr<IHubXMLWindow> skinElement(const plugin::TaskHost& host, std::u16string_view id) {
    ComPtr<IUnknown> object;
    host.ui().FindChildXMLWindow(id, idOf<IHubXMLWindow>, &object);
    return object.query<IHubXMLWindow>();
}

std::optional<COLORREF> skinColor(const plugin::TaskHost& host, std::u16string_view id) {
    LONG color = 0;
    if (FAILED(host.functions().GetXMLColor(id, &color))) return {};
    return static_cast<COLORREF>(color);
}

void raiseControls(const plugin::TaskHost& host, std::initializer_list<std::u16string_view> ids) {
    // Each call puts its control above the ones before, so the list runs backwards: for a, b, c
    // the last one raised is a, which ends up first.
    for (const std::u16string_view id : std::views::reverse(ids)) {
        SetWindowPos(host.control(id), HWND_TOP, {}, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
}

}  // namespace tovan::ferrow
