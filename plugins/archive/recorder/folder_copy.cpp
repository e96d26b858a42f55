/*
 * Answers the engine's events while it saves files to a folder, and ends the run with success or
 * failure. The start event notes the destination and clears the flags, the replace, error and
 * progress events set them, and the end event reads them to choose the text. Attended runs ask the
 * user about each conflict; unattended ones decide by themselves and report what was left out at
 * the end.
 */
#include "plugins/archive/recorder/folder_copy.h"

#include <sys/stat.h>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/texts.h"

namespace tovan::ferrow {
namespace {

// False whenever either side cannot be looked at or has no known source, so in doubt the existing
// copy stays.
bool isOlder(std::u16string_view copy, std::u16string_view source) {
    struct stat copied {};
    struct stat written {};
    if (source.empty() || lstat(findHostPath(copy).c_str(), &copied) != 0) return false;
    // A link to a file is saved as that file, any other as a link.
    const auto look = S_ISLNK(copied.st_mode) ? lstat : stat;
    if (look(findHostPath(source).c_str(), &written) != 0) return false;
    // A folder is no newer version of a file, whose last copy this may be.
    if (S_ISREG(copied.st_mode) && S_ISDIR(written.st_mode)) return false;
    // Seconds first, then nanoseconds: 100 s and 5 ns is older than 100 s and 9 ns. Equal times
    // are not older, so such a copy is kept.
    return std::pair(copied.st_mtim.tv_sec, copied.st_mtim.tv_nsec) <
           std::pair(written.st_mtim.tv_sec, written.st_mtim.tv_nsec);
}

}  // namespace

FolderCopy::FolderCopy(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
                       const DataDiscRecorder::Hooks& hooks, RecorderRun& run)
    : host_(host),
      task_(task),
      hooks_(hooks),
      run_(run),
      events_(this, onEvent(Events::OnSaveToPathStart, &FolderCopy::OnSaveToPathStart),
              onEvent(Events::OnSaveToPathProgress, &FolderCopy::OnSaveToPathProgress),
              onEvent(Events::OnSaveToPathReplace, &FolderCopy::OnSaveToPathReplace),
              onEvent(Events::OnSaveToPathError, &FolderCopy::OnSaveToPathError),
              onEvent(Events::OnSaveToPathEnd, &FolderCopy::OnSaveToPathEnd)) {
    CheckError(events_.advise(task.get()));
}

void FolderCopy::OnSaveToPathStart() {
    folder_ = run_.destination();
    // Remembered because the path alone proves little: once a disk at /mnt/a is unmounted, a
    // folder of that name may still be found, but on the mount of /. isGone() compares the two.
    mountPoint_ = mountPointOf(findHostPath(folder_));
    // A further attempt must not inherit the end of the one before, since failure() reads both
    // flags.
    isCancelled_ = isFull_ = false;
    run_.problems().noteTooLateToAsk();
    run_.showStep({host_.hubText(hub_text::kSaving)});
}

void FolderCopy::OnSaveToPathProgress(Quillet::ITaskProgressQv* source, VARIANT_BOOL* cancel) {
    const auto progress = plugin::progressOf(ComPtr(source).query<Quillet::TaskProgressQv>());
    *cancel =
        run_.showStep({host_.hubText(hub_text::kSaving)}, progress.percent, progress.secondsLeft);
    if (*cancel) isCancelled_ = true;
}

// Files that are there already

void FolderCopy::OnSaveToPathReplace(std::u16string_view path, LONG* answer) {
    const std::u16string target(path);
    const std::u16string source = sourceOf(target);
    // Unattended, just an older copy is replaced. Keeping the other puts it on the list of files
    // left out, which later makes succeed() report a failure.
    const ReturnType choice = !run_.isUnattended()      ? askToReplace(target)
                              : isOlder(target, source) ? RT_Yes
                                                        : RT_No;
    switch (choice) {
        case RT_Yes:
            *answer = RRT_Yes;
            break;
        case RT_YesToAll:
            *answer = RRT_YesToAll;
            break;
        case RT_No:
            // Listed by its source where that is known, otherwise by the place it was to go to.
            run_.problems().leaveOut(source.empty() ? target : source,
                                     host_.ownText(text::kReasonKept));
            *answer = RRT_No;
            break;
        default:
            // Also taken when the dialog could not be shown, since askToReplace() then gives
            // RT_Cancel.
            isCancelled_ = true;
            *answer = RRT_Cancel;
    }
}

ReturnType FolderCopy::askToReplace(const std::u16string& target) const {
    // If the attributes cannot be read, the question for a folder is asked.
    const DWORD attributes = GetFileAttributes(target).value_or(FILE_ATTRIBUTE_DIRECTORY);
    const int question = attributes & FILE_ATTRIBUTE_DIRECTORY  ? text::kAskReplaceFolder
                         : attributes & FILE_ATTRIBUTE_READONLY ? text::kAskReplaceReadOnly
                                                                : text::kAskReplaceFile;
    ReturnType answer = RT_Cancel;
    const HRESULT asked = host_.dialogs().ShowYesToAllDlg(
        host_.ownText(text::kReplaceTitle),
        host_.ownText(question, shownName(target), shownPath(parentFolder(target))), &answer);
    return SUCCEEDED(asked) ? answer : RT_Cancel;
}

// Finds the source by looking up the target in the task's file container. The lookup path keeps
// the last character of `top`: if that is 12 long, it starts at index 11. A target outside the
// folder is not looked up, and callers take an empty result as an unknown source.
std::u16string FolderCopy::sourceOf(std::u16string_view target) const {
    // The engine spells the folder as the host does.
    const std::u16string top = joinPath(fromHostPath(findHostPath(folder_)), u"");
    const auto files = valueOf(task_, &Quillet::DataDiscTaskQv::get_FileContainer);
    ComPtr<Quillet::IFileInfoQv> file;
    if (target.starts_with(top)) files->GetFileInfo(target.substr(top.size() - 1), &file);
    return valueOf(file, &Quillet::IFileInfoQv::get_SourcePath).str();
}

// What goes wrong

void FolderCopy::OnSaveToPathError(LONG error, std::u16string_view path, LONG* answer) {
    // Once set, it stays until the next start, so every later error aborts without a question.
    // isCancelled_ is left alone here, so that failure() names the full or missing folder and not
    // a stop by the user.
    isFull_ |= error == task_error::diskFull || error == task_error::doesNotFit;
    if (isFull_ || isGone()) {
        *answer = IDABORT;
        return;
    }
    const bool isKept = error == ERROR_ALREADY_EXISTS;
    const int why = isKept ? text::kEarlierCopyKept : text::kCopyFailed;
    *answer = run_.isUnattended()
                  ? IDIGNORE
                  : host_.messageBox(host_.ownText(why, shownPath(path)),
                                     MB_ABORTRETRYIGNORE | MB_ICONWARNING | MB_DEFBUTTON2);
    // Unattended runs always come here, so one bad file does not end the copy. Retry passes both
    // branches and goes back to the engine unchanged.
    if (*answer == IDIGNORE) {
        // The engine lists what was left out when it is done, but not this reason.
        if (isKept)
            run_.problems().leaveOut(std::u16string(path), host_.ownText(text::kReasonKept));
    } else if (*answer != IDRETRY) {
        isCancelled_ = true;
        *answer = IDABORT;
    }
}

bool FolderCopy::isGone() const {
    return !GetFileAttributes(folder_) || mountPointOf(findHostPath(folder_)) != mountPoint_;
}

// The user's own stop comes first and offers no retry. A missing folder goes before a full one, as
// space no longer matters then.
plugin::Failure FolderCopy::failure() const {
    if (isCancelled_)
        return {host_.ownText(text::kCopyStopped, shownPath(folder_)),
                plugin::Failure::kMessageBox};
    const int why = isGone()  ? text::kDestinationMissing
                    : isFull_ ? text::kDestinationFull
                              : text::kFailed;
    return {host_.ownText(why, shownPath(folder_)), plugin::Failure::kMayRetry};
}

// The end

void FolderCopy::OnSaveToPathEnd(VARIANT_BOOL success) {
    // The engine's success is not enough: the folder must still be there, on the same mount.
    const bool isWhole = success && !isGone();
    // Worked out before the hook runs, so that nothing the hook does to the folder can alter the
    // reason. It is unused if the copy is whole.
    const plugin::Failure why = failure();
    if (hooks_.OnSaveToPathEnd) hooks_.OnSaveToPathEnd(isWhole);
    isWhole ? succeed() : run_.fail(why);
}

// Attended runs complete even if files were left out, and show the list afterwards. Unattended
// ones have no reader for it, so any file left out makes them fail with all names in the text, and
// they end quietly otherwise.
void FolderCopy::succeed() {
    const ProblemFiles& problems = run_.problems();
    if (!run_.isUnattended()) {
        run_.complete(host_.ownText(text::kBackupComplete),
                      {host_.ownText(text::kCopyIsIn, shownPath(folder_))}, CFT_ShowDone);
        // The list may wait for its reader for days.
        run_.end();
        problems.showLeftOut();
    } else if (problems.isAnyLeftOut()) {
        run_.fail({problems.summary() + u'\n' + problems.allNames(), plugin::Failure::kMayRetry});
    } else {
        plugin::Completion unseen;
        if (hooks_.OnSuccess) hooks_.OnSuccess(unseen);
        run_.endQuietly();
    }
}

}  // namespace tovan::ferrow
