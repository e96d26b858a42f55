#pragma once

#include <memory>
#include <optional>

#include "launcher/app/frames.h"
#include "launcher/app/language_library.h"
#include "launcher/app/single_instance.h"
#include "launcher/app/start_request.h"
#include "launcher/core/config/mru_config.h"
#include "launcher/core/suite.h"

namespace tovan::launcher {

class CSpawnedApplicationTracker;
class DiscEngine;
class MediaLibrary;

/// The launcher's application object. It owns what exists once, brings it up in order and takes it
/// down again.
class SuiteApp final : public Suite {
  public:
    explicit SuiteApp(StartRequest request);
    ~SuiteApp() override;

    enum class Splash { shown, none };
    /// True when the launcher is up and wants its message loop; false when the request has been
    /// dealt with otherwise. Throws when it fails, mostly a StartFailure.
    bool Start(Splash splash = Splash::shown);
    /// As far as the start has come. The language stays, for last words.
    void Shutdown();
    /// "UnregTypeLib", which setup runs before it removes the program. False when schedules stay.
    bool UnregisterTypeLibrary();

    ref_ptr<Config> GetConfig() const override { return config_; }
    ref_ptr<TaskMgr> GetTaskMgr() const override { return tasks_; }
    ComPtr<IEngineQv> GetEngine() const override;
    ComPtr<HubScheduler> GetScheduler() override;
    ComPtr<PluginHub> makeHub(Plugin& plugin) const override;
    MRUConfig& recentProjects() override { return recentProjects_; }
    HMODULE languageLibrary() const override;
    int GetFontLanguageId() const override;

    SuiteFrame* fullFrame() const override { return frames_.full(); }
    MiniFrame* miniFrame() const override { return frames_.mini(); }
    HWND fullFrameWindow() const override { return frames_.fullWindow(); }
    HWND GetMainWindow() const override;
    bool IsMainWindowDisabled() const override;

    std::u16string GetFileArgument() const override { return request_.file; }
    std::optional<GUID> GetLaunchTaskId() const override { return request_.taskId; }
    std::u16string GetStartTask() override;
    void SetStartTask(std::u16string_view name) override { request_.taskName = name; }
    std::u16string takeHandedOverFile() override { return instance_.takeFile(); }

    void ApplyInternetSettings() override;
    void TrackSpawnedApplication(const Process& process) override;
    std::u16string GetLinkTag() const override;
    std::u16string GetUserLangIdString() const override;

  private:
    bool IsFirstInstance();
    void InitLanguage();
    [[noreturn]] void fail(int textId);
    bool startScheduler();
    void loadTasks(HWND splash);
    bool LoadSkin() override;

    StartRequest request_;
    SingleInstance instance_;
    ref_ptr<Config> config_;
    std::optional<LanguageLibrary> language_;
    MRUConfig recentProjects_{MRUConfig::kProjectsKey, MRUConfig::kProjectsCapacity};
    std::unique_ptr<MediaLibrary> mediaLibrary_;
    ComPtr<HubScheduler> scheduler_;
    std::unique_ptr<DiscEngine> engine_;
    ref_ptr<TaskMgr> tasks_;
    Frames frames_;
    std::unique_ptr<CSpawnedApplicationTracker> tracker_;
};

}  // namespace tovan::launcher
