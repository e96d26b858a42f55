#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "launcher/controls/controls_app.h"
#include "platform/base/guid.h"
#include "platform/com/com_ptr.h"
#include "platform/system/modules.h"

namespace tovan {
class Process;
struct Ostrel;
template <class>
struct EngineMembers;
template <class>
struct EngineMediaSizes;
template <class>
struct EngineShutdown;
template <class>
struct EngineSettings;
}  // namespace tovan

namespace tovan::launcher {

/// Ostrel::IEngineQv. Only who calls it has to include the heavy engine/interfaces/ostrel_lib.h.
using IEngineQv = EngineSettings<EngineShutdown<EngineMediaSizes<EngineMembers<Ostrel>>>>;

class Config;
class HubScheduler;
class MiniFrame;
class MRUConfig;
class Plugin;
class PluginHub;
class SuiteFrame;
class TaskMgr;

/// The running launcher, as all of its parts see it: the way to the services that exist once.
/// launcher/app/ makes them and takes them down. For the user-interface thread only.
///
///     const bool ask = GetSuite().GetConfig()->GetPromptToSave();
class Suite : public UIControlsApp {
  public:
    // Services. Each is null before start-up has come to it, and after shut-down.
    virtual ref_ptr<Config> GetConfig() const = 0;
    virtual ref_ptr<TaskMgr> GetTaskMgr() const = 0;
    virtual ComPtr<IEngineQv> GetEngine() const = 0;
    /// Null, too, where schedules cannot be kept.
    virtual ComPtr<HubScheduler> GetScheduler() = 0;
    /// What a new plug-in gets to reach the launcher.
    virtual ComPtr<PluginHub> makeHub(Plugin& plugin) const = 0;
    /// The projects that were saved or opened last.
    virtual MRUConfig& recentProjects() = 0;
    /// Menus, dialogs, icons and texts in the user's language.
    virtual HMODULE languageLibrary() const = 0;

    // Windows. GetMainWindow() is the frame of the present mode.
    virtual SuiteFrame* fullFrame() const = 0;
    virtual MiniFrame* miniFrame() const = 0;
    /// The window of fullFrame(), for those who only post to it.
    virtual HWND fullFrameWindow() const = 0;
    /// While something modal runs.
    virtual bool IsMainWindowDisabled() const = 0;

    // What the start asks for.
    /// The file named on the command line; empty when there is none.
    virtual std::u16string GetFileArgument() const = 0;
    /// The task that the command line names by its GUID.
    virtual std::optional<GUID> GetLaunchTaskId() const = 0;
    /// The category to begin with, later the one selected last; empty when none is known.
    virtual std::u16string GetStartTask() = 0;
    virtual void SetStartTask(std::u16string_view name) = 0;
    /// The path that another start hands over, while kOpenHandedOverFile is handled; else empty.
    /// That start keeps a file that nobody takes, and tries again.
    virtual std::u16string takeHandedOverFile() = 0;

    /// Tells the engine what the preferences say of look-ups and the proxy.
    virtual void ApplyInternetSettings() = 0;
    /// Brings the launcher back when that program ends.
    virtual void TrackSpawnedApplication(const Process& process) = 0;

    // Parameters of web links.
    virtual std::u16string GetLinkTag() const = 0;
    virtual std::u16string GetUserLangIdString() const = 0;

  protected:
    using UIControlsApp::UIControlsApp;
};

/// Null in a program that is no launcher.
inline Suite* findSuite() {
    return dynamic_cast<Suite*>(&GetSkinApp());
}
/// The window of its full-mode frame; none in such a program.
inline HWND findFullFrameWindow() {
    const Suite* const suite = findSuite();
    return suite ? suite->fullFrameWindow() : HWND();
}
/// Throws in such a program.
inline Suite& GetSuite() {
    return dynamic_cast<Suite&>(GetSkinApp());
}

}  // namespace tovan::launcher
