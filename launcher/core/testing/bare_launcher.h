#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/config/config.h"
#include "launcher/core/config/mru_config.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/log.h"
#include "launcher/hubapi/hub_app.h"
#include "launcher/hubapi/hub_scheduler.h"
#include "launcher/skin/xml_window_impl.h"
#include "launcher/suite_skin/suite_skin.h"
#include "launcher/testing/scripted_plugin.h"
#include "launcher/testing/suite_texts.h"
#include "platform/window/memory_desktop.h"

/// The core alone, between a shell and panes that only note what they are told.
namespace tovan::launcher {

// One class plays each kind of pane, so the core's casts to TaskObject or WebPane succeed
// whichever name it asks for. The status, the text, the address and the two navigation steps share
// one field, where the last call wins.
class NotingPane final : public XMLWindowImpl,
                         public TaskObject,
                         public ProgressPane,
                         public CompletePane,
                         public ErrorPane,
                         public WebPane {
  public:
    // Clears the text alone; flags, cancels and pluginTask keep their values.
    void Reset() override { text.clear(); }
    void SetStatus(std::u16string_view status) override { text = status; }
    void SetExtraStatus(std::u16string_view) override {}
    // A test must set confirm before the core can ask, as calling an empty std::function throws.
    bool ConfirmCancel() override { return confirm(); }
    void SetFlags(LONG given) override { flags = given; }
    void SetText(std::u16string_view given) override { text = given; }
    // This and the next two are dropped, so they cannot overwrite the main text.
    void SetAdvancedText(std::u16string_view) override {}
    void SetRetryText(std::u16string_view) override {}
    void setExplainCode(LONG) override {}
    void OnCancel() override { ++cancels; }
    void Navigate(std::u16string_view address) override { text = address; }
    void GoBack() override { text = u"back"; }
    void GoForward() override { text = u"forward"; }
    void OnActivate() override {}
    void SetPluginTask(IUnknown* object) override { pluginTask = object; }

    std::u16string text;
    LONG flags = 0;
    int cancels = 0;
    // Holds no reference, so it is good only as long as somebody else keeps the object.
    IUnknown* pluginTask = nullptr;
    std::function<bool()> confirm;
};

class BareSkin final : public SuiteSkin {
  public:
    explicit BareSkin(const TemporaryFolder& folder) : SuiteSkin(folder.path(u"")) {
        std::filesystem::create_directory(folder.host() / "Skins");
        // The archive has to be written before Load() asks for "Bare". Its categories cover a
        // background bitmap, a colour and neither of them. The ids progress, complete, error and
        // web are the ones that BareLauncher::pane() looks up.
        writeZip(folder.host() / "Skins" / "Bare.skn", {{"Skin.xml", R"(
            <TovanSkinDefinition>
              <colors><plugin.back.eclr red="1" green="2" blue="3"/></colors>
              <bitmaps><red.ebmp file="red.svg"/></bitmaps>
              <categoryTypes>
                <Home string="QXS_CATEGORY_HOME"/> <Audio string="QXS_CATEGORY_AUDIO"/>
                <Copy string="QXS_CATEGORY_COPY" background="red.ebmp"/> <Tools string="QXS_CATEGORY_TOOLS"/>
                <Video string="QXS_CATEGORY_VIDEO" color="plugin.back.eclr"/>
              </categoryTypes>
              <area>
                <taskWelcome preCreate="false"/> <taskMiniAudio preCreate="false"/>
                <taskProgress id="progress" preCreate="false"/>
                <taskComplete id="complete" preCreate="false"/>
                <taskError id="error" preCreate="false"/> <taskWeb id="web" preCreate="false"/>
              </area>
            </TovanSkinDefinition>)"},
                                                        {"red.svg", R"(
            <svg xmlns="http://www.w3.org/2000/svg" width="20" height="20">
              <rect width="20" height="20" fill="#f00"/>
            </svg>)"}});
        Load(u"Bare");
    }

    ref_ptr<XMLWindow> CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id) override {
        const auto pane = std::make_shared<NotingPane>();
        // The element's name makes no difference; null comes back only for an absent node or when
        // the window cannot be created.
        return node && pane->CreateFromXML(node, parent, id) ? pane : nullptr;
    }
};

/// A frame that is nothing but its task area.
class BareArea final : public XMLWindowImpl, public FullTaskArea, public MiniTaskArea {
  public:
    // Skin and node are taken from mainSkin(), so BareLauncher makes its BareSkin before the first
    // area.
    explicit BareArea(bool visible) {
        SetSkin(mainSkin());
        SetXMLNode(mainSkin()->SelectSingleNode(u"//area"));
        create({.style = visible ? WS_VISIBLE : 0u, .cx = 300, .cy = 200});
    }

    XMLWindow& areaWindow() override { return *this; }
    void AddPane(ref_ptr<XMLWindow> pane) override { AddPane(pane, false); }
    void AddPane(ref_ptr<XMLWindow> pane, bool) override {
        // Hidden before it becomes a child, so adding a pane does not show it; CreatePane() does
        // that itself afterwards. The pane fills the area, and the flag for the background is
        // ignored.
        ShowWindow(*pane, Show::hide);
        pane->BindToParentOnAllSides();
        addChildWindow(pane);
        RepositionChildren();
    }
    ref_ptr<XMLWindow> CreatePane(std::u16string_view name) override {
        auto pane = mainSkin()->CreateWindowByPath(*this, name, 0);
        if (!pane) return nullptr;
        AddPane(pane);
        ShowWindow(*pane, Show::show);
        return pane;
    }
    ref_ptr<XMLWindow> RemovePane(const XMLWindow* pane) override {
        return removeChildWindow(pane);
    }
    void DestroyPane(const ref_ptr<XMLWindow>& pane) override {
        // The pane must be a child of this area, since the result of the removal is dereferenced.
        DestroyWindow(*RemovePane(pane.get()));
    }
    void SetDontDrawBackground(bool, bool) override {}
    // The argument has the opposite sense: SetWaitCursor(false) sets waiting to true.
    void SetWaitCursor(bool arrow) override { waiting = !arrow; }
    bool SelectTask(const GUID&) override { return false; }

    bool waiting = false;

  private:
    DWORD defaultStyle() const override { return WS_POPUP; }
};

class BareLauncher final : public Suite, public TaskList {
  public:
    // The log is set up first, so it can take what loading the plug-ins writes. Categories are
    // sorted once plug-ins and built-in tasks are both there. The areas follow the skin that they
    // read, and are entered as views last.
    explicit BareLauncher(HWND progressWindow = {}, UINT progressMessage = 0) : Suite(u"Mavelin") {
        log_.SetFolder(folder.path(u""));
        log_.SetFileName(u"log");
        log_.SetMode(TovanLog::file);
        tasks->LoadPlugins(progressWindow, progressMessage);
        appSkin_ = std::make_shared<BareSkin>(folder);
        tasks->CreateBuiltInTasks();
        tasks->SortCategories();
        SetMainWindow(full.emplace(true));
        entered_[0] = tasks->SetTaskView(*full);
        entered_[1] = tasks->SetMiniView(mini.emplace(false));
        entered_[2] = tasks->setTaskList(*this);
    }
    // The subscriptions go first, while the task manager and the views they concern still exist.
    // The manager is released here because log_ and config_ are declared after it and would
    // otherwise be destroyed before it.
    ~BareLauncher() override {
        for (Subscription& each : entered_) each = {};
        full.reset();
        mini.reset();
        tasks.reset();
    }

    std::string log() const {
        // Whether it is written in UTF-8 or in UTF-16.
        std::string text = folder.read("log");
        // In UTF-16 each ASCII character has a zero byte beside it: "O\0K\0" becomes "OK". Other
        // characters do not become readable this way.
        std::erase(text, '\0');
        return text;
    }
    /// "progress", "complete", "error" or "web"; null while it has no window.
    NotingPane* pane(std::u16string_view id) const { return full->child<NotingPane>(id); }

    // Activates the task directly, so the result is the task manager's own answer.
    bool SelectTask(const GUID& task) override { return tasks->ActivateTask(task); }
    bool SelectTaskAndNotify(const GUID& task) override { return SelectTask(task); }

    ref_ptr<Config> GetConfig() const override { return config_; }
    ref_ptr<TaskMgr> GetTaskMgr() const override { return tasks; }
    ComPtr<PluginHub> makeHub(Plugin& plugin) const override { return makeObject<HubApp>(plugin); }
    MRUConfig& recentProjects() override { return recent_; }

    // Declared before log_, so the folder outlives the log that is written into it.
    TemporaryFolder folder;
    SuiteTexts texts;
    ref_ptr<TaskMgr> tasks = std::make_shared<TaskMgr>();
    std::optional<BareArea> full;
    std::optional<BareArea> mini;

  private:
    // Nothing of this is there.
    ComPtr<IEngineQv> GetEngine() const override { return nullptr; }
    ComPtr<HubScheduler> GetScheduler() override { return nullptr; }
    HMODULE languageLibrary() const override { return {}; }
    SuiteFrame* fullFrame() const override { return nullptr; }
    MiniFrame* miniFrame() const override { return nullptr; }
    HWND fullFrameWindow() const override { return {}; }
    // TaskQuestions::mayAsk() therefore never finds a caller held up by a disabled main window.
    bool IsMainWindowDisabled() const override { return false; }
    std::u16string GetFileArgument() const override { return {}; }
    std::optional<GUID> GetLaunchTaskId() const override { return {}; }
    std::u16string GetStartTask() override { return {}; }
    void SetStartTask(std::u16string_view) override {}
    std::u16string takeHandedOverFile() override { return {}; }
    void ApplyInternetSettings() override {}
    void TrackSpawnedApplication(const Process&) override {}
    std::u16string GetLinkTag() const override { return {}; }
    std::u16string GetUserLangIdString() const override { return {}; }

    TovanLog log_;
    const ref_ptr<Config> config_ = std::make_shared<Config>();
    MRUConfig recent_{MRUConfig::kProjectsKey};
    Subscription entered_[3];
};

}  // namespace tovan::launcher
