#include "launcher/core/plugins/plugins.h"

#include "launcher/core/config/config.h"
#include "launcher/core/plugins/plugin.h"
#include "launcher/core/suite.h"
#include "platform/base/text.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

void Plugins::Load(HWND progressWindow, UINT progressMessage) {
    const auto config = GetSuite().GetConfig();
    const int count = config->GetPluginCount();
    for (int index = 0; index < count; ++index) {
        const auto announce = [&](const BSTR& name) {
            SendMessage(progressWindow, progressMessage, reinterpret_cast<WPARAM>(name.raw()),
                        MAKELONG(index + 1, count));
        };
        const std::u16string name = config->GetPluginName(index);
        auto plugin = std::make_shared<Plugin>();
        const bool loaded = config->IsLauncher(name)
                                ? plugin->LoadLauncherPlugin(name)
                                : plugin->LoadComPlugin(name, config->GetBuildLang(), announce);
        if (loaded) plugins_.push_back(std::move(plugin));
    }
}

void Plugins::unload() {
    for (auto& plugin : std::exchange(plugins_, {})) plugin.reset();
}

Plugin* Plugins::FindByTask(const GUID& task) const {
    for (const auto& plugin : plugins_) {
        if (plugin->FindTaskByGuid(task)) return plugin.get();
    }
    return nullptr;
}

Plugin* Plugins::FindByRegistryName(std::u16string_view name) const {
    for (const auto& plugin : plugins_) {
        if (equalIgnoringCase(plugin->GetRegistryName(), name)) return plugin.get();
    }
    return nullptr;
}

PluginSkin* Plugins::GetSkinByTask(const GUID& task) const {
    const Plugin* const owner = FindByTask(task);
    return owner ? owner->GetSkin() : nullptr;
}

ComPtr<IUnknown> Plugins::SetupTaskWindow(const GUID& task) const {
    const Plugin* const owner = FindByTask(task);
    return owner ? owner->SetupWindow(owner->FindTaskByGuid(task)->windowName) : nullptr;
}

}  // namespace tovan::launcher
