#pragma once

#include "launcher/core/plugins/plugins.h"
#include "launcher/core/tasks/built_in_tasks.h"
#include "launcher/core/tasks/change_keeper.h"
#include "launcher/core/tasks/news_desk.h"
#include "launcher/core/tasks/project_watch.h"
#include "launcher/core/tasks/task_activation.h"
#include "launcher/core/tasks/task_questions.h"
#include "launcher/core/tasks/untold_news.h"

namespace tovan {
struct IPluginTask;
}

namespace tovan::launcher {

/// The launcher's categories and tasks, and the switchboard between them and the shell. Its
/// properties (task_properties.h) carry what is said to a task and what that answers.
///
/// Look-ups give null, 0 or nothing for what doesn't exist.
class TaskMgr final : public PropBag, public PropChangeListener {
  public:
    using PluginTaskInfo = launcher::PluginTaskInfo;

    TaskMgr();
    /// After the frames; the plug-ins end here.
    ~TaskMgr() override;

    // Start-up, in this order. The main skin is loaded after the first step.
    void LoadPlugins(HWND progressWindow = {}, UINT progressMessage = 0);
    void CreateBuiltInTasks();
    void SortCategories();

    // The shell enters itself.
    Subscription SetTaskView(FullTaskArea& view) { return shell_.taskView.set(view); }
    Subscription SetMiniView(MiniTaskArea& view) { return shell_.miniView.set(view); }
    Subscription setTaskList(TaskList& list) { return shell_.taskList.set(list); }
    Subscription setProjectFrame(ProjectFrame& frame) { return shell_.projectFrame.set(frame); }
    const Shell& shell() const { return shell_; }

    // What there is
    const Plugins& plugins() const { return plugins_; }
    const TaskCatalog& catalog() const { return catalog_; }
    /// In the order in which they are shown.
    const std::vector<CategoryTasks>& categories() const { return catalog_.categories(); }
    const std::vector<MiniTaskElement*>& miniTasks() const { return catalog_.miniTasks(); }

    PluginTaskInfo* FindTaskInfo(const GUID& task) const { return catalog_.FindTaskInfo(task); }
    int GetTaskCount() const;
    FullTaskElement* GetFullTaskElement(const GUID& task) const;
    /// The task itself, or its mini form.
    MiniTaskElement* GetMiniTaskElement(const GUID& task) const;
    /// Whether it is a command task.
    bool IsFullTaskKind1(const GUID& task) const;
    /// Today's id of a task that an older version has saved a project with.
    std::optional<GUID> MapLegacyTaskGuid(const GUID& task) const;
    static GUID GetMiniAudioTaskId();

    int GetCategoryCount() const;
    CategoryElement* GetCategory(int index) const;
    std::u16string GetCategoryName(int index) const;
    const CategoryTasks* FindCategoryTasks(std::u16string_view name) const;
    CategoryElement* FindCategory(std::u16string_view name) const;
    int GetCategoryTaskCount(std::u16string_view name) const;
    FullTaskElement* GetCategoryTask(std::u16string_view name, int index) const;
    int GetCategoryOptionPageCount(std::u16string_view name) const;
    const PluginOptionPage* GetCategoryOptionPage(std::u16string_view name, int index) const;
    int GetMiniTaskCount() const;
    MiniTaskElement* GetMiniTask(int index) const;

    // A task's objects, made at their first use
    HubTaskUI* GetTaskUI(const GUID& task) { return CreateTaskUI(FindTaskInfo(task)); }
    HubTaskUI* GetCurrentTaskUI() { return CreateTaskUI(activation_.current()); }
    HubTaskUI* GetPreviousTaskUI() { return CreateTaskUI(activation_.previous()); }
    HubTaskUI* GetTaskUIByIndex(int index, bool make);
    /// The task that has taken a drive or folder, for itself or for the player; null when it is
    /// free. It has the drive from its first step on, long before the engine works on the disc.
    const PluginTaskInfo* FindPathOwner(std::u16string_view path) const;
    /// Another task than this one that works with the drive; null when there is none. The player
    /// makes way for any task.
    const PluginTaskInfo* findOtherUser(const GUID& task, std::u16string_view drive) const;
    /// The name of a task that waits for the drive to read that disc there; empty when none does.
    std::u16string readerOf(IUnknown* disc, std::u16string_view drive) const;
    /// For who cannot wait until it is free: whose it is, and what to do. A task may ask something
    /// that its user has put off.
    std::u16string whyDriveIsTaken(std::u16string_view drive) const;
    HubPlayControl* GetPlayControl(const GUID& task) { return playControl(FindTaskInfo(task)); }
    HubPlayControl* GetCurrentPlayControl() { return playControl(activation_.current()); }

    // A task's window, made at its first activation
    XMLWindow* GetTaskWindow(const GUID& task) const;
    XMLWindow* CreateTaskWindow(const GUID& task);
    ComPtr<IPluginTask> GetPluginTaskObject(const GUID& task) const;

    // The active task
    TaskElement* GetCurrentTaskElement() const;
    bool IsCurrentTask(const GUID& task) const;
    /// Whether the user has it before them: what it asks or tells is then understood.
    bool isInFront(const GUID& task) const { return activation_.isInFront(task); }
    /// Whether the small window shows all tasks in the place of the current one.
    void setOffersChoice(bool offers);
    bool isMiniMode() const { return activation_.mode() == TaskActivation::Mode::mini; }
    bool isSwitching() const { return activation_.isSwitching(); }
    /// False for a task that cannot be shown in that mode or is shown in it already. Without a
    /// task, or when its window cannot be made, none is active afterwards.
    bool ActivateTask(std::optional<GUID> task);
    bool ActivateMiniTask(std::optional<GUID> task);
    /// Also leaves mini mode. False when there was nothing to do.
    bool CloseActiveTask();
    /// Shows one frame in the place of the other. Activation does this by itself.
    void SetMiniMode(bool mini);
    void UpdateWindowTitle();

    // Questions and messages of tasks; see TaskQuestions.
    using Matter = TaskQuestions::Matter;
    bool WaitForTaskActivation(const GUID& task, Matter matter = Matter::question,
                               const std::function<bool()>& matters = {}) {
        return questions_.waitForActivation(task, matter, matters);
    }
    /// Whether news of the task can be told without a wait for the user.
    bool canTell(const GUID& task) const {
        return questions_.isLeading() || questions_.mayAsk(task);
    }
    /// Whether the user means to stop a run. It goes on meanwhile.
    bool confirmStop(const GUID& task, StoppedBy by = StoppedBy::cancelButton);
    /// Before the program closes: whether the user has a dialog or a notice to read first.
    bool leadToDialog() const { return questions_.leadToDialog(); }
    /// Once nothing can keep the program from closing.
    void giveUpQuestions() { questions_.giveUp(); }
    /// Whether all tasks agree that the program closes.
    bool mayClose();
    /// Whether the program is about to end, and its user is asked nothing about that any more.
    bool isEnding() const;

    // What tasks have to tell, and which of them work
    TaskNews& news() { return news_; }
    UntoldNews& untoldNews() { return untoldNews_; }
    /// Whether it has something to tell and is not the one on the screen.
    bool isCalling(const GUID& task) const { return news_.hasUnread(task) && !isInFront(task); }
    /// Whether one more may run beside those that do.
    bool mayStartAnother() const;
    /// As people know them, for a text. Built-in tasks have none.
    std::vector<std::u16string> namesOf(const std::vector<GUID>& tasks) const;
    /// Its user begins to close the program.
    void noteClosing();
    /// What the program as a whole is doing; closing, logging off and sleeping go by it.
    TaskNews::Activity activity() const;
    /// To a task that has something to tell; false when there is none.
    bool leadTo(std::optional<GUID> task);

    // Listening
    Subscription AddPropChangeListener(PropChangeListener& listener);
    Subscription AddTaskWindowNotify(TaskWindowNotify& listener);
    void OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) override;

    // Telling tasks that a property has been set. They have acted when the call returns.
    void NotifyTaskWindow(const PluginTaskInfo* task, PropertyId id) { notifier_.notify(task, id); }
    void NotifyTask(const GUID& task, PropertyId id) { NotifyTaskWindow(FindTaskInfo(task), id); }
    void NotifyCurrentTask(PropertyId id) { NotifyTaskWindow(activation_.current(), id); }
    /// To every task with a window, each starting from the present value.
    void BroadcastProperty(PropertyId id, NotifyItemListener* listener = nullptr);
    /// Asks them up to the first that says no.
    bool allTasksAgree(Property<bool> question) { return notifier_.allAgree(question); }
    void NotifyPlugin(std::u16string_view registryName, PluginRequest request);

    // Commands: a CmdType or kCancelRequest. The answer is the preset one when nobody gives any.
    LONG sendCommand(const GUID& task, LONG command, const VARIANT& data = {}, LONG preset = 0);
    /// To the active task.
    LONG sendCommand(LONG command, const VARIANT& data = {}, LONG preset = 0);
    /// To the active task, for what the user starts and what may then ask and wait: it holds up
    /// nobody else. Commands of one task follow each other.
    void beginCommand(LONG command, const VARIANT& data = {});
    /// Whether the task has begun a new project.
    bool SendNewCommand(const GUID& task);
    /// From now on the task has this project, and the one before is no longer kept for it. The only
    /// way in which a changed project becomes an unchanged one.
    void setProject(const GUID& task, Project project);
    /// The task has begun a new project, because the one that it was to open could not be.
    void giveBackProject(const GUID& task);
    /// The task stays in the background. False when it is unknown or gets no window.
    bool RunScheduledTask(std::u16string_view taskId, LONG scheduleId);
    SaveResult saveProject(const GUID& task, std::u16string_view path);
    ChangeKeeper& changeKeeper() { return changeKeeper_; }
    ProjectWatch& projectWatch() { return projectWatch_; }

  private:
    HubTaskUI* CreateTaskUI(PluginTaskInfo* task);
    void carryOut(const GUID& task, LONG command, const VARIANT& data);
    HubPlayControl* playControl(PluginTaskInfo* task);
    bool activate(std::optional<GUID> task, TaskActivation::Mode mode);
    void noteSwitch();

    Shell shell_;
    TaskNews news_;
    Plugins plugins_;
    TaskCatalog catalog_;
    BuiltInTasks builtInTasks_;
    TaskNotifier notifier_;
    TaskActivation activation_;
    TaskQuestions questions_;
    NewsDesk newsDesk_;
    UntoldNews untoldNews_;
    ChangeKeeper changeKeeper_;
    ProjectWatch projectWatch_;
};

}  // namespace tovan::launcher
