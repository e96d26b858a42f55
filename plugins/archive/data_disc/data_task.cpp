/*
 * Binds the launcher's task events, commands and notifications to one data disc project that lives
 * from loading to unloading of the task. Most calls pass through withProject(), which answers
 * E_FAIL while there is no project and otherwise turns the outcome into an HRESULT. Work on a
 * drive, such as loading a disc or asking about appending, is moved to a stack of its own. A
 * change of destination reaches that question by way of a short timer, activation reaches it
 * directly.
 */
#include "plugins/archive/data_disc/data_task.h"

#include "launcher/hubapi/interfaces/new_project.h"
#include "platform/window/error_guard.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "plugins/archive/commands.h"
#include "plugins/archive/data_disc/data_strings.h"
#include "plugins/archive/task_controls.h"

namespace tovan::ferrow {
namespace {

/// The question comes once the destination box has closed.
constexpr WPARAM kAppendTimer = 1;
// In milliseconds, as SetTimer() takes it.
constexpr DWORD kAppendDelay = 100;

}  // namespace

// Work may be a lambda or a pointer to a member of DataDiscProject, since std::invoke takes both.
// If it returns nothing, success is S_OK; any other result is passed on and must therefore convert
// to HRESULT.
template <class Work>
HRESULT DataTask::withProject(const Work& work) {
    if (!project_) return E_FAIL;
    return guarded(
        [&] {
            if constexpr (std::is_void_v<std::invoke_result_t<Work, DataDiscProject&>>) {
                std::invoke(work, *project_);
                return S_OK;
            } else {
                return std::invoke(work, *project_);
            }
        },
        E_FAIL);
}

const MessageMap& DataTask::messages() const {
    // Built at the first call and shared from then on, so it must hold nothing that belongs to a
    // single task.
    static const MessageMap map{
        onCommand(command::kLoadDisc, &DataTask::LoadDisc),
        onCommand(command::kAddData, &DataTask::AddData),
        onCommand(command::kNewProject, &DataTask::NewProject),
        onCommand(command::kSave, &DataTask::Save),
        onCommand(command::kMakeBootable, &DataTask::MakeBootable),
        on<WM_TIMER>(&DataTask::OnTimer),
    };
    return map;
}

// Life

void DataTask::OnLoadTask() {
    // Only the exact text "0" withdraws the button; any other value leaves it as it is.
    if (host_.product(u"DataBootableDisc") == u"0") {
        offerControl(host_.control(u"dataTask.makeBootable.button"), false);
    }
    vn::IHubTaskUI& ui = host_.taskUI();
    ui.SetTaskFlag(vn::TaskFlag::enableSaveMenu, true);
    ui.SetActionTitle(host_.ownText(data_text::kActionTitle));
    ui.SetDeviceExcludes(host_.product(u"DeviceExclude"));
    ui.ShowHelpButton(true);
    ui.ShowTutorialButton(true);
    // If the constructor throws, project_ stays empty and later calls through withProject() answer
    // E_FAIL.
    project_.emplace(host_, hwnd()).show();
    project_->updateStatus();
}

void DataTask::OnUnloadTask() {
    // The timer goes before the project does, as its handler works on the project.
    KillTimer(hwnd(), kAppendTimer);
    project_.reset();
}

void DataTask::OnActivate() {
    host_.taskUI().FlashTask(false);
    // Set before the early return, because OnEjectRequest() needs it during a recording too.
    isInFront_ = true;
    if (host_.get(TPBT_Running)) return;
    withProject(&DataDiscProject::updateStatus);
    // Its disk may take its time, for which no change of the task waits.
    clock_.later(0, [this] { withProject(&DataDiscProject::showDisc); });
}

// Whoever works with a drive does so on a stack of its own: another task may be waiting for it.

void DataTask::OnPostActivate() {
    if (project_ && project_->offersAppending()) runOnOwnStack([this] { project_->AskAppend(); });
}

void DataTask::LoadDisc() {
    runOnOwnStack([this] { project_.value().LoadDisc(); });
}

void DataTask::OnTimer() {
    // A window timer repeats until it is killed, so this makes the question come once per
    // SetTimer(). OnPostActivate() then checks afresh whether appending is still on offer.
    KillTimer(hwnd(), kAppendTimer);
    OnPostActivate();
}

// The launcher's commands

HRESULT DataTask::ExecCmd(CmdType command, const VARIANT& data, LONG* result) {
    return withProject([&](DataDiscProject&) {
        // A command that fails with false still yields S_OK: if open() refuses a file, the result
        // is 0 and the call itself succeeds. The result is written only once execute() has
        // returned.
        const LONG answer = execute(command, data);
        if (result) *result = answer;
    });
}

// Must run inside withProject(), as it uses project_ unchecked. Commands without an answer of
// their own, unknown ones included, return true.
LONG DataTask::execute(CmdType command, const VARIANT& data) {
    const BSTR* const path = data.get<BSTR>();
    DataDiscRecorder& recorder = project_->recorder();
    switch (command) {
        case CT_Go:
        case CT_Error_Retry:
            project_->record();
            break;
        case CT_Complete_Done:
        case CT_Error_Cancel:
        case CT_Error_OK:
            host_.panes().hide();
            break;
        case CT_Complete_DiscLabel:
            recorder.LaunchDiscLabeler(false, {});
            break;
        case CT_New:
            // With true as its data the command leaves project and panes untouched, and the
            // special answer tells the launcher so; otherwise the project is reset at once.
            if (data == VARIANT(true)) return kKeepsProjectUntilLoaded;
            host_.panes().hide();
            project_->ResetProject();
            break;
        case CT_LoadProject:
            // Data that holds no string gives a null path, and the answer is then 0 without the
            // project being asked.
            return path && project_->open(*path);
        case CT_SaveProject:
            return path && project_->save(*path);
        case CT_OpenAddFiles:
            project_->AddData();
            break;
        case CT_SetInitialFocus:
            SetFocus(host_.control(u"dataTask.addData.button"));
            break;
        case CT_Help:
        case CT_Tutorial:
            recorder.launchHelp();
            break;
        case CT_Explain:
            recorder.explain(data);
            break;
        default:
            break;
    }
    return true;
}

// The quick scan

HRESULT DataTask::AddScanCategory(std::u16string_view name, const SAFEARRAY& extensions,
                                  const SAFEARRAY& includePaths, const SAFEARRAY& excludePaths) {
    return withProject([&](DataDiscProject& project) {
        return project.recorder().AddScanCategory(name, extensions, includePaths, excludePaths);
    });
}

HRESULT DataTask::ClearScanCategories() {
    return withProject(
        [](DataDiscProject& project) { return project.recorder().ResetScanCategories(); });
}

HRESULT DataTask::Scan(LONG timeLo, LONG timeHi) {
    return withProject([&](DataDiscProject& project) { return project.Scan(timeLo, timeHi); });
}

// Notifications

std::u16string DataTask::shownFolder() const {
    // Returns a string and so can't use withProject(); no project gives an empty one.
    return project_ ? project_->shownFolder() : u"";
}

HRESULT DataTask::OnContainerChange() {
    return withProject(&DataDiscProject::changed);
}

HRESULT DataTask::OnNavigationChange(std::u16string_view) {
    return withProject(&DataDiscProject::updateButtons);
}

HRESULT DataTask::ContainerOverflow() {
    return withProject(&DataDiscProject::tellNotAdded);
}

HRESULT DataTask::OnDestinationChange(std::u16string_view destination) {
    return withProject([&](DataDiscProject& project) {
        project.OnDestinationChange(destination);
        // Asked after the project has taken in the new destination. Setting the same timer again
        // restarts it: changes at 0 and 60 ms lead to one question at about 160 ms.
        if (project.offersAppending()) SetTimer(hwnd(), kAppendTimer, kAppendDelay);
    });
}

HRESULT DataTask::OnEjectRequest(std::u16string_view drive, VARIANT_BOOL* allow) {
    *allow = true;
    // The answer already stands at true, so without a project the drive may be ejected although
    // the call returns E_FAIL.
    return withProject(
        [&](DataDiscProject& project) { *allow = project.OnEjectRequest(drive, isInFront_); });
}

HRESULT DataTask::Drop(IDataObject* data, DWORD, POINT, DWORD*) {
    if (!data) return E_POINTER;
    return withProject([&](DataDiscProject& project) { project.addFiles(filesIn(*data)); });
}

}  // namespace tovan::ferrow
