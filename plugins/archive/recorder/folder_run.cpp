/*
 * Decides, while a project is copied to a folder, whether a file already there is replaced and
 * whether the copy goes on after an error. An unattended run decides by file times and ignores
 * single errors, while an attended one asks. Both handlers leave behind what failure() later
 * needs: whether the user cancelled, and which text describes the failure. The mount point noted
 * at construction is what isGone() compares with afterwards, so the object has to be made while
 * the destination is still in place.
 */
#include "plugins/archive/recorder/folder_run.h"

#include <sys/stat.h>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "platform/base/path_text.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/texts.h"

namespace tovan::ferrow {
namespace {

// Compares seconds first, then nanoseconds: a copy of 100 s 5 ns is older than a source of 100 s 7
// ns. Equal times, an unknown source or a failing lookup give false, so the copy stays.
bool isOlder(std::u16string_view copy, std::u16string_view source) {
    struct stat copied {};
    struct stat written {};
    if (source.empty() || lstat(toHostPath(copy).c_str(), &copied) != 0) return false;
    // A link to a file is saved as that file, any other as a link.
    const auto look = S_ISLNK(copied.st_mode) ? lstat : stat;
    return look(toHostPath(source).c_str(), &written) == 0 &&
           std::pair(copied.st_mtim.tv_sec, copied.st_mtim.tv_nsec) <
               std::pair(written.st_mtim.tv_sec, written.st_mtim.tv_nsec);
}

}  // namespace

// `mountPoint_` is worked out from the member, as the parameter has been moved from by then.
// `folder_` must therefore stay declared before it.
FolderRun::FolderRun(const plugin::TaskHost& host, ProblemFiles& problems,
                     ComPtr<Quillet::IFileContainerQv> files, std::u16string folder,
                     bool unattended)
    : host_(host),
      problems_(problems),
      files_(std::move(files)),
      folder_(std::move(folder)),
      mountPoint_(mountPointOf(toHostPath(folder_))),
      isUnattended_(unattended),
      failure_(text::kFailed) {}

ReplaceResultType FolderRun::OnSaveToPathReplace(const std::u16string& target) {
    const std::u16string source = sourceOf(target);
    switch (isUnattended_ ? (isOlder(target, source) ? RT_Yes : RT_No) : askToReplace(target)) {
        case RT_Yes:
            return RRT_Yes;
        case RT_YesToAll:
            return RRT_YesToAll;
        case RT_No:
            problems_.leaveOut(source.empty() ? target : source, host_.ownText(text::kReasonKept));
            return RRT_No;
        default:
            // Makes failure() speak of a stopped copy instead of a failed one.
            noteCancelled();
            return RRT_Cancel;
    }
}

ReturnType FolderRun::askToReplace(const std::u16string& target) const {
    // Unreadable attributes count as those of a folder, which is also tested before read-only.
    const DWORD attributes = GetFileAttributes(target).value_or(FILE_ATTRIBUTE_DIRECTORY);
    const int question = attributes & FILE_ATTRIBUTE_DIRECTORY  ? text::kAskReplaceFolder
                         : attributes & FILE_ATTRIBUTE_READONLY ? text::kAskReplaceReadOnly
                                                                : text::kAskReplaceFile;
    ReturnType answer = RT_Cancel;
    const HRESULT asked = host_.dialogs().ShowYesToAllDlg(
        host_.ownText(text::kReplaceTitle),
        host_.ownText(question, fileName(target), shownPath(parentFolder(target))), &answer);
    return SUCCEEDED(asked) ? answer : RT_Cancel;
}

std::u16string FolderRun::sourceOf(std::u16string_view target) const {
    // The engine spells the folder as the host does.
    const std::u16string top = joinPath(fromHostPath(toHostPath(folder_)), u"");
    ComPtr<Quillet::IFileInfoQv> file;
    // Cuts one character before the end of `top`, so that the path inside the project keeps its
    // leading backslash.
    if (target.starts_with(top)) files_->GetFileInfo(target.substr(top.size() - 1), &file);
    return valueOf(file, &Quillet::IFileInfoQv::get_SourcePath).str();
}

int FolderRun::OnSaveToPathError(HRESULT error, std::u16string_view path) {
    const bool isFull = error == task_error::diskFull || error == task_error::doesNotFit;
    if (isFull) failure_ = text::kDestinationFull;
    // Every further file would fail as well, so the copy ends without a question, even in an
    // attended run.
    if (isFull || isGone()) return IDABORT;
    // The engine lists what was left out when it is done.
    if (isUnattended_) return IDIGNORE;
    const int answer = host_.messageBox(host_.ownText(text::kCopyFailed, shownPath(path)),
                                        MB_ABORTRETRYIGNORE | MB_ICONWARNING);
    if (answer == IDRETRY || answer == IDIGNORE) return answer;
    noteCancelled();
    return IDABORT;
}

bool FolderRun::isGone() const {
    // The directory may still exist after its disk is unmounted. If the mount point was
    // /media/disk and is now /, the comparison tells.
    return !GetFileAttributes(folder_) || mountPointOf(toHostPath(folder_)) != mountPoint_;
}

plugin::Failure FolderRun::failure() const {
    if (isCancelled_)
        return {host_.ownText(text::kCopyStopped, shownPath(folder_)),
                plugin::Failure::kMessageBox};
    // Looks at the disk again now, so a lost destination takes precedence over the text noted
    // earlier.
    return {host_.ownText(isGone() ? text::kDestinationMissing : failure_, shownPath(folder_)),
            plugin::Failure::kMayRetry};
}

}  // namespace tovan::ferrow
