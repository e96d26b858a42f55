#include "plugins/archive/data_disc/data_task.h"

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
constexpr DWORD kAppendDelay = 100;

}  // namespace

template <class Work>
HRESULT DataTask::withProject(const Work& work) {
    if (!project_) return E_FAIL;
    return guarded(
        [&] {
            if constexpr (std::is_void_v<std::invoke_result_t<Work, DataProject&>>) {
                std::invoke(work, *project_);
                return S_OK;
            } else {
                return std::invoke(work, *project_);
            }
        },
        E_FAIL);
}

const MessageMap& DataTask::messages() const {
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
    if (host_.product(u"DataBootableDisc") == u"0") {
        offerControl(host_.control(u"dataTask.makeBootable.button"), false);
    }
    // These projects have no file format.
    offerControl(host_.control(u"dataTask.save.button"), false);
    vn::IHubTaskUI& ui = host_.taskUI();
    ui.SetTaskFlag(vn::TaskFlag::enableSaveMenu, false);
    ui.SetActionTitle(host_.ownText(data_text::kActionTitle));
    ui.SetDeviceExcludes(host_.product(u"DeviceExclude"));
    ui.ShowHelpButton(true);
    ui.ShowTutorialButton(true);
    project_.emplace(host_, hwnd()).show();
    project_->updateStatus();
}

void DataTask::OnUnloadTask() {
    KillTimer(hwnd(), kAppendTimer);
    project_.reset();
}

void DataTask::OnActivate() {
    host_.taskUI().FlashTask(false);
    if (!host_.get(TPBT_Running)) OnContainerChange();
}

void DataTask::OnPostActivate() {
    if (project_ && project_->offersAppending()) project_->AskAppend();
}

void DataTask::OnTimer() {
    KillTimer(hwnd(), kAppendTimer);
    OnPostActivate();
}

// The launcher's commands

HRESULT DataTask::ExecCmd(CmdType command, const VARIANT& data, LONG*) {
    return withProject([&](DataProject&) { execute(command, data); });
}

void DataTask::execute(CmdType command, const VARIANT& data) {
    DataDiscRecorder& recorder = project_->recorder();
    switch (command) {
        case CT_Go:
        case CT_Error_Retry:
            return project_->record();
        case CT_Complete_Done:
            host_.taskUI().SetTaskFlag(vn::TaskFlag::modified, false);
            return host_.panes().hide();
        case CT_Error_Cancel:
        case CT_Error_OK:
            return host_.panes().hide();
        case CT_Complete_DiscLabel:
            return recorder.LaunchDiscLabeler(false, {});
        case CT_New:
            // A project file that is said to follow is one that this task cannot read.
            if (data == VARIANT(true)) return;
            host_.panes().hide();
            return project_->ResetProject();
        case CT_OpenAddFiles:
            return project_->AddData();
        case CT_SetInitialFocus:
            return void(SetFocus(host_.control(u"dataTask.addData.button")));
        case CT_Help:
            return recorder.launchHelp();
        case CT_Explain:
            return recorder.explain(data);
        default:
            return;
    }
}

// The quick scan

HRESULT DataTask::AddScanCategory(std::u16string_view name, const SAFEARRAY& extensions,
                                  const SAFEARRAY& includePaths, const SAFEARRAY& excludePaths) {
    return withProject([&](DataProject& project) {
        return project.recorder().AddScanCategory(name, extensions, includePaths, excludePaths);
    });
}

HRESULT DataTask::ClearScanCategories() {
    return withProject(
        [](DataProject& project) { return project.recorder().ResetScanCategories(); });
}

HRESULT DataTask::Scan(LONG timeLo, LONG timeHi) {
    return withProject([&](DataProject& project) { return project.Scan(timeLo, timeHi); });
}

// Notifications

std::u16string DataTask::shownFolder() const {
    return project_ ? project_->shownFolder() : u"";
}

HRESULT DataTask::OnContainerChange() {
    return withProject(&DataProject::updateStatus);
}

HRESULT DataTask::OnNavigationChange(std::u16string_view) {
    return withProject(&DataProject::updateButtons);
}

HRESULT DataTask::ContainerOverflow() {
    return withProject(&DataProject::tellOverflow);
}

HRESULT DataTask::OnDestinationChange(std::u16string_view destination) {
    return withProject([&](DataProject& project) {
        project.OnDestinationChange(destination);
        if (project.offersAppending()) SetTimer(hwnd(), kAppendTimer, kAppendDelay);
    });
}

HRESULT DataTask::OnEjectRequest(std::u16string_view drive, VARIANT_BOOL* allow) {
    *allow = true;
    return withProject([&](DataProject& project) { *allow = project.OnEjectRequest(drive); });
}

HRESULT DataTask::OnMediaChange(std::u16string_view drive) {
    return withProject([&](DataProject& project) { project.OnMediaChange(drive); });
}

HRESULT DataTask::Drop(IDataObject* data, DWORD, POINT, DWORD*) {
    if (!data) return E_POINTER;
    return withProject([&](DataProject& project) { project.addFiles(filesIn(*data)); });
}

}  // namespace tovan::ferrow
