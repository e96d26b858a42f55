#include "launcher/core/tasks/change_keeper.h"

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/scoped_flag.h"
#include "launcher/foundation/texts.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

/// Of the language library. %1: the folder.
constexpr int kNothingKept = 41105;

/// Milliseconds.
constexpr DWORD kSoon = 2000;
/// By then plug-ins have looked at the files of what they have reopened.
constexpr DWORD kUntilProven = 15'000;

/// In memory on most machines, so that nobody waits for a disk.
std::u16string draftFileOf(const GUID& task) {
    return joinPath(fromHostPath(runtimeFolder().native()), StringFromGUID2(task) + u".tmp");
}

}  // namespace

void ChangeKeeper::begin() {
    hasBegun_ = true;
    if (!later_) later_.emplace();
    if (!typing_) typing_.emplace([this] { followTyping(); });
    later_->later(kUntilProven, endRecovery);
    if (!keepRoomForCopies()) warnOnce();
    wait();
}

void ChangeKeeper::follow(const GUID& task) {
    // What a plug-in says while it saves is no change.
    if (isDrafting_) return;
    changed_.insert(task);
    wait();
}

void ChangeKeeper::followTyping() {
    if (const TaskElement* const task = tasks_.GetCurrentTaskElement()) follow(task->guid);
}

void ChangeKeeper::stop() {
    changed_.clear();
    if (writing_) writing_->finish();
    writing_.reset();
    if (hasBegun_) endRecovery();
}

void ChangeKeeper::wait() {
    if (!hasBegun_ || isWaiting_ || changed_.empty()) return;
    isWaiting_ = true;
    later_->later(kSoon, [this] {
        isWaiting_ = false;
        look();
        wait();
    });
}

void ChangeKeeper::look() {
    if (writing_ && writing_->running()) return;
    std::vector<ProjectDraft> drafts;
    for (const GUID& task : std::exchange(changed_, {})) {
        if (tasks_.news().commandOf(task)) {
            changed_.insert(task);
        } else if (auto made = draft(task)) {
            drafts.push_back(std::move(*made));
        }
    }
    if (drafts.empty()) return;
    writing_.emplace(
        [this, drafts](BackgroundWork::Owner& owner) {
            for (const ProjectDraft& each : drafts) {
                owner.tell([this, each, isMade = makeKeptCopy(each)] { finish(each, isMade); });
            }
        },
        [](const BackgroundWork::Outcome&) {});
}

std::optional<ProjectDraft> ChangeKeeper::draft(const GUID& task) {
    const HubTaskUI& ui = *tasks_.GetTaskUI(task);
    // A new project that has been emptied again is a new one.
    if (!ui.project().isChanged() && !ui.project().keptCopy().empty()) tasks_.setProject(task, {});
    const bool isTyping =
        TextEntry::isOpen() && tasks_.IsCurrentTask(task) && ui.GetBool(TPBT_EnableSaveMenu);
    if (!isTyping && !(ui.hasUnsavedProject() && ui.project().needsKeeping())) {
        deleteTypedCopy(task);
        return std::nullopt;
    }
    const ScopedFlag drafting(isDrafting_);
    auto made = draftProject(tasks_, task, draftFileOf(task));
    if (made && isTyping) made->copy = typedCopyOf(task);
    return made;
}

void ChangeKeeper::finish(const ProjectDraft& draft, bool isMade) {
    const Project& now = tasks_.GetTaskUI(draft.task)->project();
    const bool isTyped = draft.copy == typedCopyOf(draft.task);
    if (!isMade && (isTyped || now.needsKeeping())) return warnOnce();
    if (isTyped) return;
    deleteTypedCopy(draft.task);
    if (isMade && now.isChanged() && now.hasSameContent(draft.project)) {
        tasks_.setProject(draft.task, now.keptIn(draft.copy, draft.isWhole));
    } else if (now.keptCopy() != draft.copy) {
        // It has been saved or given up meanwhile, or the next copy is about to be made.
        deleteKeptCopy(draft.copy);
    }
}

void ChangeKeeper::warnOnce() {
    if (std::exchange(hasWarned_, true)) return;
    // On a stack of its own, so that the next changes need not wait for the answer.
    later_->post([] {
        tellLate(FormatMessage(LoadResString(kNothingKept), {shownPath(folderOfKeptCopies())}),
                 MB_ICONWARNING);
    });
}

}  // namespace tovan::launcher
