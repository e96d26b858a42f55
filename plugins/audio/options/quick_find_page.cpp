/*
 * Edits which short files are hidden and where to search, either on the local drives or in one
 * folder. InitPage() decides once whether the place can be chosen here, and save() follows that
 * decision. Values reach the controls through show(), and enableControls() then greys out whatever
 * the current check boxes make irrelevant.
 */
#include "plugins/audio/options/quick_find_page.h"

#include "launcher/hubapi/interfaces/dialog_interfaces.h"
#include "platform/controls/up_down.h"
#include "platform/dialogs/dialog.h"
#include "platform/drawing/dc.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/settings/settings.h"
#include "plugins/framework/places.h"

namespace tovan::brantor {
namespace {

// Upper limit of the arrows; the test types 900 and expects 180 to be stored.
constexpr int kLongestHidden = 180;

}  // namespace

const MessageMap& QuickFindPage::messages() const {
    // The range covers both radio buttons, so kScanDrives and kScanFolder must stay next to each
    // other in the enum.
    static const MessageMap map{
        onCommand(kHideShort, &QuickFindPage::enableControls),
        onCommandRange(kScanDrives, kScanFolder, &QuickFindPage::enableControls),
        onCommand(kChooseFolder, &QuickFindPage::OnChooseFolder),
    };
    return map;
}

void QuickFindPage::InitPage() {
    const UpDown arrows(item(kLengthArrows));
    arrows.setBuddy(item(kLength));
    arrows.setRange(1, kLongestHidden);
    // Kept for save(), so that hiding the controls and skipping their settings rest on the same
    // reading.
    choosesPlace_ = !host().get(setting::kUseMediaManager);
    show(host().get(setting::kHideShortFiles), host().get(setting::kHideFileLength),
         host().get(setting::kScanLocalDrives), host().get(setting::selectedScanPath()));
    if (!choosesPlace_) hide({kScanDrives, kScanFolder, kFolder, kChooseFolder});
}

void QuickFindPage::RestoreDefaults() {
    show(setting::kHideShortFiles.fallback, setting::kHideFileLength.fallback,
         setting::kScanLocalDrives.fallback, setting::selectedScanPath().fallback);
}

void QuickFindPage::save() {
    host().set(setting::kHideShortFiles, IsDlgButtonChecked(hwnd(), kHideShort));
    host().set(setting::kHideFileLength, UpDown(item(kLengthArrows)).pos());
    // The place was not offered for editing, so its stored settings stay as they are.
    if (!choosesPlace_) return;
    host().set(setting::kScanLocalDrives, IsDlgButtonChecked(hwnd(), kScanDrives));
    host().set(setting::selectedScanPath(), folder_);
}

void QuickFindPage::OnChooseFolder() {
    std::u16string chosen = plugin::askForFolder(host(), {}, folder_, GetTopLevelWindow(hwnd()));
    // An empty answer leaves the folder as it was.
    if (!chosen.empty()) showFolder(std::move(chosen));
}

void QuickFindPage::show(bool hides, LONG length, bool scansDrives, std::u16string folder) {
    CheckDlgButton(hwnd(), kHideShort, hides);
    UpDown(item(kLengthArrows)).setPos(length);
    CheckDlgButton(hwnd(), kScanDrives, scansDrives);
    // CheckDlgButton() does not clear the other button of a group, so both are set, one as the
    // opposite of the other.
    CheckDlgButton(hwnd(), kScanFolder, !scansDrives);
    showFolder(std::move(folder));
    enableControls();
}

void QuickFindPage::showFolder(std::u16string folder) {
    folder_ = std::move(folder);
    const LONG room = GetClientRect(item(kFolder)).width();
    // The label may show a shortened path. The full one stays in folder_, which is what save()
    // stores and the folder dialog starts from.
    SetDlgItemText(hwnd(), kFolder, plugin::fitPath(item(kFolder), folder_, room));
}

void QuickFindPage::enableControls() {
    enable({kLengthLabel, kLength, kLengthArrows}, IsDlgButtonChecked(hwnd(), kHideShort));
    enable({kFolder, kChooseFolder}, IsDlgButtonChecked(hwnd(), kScanFolder));
}

}  // namespace tovan::brantor
