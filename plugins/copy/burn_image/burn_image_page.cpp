#include "plugins/copy/burn_image/burn_image_page.h"

#include "platform/base/path_text.h"
#include "platform/window/input.h"
#include "plugins/copy/common/disc_summary.h"
#include "plugins/copy/common/folder_tree.h"
#include "plugins/copy/common/recent_images.h"
#include "plugins/copy/resource_ids.h"

namespace tovan::caddeck {
namespace {

/// The kind of disc that an image is of.
struct DiscKind {
    std::u16string_view name;
    /// For the launcher's gauge.
    LONG estimate;
};

DiscKind kindOf(const ComPtr<Ostrel::IRecordImageTaskQv>& image) {
    using Image = Ostrel::IRecordImageTaskQv;
    // Of an image the engine says only whether it is a DVD's.
    constexpr LONG kLargestCdKB = 1 << 20;
    if (isSet(image, &Image::get_ImageDVD9)) return {u"DVD", BBST_DVD9};
    if (isSet(image, &Image::get_ImageDVD)) return {u"DVD", BBST_DVD};
    if (valueOf(image, &Image::get_UsedKB) > kLargestCdKB) return {u"BD", BBST_BD};
    return {u"CD", BBST_CD};
}

/// The image that a job file of an older program names; for any other file that file.
std::u16string imageOfJob(const TaskHost& host, std::u16string_view path) {
    const auto job = host.service<IHubTaskFile>();
    const bool isImage = std::ranges::any_of(std::array{u"bin", u"c2d", u"iso", u"gi"},
                                             [&](auto type) { return hasExtension(path, type); });
    BSTR image;
    if (job && !isImage && SUCCEEDED(job->Load(path))) job->GetItem(IST_ImagePath, &image);
    return image.empty() ? std::u16string(path) : image.str();
}

}  // namespace

BurnImagePage::BurnImagePage(std::u16string_view taskWindowName)
    : CopyTaskUIBase(taskWindowName),
      images_(host_),
      browseButton_(host_.control(u"burnimagejob.browse.button")),
      tray_(host_, u"burnimagejob.eject.button", TrayButton::Role::destination, trayWords(host_),
            [this] { return GetDestinationDrive(); }),
      inspector_(createEngineObject<Ostrel::IRecordImageTaskQv>(Ostrel::kRecordImageTaskQv)),
      recording_(host_, {CFT_ShowDone}, std::bind_front(&BurnImagePage::OnEnd, this)),
      watch_([this] { showRecorder(); }) {
    host_.set(TPLT_BitbudgetStyle, BBST_RecordByte);
}

// From the launcher and the window

void BurnImagePage::OnActivate() {
    if (!recording_.isRunning()) images_.refresh();
    showImage();
    showRecorder();
}

bool BurnImagePage::OnCommand(int id, int code, HWND control) {
    if (code == CBN_SELCHANGE && control == images_.box()) {
        showImage();
    } else if (id == command::kBrowse) {
        images_.browse();
        showImage();
        SetFocus(browseButton_);
    } else if (id == command::kDestinationTray) {
        tray_.press();
    } else {
        return false;
    }
    return true;
}

void BurnImagePage::LoadImageFile(std::u16string_view path) {
    // The last run's outcome would cover this image, and be taken for its own.
    ExecCmd(CT_Complete_Done, {});
    images_.add(imageOfJob(host_, path));
    showImage();
    SetFocus(browseButton_);
}

HWND BurnImagePage::initialFocus() const {
    return images_.selected().empty() ? browseButton_ : images_.box();
}

// The recording

void BurnImagePage::Go() {
    record(images_.selected());
}

void BurnImagePage::again() {
    // The list may have changed while the user was in another task.
    record(recording_.image());
}

void BurnImagePage::record(std::u16string image) {
    const Drive recorder = GetDestinationDrive();
    if (!recorder) return void(host_.messageBox(host_.hubText(hub_text::kNoDriveChosen)));
    if (image.empty()) return host_.panes().showError({host_.ownText(text::kNoImageChosen)});
    host_.set(TPST_ActionStatus, u"");
    recording_.StartImageRecording(std::move(image), recorder, ImageRecording::Tray::close);
}

void BurnImagePage::OnEnd(Outcome outcome) {
    showImage();
    showRecorder();
    if (outcome != Outcome::completed) return;
    addRecentImage(host_, recording_.image());
    if (recording_.leavesTwoLayersOpen()) {
        host_.messageBox(host_.hubText(hub_text::kDoubleLayerLeftOpen));
    }
}

void BurnImagePage::Finish() {
    recording_.forgetBluRayKind();
}

// What there is to see

void BurnImagePage::showImage() const {
    using Image = Ostrel::IRecordImageTaskQv;
    if (recording_.isRunning()) return;
    const std::u16string path = images_.selected();
    inspector_->put_ImageFilePath(path);
    const bool isVideoFolder = hasExtension(path, u"ifo");
    const LONG kilobytes =
        isVideoFolder ? FolderSizeKB(parentFolder(path)) : valueOf(inspector_, &Image::get_UsedKB);
    host_.set(TPLT_UsedKB, kilobytes);

    const DiscKind kind = isVideoFolder ? DiscKind{u"DVD", BBST_DVD} : kindOf(inspector_);
    // Plain data goes onto any disc that has room.
    const bool fitsAny = kilobytes == 0 || valueOf(inspector_, &Image::get_ImageType) == FIT_ISO;
    host_.set(TPLT_BitbudgetStyle, BBST_RecordByte | (fitsAny ? 0 : kind.estimate));

    std::u16string content = path.empty() ? u"" : host_.ownText(text::kImageUnreadable);
    std::u16string plan = host_.ownText(text::kChooseOriginal);
    if (kilobytes > 0) {
        const MediaLogicalType type =
            isVideoFolder ? MLT_DVDVideo : valueOf(inspector_, &Image::get_ImageLogicalType);
        const std::u16string size = describeSize(host_, type, kilobytes);
        content = describeContent(host_, type, kind.name) + u", " + size;
        plan = host_.ownText(text::kWillRecord, size);
    }
    SetWindowText(host_.control(u"burnimagejob.image.text"), content);
    host_.set(TPST_ActionStatus, plan);
}

void BurnImagePage::showRecorder() const {
    EnableWindow(host_.control(u"burnimagejob.drive.combobox"), recorderCount() > 1);
    if (recording_.isRunning()) return;
    tray_.label();
    SetWindowText(host_.control(u"burnimagejob.disc.text"),
                  describeTarget(host_, GetDestinationDrive()));
}

}  // namespace tovan::caddeck
