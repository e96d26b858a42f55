#include "launcher/core/tasks/task_mgr.h"

#include "launcher/core/config/config.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/plugins/plugin.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_play_control.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/task_window/xml_plugin_task_window.h"
#include "launcher/core/tasks/recovery.h"
#include "launcher/core/tasks/stop_question.h"
#include "launcher/core/tasks/task_window_factory.h"
#include "launcher/core/tasks/window_title.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/dialogs/modal_run.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

using Mode = TaskActivation::Mode;

struct RenamedTask {
    GUID former;
    GUID present;
};
constexpr RenamedTask kRenamedTasks[] = {
    {"{EBD22732-1CC3-4CD7-9A45-B8D98DA0E784}"_guid, "{1027424E-DBC9-408F-ABBD-EAFE2A60C7B3}"_guid},
    {"{F8120B88-4FAC-4D27-8178-F464D7E692BA}"_guid, "{16DB5A7B-8705-4BDC-8F22-0A54385A1284}"_guid},
    {"{0BAC5C34-DF45-4C0F-8D64-8E92DCCF007D}"_guid, "{ED4BAA5E-6B20-4724-BE60-50510F2DA981}"_guid},
};

int countOf(const auto& items) {
    return static_cast<int>(items.size());
}

bool hasIndex(const auto& items, int index) {
    return index >= 0 && index < countOf(items);
}

template <class Item>
Item* itemAt(const std::vector<Item*>& items, int index) {
    return hasIndex(items, index) ? items[index] : nullptr;
}

}  // namespace

TaskMgr::TaskMgr()
    : builtInTasks_(catalog_),
      notifier_(*this, catalog_),
      activation_(notifier_, shell_, [this](PluginTaskInfo& task) { CreateTaskWindow(task.id()); }),
      questions_(catalog_, activation_, shell_),
      newsDesk_(*this),
      untoldNews_(*this),
      changeKeeper_(*this),
      projectWatch_(*this) {}

TaskMgr::~TaskMgr() {
    changeKeeper_.stop();
    projectWatch_.stop();
    untoldNews_.stop();
    // Plug-ins call back while they end, and must then find no task.
    activation_.forget();
    catalog_.clear();
    plugins_.unload();
}

// Start-up

void TaskMgr::LoadPlugins(HWND progressWindow, UINT progressMessage) {
    plugins_.Load(progressWindow, progressMessage);
    for (const auto& plugin : plugins_.all()) {
        for (const auto& task : plugin->tasks()) {
            if (catalog_.AddTask(*task)) continue;
            LogMessage(u"Task %s has the id of another and is left out.", task->windowName);
        }
    }
    builtInTasks_.addMiniAudio();
    for (const auto& plugin : plugins_.all()) {
        for (const auto& page : plugin->optionPages()) catalog_.AddOptionPage(page);
        for (const auto& task : plugin->miniTasks()) catalog_.AddMiniTask(*task);
    }
}

void TaskMgr::CreateBuiltInTasks() {
    const auto config = GetSuite().GetConfig();
    builtInTasks_.addHome(!config->GetDisableResourceTask(),
                          config->GetExternalApps().GetCount() > 0);
    builtInTasks_.addGuides();
}

void TaskMgr::SortCategories() {
    catalog_.SortCategories(StripMenuAccelerator(LoadResString(text::kCategoryHome)),
                            StripMenuAccelerator(LoadResString(text::kCategoryTools)));
}

// What there is

int TaskMgr::GetTaskCount() const {
    return countOf(catalog_.records());
}

FullTaskElement* TaskMgr::GetFullTaskElement(const GUID& task) const {
    const PluginTaskInfo* const found = FindTaskInfo(task);
    return found ? found->GetFullTask() : nullptr;
}

MiniTaskElement* TaskMgr::GetMiniTaskElement(const GUID& task) const {
    const PluginTaskInfo* const found = FindTaskInfo(task);
    return found ? found->miniTask() : nullptr;
}

bool TaskMgr::IsFullTaskKind1(const GUID& task) const {
    const PluginTaskInfo* const found = FindTaskInfo(task);
    return found && found->isCommandTask();
}

std::optional<GUID> TaskMgr::MapLegacyTaskGuid(const GUID& task) const {
    for (const auto& [former, present] : kRenamedTasks) {
        if (former == task && !FindTaskInfo(task)) return present;
    }
    return std::nullopt;
}

GUID TaskMgr::GetMiniAudioTaskId() {
    return BuiltInTasks::kMiniAudioTask;
}

int TaskMgr::GetCategoryCount() const {
    return countOf(categories());
}

CategoryElement* TaskMgr::GetCategory(int index) const {
    return hasIndex(categories(), index) ? categories()[index].category.get() : nullptr;
}

std::u16string TaskMgr::GetCategoryName(int index) const {
    const CategoryElement* const category = GetCategory(index);
    return category ? category->GetName() : u"";
}

const CategoryTasks* TaskMgr::FindCategoryTasks(std::u16string_view name) const {
    return catalog_.FindCategoryTasks(name);
}

CategoryElement* TaskMgr::FindCategory(std::u16string_view name) const {
    const CategoryTasks* const found = FindCategoryTasks(name);
    return found ? found->category.get() : nullptr;
}

int TaskMgr::GetCategoryTaskCount(std::u16string_view name) const {
    const CategoryTasks* const found = FindCategoryTasks(name);
    return found ? countOf(found->tasks) : 0;
}

FullTaskElement* TaskMgr::GetCategoryTask(std::u16string_view name, int index) const {
    const CategoryTasks* const found = FindCategoryTasks(name);
    return found ? itemAt(found->tasks, index) : nullptr;
}

int TaskMgr::GetCategoryOptionPageCount(std::u16string_view name) const {
    const CategoryTasks* const found = FindCategoryTasks(name);
    return found ? countOf(found->optionPages) : 0;
}

const PluginOptionPage* TaskMgr::GetCategoryOptionPage(std::u16string_view name, int index) const {
    const CategoryTasks* const found = FindCategoryTasks(name);
    return found ? itemAt(found->optionPages, index) : nullptr;
}

int TaskMgr::GetMiniTaskCount() const {
    return countOf(miniTasks());
}

MiniTaskElement* TaskMgr::GetMiniTask(int index) const {
    return itemAt(miniTasks(), index);
}

// A task's objects and its window

HubTaskUI* TaskMgr::CreateTaskUI(PluginTaskInfo* task) {
    if (!task) return nullptr;
    if (!task->taskUI) {
        task->taskUI = makeObject<HubTaskUI>(*this);
        task->taskUI->Attach(&task->element);
    }
    return task->taskUI.get();
}

HubTaskUI* TaskMgr::GetTaskUIByIndex(int index, bool make) {
    if (!hasIndex(catalog_.records(), index)) return nullptr;
    PluginTaskInfo* const task = std::next(catalog_.records().begin(), index)->second.get();
    return make ? CreateTaskUI(task) : task->taskUI.get();
}

const PluginTaskInfo* TaskMgr::FindPathOwner(std::u16string_view path) const {
    for (const auto& [id, task] : catalog_.records()) {
        if (task->taskUI && task->taskUI->hasTaken(path)) return task.get();
    }
    return nullptr;
}

const PluginTaskInfo* TaskMgr::findOtherUser(const GUID& task, std::u16string_view drive) const {
    const PluginTaskInfo* const owner = FindPathOwner(drive);
    return owner && owner->id() != task && !owner->taskUI->playsFrom(drive) ? owner : nullptr;
}

std::u16string TaskMgr::readerOf(IUnknown* disc, std::u16string_view drive) const {
    for (const auto& [id, task] : catalog_.records()) {
        if (task->taskUI && task->taskUI->awaitsDisc(drive, disc))
            return task->GetFullTask()->displayName;
    }
    return {};
}

std::u16string TaskMgr::whyDriveIsTaken(std::u16string_view drive) const {
    const PluginTaskInfo* const owner = FindPathOwner(drive);
    const auto name = owner ? owner->taskUI->GetPathOwnerName(drive) : std::nullopt;
    const bool asks = owner && news_.waitsForAnswer(owner->id());
    return FormatMessage(LoadResString(asks ? text::kDriveKeptByQuestion : text::kDriveUsedByTask),
                         {name.value_or(u"")});
}

HubPlayControl* TaskMgr::playControl(PluginTaskInfo* task) {
    if (!task) return nullptr;
    if (!task->playControl) {
        task->playControl = makeObject<HubPlayControl>();
        task->playControl->SetListener(this);
        task->playControl->Attach(&task->element);
    }
    return task->playControl.get();
}

XMLWindow* TaskMgr::GetTaskWindow(const GUID& task) const {
    const PluginTaskInfo* const found = FindTaskInfo(task);
    return found ? found->window.lock().get() : nullptr;
}

XMLWindow* TaskMgr::CreateTaskWindow(const GUID& task) {
    PluginTaskInfo* const found = FindTaskInfo(task);
    if (found && found->window.expired()) TaskWindowFactory(*this, *found).create();
    return GetTaskWindow(task);
}

ComPtr<IPluginTask> TaskMgr::GetPluginTaskObject(const GUID& task) const {
    const XMLPluginTaskWindow* const host = FindPluginTaskWindow(GetTaskWindow(task));
    return host ? host->GetPluginTask() : nullptr;
}

// The active task

TaskElement* TaskMgr::GetCurrentTaskElement() const {
    return activation_.current() ? &activation_.current()->element : nullptr;
}

bool TaskMgr::IsCurrentTask(const GUID& task) const {
    return activation_.current() && activation_.current()->id() == task;
}

void TaskMgr::setOffersChoice(bool offers) {
    if (activation_.setOffersChoice(offers)) noteSwitch();
}

bool TaskMgr::activate(std::optional<GUID> task, Mode mode) {
    if (!activation_.activate(task ? FindTaskInfo(*task) : nullptr, mode)) return false;
    UpdateWindowTitle();
    noteSwitch();
    return true;
}

void TaskMgr::noteSwitch() {
    const PluginTaskInfo* const inFront = activation_.inFront();
    news_.noteSwitch(inFront ? std::optional(inFront->id()) : std::nullopt);
}

bool TaskMgr::ActivateTask(std::optional<GUID> task) {
    return activate(task, Mode::full);
}

bool TaskMgr::ActivateMiniTask(std::optional<GUID> task) {
    return activate(task, Mode::mini);
}

bool TaskMgr::CloseActiveTask() {
    return (activation_.current() || isMiniMode()) && ActivateTask(std::nullopt);
}

void TaskMgr::SetMiniMode(bool mini) {
    activation_.showFrame(mini ? Mode::mini : Mode::full);
}

void TaskMgr::UpdateWindowTitle() {
    SetWindowText(GetSuite().GetMainWindow(), windowTitle(GetCurrentTaskUI()));
}

bool TaskMgr::confirmStop(const GUID& task, StoppedBy by) {
    const FullTaskElement* const element = GetFullTaskElement(task);
    HubProgressPane& run = GetTaskUI(task)->progressPane();
    const auto question = openStopQuestion(run);
    return askWhetherToStop(run, by, element ? element->displayName : u"");
}

bool TaskMgr::mayClose() {
    return questions_.leadThrough([this] { return allTasksAgree(prop::kMayClose); });
}

bool TaskMgr::isEnding() const {
    return shell_.projectFrame && shell_.projectFrame->isEnding();
}

// News

std::vector<std::u16string> TaskMgr::namesOf(const std::vector<GUID>& tasks) const {
    std::vector<std::u16string> names;
    for (const GUID& task : tasks) {
        if (const auto* element = GetFullTaskElement(task)) names.push_back(element->displayName);
    }
    return names;
}

void TaskMgr::noteClosing() {
    newsDesk_.noteClosing();
    news_.notePassedOver();
}

TaskNews::Activity TaskMgr::activity() const {
    // While a task waits for an answer, the engine and the file view wait with it.
    if (const auto ofTasks = news_.activity(); ofTasks != TaskNews::Activity::rests) return ofTasks;
    // A command with a dialog waits for its user.
    const bool works = isSet(GetSuite().GetEngine(), &Ostrel::IEngineQv::get_TaskBusy) ||
                       GetLong(prop::kFileViewActivity) != 0 ||
                       (news_.hasCommands() && !ModalRun::dialogInTheWay());
    return works ? TaskNews::Activity::works : TaskNews::Activity::rests;
}

bool TaskMgr::leadTo(std::optional<GUID> task) {
    if (!task) return false;
    const bool isThere =
        task == kLauncherItself || (shell_.taskList && shell_.taskList->SelectTask(*task));
    if (!isThere) return false;
    newsDesk_.showLeftOver();
    if (news_.hidesReports(*task)) NotifyTask(*task, prop::kReportsWanted);
    SetForegroundWindow(GetSuite().GetMainWindow());
    return true;
}

bool TaskMgr::mayStartAnother() const {
    return news_.runningTasks().size() < Config::GetMaxRunningTasks();
}

// Notifications and commands

Subscription TaskMgr::AddPropChangeListener(PropChangeListener& listener) {
    return notifier_.add(listener);
}

Subscription TaskMgr::AddTaskWindowNotify(TaskWindowNotify& listener) {
    return notifier_.add(listener);
}

void TaskMgr::OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) {
    const bool mightStart = mayStartAnother();
    // First, so that whoever hears of the change finds the news up to date.
    newsDesk_.follow(kind, task, bag, id);
    const bool changesStart = mayStartAnother() != mightStart;
    if (kind == NotifierType::taskUI && id == TPBT_Modified) changeKeeper_.follow(task);
    notifier_.passChange(kind, task, bag, id);
    const bool changesDrives = kind == NotifierType::taskUI && id == ui_prop::kDrivesChanged;
    if (changesDrives || changesStart) BroadcastProperty(prop::kDrivesChanged);
}

void TaskMgr::BroadcastProperty(PropertyId id, NotifyItemListener* listener) {
    notifier_.broadcast(id, listener);
}

void TaskMgr::NotifyPlugin(std::u16string_view registryName, PluginRequest request) {
    if (const Plugin* plugin = plugins_.FindByRegistryName(registryName)) {
        plugin->Notify(*this, request);
    }
}

LONG TaskMgr::sendCommand(const GUID& task, LONG command, const VARIANT& data, LONG preset) {
    return notifier_.command(FindTaskInfo(task), command, data, preset);
}

LONG TaskMgr::sendCommand(LONG command, const VARIANT& data, LONG preset) {
    return notifier_.command(activation_.current(), command, data, preset);
}

void TaskMgr::beginCommand(LONG command, const VARIANT& data) {
    const PluginTaskInfo* const task = activation_.current();
    if (!task || (command == CT_Go && !task->taskUI->canStart())) return;
    runOnOwnStack([tasks = GetSuite().GetTaskMgr(), id = task->id(), command, data] {
        // A pane can be answered before the command that has shown it is over.
        if (MessageLoop::runUntil([&] { return !tasks->news().commandOf(id); }))
            tasks->carryOut(id, command, data);
    });
}

void TaskMgr::carryOut(const GUID& task, LONG command, const VARIANT& data) {
    const auto showWhetherUsable = [&] {
        HubTaskUI& ui = *GetTaskUI(task);
        if (XMLWindow* const window = GetTaskWindow(task)) EnableWindow(*window, ui.takesInput());
        ui.NotifyPropChange(TPBT_EnableActionBtn);
    };
    const HWND pressed = GetFocus();
    HWND meanwhile;
    {
        const TaskNews::Command underWay(news_, task, command);
        showWhetherUsable();
        meanwhile = GetFocus();
        sendCommand(task, command, data);
    }
    showWhetherUsable();
    // Who has begun it by a key, and then would rather not, can do so again.
    const bool canReturn = IsWindowVisible(pressed) && IsWindowEnabled(pressed);
    if (meanwhile && GetFocus() == meanwhile && canReturn) SetFocus(pressed);
}

bool TaskMgr::SendNewCommand(const GUID& task) {
    if (!GetTaskWindow(task)) return true;
    const bool begun = sendCommand(task, CT_New, {}, true) != 0;
    // Or the next save would put the new project in the place of the old one.
    if (begun) setProject(task, {});
    return begun;
}

void TaskMgr::setProject(const GUID& task, Project project) {
    HubTaskUI& ui = *GetTaskUI(task);
    const Project before = ui.exchangeProject(std::move(project));
    if (before.keptCopy() != ui.project().keptCopy()) deleteKeptCopy(before.keptCopy());
    if (before.isChanged() && !ui.project().isChanged()) {
        forgetLack(task);
        deleteTypedCopy(task);
    }
    const bool isUnkeptAgain = ui.project().needsKeeping() && !before.needsKeeping();
    if (isUnkeptAgain || !ui.project().hasSameContent(before)) changeKeeper_.follow(task);
    UpdateWindowTitle();
}

void TaskMgr::giveBackProject(const GUID& task) {
    // The program ends before the task has all of it. The next start opens it again.
    if (questions_.isGivenUp() && isKeptForNextStart(task, GetTaskUI(task)->project())) return;
    // What it was opened from may still be the only place of its work.
    const Project given = GetTaskUI(task)->exchangeProject({});
    leaveKeptCopy(*this, task, given.keptCopy());
    UpdateWindowTitle();
}

bool TaskMgr::RunScheduledTask(std::u16string_view taskId, LONG scheduleId) {
    const auto task = parseGuid(taskId);
    if (!task || !CreateTaskWindow(*task)) return false;
    sendCommand(*task, CT_Scheduled_Task, scheduleId);
    return true;
}

SaveResult TaskMgr::saveProject(const GUID& task, std::u16string_view path) {
    SetVariant(prop::kSaveResult, SaveResult::nothingToSave);
    notifier_.tell(FindTaskInfo(task), prop::kSaveProject, path);
    return static_cast<SaveResult>(GetLong(prop::kSaveResult));
}

}  // namespace tovan::launcher
