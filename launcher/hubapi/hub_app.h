/*
 * Declares the object through which one plug-in at a time asks for host objects and shared
 * functions.
 */
#pragma once

#include "launcher/core/plugins/plugin_hub.h"
#include "launcher/hubapi/hub_functions.h"

namespace tovan::launcher {

/// Knows how each host object is made.
class HubApp final : public ComObject<PluginHub, IHubApp> {
  public:
    // Member initializers run before this body, so functions_ already exists when SetPlugin()
    // passes the plug-in on to it.
    explicit HubApp(Plugin& plugin) { SetPlugin(&plugin); }
    void SetPlugin(Plugin* plugin) override;

    HRESULT QueryTaskObject(std::u16string_view taskWindowName, GUID id,
                            ComPtr<IUnknown>* object) override;
    HRESULT QueryPluginObject(GUID id, ComPtr<IUnknown>* object) override;

    HubFunctions& functions() const override { return *functions_; }

  private:
    Plugin* plugin_ = nullptr;
    const ComPtr<HubFunctions> functions_ = makeObject<HubFunctions>();
};

}  // namespace tovan::launcher
