#pragma once

#include <initializer_list>
#include <optional>
#include <string_view>

#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "launcher/hubapi/interfaces/window_interfaces.h"
#include "plugins/framework/controls.h"
#include "plugins/framework/task_host.h"

/// The controls of a task's window, by their ids in the skin.
namespace tovan::ferrow {

using plugin::offerControl;

/// Changes a control's place in the skin's layout; none when the task has no such control.
ComPtr<IHubXMLWindow> skinElement(const plugin::TaskHost& host, std::u16string_view id);
std::optional<COLORREF> skinColor(const plugin::TaskHost& host, std::u16string_view id);
/// Puts them first in the order of the Tab key, as they are listed.
void raiseControls(const plugin::TaskHost& host, std::initializer_list<std::u16string_view> ids);
/// The task in whose window a panel stands; throws when it is another kind.
template <class Task>
ComPtr<Task> owningTask(const plugin::TaskHost& host) {
    ComPtr<IUnknown> object;
    host.ui().FindChildXMLWindow(u"parent", idOf<IPluginXMLWindow>, &object);
    if (auto task = object.query<Task>()) return task;
    throw _com_error(E_NOINTERFACE);
}

}  // namespace tovan::ferrow
