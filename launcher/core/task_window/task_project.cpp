#include "launcher/core/task_window/task_project.h"

#include "launcher/core/config/config.h"
#include "launcher/core/config/mru_config.h"
#include "launcher/core/disk_wait.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/recovery.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/projects/task_file.h"
#include "launcher/skin/centered_message_box.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

// Texts of the language library
constexpr int kProjectNotSaved = 41100;
constexpr int kTaskDidNotSave = 41101;

/// Where the plug-in writes its part of a project.
struct DataFile {
    static constexpr int kKilobytesNeeded = 1;

    ~DataFile() { DeleteFile(path); }

    const std::u16string path = GetTempLocation(TFT_TempFile, u"Vn", kKilobytesNeeded);
};

}  // namespace

bool TaskProject::open(const std::u16string& path, const std::u16string& dataFile) const {
    Project project =
        isKeptCopy(path) ? projectInKeptCopy(path) : Project::openedFrom(path, dataFile);
    const HubTaskUI::ProjectInHand inHand(*tasks_.GetTaskUI(task_), project.file());
    const bool opened = plugin_.execFileCommand(CT_LoadProject, dataFile.empty() ? path : dataFile);
    if (!opened) return false;
    remember(path, std::move(project));
    return true;
}

SaveResult TaskProject::save(const std::u16string& path) const {
    HubTaskUI& ui = *tasks_.GetTaskUI(task_);
    const Project before = ui.project();
    const DataFile data;
    if (const auto failure = write(data.path, path)) {
        // The plug-in has only seen its own part succeed, and may take the work for saved.
        const bool isItsFile = failure->mayBeSaved && before.file() == path;
        tasks_.setProject(task_, isItsFile ? before.perhapsSavedWith(data.path) : before);
        const std::u16string reason(trim(failure->reason));
        LogMessage(u"The project %s could not be saved: %s", path, reason);
        const int text = failure->mayBeSaved ? hub_text::kMayBeSaved : kProjectNotSaved;
        ShowAppMessageBox(FormatMessage(LoadResString(text), {shownPath(path), reason}),
                          MB_OK | MB_ICONERROR);
        return SaveResult::notSaved;
    }
    remember(path, ui.project().savedTo(path, before, data.path));
    takeFileFromOthers();
    return SaveResult::saved;
}

std::optional<TaskProject::Failure> TaskProject::write(const std::u16string& data,
                                                       const std::u16string& path) const {
    if (data.empty()) return Failure{systemMessage(GetLastError())};
    const auto isWritten = [&] {
        const HubTaskUI::ProjectInHand inHand(*tasks_.GetTaskUI(task_), path);
        return plugin_.execFileCommand(CT_SaveProject, data);
    };
    if (!isWritten()) return Failure{LoadResString(kTaskDidNotSave)};
    const auto failure = awaitSaving(
        [task = task_, data, path](const std::function<bool()>& isWanted) {
            return SUCCEEDED(TaskFile::Save(task, data, path, isWanted));
        },
        path);
    if (!failure) return std::nullopt;
    return Failure{systemMessage(*failure), *failure == ERROR_TIMEOUT};
}

void TaskProject::remember(const std::u16string& path, Project project) const {
    const std::u16string& named = project.file().empty() ? path : project.file();
    tasks_.GetTaskUI(task_)->SetString(TPST_TaskFile, GetFileNameFromPath(named));
    if (!isKeptCopy(path)) {
        GetSuite().GetConfig()->SetProjectSavePath(GetParentFolder(path));
        askAwakeDisk([folder = GetParentFolder(path)] { return stateOfFolder(folder); });
    }
    GetSuite().recentProjects().Add(path);
    tasks_.setProject(task_, std::move(project));
    if (const auto& frame = tasks_.shell().projectFrame) frame->PostUpdateRecentMenu();
}

void TaskProject::takeFileFromOthers() const {
    const Project& saved = tasks_.GetTaskUI(task_)->project();
    for (const auto& [id, other] : tasks_.catalog().records()) {
        if (id == task_ || !other->taskUI) continue;
        const Project& project = other->taskUI->project();
        if (project.sharesFileWith(saved)) tasks_.setProject(id, project.withoutFile());
    }
}

}  // namespace tovan::launcher
