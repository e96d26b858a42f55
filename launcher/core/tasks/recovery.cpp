#include "launcher/core/tasks/recovery.h"

#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/centered_message_box.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/hub_task_ui.h"
#include "launcher/projects/mru_config.h"
#include "launcher/projects/task_file.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

/// Of the language library. %1: the task, %2: the file.
constexpr int kNotRecovered = 41102;

std::u16string folder() {
    return CombinePath(GetAppDataFolder(), u"Unsaved");
}

/// An ordinary project file.
std::u16string copyOf(const GUID& task) {
    return CombinePath(folder(), StringFromGUID2(task) + u".zembo");
}

/// Holds the path of the file that the project came from, in UTF-16; empty for a new one.
std::u16string originOf(const GUID& task) {
    return CombinePath(folder(), StringFromGUID2(task) + u".origin");
}

/// A file whose room is for the projects if the disk is full by then.
std::u16string reserve() {
    return CombinePath(folder(), u"reserve");
}

void makeReserve() {
    constexpr std::size_t kSize = 4 << 20;
    if (GetFileAttributes(reserve())) return;
    CreateDirectory(folder());
    ReplacementFile file(reserve());
    const bool isMade = file && file.file().write(std::vector<std::byte>(kSize)) &&
                        file.commit(ReplacementFile::Flush::later);
    if (!isMade) LogMessage(u"There is no room to spare for unsaved projects.");
}

std::u16string readOrigin(const GUID& task) {
    const auto bytes = readFile(originOf(task)).value_or(std::vector<std::byte>());
    return {reinterpret_cast<const char16_t*>(bytes.data()), bytes.size() / sizeof(char16_t)};
}

bool keep(TaskMgr& tasks, const GUID& task) {
    CreateDirectory(folder());
    const std::u16string origin = tasks.GetTaskUI(task)->GetString(ui_prop::kProjectPath);
    const std::u16string data = CombinePath(folder(), u"writing.tmp");
    const bool kept = tasks.sendCommand(task, CT_SaveProject, VARIANT(BSTR(data))) &&
                      replaceFile(originOf(task), std::as_bytes(std::span(origin))) &&
                      SUCCEEDED(TaskFile::Save(task, data, copyOf(task)));
    DeleteFile(data);
    return kept;
}

bool recover(TaskMgr& tasks, const GUID& task) {
    std::u16string data;
    GUID writer;
    if (FAILED(TaskFile::Load(copyOf(task), data, writer))) return false;
    const bool taken = writer == task && tasks.CreateTaskWindow(task) &&
                       tasks.sendCommand(task, CT_LoadProject, VARIANT(BSTR(data)));
    DeleteFile(data);
    if (!taken) return false;

    HubTaskUI& ui = *tasks.GetTaskUI(task);
    ui.SetBool(ui_prop::kRecovered, true);
    if (const std::u16string origin = readOrigin(task); !origin.empty()) {
        ui.SetString(ui_prop::kProjectPath, origin);
        ui.SetString(TPST_TaskFile, GetFileNameFromPath(origin));
    }
    return true;
}

/// Its files may only be out of reach for now. Under a new name it neither fails at every start,
/// nor does the next copy take its place.
void setAside(TaskMgr& tasks, const FullTaskElement& task) {
    const std::u16string proposed = tasks.GetTaskUI(task.guid)->GetString(TPST_TaskFile);
    const std::u16string aside =
        proposed.empty() ? copyOf(CoCreateGuid()) : CombinePath(folder(), proposed);
    const std::u16string place = MoveFile(copyOf(task.guid), aside) ? aside : copyOf(task.guid);
    DeleteFile(originOf(task.guid));
    // Nobody would look for it in that folder.
    GetSuite().recentProjects().Add(place);
    if (const auto& frame = tasks.shell().projectFrame) frame->PostUpdateRecentMenu();
    ShowAppMessageBox(
        FormatMessage(LoadResString(kNotRecovered), {task.displayName, shownPath(place)}),
        MB_ICONWARNING);
}

/// False when there is nothing to forget.
bool forgetRecovery(TaskMgr& tasks, const GUID& task) {
    HubTaskUI& ui = *tasks.GetTaskUI(task);
    if (!ui.GetBool(ui_prop::kRecovered)) return false;
    ui.SetBool(ui_prop::kRecovered, false);
    return true;
}

std::vector<const FullTaskElement*> allOf(const TaskMgr& tasks) {
    std::vector<const FullTaskElement*> all;
    for (const CategoryTasks& category : tasks.categories()) {
        all.insert(all.end(), category.tasks.begin(), category.tasks.end());
    }
    return all;
}

}  // namespace

bool isUnsaved(const PropBag& taskUI) {
    // A plug-in takes what it has just loaded for saved.
    return taskUI.GetBool(TPBT_EnableSaveMenu) &&
           (taskUI.GetBool(TPBT_Modified) || taskUI.GetBool(ui_prop::kRecovered));
}

void keepUnsavedProjects(TaskMgr& tasks) {
    for (const FullTaskElement* task : allOf(tasks)) {
        HubTaskUI& ui = *tasks.GetTaskUI(task->guid);
        // The copy of what was reopened and not changed since is still there.
        if (!isUnsaved(ui) || !ui.GetBool(TPBT_Modified)) continue;
        if (keep(tasks, task->guid) || (DeleteFile(reserve()) && keep(tasks, task->guid))) {
            ui.SetBool(ui_prop::kRecovered, true);
        } else {
            // The session may go on, and the plug-in takes its project for saved.
            ui.SetBool(TPBT_Modified, true);
            LogMessage(u"The unsaved project of %s could not be kept.", task->displayName);
        }
    }
}

std::optional<GUID> recoverProjects(TaskMgr& tasks) {
    std::optional<GUID> recovered;
    for (const FullTaskElement* task : allOf(tasks)) {
        if (!GetFileAttributes(copyOf(task->guid))) continue;
        if (recover(tasks, task->guid)) {
            recovered = recovered.value_or(task->guid);
        } else {
            setAside(tasks, *task);
        }
    }
    makeReserve();
    return recovered;
}

void setRecoveryCopyAside(TaskMgr& tasks, const GUID& task) {
    if (forgetRecovery(tasks, task)) setAside(tasks, *tasks.GetFullTaskElement(task));
}

bool isSetAside(std::u16string_view project) {
    return equalIgnoringCase(GetParentFolder(project), GetParentFolder(reserve()));
}

void dropRecoveryCopy(TaskMgr& tasks, const GUID& task) {
    if (!forgetRecovery(tasks, task)) return;
    DeleteFile(copyOf(task));
    DeleteFile(originOf(task));
}

void dropRecoveryCopies(TaskMgr& tasks) {
    for (const FullTaskElement* task : allOf(tasks)) dropRecoveryCopy(tasks, task->guid);
}

}  // namespace tovan::launcher
