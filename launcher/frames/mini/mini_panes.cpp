/*
 * Puts a task's progress or its result on the controls of the mini view. Both classes look their
 * controls up once, when constructed, so the view's children have to exist by then. After that,
 * each call of show reads the pane's properties anew and sets texts and visibility from them. A
 * result goes from textOf to showText, which fits the headline first and then gives the details
 * what height is left.
 */
#include "launcher/frames/mini/mini_panes.h"

#include <algorithm>
#include <ranges>

#include "launcher/controls/shown_window.h"
#include "launcher/controls/static_text.h"
#include "launcher/core/config/config.h"
#include "launcher/core/task_objects/hub_panes.h"
#include "launcher/core/tasks/outcome.h"
#include "launcher/core/tasks/outcome_text.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/run_status.h"
#include "launcher/hubapi/labels/disc_labeler.h"
#include "launcher/skin/xml_window.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/controls/progress_bar.h"

namespace tovan::launcher {
namespace {

OutcomeText textOf(const HubCompletePane& complete) {
    const std::u16string text = complete.GetString(complete_prop::kText);
    return outcomeText(text.empty() ? LoadResString(text::kMiniComplete) : text);
}

/// As many lines as the label has room for. The last ones say where the result is.
std::u16string lastLines(std::u16string_view text, const TovanStaticText& label) {
    std::u16string shown;
    // Builds the text from the end upwards and stops at the first line that makes it too tall.
    // With lines A, B, C and room for two, it tries C, then B and C, then all three, and keeps B
    // and C. While nothing is kept the height isn't checked, so a label too low for one line still
    // gets one.
    for (const std::u16string_view line : split(text, u"\r\n") | std::views::reverse) {
        std::u16string more(line);
        if (!shown.empty()) more += u'\n' + shown;
        if (label.heightFor(more) > label.GetRect().height() && !shown.empty()) break;
        shown = std::move(more);
    }
    return shown;
}

}  // namespace

MiniProgress::MiniProgress(const XMLWindow& view)
    : cancelButton_(childWindow(view, u"miniCancelAction.btn")),
      bar_(childWindow(view, u"miniProgress.pbar")),
      title_(childWindow(view, u"miniProgressTitle.stxt")),
      timeLeft_(childWindow(view, u"miniProgressTimeLeft.stxt")) {}

void MiniProgress::show(const HubProgressPane* progress) const {
    // Negative while nobody knows how far it has come.
    const LONG percent = progress ? progress->GetLong(progress_prop::kPercent) : -1;
    changeText(title_, progress ? activityText(*progress) : u"");
    changeText(timeLeft_, progress ? timeLeftText(progress->secondsLeft()) : u"");
    ProgressBar(bar_).setPos(std::max<LONG>(percent, 0));
    presentWindow(bar_, percent >= 0);
    // The button is there whenever a task is in progress, but disabled if that task may not be
    // cancelled.
    presentCommand(cancelButton_, progress, progress && mayCancel(*progress));
    for (const HWND part : {title_, timeLeft_}) presentWindow(part, progress);
}

// headlineRoom_ takes the headline's layout height before showText changes it, so it stays the
// upper limit for later results. It depends on headline_ being declared, and so initialised,
// before it.
MiniCompletion::MiniCompletion(const XMLWindow& view)
    : doneButton_(childWindow(view, u"miniCompleteDone.btn")),
      headline_(view.child<TovanStaticText>(u"miniCompleteText.stxt")),
      details_(view.child<TovanStaticText>(u"miniCompleteDetails.stxt")),
      headlineRoom_(headline_ ? headline_->layoutSize().cy : 0),
      icon_(childWindow(view, u"miniCompleteIco.simg")),
      warningIcon_(childWindow(view, u"miniCompleteWarning.simg")),
      labelerButton_(view.FindChildWindow(u"miniCompleteLabeler.btn")),
      makeAnotherButton_(view.FindChildWindow(u"miniCompleteMakeAnother.btn")) {
    SetWindowText(doneButton_, StripMenuAccelerator(GetWindowText(doneButton_)));
    if (labelerButton_) {
        labelerButton_->SetToolTipText(
            FormatMessage(LoadResString(text::kMakeLabel), {Config::GetBrandName()}));
    }
}

void MiniCompletion::show(const HubCompletePane* complete) const {
    const LONG flags = complete ? complete->GetLong(complete_prop::kFlags) : 0;
    // The labeler is created last, after the button and the flag have been checked, so it isn't
    // asked for in vain.
    const bool labeler =
        labelerButton_ && flags & CFT_ShowDiscLabeler && CreateDiscLabeler()->IsInstalled();
    presentCommand(doneButton_, complete);
    const bool isWhole = outcomeOf(flags) == Outcome::complete;
    presentWindow(icon_, complete && isWhole);
    presentWindow(warningIcon_, !isWhole);
    for (TovanStaticText* const text : {headline_, details_}) {
        if (text) presentWindow(*text, complete);
    }
    if (complete) showText(textOf(*complete));
    if (labelerButton_) presentWindow(*labelerButton_, labeler);
    if (makeAnotherButton_) presentCommand(*makeAnotherButton_, flags & CFT_ShowMakeAnother);
}

void MiniCompletion::showText(const OutcomeText& outcome) const {
    if (!headline_ || !details_) return;
    changeText(*headline_, outcome.headline);
    // With room for 40 and a headline that needs 16, the height becomes 16; one that needs 60 gets
    // 40.
    headline_->setLayoutSize({headline_->layoutSize().cx,
                              std::min(headline_->heightFor(outcome.headline), headlineRoom_)});
    // This has to come before lastLines, which measures the details label by its present
    // rectangle.
    for (XMLWindow* const text : {headline_, details_}) {
        DeferredPositions positions;
        text->Reposition(positions);
    }
    changeText(*details_, lastLines(outcome.details, *details_));
    // The tooltip has the whole text, as the label may have lost its first lines.
    details_->SetToolTipText(outcome.details);
}

}  // namespace tovan::launcher
