#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "platform/com/object.h"
#include "plugins/audio/brantor_lib.h"
#include "plugins/framework/option_pages.h"
#include "plugins/framework/plugin_app.h"

namespace tovan::brantor {

/// The main object of the audio plug-in. module.cpp lists its tasks and option pages.
class Plugin final
    : public ComObject<IPlugin, plugin::IPluginAppImpl, IPluginApp, plugin::IPluginXMLMapImpl,
                       IPluginXMLMap, plugin::IPluginOptionsImpl, IPluginOptions> {
  public:
    /// Throws when there is none.
    static Plugin& instance() { return static_cast<Plugin&>(plugin::thisPlugin()); }

    /// The one that the launcher has started.
    const ComPtr<Ostrel::IEngineQv>& engine() const { return engine_; }
    bool GetAudioCodecsInstalled() const;

  private:
    plugin::PluginInfo OnGetPluginInfo() override;
    bool OnInitInstance() override;

    void fillMaps();
    void chooseOptionPages() const;
    void registerJobFiles() const;

    ComPtr<Ostrel::IEngineQv> engine_;
};

}  // namespace tovan::brantor
