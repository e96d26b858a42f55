#pragma once

#include "launcher/hubapi/hub_functions.h"

namespace tovan::launcher {

/// A plug-in's door into the launcher: it hands out all other host objects.
class HubApp final : public ComObject<IHubApp> {
  public:
    explicit HubApp(Plugin& plugin) { SetPlugin(&plugin); }
    /// The plug-in's record sets null when it ends: its library may keep this object longer.
    void SetPlugin(Plugin* plugin);

    HRESULT QueryTaskObject(std::u16string_view taskWindowName, GUID id,
                            ComPtr<IUnknown>* object) override;
    HRESULT QueryPluginObject(GUID id, ComPtr<IUnknown>* object) override;

    HubFunctions& functions() const { return *functions_; }

  private:
    Plugin* plugin_ = nullptr;
    const ComPtr<HubFunctions> functions_ = makeObject<HubFunctions>();
};

}  // namespace tovan::launcher
