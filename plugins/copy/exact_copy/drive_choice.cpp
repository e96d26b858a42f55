#include "plugins/copy/exact_copy/drive_choice.h"

#include "launcher/hubapi/interfaces/added_properties.h"
#include "platform/system/shown_path.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/controls.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

using plugin::setVisible;

DriveChoice::DriveChoice(const TaskHost& host)
    : host_(host),
      full_{ComboBox(host.control(u"exactcopy.source.drive.combobox")),
            ComboBox(host.control(u"exactcopy.dest.drive.combobox"))},
      mini_{ComboBox(host.control(u"exactcopymini.source.drive.combobox")),
            ComboBox(host.control(u"exactcopymini.dest.drive.combobox"))},
      image_(host, u"exactcopy.source.image.edit", full_.source),
      sourceTray_(host, u"exactcopy.source.eject.button", TrayButton::Role::source, trayWords(host),
                  [this] { return source(); }),
      recorderTray_(host, u"exactcopy.dest.eject.button", TrayButton::Role::destination,
                    trayWords(host), [this] { return recorder(); }) {}

std::u16string DriveChoice::sourcePath() const {
    return plugin::pathInRow(shown().source, shown().source.selected());
}

bool DriveChoice::isOneDrive() const {
    return sourcePath() == host_.get(TPST_CurrentPath);
}

std::u16string DriveChoice::planWithOneDrive() const {
    return plugin::isSimulated(source().get())
               ? describeNewImage(host_)
               : host_.ownText(text::kCopyStep2OneDrive, host_.appName());
}

void DriveChoice::layOut() const {
    // The boxes also list what was chosen and is unplugged.
    const bool isSingle = std::max(shown().source.count(), shown().recorder.count()) < 2;
    EnableWindow(shown().source, shown().source.count() > 1);
    EnableWindow(shown().recorder, shown().recorder.count() > 1);
    setVisible(shown().recorder, !isSingle);
    // The launcher keeps the controls of the other mode out of sight.
    isMini_ ? layOutMini(isSingle) : layOutFull(isSingle);
}

void DriveChoice::layOutFull(bool isSingle) const {
    nameDriveBox(host_, u"exactcopy.step1.text", source(), text::kCopyStep1);
    nameDriveBox(host_, u"exactcopy.step2.2drive.text", recorder(), text::kCopyStep2);
    const HWND plan = host_.control(u"exactcopy.step2.1drive.text");
    SetWindowText(plan, planWithOneDrive());
    setVisible(plan, isSingle);
    for (const auto* id : {u"exactcopy.dest.eject.button", u"exactcopy.dest.disc.text",
                           u"exactcopy.step3.text", u"exactcopy.newProject.button"}) {
        setVisible(host_.control(id), !isSingle);
    }
    for (const auto* id : {u"exactcopy.script.text", u"exactcopy.script.button"}) {
        plugin::offerControl(host_.control(id), false);
    }
    sourceTray_.label();
    if (!isSingle) recorderTray_.label();
}

void DriveChoice::describe(const DiscSummary& original) {
    const bool onlyImages = hasOnlyImages();
    const std::u16string content = onlyImages ? original.line : original.lineWithImage();
    const HWND miniImage = host_.control(u"exactcopymini.source.image.text");
    if (isMini_) {
        setVisible(shown().source, !onlyImages);
        setVisible(miniImage, onlyImages);
    } else {
        image_.show(onlyImages, original.image);
        showContent(host_, u"exactcopy.source.disc.text", u"exactcopy.problem.text", content,
                    original.problem);
    }
    SetWindowText(miniImage, original.image.empty() ? original.title : shownPath(original.image));
    const std::u16string obstacle = obstacleInMini(original);
    SetWindowText(host_.control(u"exactcopymini.source.disc.text"),
                  obstacle.empty() ? content : obstacle);
    SetWindowText(host_.control(u"exactcopy.dest.disc.text"),
                  isOneDrive() ? planWithOneDrive() : describeTarget(host_, recorder()));
}

std::u16string DriveChoice::obstacleInMini(const DiscSummary& original) const {
    if (!original.problem.empty()) return host_.ownText(text::kChooseOtherImage);
    if (!host_.get(kIsOverfull)) return {};
    const std::u16string own = host_.get(kOverfullStatus);
    return own.empty() ? host_.hubText(hub_text::kTooLargeForDisc) : own;
}

void DriveChoice::layOutMini(bool isSingle) const {
    setVisible(host_.control(u"exactcopymini.dest.text"), !isSingle);
}

void DriveChoice::setMiniMode(bool isMini) {
    const std::u16string source = sourcePath();
    isMini_ = isMini;
    plugin::selectPath(shown().source, source);
}

void DriveChoice::selectFirst() const {
    shown().source.select(0);
    host_.set(TPST_CurrentPath, plugin::pathInRow(shown().recorder, 0));
}

}  // namespace tovan::caddeck
