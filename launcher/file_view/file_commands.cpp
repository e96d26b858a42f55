/*
 * Carries out the user's changes to a project: adding, making folders, renaming and removing. A
 * command first changes the container through files_, then brings the rows and the folder history
 * into line, and reports to the task with containerChanged. Whether paths come from a dialog, the
 * clipboard or a drop, they go through add. A refused rename comes back later through typeAgain,
 * which opens the label again with the typed text. OnReplace stands apart from the class and
 * settles what happens when something added meets a name that is taken.
 */
#include "launcher/file_view/file_commands.h"

#include <algorithm>
#include <ranges>

#include "launcher/core/disk_wait.h"
#include "launcher/dialogs/file_replace.h"
#include "launcher/dialogs/open_save/open_save_dialog.h"
#include "launcher/file_view/file_view_strings.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/hubapi/interfaces/replace_answer.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/skin/skin_app.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/controls/edit.h"
#include "platform/shell/data_object.h"
#include "platform/shell/special_folders.h"
#include "platform/system/folders.h"
#include "platform/window/input.h"

namespace tovan::launcher::file_view {
namespace {

std::u16string about(int text, std::u16string_view name) {
    return FormatMessage(LoadResString(text), {name});
}

ReplaceResultType askAboutSeveral(FileReplace::Question question) {
    return replaceResultOf(FileReplace(std::move(question)).ask(GetSkinApp().GetMainWindow()));
}

/// In any case: other systems cannot tell such names apart.
bool holdsName(const std::vector<Entry>& entries, std::u16string_view name) {
    return std::ranges::any_of(
        entries, [&](const Entry& entry) { return equalIgnoringCase(entry.name, name); });
}

// Any answer but yes, closing the box included, counts as no.
bool confirms(int title, std::u16string_view question, int verb) {
    return ShowCenteredMessageBox(LoadResString(title), question, MB_ICONQUESTION | MB_YESNO, {},
                                  {LoadResString(verb), LoadResString(hub_text::kVerbKeep)}) ==
           IDYES;
}

}  // namespace

// If the wait for the task fails or the disk gives no answer, the result is RRT_Cancel and no
// question is shown. Two folders lead to a question about merging, two files to one about
// replacing, and a file against a folder to neither.
ReplaceResultType OnReplace(const TaskLink& task, const Entry& existing, std::u16string_view source,
                            bool several) {
    if (!task.WaitForCurrentTask()) return RRT_Cancel;
    const std::u16string name = fileName(source);
    const auto attributes =
        awaitDisk([path = std::u16string(source)] { return GetFileAttributes(path); });
    if (!attributes) return RRT_Cancel;
    // The outer optional tells whether the disk has answered, the inner one whether the source
    // exists. A source that does not exist has no attributes and is treated as a file.
    const bool addsFolder = attributes->value_or(0) & FILE_ATTRIBUTE_DIRECTORY;
    if (addsFolder != existing.isFolder()) {
        // The others are added, and who adds them names this one in the end.
        if (several) return RRT_No;
        ShowCenteredMessageBox(LoadResString(text::kNameClashTitle), about(text::kNameClash, name));
        return RRT_Cancel;
    }
    if (addsFolder) {
        return askAboutSeveral({.titleId = text::kMergeFolderTitle,
                                .text = about(text::kAskMergeFolder, name),
                                .yes = LoadResString(text::kButtonMerge),
                                .yesToAll = LoadResString(text::kButtonMergeAll),
                                .no = LoadResString(text::kButtonLeaveOut)});
    }
    // The question names the folder unless it is the root: for \a\b.txt it speaks of b.txt and a,
    // for \b.txt of b.txt alone.
    const std::u16string folder = parentFolder(existing.mediaPath);
    const std::u16string question =
        folder == kRoot
            ? about(text::kAskReplaceFile, name)
            : FormatMessage(LoadResString(text::kAskReplaceFileIn), {name, fileName(folder)});
    if (several) return askAboutSeveral({.titleId = text::kReplaceFileTitle, .text = question});
    return confirms(text::kReplaceFileTitle, question, hub_text::kVerbReplace) ? RRT_Yes : RRT_No;
}

std::vector<std::u16string> filesOnClipboard() {
    ComPtr<IDataObject> data;
    return SUCCEEDED(OleGetClipboard(&data)) && data ? filesIn(*data)
                                                     : std::vector<std::u16string>();
}

// A file's row, or -1 for no row, leads to the folder that is shown.
std::u16string FileCommands::GetTargetFolder(int row) const {
    const Entry* const entry = list_.at(row);
    return entry && entry->isFolder() ? entry->mediaPath : browser_.history().current();
}

// If the wait for the current task fails, no message is shown.
void FileCommands::tell(int text, std::u16string_view name) const {
    if (task_.WaitForCurrentTask()) ShowAppMessageBox(about(text, name));
}

// Names

std::u16string FileCommands::freeFolderName(std::u16string_view folder) const {
    const std::u16string base = StripMenuAccelerator(LoadResString(text::kMenuNewFolder));
    const std::vector<Entry> entries = files_.entriesOf(folder);
    std::u16string name = base;
    // The first try is the bare name and counting starts at 2. If the bare name and the one with
    // (2) are taken, the result ends in (3). Names that differ only in case count as taken.
    for (int count = 2; holdsName(entries, name); ++count) {
        name = format(u"%s (%lu)", base, count);
    }
    return name;
}

void FileCommands::NewFolder(std::u16string folder) {
    // A list view needs the focus before it can start editing a label, which is the last step
    // here.
    SetFocus(list_);
    const std::u16string path = joinPath(folder, freeFolderName(folder));
    if (!files_.addFolder(path)) return tell(text::kNewFolderRefused);
    task_.containerChanged();
    std::optional<Entry> made = files_.find(path);
    // The folder may be that of a row and not the one shown. Its new subfolder then has no place
    // in this list, and there is no label to edit.
    if (!made || !browser_.history().isCurrent(folder)) return;
    const int row = list_.InsertItem(std::move(*made));
    browser_.updateControls();
    list_.editLabel(row);
}

// Gives the first fault found, with 0 for none, and tells the user of it. The entry itself is
// among the names compared, so a caller must first rule out a name that differs from the old one
// at most in case, as OnEndLabelEdit does.
bool FileCommands::ValidateNewName(const Entry& entry, std::u16string_view name) const {
    const auto fault = [&] {
        // Who deletes what is selected leaves the ending alone.
        if (name.empty() || name == entry.ending()) return text::kNameEmpty;
        if (name.find_first_of(kInvalidInFileNames) != name.npos) return hub_text::kFileNameInvalid;
        if (name.find(u';') != name.npos) return text::kNameWithSemicolon;
        return holdsName(files_.entriesOf(parentFolder(entry.mediaPath)), name) ? text::kNameTaken
                                                                                : 0;
    }();
    if (fault) tell(fault, entry.name);
    return !fault;
}

void FileCommands::typeAgain(const std::u16string& mediaPath, const std::u16string& name) {
    // Whatever command has ended the typing comes first.
    later_.later(0, [this, mediaPath, name] {
        // The row is looked up by path when the turn comes, since rows may have moved or gone
        // since the name was refused.
        int row = list_.itemCount() - 1;
        while (row >= 0 && list_.at(row)->mediaPath != mediaPath) --row;
        if (row < 0 || GetFocus() != list_) return;
        Edit field(list_.editLabel(row));
        SetWindowText(field, name);
        field.selectAll();
        refused_ = name;
    });
}

bool FileCommands::OnEndLabelEdit(const NMLVLABELEDIT& edit) {
    // Taken out before any return, so that a cancelled edit forgets the refused text too and it
    // counts for one attempt only.
    const std::u16string refused = std::exchange(refused_, {});
    if (!edit.text || !list_.at(edit.item)) return false;
    // A copy, because replace overwrites this very entry and InsertItem may move the vector, while
    // the old path is needed to the end.
    const Entry old = *list_.at(edit.item);
    const std::u16string name = trimmedName(*edit.text);
    // A change of case alone is treated as no change, and the old name stays.
    if (equalIgnoringCase(name, old.name) || *edit.text == refused) return false;
    if (!ValidateNewName(old, name)) {
        typeAgain(old.mediaPath, *edit.text);
        return false;
    }
    if (!files_.rename(old.mediaPath, name)) {
        tell(text::kRenameRefused, old.name);
        return false;
    }
    if (const auto renamed = files_.find(joinPath(parentFolder(old.mediaPath), name))) {
        list_.replace(old.mediaPath, *renamed);
    }
    // The old path may still lead to something, such as a recorded file that the renamed one had
    // covered, and that needs a row of its own. It must come after replace, which goes by the old
    // path and would overwrite the new row as well.
    if (auto uncovered = files_.find(old.mediaPath)) list_.InsertItem(std::move(*uncovered));
    browser_.PurgeHistory(old.mediaPath);
    browser_.updateControls();
    task_.containerChanged();
    return true;
}

// Removing

void FileCommands::DeleteSelected() {
    if (list_.selectedCount() == 0) return;
    const std::vector<int> rows = list_.selectedRows();
    const auto isShownOnDisc = [&](int row) { return list_.at(row)->onDisc; };
    const auto isRecorded = [&](int row) { return files_.isOnDiscs(list_.at(row)->mediaPath); };
    // The question follows the gravest case in the selection: a row that is itself on the disc,
    // then a row whose path a disc holds although the row shows something newer, then the rest.
    const int question = std::ranges::any_of(rows, isShownOnDisc) ? text::kAskRemoveFromDisc
                         : std::ranges::any_of(rows, isRecorded)  ? text::kAskRemoveRecorded
                                                                  : text::kAskRemove;
    if (!confirms(text::kRemoveTitle, LoadResString(question), text::kMenuRemove)) return;
    const std::optional<std::u16string> kept = removeSelected();
    // Reported even if something was kept, since other rows may be gone.
    task_.containerChanged();
    if (kept) tell(text::kRemoveRefused, *kept);
}

// Goes on after a refusal and returns the name refused last. What was refused stays selected, or
// not, by the lines below, and the caller tells the user.
std::optional<std::u16string> FileCommands::removeSelected() {
    const TaskLink::Activity deleting(task_, TaskLink::Work::deleting);
    const std::vector<int> rows = list_.selectedRows();
    std::optional<std::u16string> kept;
    // From the bottom up, so that deleting a row does not shift those still to come: with rows 2
    // and 5, row 2 is still row 2 after 5 is gone.
    for (const int row : std::views::reverse(rows)) {
        const Entry& entry = *list_.at(row);
        if (!entry.isBootImage() && !files_.remove(entry.mediaPath)) {
            kept = entry.name;
            list_.select(row, false);
            continue;
        }
        // The boot image is taken away through the browser and not through the container's remove.
        if (entry.isBootImage()) browser_.setBootImage({});
        if (entry.isFolder()) browser_.PurgeHistory(entry.mediaPath);
        // A disc has its own file again once nothing is to replace it.
        if (const auto uncovered = files_.find(entry.mediaPath)) {
            list_.replace(uncovered->mediaPath, *uncovered);
            list_.select(row, false);
        } else {
            list_.deleteItem(row);
        }
    }
    // The row that has the focus now gets selected, so that the keyboard can go on from there.
    // After a refusal nothing is selected anew.
    if (const int next = list_.nextItem(-1, LVNI_FOCUSED); next >= 0 && !kept) {
        list_.select(next, true);
    }
    browser_.updateControls();
    return kept;
}

// Adding

void FileCommands::add(std::u16string_view folder, const std::vector<std::u16string>& paths) {
    // The folder is only a view, so the caller must keep its string alive past the refresh. The
    // activity lasts until the function returns, and so covers the refresh and the reports to the
    // task.
    if (paths.empty()) return;
    const TaskLink::Activity adding(task_, TaskLink::Work::adding);
    const bool whole = files_.add(folder, paths);
    // What has failed has not kept the others out.
    if (browser_.history().isCurrent(folder)) browser_.refresh();
    task_.containerChanged();
    if (!whole) task_.addingFailed();
}

// The user's documents folder serves until a path is set; BrowseAndAddFiles then puts the folder
// of the files last chosen here.
const std::u16string& FileCommands::startFolder() {
    if (browsePath.empty()) browsePath = SHGetFolderPath(CSIDL_PERSONAL);
    return browsePath;
}

void FileCommands::BrowseAndAddFiles(std::u16string folder) {
    std::vector<std::u16string> paths;
    if (!OpenSaveDialog().GetOpenFileNames(LoadResString(text::kMenuAddFiles),
                                           LoadResString(text::kAddFilesTitle), {}, startFolder(),
                                           view_, kUsualFileFlags | OFN_ALLOWMULTISELECT, paths)) {
        return;
    }
    browsePath = parentFolder(paths.front());
    add(folder, paths);
}

void FileCommands::BrowseAndAddFolder(std::u16string folder) {
    // A copy, so that choosing a folder does not change where the dialogs begin.
    std::u16string chosen = startFolder();
    if (OpenSaveDialog().BrowseForFolder(list_, LoadResString(text::kAddFolderTitle), chosen)) {
        add(folder, {chosen});
    }
}

void FileCommands::PasteFiles(std::u16string folder) {
    add(folder, filesOnClipboard());
}

void FileCommands::DropFiles(const std::vector<std::u16string>& paths, POINT screen) {
    // The target is worked out before add runs, because a refresh may put other rows under the
    // same point.
    add(GetTargetFolder(list_.folderRowAt(screen)), paths);
    // The mask covers both states but the value holds the focus alone, so the first row gets the
    // focus and loses its selection.
    list_.setItemState(0, LVIS_FOCUSED, LVIS_FOCUSED | LVIS_SELECTED);
    SetFocus(list_);
}

}  // namespace tovan::launcher::file_view
