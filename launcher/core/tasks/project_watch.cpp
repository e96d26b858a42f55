#include "launcher/core/tasks/project_watch.h"

#include "launcher/core/disk_wait.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"

namespace tovan::launcher {
namespace {

/// Milliseconds.
constexpr DWORD kBetweenLooks = 5000;

/// What other tasks have opened, such as a disc image, holds none of their work.
bool hasWorkInFile(const HubTaskUI& ui) {
    return ui.GetBool(TPBT_EnableSaveMenu) && !ui.project().file().empty();
}

}  // namespace

void ProjectWatch::begin() {
    if (clock_) return;
    clock_.emplace();
    clock_->later(kBetweenLooks, [this] { look(); });
}

void ProjectWatch::stop() {
    clock_.reset();
    files_.clear();
}

void ProjectWatch::look() {
    for (const auto& [task, record] : tasks_.catalog().records()) {
        if (!record->taskUI || !hasWorkInFile(*record->taskUI)) continue;
        File& file = files_[task];
        file.isSilent = file.look.running();
        if (file.isSilent) continue;
        const Project project = record->taskUI->project();
        file.look.ask([project] { return project.fileState(); },
                      [this, task, project](Project::FileState state) {
                          files_[task].isSilent = false;
                          note(task, project, state);
                      });
    }
    clock_->later(kBetweenLooks, [this] { look(); });
}

bool ProjectWatch::wouldLoseWork(const GUID& task) {
    const HubTaskUI& ui = *tasks_.GetTaskUI(task);
    if (hasWorkInFile(ui)) {
        const Project project = ui.project();
        const auto state = askAwakeDisk([project] { return project.fileState(); });
        if (state) note(task, project, *state);
    }
    return ui.hasUnsavedProject();
}

bool ProjectWatch::awaitLook(const GUID& task) {
    const HubTaskUI& ui = *tasks_.GetTaskUI(task);
    const auto known = files_.find(task);
    if (!hasWorkInFile(ui) || (known != files_.end() && known->second.isSilent)) return true;
    const Project project = ui.project();
    const auto state = awaitDisk([project] { return project.fileState(); });
    if (state) note(task, project, *state);
    return state.has_value();
}

void ProjectWatch::note(const GUID& task, const Project& seen, Project::FileState state) {
    Project now = tasks_.GetTaskUI(task)->project();
    // It may have been saved meanwhile, or another one be there.
    if (now.origin() != seen.origin()) return;
    now.noteFileState(state);
    if (now.knownFileState() != tasks_.GetTaskUI(task)->project().knownFileState())
        tasks_.setProject(task, std::move(now));
}

}  // namespace tovan::launcher
