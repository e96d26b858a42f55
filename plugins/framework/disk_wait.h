#pragma once

#include "platform/dialogs/disk_wait.h"
#include "platform/window/window.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::plugin {

inline DiskWaitBox diskWaitBox(const PluginHost& host) {
    return {.owner = GetActiveWindow(),
            .text = host.hubText(hub_text::kReachingFiles) + u".\n" +
                    host.hubText(hub_text::kDiskMaySleep),
            .caption = host.appName(),
            .cancel = host.hubText(hub_text::kVerbCancel)};
}

/// In the launcher's words; see platform/dialogs/disk_wait.h. Only for a command that has begun
/// with a dialog: a run asks by a DiskQuestion, which leaves the other tasks to the user.
template <class Question>
auto awaitDisk(const PluginHost& host, Question question) {
    return tovan::awaitDisk(std::move(question), [&] { return diskWaitBox(host); });
}

inline std::optional<DWORD> awaitSaving(const PluginHost& host, Saving save) {
    return tovan::awaitSaving(std::move(save), [&] { return diskWaitBox(host); });
}

}  // namespace tovan::plugin
