#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "platform/com/object.h"
#include "plugins/copy/caddeck_lib.h"
#include "plugins/framework/option_pages.h"
#include "plugins/framework/plugin_app.h"

namespace tovan::caddeck {

/// The main object of the copy plug-in. module.cpp lists its tasks and its option page.
class Plugin final
    : public ComObject<IPlugin, plugin::IPluginAppImpl, IPluginApp, plugin::IPluginXMLMapImpl,
                       IPluginXMLMap, plugin::IPluginOptionsImpl, IPluginOptions> {
  public:
    /// Throws when there is none.
    static Plugin& instance() { return static_cast<Plugin&>(plugin::thisPlugin()); }

    /// The one that the launcher has started.
    const ComPtr<Ostrel::IEngineQv>& GetEngine() const { return engine_; }

    HRESULT InitInstance(std::u16string_view language, VARIANT_BOOL* initOk) override;

  private:
    plugin::PluginInfo OnGetPluginInfo() override;
    bool OnInitInstance() override;

    void fillMaps();

    ComPtr<Ostrel::IEngineQv> engine_;
};

}  // namespace tovan::caddeck
