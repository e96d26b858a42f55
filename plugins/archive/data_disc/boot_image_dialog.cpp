/*
 * Lets the user choose between an image file and a floppy, and hands out an image only after
 * examine() has accepted it. Both ways end in accept(), the one place that closes the dialog with
 * IDOK. A floppy is copied while the dialog stays open: ReadBootImage() runs within OnOk(), and
 * progress() pumps messages so that Cancel is heard. Meanwhile reading_ locks the other controls,
 * and cancelRequested_ carries the answer from OnCancel() back to progress().
 */
#include "plugins/archive/data_disc/boot_image_dialog.h"

#include "platform/base/path_text.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/progress_bar.h"
#include "platform/system/pending_answer.h"
#include "platform/system/shown_path.h"
#include "platform/window/input.h"
#include "plugins/archive/data_disc/data_settings.h"
#include "plugins/archive/data_disc/data_strings.h"
#include "plugins/archive/task_controls.h"
#include "plugins/framework/file_dialog.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {
namespace {

constexpr UINT kDialog = 18;
enum Control {
    kStatus = 1132,
    kFromFloppy = 1133,
    kFromFile = 1134,
    kProgress = 1135,
    kBrowse = 1136,
    kPath = 1137,
};
// Stored under kBootImageSource, so the values must stay. Whatever is not 1 opens the dialog on
// the file choice.
enum Source : LONG { kFloppySource = 1, kFileSource = 2 };

}  // namespace

BootImageDialog::BootImageDialog(const OlderHost& host)
    : CDialogImpl(host.library(), kDialog),
      host_(host),
      imagePath_(host.get(setting::kBootImagePath)) {}

std::optional<BootImage> BootImageDialog::ask() {
    return host_.ask(*this) == IDOK ? chosen_ : std::nullopt;
}

const MessageMap& BootImageDialog::messages() const {
    // One range serves both radio buttons, so no other control's number may come between
    // kFromFloppy and kFromFile.
    static const MessageMap map{
        on<WM_INITDIALOG>(&BootImageDialog::OnInitDialog),
        onCommandRange(kFromFloppy, kFromFile, &BootImageDialog::updateControls),
        onCommand(kBrowse, &BootImageDialog::OnBrowse),
        onCommand(IDOK, &BootImageDialog::OnOk),
        onCommand(IDCANCEL, &BootImageDialog::OnCancel),
    };
    return map;
}

void BootImageDialog::OnInitDialog() {
    const bool fromFloppy = host_.get(setting::kBootImageSource) == kFloppySource;
    ModifyStyle(GetDlgItem(hwnd(), kPath), 0, SS_ENDELLIPSIS);
    CheckDlgButton(hwnd(), fromFloppy ? kFromFloppy : kFromFile);
    updateControls();
}

void BootImageDialog::updateControls() {
    const bool fromFile = IsDlgButtonChecked(hwnd(), kFromFile);
    const auto enable = [&](int id, bool enabled) {
        EnableWindow(GetDlgItem(hwnd(), id), enabled && !reading_);
    };
    offerControl(GetDlgItem(hwnd(), kProgress), reading_);
    SetDlgItemText(hwnd(), kPath,
                   imagePath_.empty() ? host_.ownText(data_text::kNoBootImageYet)
                                      : format(u"%s (%s)", shownName(imagePath_),
                                               shownPath(parentFolder(imagePath_))));
    // Emptied before examine() runs below, which may write its reason here.
    showStatus({});
    enable(kFromFloppy, true);
    enable(kFromFile, true);
    enable(kPath, fromFile);
    enable(kBrowse, fromFile);
    // A file is examined already now, so OK stays off for one that will not do. A floppy can be
    // judged only after it has been copied.
    enable(IDOK, !fromFile || (!imagePath_.empty() && examine(imagePath_)));
}

void BootImageDialog::showStatus(std::u16string_view text) {
    SetDlgItemText(hwnd(), kStatus, text);
}

void BootImageDialog::OnBrowse() {
    const plugin::FileDialog dialog{
        .title = host_.ownText(data_text::kBootImageTitle),
        .button = host_.hubText(hub_text::kButtonChoose),
        .filter = host_.ownText(data_text::kBootImageFilter) +
                  host_.hubText(hub_text::kPatternAllFiles) + u'|',
        .folder = imagePath_.empty() ? plugin::documentsFolder() : parentFolder(imagePath_),
        .parent = hwnd(),
        .browser = host_.browser(vn::kIHubBrowseForPath)};
    std::u16string path = dialog.openOne(host_);
    if (path.empty()) return;
    imagePath_ = std::move(path);
    host_.set(setting::kBootImagePath, imagePath_);
    updateControls();
}

void BootImageDialog::OnOk() {
    // Messages are pumped during a read, and a second OK must not start another.
    if (reading_) return;
    const bool fromFloppy = IsDlgButtonChecked(hwnd(), kFromFloppy);
    host_.set(setting::kBootImageSource, LONG{fromFloppy ? kFloppySource : kFileSource});
    if (fromFloppy) return readFloppy();
    if (!imagePath_.empty()) return accept(imagePath_);
    host_.messageBox(host_.ownText(data_text::kChooseBootImageFirst, host_.appName()),
                     MB_ICONINFORMATION);
}

void BootImageDialog::OnCancel() {
    if (!reading_) return EndDialog(hwnd(), IDCANCEL);
    // Comes from the PumpMessages() in progress(), so the copy stands still until this is
    // answered.
    cancelRequested_ =
        host_.messageBox(host_.ownText(data_text::kAskStopReading), MB_YESNO | MB_ICONINFORMATION,
                         host_.verbs(hub_text::kVerbStop, hub_text::kVerbGoOn)) == IDYES;
}

std::optional<BootImage> BootImageDialog::examine(std::u16string_view path) {
    // Of a disk that sleeps, whoever tries again will hear more.
    const auto image = askAwakeDisk([path = std::u16string(path)] {
                           return GetImageTypeAndSize(path);
                       }).value_or(std::nullopt);
    if (image && canBeEmulated(*image)) return image;
    showStatus(host_.ownText(!image                         ? data_text::kBootImageUnreadable
                             : image->type == BIT_HardDrive ? data_text::kBootImageNoHardDisk
                                                            : data_text::kBootImageStartsNothing));
    return std::nullopt;
}

void BootImageDialog::accept(std::u16string_view path) {
    // A file may have changed since OK was enabled for it, and a copied floppy is examined here
    // for the first time.
    chosen_ = examine(path);
    if (chosen_) EndDialog(hwnd(), IDOK);
}

// The floppy

std::u16string BootImageDialog::floppy() const {
    return pathFromShown(host_.get(setting::kFloppyDevice));
}

void BootImageDialog::readFloppy() {
    // Room for the largest floppy: 3072 KB are 3,145,728 bytes, and it has 2,949,120.
    constexpr LONG kKilobytesNeeded = 3072;
    BSTR folder;
    BSTR temporary;
    host_.hubApp().GetTempFile(TFT_TempDir, u"DP", kKilobytesNeeded, &folder);
    host_.hubApp().GetTempFile(TFT_TempFile, u"DP", kKilobytesNeeded, &temporary);
    if (folder.str().empty() || temporary.str().empty()) {
        return showStatus(host_.ownText(data_text::kNoRoomForFloppy));
    }
    const std::u16string image = joinPath(folder, u"fboot.img");
    // By now readEnded() has told the reason, or has closed the dialog after a cancel.
    if (ReadBootImage(floppy(), temporary, image) != Result::done) return;
    host_.set(setting::kBootImagePath, image);
    accept(image);
}

void BootImageDialog::readStarted() {
    reading_ = true;
    // The focus moves before updateControls() disables the control that may have it.
    SetFocus(GetDlgItem(hwnd(), IDCANCEL));
    updateControls();
    // Comes after updateControls(), which empties the status line.
    showStatus(host_.ownText(data_text::kReadingFloppy));
}

bool BootImageDialog::progress(int sector, int total) {
    // In percent: sector 1440 of 2880 shows as 50.
    ProgressBar(GetDlgItem(hwnd(), kProgress)).setPos(sector * 100 / total);
    host_.hubApp().PumpMessages(0);
    return !cancelRequested_;
}

void BootImageDialog::readEnded(Result result) {
    // Cleared first, or updateControls() would leave OK disabled and unable to take the focus.
    reading_ = false;
    if (result == Result::cancelled) return EndDialog(hwnd(), IDCANCEL);
    updateControls();
    SetFocus(GetDlgItem(hwnd(), IDOK));
    if (result == Result::noTemporaryFile || result == Result::writeFailed) {
        showStatus(host_.ownText(data_text::kNoRoomForFloppy));
    } else if (result != Result::done) {
        showStatus(host_.ownText(data_text::kFloppyUnreadable, shownPath(floppy())));
    }
}

}  // namespace tovan::ferrow
