#include "plugins/copy/save_image/save_image_page.h"

#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/window/input.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/places.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

SaveImagePage::SaveImagePage(std::u16string_view taskWindowName)
    : CopyTaskUIBase(taskWindowName),
      box_(host_.control(u"saveimagejob.drive.combobox")),
      image_(host_, u"saveimagejob.image.edit", box_),
      tray_(host_, u"saveimagejob.eject.btn", TrayButton::Role::source, trayWords(host_),
            [this] { return source(); }),
      target_(host_, [this] { refresh(); }),
      saving_(host_, std::bind_front(&SaveImagePage::OnEnd, this)),
      watch_([this] { OnDrivesChanged(); }) {
    host_.set(TPLT_BitbudgetStyle, BBST_Default);
    host_.set(TPLT_DestSelStyle, DSST_Browse);
}

void SaveImagePage::setSeen(bool isSeen) {
    original_.setSeen(isSeen);
    if (!isSeen) return;
    target_.path().empty() ? target_.renew() : target_.follow();
    refresh();
}

void SaveImagePage::OnDrivesChanged() {
    target_.follow();
    refresh();
}

void SaveImagePage::OnDestinationChanged() {
    if (equalIgnoringCase(host_.get(TPST_CurrentPath), drive_box::kBrowsePath)) browse();
}

bool SaveImagePage::OnCommand(int id, int code, HWND) {
    if (code == CBN_SELCHANGE) {
        refresh();
    } else if (id == command::kBrowse) {
        browse();
    } else if (id == command::kSourceTray) {
        if (plugin::isSimulated(source().get()))
            original_.choose();
        else
            tray_.press();
        refresh();
    } else {
        return false;
    }
    return true;
}

void SaveImagePage::browse() {
    target_.browse();
    refresh();
    SetFocus(host_.control(u"saveimagejob.browse.btn"));
}

void SaveImagePage::Go() {
    if (!original_.require(source())) return refresh();
    const auto path = std::make_shared<std::u16string>();
    onceAwake(
        [path, find = target_.findFreePath()] {
            *path = find();
            return plugin::CanWriteToFolder(parentFolder(*path));
        },
        [this, path, shown = discIn(source())](bool goesOn) {
            if (goesOn && original_.putIn(source(), shown)) {
                target_.use(*path);
                saving_.start(source(), target_.path(), target_.type());
            }
            refresh();
        });
}

void SaveImagePage::OnEnd(Outcome outcome) {
    outcome == Outcome::completed ? target_.useUp() : target_.renew();
    refresh();
}

void SaveImagePage::Finish() {
    target_.renew();
    refresh();
}

void SaveImagePage::refresh() {
    EnableWindow(box_, box_.count() > 1);
    if (host_.get(TPBT_Running)) return host_.set(TPST_ActionStatus, u"");
    tray_.label();
    original_.follow(source());
    const DiscSummary original = original_.summary(source());
    const bool isIso = target_.type() == FIT_ISO;
    nameDriveBox(host_, u"saveimagejob.step1.text", source(), text::kSaveImageStep1);
    const bool onlyImages = hasOnlyImages();
    image_.show(onlyImages, original.image);
    showContent(host_, u"saveimagejob.disc.text", u"saveimagejob.problem.text",
                onlyImages ? original.line : original.lineWithImage(), original.problem);
    SetWindowText(host_.control(u"saveimagejob.step3.text"),
                  host_.ownText(isIso              ? text::kIsoNote
                                : original.fitsIso ? text::kSaveImageStep3
                                                   : text::kOnlyGiNote));
    host_.set(TPST_ActionStatus, plan(original));
}

std::u16string SaveImagePage::plan(const DiscSummary& original) const {
    if (!target_.isConnected()) return host_.hubText(hub_text::kDestinationDisconnected);
    const bool isIso = target_.type() == FIT_ISO;
    if (isIso && !original.fitsIso) return host_.ownText(text::kOnlyAsGi);
    const std::u16string obstacle = obstacleTo(host_, original, source());
    if (!obstacle.empty()) return obstacle;
    return host_.ownText(text::kWillSave, isIso ? u"ISO" : u"GI");
}

}  // namespace tovan::caddeck
