#pragma once

#include "engine/interfaces/quillet_lib.h"
#include "platform/com/object.h"
#include "platform/window/message_window.h"
#include "plugins/archive/ferrow_lib.h"
#include "plugins/archive/host_api/vn_plugin_api.h"
#include "plugins/framework/option_pages.h"
#include "plugins/framework/plugin_app.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// The main object of the archive plug-in. module.cpp lists its tasks and option pages; host() has
/// its language, folder, settings and product configuration.
class Plugin
    : public ComObject<IPlugin, plugin::IPluginAppImpl, IPluginApp, plugin::IPluginXMLMapImpl,
                       IPluginXMLMap, plugin::IPluginOptionsImpl, IPluginOptions> {
  public:
    HRESULT SetHubApp(IHubApp* hubApp) override;
    HRESULT InitInstance(std::u16string_view language, VARIANT_BOOL* initOk) override;

    const ComPtr<IHubApp>& GetHostHubApp() const { return hostApp_; }
    /// The launcher in the older edition of its interface.
    const ComPtr<vn::IHubApp5>& GetHubAppAdapter() const { return adapter_; }

    /// The plug-in's own, beside the launcher's.
    const ComPtr<Quillet::IEngineQv>& GetEngine() const { return engine_; }
    /// By its number or its path; none when the engine has no such drive.
    ComPtr<Quillet::IDriveQv> drive(const VARIANT& which) const;
    /// Empty without a drive.
    std::u16string firstDrivePath() const;

  private:
    plugin::PluginInfo OnGetPluginInfo() override;
    bool OnInitInstance() override;
    void OnExitInstance() override;
    bool OnQueryLoadTask(std::u16string_view nodeName) override;

    void BuildXMLMaps();
    bool startEngine();
    void pointToDueBackups(const plugin::TaskHost& backup) const;

    ComPtr<IHubApp> hostApp_;
    ComPtr<vn::IHubApp5> adapter_;
    ComPtr<Quillet::IEngineQv> engine_;
    std::optional<MessageWindow> later_;
};

/// Throws when there is none.
inline Plugin& thePlugin() {
    return static_cast<Plugin&>(plugin::thisPlugin());
}

}  // namespace tovan::ferrow
