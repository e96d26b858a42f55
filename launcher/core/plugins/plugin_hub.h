#pragma once

#include "launcher/hubapi/interfaces/app_interfaces.h"

namespace tovan::launcher {

class HubFunctions;
class Plugin;

/// A plug-in's door into the launcher, which hands out all other host objects. The core gives it to
/// the plug-in; Suite::makeHub() makes it.
class PluginHub : public IHubApp {
  public:
    /// The plug-in's record sets null when it ends: its library may keep this object longer.
    virtual void SetPlugin(Plugin* plugin) = 0;
    virtual HubFunctions& functions() const = 0;
};

}  // namespace tovan::launcher
