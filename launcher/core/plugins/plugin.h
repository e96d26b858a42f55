#pragma once

#include <functional>
#include <vector>

#include "launcher/core/plugins/plugin_option_page.h"
#include "launcher/core/tasks/task_element.h"
#include "launcher/core/tasks/task_properties.h"

namespace tovan {
struct IPluginApp;
struct IPluginOptions;
}  // namespace tovan

namespace tovan::launcher {

class PluginHub;
class PluginSkin;

/// One plug-in: a COM server with a skin, or a launcher plug-in, which is only a skin whose tasks
/// start other programs.
class Plugin {
  public:
    Plugin();
    Plugin(const Plugin&) = delete;
    Plugin& operator=(const Plugin&) = delete;
    ~Plugin();

    // False, with the reason in the log, when it is to be left out.
    /// `announce` gets its name before it starts.
    bool LoadComPlugin(std::u16string_view registryName, std::u16string_view language,
                       const std::function<void(const BSTR& name)>& announce);
    bool LoadLauncherPlugin(std::u16string_view registryName);

    const std::u16string& GetRegistryName() const { return registryName_; }
    // What it says about itself.
    std::u16string GetName() const { return info_.name.str(); }
    std::u16string GetVersion() const { return info_.version.str(); }
    std::u16string GetBuild() const { return info_.build.str(); }
    std::u16string GetRightsNotice() const { return info_.rightsNotice.str(); }
    std::u16string GetAdditionalInfo() const { return info_.additionalInfo.str(); }

    PluginSkin* GetSkin() const { return skin_.get(); }
    PluginHub* GetHubApp() const { return hubApp_.get(); }

    // In the order of its skin.
    const std::vector<ref_ptr<FullTaskElement>>& tasks() const { return tasks_; }
    const std::vector<ref_ptr<MiniTaskElement>>& miniTasks() const { return miniTasks_; }
    const std::vector<PluginOptionPage>& optionPages() const { return optionPages_; }
    // Null when it has none.
    FullTaskElement* FindTaskByGuid(const GUID& task) const;
    FullTaskElement* FindTaskByWindowName(std::u16string_view name) const;

    /// Its object for a window of that name; null when it has none.
    ComPtr<IUnknown> SetupWindow(std::u16string_view name) const;
    /// `properties` are the task manager's, and hold the arguments.
    void Notify(const PropBag& properties, PluginRequest request) const;

  private:
    struct Info {
        BSTR name;
        BSTR version;
        BSTR build;
        BSTR unused;
        BSTR rightsNotice;
        BSTR additionalInfo;
    };

    HRESULT createObject();
    bool start(std::u16string_view language);
    bool loadComTasks();
    /// `failure` is the line for the log.
    bool loadSkin(std::u16string_view folder, std::u16string_view name,
                  std::u16string_view failure);
    void LoadOptionPages();

    std::u16string registryName_;
    Info info_;
    ComPtr<PluginHub> hubApp_;
    ref_ptr<PluginSkin> skin_;
    std::vector<ref_ptr<FullTaskElement>> tasks_;
    std::vector<ref_ptr<MiniTaskElement>> miniTasks_;
    std::vector<PluginOptionPage> optionPages_;
    ComPtr<IPluginOptions> options_;
    ComPtr<IPluginApp> app_;
};

}  // namespace tovan::launcher
