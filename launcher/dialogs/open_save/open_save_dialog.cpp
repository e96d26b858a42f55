#include "launcher/dialogs/open_save/open_save_dialog.h"

#include "launcher/core/config/settings.h"
#include "launcher/core/disk_wait.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/dialogs/open_save/chooser_dlg.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/shell/special_folders.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

using Purpose = FileChooser::Purpose;

constexpr TextSetting kLastFolder{Hive::currentUser, u"LastBrowseFolder"};
constexpr FlagSetting kShowHidden{Hive::currentUser, u"BrowseShowsHidden"};

std::u16string orString(std::u16string_view given, int id) {
    return given.empty() ? LoadResString(id) : std::u16string(given);
}

/// Whether a dialog can begin in a folder.
struct FolderTest {
    bool (*serves)(std::u16string_view folder) = isFolder;
    /// A disk that sleeps has its folders all the same, and the dialog waits for it in the
    /// background.
    bool mayBeSilent = true;

    bool operator()(const std::u16string& folder) const {
        return askAwakeDisk([folder, test = serves] { return test(folder); }).value_or(mayBeSilent);
    }
};

/// The wanted folder, or what is left of the way to it; else the last one, else the usual one.
std::u16string startFolder(std::u16string_view wanted, SpecialFolder usual,
                           const FolderTest& serves = {}) {
    for (std::u16string folder(wanted); !folder.empty(); folder = parentFolder(folder)) {
        if (!serves(folder)) continue;
        // Without a separator at its end.
        const std::u16string name = fileName(folder);
        return name.empty() ? folder : joinPath(parentFolder(folder), name);
    }
    for (const std::u16string& folder : {readSetting(kLastFolder), SHGetFolderPath(usual)}) {
        if (!folder.empty() && serves(folder)) return folder;
    }
    return SHGetFolderPath(CSIDL_PROFILE);
}

/// What is saved in the empty place of a disk would be hidden as soon as that is back. False when
/// the user does not want that, or not to wait for the disk.
bool mayUseAsItIs(HWND owner, const std::u16string& folder) {
    const auto state = awaitDisk([folder] { return stateOfFolder(folder); });
    if (state != FolderState::disconnected) return state.has_value();
    const std::u16string question =
        FormatMessage(LoadResString(hub_text::kAskOtherDisk), {shownPath(folder)});
    if (ShowAppMessageBox(question, MB_YESNO | MB_ICONWARNING, owner,
                          {LoadResString(hub_text::kVerbUseAnyway),
                           LoadResString(hub_text::kVerbCancel)}) != IDYES) {
        return false;
    }
    // If it cannot be stored, whoever writes there still says that the disk is missing.
    return awaitDisk([folder] { return acceptDiskOf(folder); }).has_value();
}

/// Nothing when the user cancels.
std::vector<std::u16string> ask(HWND owner, FileChooser& chooser, std::u16string folder,
                                ChooserDlg::Look look) {
    chooser.enter(std::move(folder));
    chooser.showHidden(readSetting(kShowHidden));
    ChooserDlg window(chooser, std::move(look));
    const bool confirmed = window.DoModal(owner) == IDOK;
    writeSetting(kShowHidden, chooser.showsHidden());
    if (!confirmed) return {};
    const std::u16string& first = window.chosen().front();
    const std::u16string last =
        chooser.rules().purpose == Purpose::folder ? first : parentFolder(first);
    if (chooser.rules().purpose == Purpose::open) {
        // From now on its disk is known, and missed when it is away.
        askAwakeDisk([last] { return stateOfFolder(last); });
    } else if (!mayUseAsItIs(owner, last)) {
        return {};
    }
    writeSetting(kLastFolder, last);
    return window.chosen();
}

bool has(DWORD flags, BrowseForFileDialogType flag) {
    return flags & static_cast<DWORD>(flag);
}

}  // namespace

bool OpenSaveDialog::GetOpenFileNames(std::u16string_view okCaption, std::u16string_view title,
                                      std::u16string_view filter, std::u16string_view initialFolder,
                                      HWND owner, DWORD flags, std::vector<std::u16string>& paths) {
    const bool foldersToo = has(flags, BFFDT_ALLOWFOLDERSELECT);
    FileChooser chooser({.purpose = Purpose::open,
                         .several = foldersToo || flags & OFN_ALLOWMULTISELECT,
                         .foldersToo = foldersToo,
                         .selectedFilesOnly = has(flags, BFFDT_DISABLEADD),
                         .mustExist = (flags & OFN_FILEMUSTEXIST) != 0},
                        FileFilter::parse(filter));
    const auto chosen = ask(owner, chooser, startFolder(initialFolder, CSIDL_DESKTOPDIRECTORY),
                            {.title = orString(title, text::kButtonOpen),
                             .okCaption = orString(okCaption, text::kButtonOpen),
                             .showsFileTypes = !has(flags, BFFDT_HIDECOMBO)});
    paths.insert(paths.end(), chosen.begin(), chosen.end());
    return !chosen.empty();
}

bool OpenSaveDialog::GetSaveFileName(std::u16string_view okCaption, std::u16string_view title,
                                     std::u16string_view filter, std::u16string& initialFolder,
                                     HWND owner, DWORD flags, std::u16string& path) {
    if (initialFolder.empty()) initialFolder = startFolder({}, CSIDL_PERSONAL);
    const std::u16string proposedFolder = parentFolder(fileName_);
    const FolderTest isThere{.mayBeSilent = mayBeSilent_};
    const std::u16string& wanted = isThere(proposedFolder) ? proposedFolder : initialFolder;

    FileChooser chooser({.purpose = Purpose::save}, FileFilter::parse(filter));
    chooser.selectFilter(filterIndex_ - 1);
    // Where a stick was, only its empty place may be left, or the system's folder for such places.
    const FolderTest serves{.serves =
                                [](std::u16string_view folder) {
                                    return stateOfFolder(folder) == FolderState::there &&
                                           IsFolderWritable(folder);
                                },
                            .mayBeSilent = mayBeSilent_};
    const auto chosen = ask(owner, chooser, startFolder(wanted, CSIDL_PERSONAL, serves),
                            {.title = orString(title, text::kButtonSave),
                             .okCaption = orString(okCaption, text::kButtonSave),
                             .proposedName = fileName(fileName_),
                             .showsFileTypes = !has(flags, BFFDT_HIDECOMBO),
                             .asksBeforeReplacing = (flags & OFN_OVERWRITEPROMPT) != 0});
    if (chosen.empty()) return false;
    filterIndex_ = chooser.filterIndex() + 1;
    path = chosen.front();
    return true;
}

bool OpenSaveDialog::BrowseForFolder(HWND owner, std::u16string_view title,
                                     std::u16string& folder) {
    FileChooser chooser({.purpose = Purpose::folder}, {});
    const auto chosen = ask(owner, chooser, startFolder(folder, CSIDL_PROFILE),
                            {.title = orString(title, text::kChooseFolderTitle),
                             .okCaption = LoadResString(text::kButtonChoose)});
    if (chosen.empty()) return false;
    folder = chosen.front();
    return true;
}

}  // namespace tovan::launcher
