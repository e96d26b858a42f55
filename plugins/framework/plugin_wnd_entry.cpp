/*
 * Keeps a list of pointers to the infos of the living entries, which both lookups search from the
 * front. An entry adds itself on construction and takes itself out on destruction.
 */
#include "plugins/framework/plugin_wnd_entry.h"

#include <algorithm>
#include <vector>

#include "platform/base/text.h"

namespace tovan::plugin {
namespace {

/// Made by the first entry, so it outlives them all.
std::vector<const PluginWndInfo*>& taskWindows() {
    static std::vector<const PluginWndInfo*> windows;
    return windows;
}

}  // namespace

PluginWndEntryBase::PluginWndEntryBase(PluginWndInfo info) : info_(std::move(info)) {
    // The list holds the member's address, not a copy; it stays valid because entries cannot be
    // copied and leave the list in their destructor.
    taskWindows().push_back(&info_);
}

PluginWndEntryBase::~PluginWndEntryBase() {
    std::erase(taskWindows(), &info_);
}

const PluginWndInfo* PluginWndEntryBase::FindByName(std::u16string_view windowName) {
    const auto found = std::ranges::find_if(taskWindows(), [&](const PluginWndInfo* window) {
        return equalIgnoringCase(window->windowName, windowName);
    });
    return found == taskWindows().end() ? nullptr : *found;
}

std::u16string PluginWndEntryBase::GetNameByTaskId(const GUID& taskId) {
    const auto found = std::ranges::find(taskWindows(), taskId, &PluginWndInfo::taskId);
    return found == taskWindows().end() ? u"" : (*found)->windowName;
}

}  // namespace tovan::plugin
