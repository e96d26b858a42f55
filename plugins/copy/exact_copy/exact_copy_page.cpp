#include "plugins/copy/exact_copy/exact_copy_page.h"

#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "plugins/copy/resource_ids.h"

namespace tovan::caddeck {

ExactCopyPage::ExactCopyPage(std::u16string_view taskWindowName)
    : CopyTaskUIBase(taskWindowName),
      drives_(host_),
      flow_(host_,
            {.beforeCopy = [this](const Drive& source) { script_.RunCopyScript(pathOf(source)); },
             .ended = [this](Outcome) { refresh(); }}),
      watch_([this] { OnDrivesChanged(); }) {
    host_.set(TPLT_CustomBitbudgetIcon, BBIT_Normal);
    refresh();
}

// From the launcher and the window

void ExactCopyPage::setSeen(bool isSeen) {
    original_.setSeen(isSeen);
    if (isSeen) refresh();
}

void ExactCopyPage::OnMiniMode(bool isMini) {
    drives_.setMiniMode(isMini);
    refresh();
}

bool ExactCopyPage::OnCommand(int id, int code, HWND) {
    if (code == CBN_SELCHANGE) {
        refresh();
    } else if (id == command::kSourceTray) {
        chooseOriginal();
    } else if (id == command::kDestinationTray) {
        drives_.recorderTray().press();
    } else if (id == command::kNewProject) {
        NewProject();
    } else if (id == command::kChooseScript) {
        script_.choose();
    } else {
        return false;
    }
    return true;
}

bool ExactCopyPage::OnToolTipGetText(NMTTDISPINFO& request) const {
    return drives_.sourceTray().answer(request) || drives_.recorderTray().answer(request);
}

// Commands

void ExactCopyPage::Go() {
    flow_.Finish();
    original_.require(drives_.source()) ? again() : refresh();
}

void ExactCopyPage::again() {
    const Drive source = drives_.source();
    const Drive recorder = drives_.recorder();
    // What the form needs, or when the copy could start, is no matter once it has been started.
    host_.set(TPST_ActionStatus, u"");
    if (source && recorder && !flow_.staged().hasImage()) {
        if (!original_.putIn(source, discIn(source), {plugin::placeOf(host_, recorder.get())},
                             flow_.copied()))
            return refresh();
        const DiscSummary original = original_.summary(source);
        if (const auto tooLarge = tooLargeForImage(host_, recorder, original.space)) {
            host_.ui().UnusePaths();
            return host_.panes().showError(*tooLarge);
        }
        // It stays as it is until the original has been read.
        showGauge(original);
        copied_ = original.space;
    }
    refresh();
    host_.set(TPST_ActionStatus, u"");
    flow_.start(source, recorder);
    refresh();
}

void ExactCopyPage::Finish() {
    flow_.Finish();
    refresh();
}

void ExactCopyPage::makeLabel() {
    if (const auto labeler = host_.service<IHubDiscLabeler>())
        flow_.label().launch(host_, *labeler);
}

std::u16string_view ExactCopyPage::tutorial() const {
    return driveCount() > 1 ? u"Exact_copy2.htm" : u"Exact_copy1.htm";
}

void ExactCopyPage::chooseOriginal() {
    if (plugin::isSimulated(drives_.source().get()))
        original_.choose();
    else
        drives_.sourceTray().press();
    refresh();
}

void ExactCopyPage::NewProject() {
    if (host_.get(TPBT_Running)) return;
    flow_.Finish();
    original_.forget();
    drives_.selectFirst();
    script_.clear();
    refresh();
}

// What there is to see

void ExactCopyPage::refresh() {
    drives_.layOut();
    host_.set(TPBT_ShowMiniOpenFile, plugin::isSimulated(drives_.source().get()));
    // The original has left the drive: what is in there now is for its copy.
    if (flow_.staged().hasImage()) showInGauge(host_, drives_.recorder(), copied_);
    const bool isCovered = host_.panes().showsProgress() || host_.panes().showsComplete();
    // What is said belongs to the run and its result; the original may be out already.
    if (isCovered || flow_.staged().hasImage()) return host_.set(TPST_ActionStatus, u"");
    original_.follow(drives_.source());
    const DiscSummary original = original_.summary(drives_.source());
    // It may ask something above the form.
    const bool isRunning = host_.get(TPBT_Running);
    if (!isRunning) showGauge(original);
    drives_.describe(original);
    host_.set(TPST_ActionStatus, isRunning ? u"" : plan(original));
}

void ExactCopyPage::showGauge(const DiscSummary& original) const {
    // It names the recorder, and is about what is in there, or about the new image.
    if (hasOnlyImages() || !drives_.isOneDrive())
        return showInGauge(host_, drives_.recorder(), original.space);
    host_.set(TPLT_BitbudgetStyle, BBST_Custom);
    host_.set(TPST_CustomBitbudgetTitle, original.title);
    host_.set(TPST_CustomBitbudgetText, original.text);
    host_.set(TPLT_CustomBitbudgetPercent, original.percent);
}

std::u16string ExactCopyPage::plan(const DiscSummary& original) const {
    if (tooLargeForImage(host_, drives_.recorder(), original.space))
        return host_.ownText(text::kTooLargeForImage);
    const std::u16string obstacle =
        obstacleTo(host_, original, drives_.source(), drives_.recorder());
    if (!obstacle.empty()) return obstacle;
    if (!drives_.recorder()) return host_.hubText(hub_text::kDriveUnplugged);
    if (hasOnlyImages()) return host_.ownText(text::kWillCopyImage);
    return host_.ownText(flow_.goesThroughImage(drives_.source(), drives_.recorder())
                             ? text::kWillCopyStaged
                             : text::kWillCopyDirectly);
}

}  // namespace tovan::caddeck
