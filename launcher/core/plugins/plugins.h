#pragma once

#include <vector>

#include "launcher/foundation/ref_ptr.h"
#include "platform/com/com_ptr.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

class Plugin;
class PluginSkin;

/// The plug-ins that have loaded, in the order of their list in the registry.
class Plugins {
  public:
    /// One that fails is logged and left out. Before a plug-in starts, the window gets the message
    /// with its name and with MAKELPARAM(its place in the list, the length of that).
    void Load(HWND progressWindow, UINT progressMessage);
    /// Ends them in the order in which they were loaded.
    void unload();

    const std::vector<ref_ptr<Plugin>>& all() const { return plugins_; }
    // Null when there is none.
    Plugin* FindByTask(const GUID& task) const;
    Plugin* FindByRegistryName(std::u16string_view name) const;
    PluginSkin* GetSkinByTask(const GUID& task) const;
    /// The plug-in's object for the task's window.
    ComPtr<IUnknown> SetupTaskWindow(const GUID& task) const;

  private:
    std::vector<ref_ptr<Plugin>> plugins_;
};

}  // namespace tovan::launcher
