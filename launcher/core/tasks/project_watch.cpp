#include "launcher/core/tasks/project_watch.h"

#include "launcher/core/config/mru_config.h"
#include "launcher/core/suite.h"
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
        file.look.ask([project] { return project.lookAtFile(); },
                      [this, task, project](const Project::FileNews& news) {
                          files_[task].isSilent = false;
                          note(task, project, news);
                      });
    }
    clock_->later(kBetweenLooks, [this] { look(); });
}

bool ProjectWatch::wouldLoseWork(const GUID& task) {
    lookBriefly(task);
    return tasks_.GetTaskUI(task)->hasUnsavedProject();
}

std::optional<Project::FileNews> ProjectWatch::lookBriefly(const GUID& task,
                                                           std::u16string_view next) {
    const HubTaskUI& ui = *tasks_.GetTaskUI(task);
    if (!hasWorkInFile(ui)) return Project::FileNews();
    if (const auto file = files_.find(task); file != files_.end() && file->second.isSilent)
        return std::nullopt;
    const Project project = ui.project();
    const auto news =
        askAwakeDisk([project, found = std::u16string(next)] { return project.lookAtFile(found); });
    if (news) note(task, project, *news);
    return news;
}

void ProjectWatch::note(const GUID& task, const Project& seen, const Project::FileNews& news) {
    const Project& before = tasks_.GetTaskUI(task)->project();
    // It may have been saved meanwhile, or another one be there.
    if (before.origin() != seen.origin()) return;
    Project now = before;
    now.note(news);
    const bool hasMoved = now.file() != before.file();
    if (hasMoved) GetSuite().recentProjects().follow(now.knownFile());
    if (hasMoved || now.knownFile() != before.knownFile() ||
        now.knownFileState() != before.knownFileState())
        tasks_.setProject(task, std::move(now));
}

}  // namespace tovan::launcher
