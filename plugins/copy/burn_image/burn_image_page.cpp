/*
 * Runs the page on which the user chooses a disc image, or a video folder by its information file,
 * and records it. A choice goes through showImage() to learn(), which gets the facts once the disk
 * is awake, and describe() and showPlan() put them on the page. Go() and again() share record(),
 * which wakes the disk before it starts recording_; OnEnd() then brings the page up to date.
 * image_ holds what is known of the choice, and looks_ tells late answers from current ones.
 */
#include "plugins/copy/burn_image/burn_image_page.h"

#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/window/input.h"
#include "plugins/copy/common/disc_summary.h"
#include "plugins/copy/common/folder_tree.h"
#include "plugins/copy/common/recent_images.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/controls.h"
#include "plugins/framework/files.h"
#include "plugins/framework/simulated_recorder.h"
#include "plugins/framework/turn.h"

namespace tovan::caddeck {
namespace {

/// Of which the user has chosen the information file.
bool isVideoFolder(std::u16string_view path) {
    return hasExtension(path, u"ifo");
}

ChosenImage factsOf(const ComPtr<IImageMediumQv>& image, std::u16string_view path, LONG videoKB) {
    using Image = IImageMediumQv;
    // Of an image the engine says only whether it is a DVD's.
    constexpr LONG kLargestCdKB = 1 << 20;
    // Known means that the look is over, even if it finds nothing usable.
    ChosenImage chosen{.path = std::u16string(path), .isKnown = true};
    image->put_ImageFilePath(path);
    // The size comes from the caller here, as the folder has been measured already; the engine is
    // asked nothing more.
    if (isVideoFolder(path)) {
        chosen.space = {videoKB, BBST_RecordByte | BBST_DVD};
        chosen.content = {.type = MLT_DVDVideo, .medium = u"DVD", .kilobytes = videoKB};
        return chosen;
    }
    // Without a size the image can't be used, and the same engine object, which still has the
    // path, is asked for the file to blame.
    const LONG kilobytes = valueOf(image, &Image::get_UsedKB);
    if (kilobytes <= 0) {
        chosen.culprit = unusableFileOf(image.get());
        return chosen;
    }
    // The first match counts, so DVD9 is asked before DVD. The size decides just for the rest:
    // 700,000 KB gives a CD, and 5,000,000 KB, being over 1,048,576, a BD.
    const auto [medium, estimate] =
        isSet(image, &Image::get_ImageDVD9)  ? std::pair(u"DVD", BBST_DVD9)
        : isSet(image, &Image::get_ImageDVD) ? std::pair(u"DVD", BBST_DVD)
        : kilobytes > kLargestCdKB           ? std::pair(u"BD", BBST_BD)
                                             : std::pair(u"CD", BBST_CD);
    // Such an image names no medium, and the gauge gets no estimate of one.
    const bool fitsAny = isSet(image, &Image::get_FitsAnyMedium);
    chosen.space.kilobytes = kilobytes;
    chosen.content = {.type = valueOf(image, &Image::get_ImageLogicalType),
                      .medium = fitsAny ? u"" : medium,
                      .name = valueOf(image, &Image::get_ImageTitle).str(),
                      .tracks = valueOf(image, &Image::get_ImageTrackCount),
                      .kilobytes = kilobytes};
    // Sound is measured in time, which replaces the style; for other content the medium is added
    // to it.
    if (isMostlySound(chosen.content.type))
        chosen.space.style = BBST_RecordTime;
    else if (!fitsAny)
        chosen.space.style |= estimate;
    return chosen;
}

/// Also wakes the disk, so that the engine need not wait for it. 0 for anything but such a folder.
auto videoFolderKB(const std::u16string& path) {
    // Keeps its own copy of the path, as it may run after another image was chosen.
    return [path]() -> LONG {
        plugin::wakeFile(path);
        return isVideoFolder(path) ? FolderSizeKB(parentFolder(path)) : 0;
    };
}

/// The image that a job file of an older program names; for any other file that file.
std::u16string imageOfJob(const TaskHost& host, std::u16string_view path) {
    const auto job = host.service<IHubTaskFile>();
    // Files with these endings are images themselves and are not loaded as jobs.
    const bool isImage = std::ranges::any_of(std::array{u"bin", u"c2d", u"iso", u"gi"},
                                             [&](auto type) { return hasExtension(path, type); });
    BSTR image;
    // Without the service, or when loading fails, `image` stays empty and the path itself is
    // returned.
    if (job && !isImage && SUCCEEDED(job->Load(path))) job->GetItem(IST_ImagePath, &image);
    return image.empty() ? std::u16string(path) : image.str();
}

}  // namespace

BurnImagePage::BurnImagePage(std::u16string_view taskWindowName)
    : CopyTaskUIBase(taskWindowName),
      images_(host_),
      browseButton_(host_.control(u"burnimagejob.browse.button")),
      tray_(host_, u"burnimagejob.eject.button", TrayButton::Role::destination, trayWords(host_),
            [this] { return recorderOf(host_); }),
      inspector_(createEngineObject<IImageMediumQv>(Ostrel::kRecordImageTaskQv)),
      recording_(host_, {CFT_ShowDone}, std::bind_front(&BurnImagePage::OnEnd, this)),
      watch_([this] { OnDrivesChanged(); }) {
    host_.set(TPLT_BitbudgetStyle, BBST_RecordByte);
}

// From the launcher and the window

void BurnImagePage::setSeen(bool isSeen) {
    // Out of sight, only the watch on the image rests; a recording goes on.
    if (!isSeen) return imageWatch_.pause();
    imageWatch_.begin();
    // During a recording the list and the image stay as they are, but the recorder is still shown.
    if (!host_.get(TPBT_Running)) {
        images_.refresh();
        showImage();
    }
    showRecorder();
}

void BurnImagePage::OnDrivesChanged() {
    // The plan names a missing or busy recorder, so it changes along with the drives.
    showRecorder();
    showPlan();
}

bool BurnImagePage::OnCommand(int id, int code, HWND control) {
    if (code == CBN_SELCHANGE && control == images_.box()) {
        images_.OnSelChange();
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
    const Drive recorder = recorderOf(host_);
    // Both checks come before the disk is woken, so a press that can't succeed is answered at
    // once.
    if (!recorder) return void(host_.messageBox(host_.hubText(hub_text::kNoDriveChosen)));
    if (image.empty()) return host_.panes().showError({host_.ownText(text::kNoImageChosen)});
    // The recording starts from the second function, perhaps after record() has returned, so both
    // hold copies of what they need.
    onceAwake([image] { return plugin::wakeFile(image); },
              [=, this](bool goesOn) {
                  // Puts the plan for the image back on the page instead of recording.
                  if (!goesOn) return showImage();
                  // What a press would do is no matter once it was made.
                  host_.set(TPST_ActionStatus, u"");
                  recording_.StartImageRecording(image, recorder, ImageRecording::Origin::chosen);
              });
}

void BurnImagePage::OnEnd(Outcome outcome) {
    showImage();
    showRecorder();
    // An image whose recording failed or was cancelled doesn't get into the recent ones.
    if (outcome == Outcome::completed) addRecentImage(host_, recording_.image());
}

void BurnImagePage::Finish() {
    recording_.forgetBluRayKind();
}

// What there is to see

void BurnImagePage::showImage() {
    if (recording_.isRunning()) return;
    // An answer still due for the earlier choice is no longer wanted.
    facts_.drop();
    ++looks_;
    // What is known of one image says nothing of another.
    if (const std::u16string path = images_.selected(); path != image_.path) {
        // Not known yet, so describe() clears the old content and the plan asks for patience. With
        // the same path the old facts stay on the page until the new ones arrive.
        image_ = {.path = path};
        describe();
    }
    // If the disk is awake the facts are there at once; otherwise learn() is called later, and the
    // window stays usable meanwhile.
    if (const auto videoKB = askAwakeDisk(videoFolderKB(image_.path))) return learn(*videoKB);
    facts_.ask(videoFolderKB(image_.path), std::bind_front(&BurnImagePage::learn, this));
}

void BurnImagePage::learn(LONG videoKB) {
    // If showImage() runs during factsOf(), looks_ goes from 5 to 6, say, and this result is
    // dropped. That is why the facts go into a local first and not straight into image_.
    const int look = looks_;
    ChosenImage image = factsOf(inspector_, image_.path, videoKB);
    // While its disk took its time, the user may have chosen another.
    if (look != looks_) return;
    image_ = std::move(image);
    imageWatch_.follow(image_.path, image_.isReady(), image_.culprit);
    describe();
}

void BurnImagePage::describe() const {
    showInGauge(host_, recorderOf(host_), image_.space);
    const std::u16string content = image_.isReady() ? describeContent(host_, image_.content) : u"";
    // Before the look is over, and without a choice, there is neither content nor a problem to
    // show.
    const bool isUseless = image_.isKnown && !image_.isReady() && !image_.path.empty();
    const std::u16string problem =
        isUseless ? plugin::imageTrouble(host_, image_.culprit, image_.path) : u"";
    showContent(host_, u"burnimagejob.image.text", u"burnimagejob.problem.text", content, problem);
    showPlan();
}

void BurnImagePage::showPlan() const {
    host_.set(TPST_ActionStatus, host_.get(TPBT_Running) ? u"" : plan());
}

std::u16string BurnImagePage::plan() const {
    // The order matters: each answer takes for granted that the ones above it don't apply. An
    // empty path too counts as unknown until learn() has run.
    if (!image_.isKnown) return host_.hubText(hub_text::kPleaseWait);
    if (image_.path.empty()) return host_.ownText(text::kChooseOriginal);
    if (!image_.isReady()) return host_.ownText(text::kChooseOtherImage);
    const Drive recorder = recorderOf(host_);
    if (!recorder) return host_.hubText(hub_text::kDriveUnplugged);
    // Not empty while another task has to finish with this recorder first.
    const std::u16string wait = plugin::startsAfterOther(host_, recorder.get());
    if (!wait.empty()) return wait;
    return host_.ownText(text::kWillRecord,
                         describeSize(host_, image_.content.type, image_.content.kilobytes));
}

void BurnImagePage::showRecorder() const {
    const ComboBox recorders(host_.control(u"burnimagejob.drive.combobox"));
    // With a single recorder there is nothing to choose.
    EnableWindow(recorders, recorders.count() > 1);
    // If there are just recorders that write image files, the text about the new file replaces the
    // drive list and the disc.
    const bool onlyImages = hasOnlyImages();
    for (const auto* id :
         {u"burnimagejob.drive.combobox", u"burnimagejob.disc.text", u"burnimagejob.step3.text"})
        plugin::setVisible(host_.control(id), !onlyImages);
    plugin::setVisible(host_.control(u"burnimagejob.target.text"), onlyImages);
    // The labels and the disc's description stay as they were while a recording runs.
    if (recording_.isRunning()) return;
    tray_.label();
    nameDriveBox(host_, u"burnimagejob.step2.text", recorderOf(host_), text::kBurnImageStep2);
    SetWindowText(host_.control(u"burnimagejob.disc.text"),
                  describeTarget(host_, recorderOf(host_)));
    SetWindowText(host_.control(u"burnimagejob.target.text"), describeNewImage(host_));
}

}  // namespace tovan::caddeck
