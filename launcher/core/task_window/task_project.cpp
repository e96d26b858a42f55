#include "launcher/core/task_window/task_project.h"

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/recovery.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/centered_message_box.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/hub_task_ui.h"
#include "launcher/projects/mru_config.h"
#include "launcher/projects/task_file.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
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
    const bool opened = plugin_.execFileCommand(CT_LoadProject, dataFile.empty() ? path : dataFile);
    if (opened) remember(path);
    return opened;
}

SaveResult TaskProject::save(const std::u16string& path) const {
    HubTaskUI& ui = *tasks_.GetTaskUI(task_);
    const bool wasModified = ui.GetBool(TPBT_Modified);
    if (const auto failure = write(path)) {
        // The plug-in has only seen its own part succeed, and takes the work for saved.
        if (wasModified) ui.SetPropertyBool(TPBT_Modified, true);
        LogMessage(u"The project %s could not be saved: %s", path, trim(*failure));
        ShowAppMessageBox(
            FormatMessage(LoadResString(kProjectNotSaved), {shownPath(path), trim(*failure)}),
            MB_OK | MB_ICONERROR);
        return SaveResult::notSaved;
    }
    remember(path);
    return SaveResult::saved;
}

std::optional<std::u16string> TaskProject::write(const std::u16string& path) const {
    const DataFile data;
    if (data.path.empty()) return systemMessage(ERROR_DISK_FULL);
    if (!plugin_.execFileCommand(CT_SaveProject, data.path)) {
        return LoadResString(kTaskDidNotSave);
    }
    if (FAILED(TaskFile::Save(task_, data.path, path))) return systemMessage(GetLastError());
    return std::nullopt;
}

void TaskProject::remember(const std::u16string& path) const {
    HubTaskUI& ui = *tasks_.GetTaskUI(task_);
    dropRecoveryCopy(tasks_, task_);
    const bool hasPlace = !isSetAside(path);
    ui.SetString(ui_prop::kProjectPath, hasPlace ? path : u"");
    ui.SetString(TPST_TaskFile, GetFileNameFromPath(path));
    if (hasPlace) GetSuite().GetConfig()->SetProjectSavePath(GetParentFolder(path));
    GetSuite().recentProjects().Add(path);
    if (const auto& frame = tasks_.shell().projectFrame) frame->PostUpdateRecentMenu();
    tasks_.UpdateWindowTitle();
}

}  // namespace tovan::launcher
