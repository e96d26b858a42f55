#include "launcher/frames/mini/mini_panes.h"

#include <algorithm>

#include "launcher/core/config/config.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/run_status.h"
#include "launcher/frames/shown_window.h"
#include "launcher/hubapi/hub_panes.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "launcher/hubapi/labels/disc_labeler.h"
#include "launcher/skin/xml_window.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/controls/progress_bar.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kCompleteIcon = u"miniCompleteIco.simg";
constexpr std::u16string_view kLabelerButton = u"miniCompleteLabeler.btn";

/// Without empty lines, for which there is no room.
std::u16string outcomeOf(const HubCompletePane& complete) {
    std::u16string text = complete.GetString(complete_prop::kText);
    const auto bothBreak = [](char16_t a, char16_t b) { return a == u'\n' && b == u'\n'; };
    text.erase(std::ranges::unique(text, bothBreak).begin(), text.end());
    return text.empty() ? LoadResString(text::kMiniComplete) : text;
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
    changeText(title_, progress
                           ? activityText(*progress, progress->GetString(progress_prop::kTitle))
                           : u"");
    changeText(timeLeft_,
               progress ? timeLeftText(progress->GetLong(progress_prop::kSecondsRemaining)) : u"");
    ProgressBar(bar_).setPos(std::max<LONG>(percent, 0));
    presentWindow(bar_, percent >= 0);
    presentWindow(cancelButton_, progress, progress && mayCancel(*progress));
    for (const HWND part : {title_, timeLeft_}) presentWindow(part, progress);
}

MiniCompletion::MiniCompletion(const XMLWindow& view)
    : doneButton_(childWindow(view, u"miniCompleteDone.btn")),
      text_(view.FindChildWindow(u"miniCompleteText.stxt")),
      icon_(childWindow(view, kCompleteIcon)),
      warningIcon_(childWindow(view, u"miniCompleteWarning.simg")),
      labelerButton_(view.FindChildWindow(kLabelerButton)),
      makeAnotherButton_(view.FindChildWindow(u"miniCompleteMakeAnother.btn")) {
    SetWindowText(doneButton_, StripMenuAccelerator(GetWindowText(doneButton_)));
    if (labelerButton_) {
        labelerButton_->SetToolTipText(
            FormatMessage(LoadResString(text::kMakeLabel), {Config::GetBrandName()}));
    }
}

void MiniCompletion::show(const HubCompletePane* complete) const {
    const LONG flags = complete ? complete->GetLong(complete_prop::kFlags) : 0;
    const bool labeler =
        labelerButton_ && flags & CFT_ShowDiscLabeler && CreateDiscLabeler()->IsInstalled();
    presentWindow(doneButton_, complete);
    presentWindow(icon_, complete && !(flags & CFT_Incomplete));
    presentWindow(warningIcon_, flags & CFT_Incomplete);
    if (text_) presentWindow(*text_, complete);
    if (text_ && complete) {
        const std::u16string outcome = outcomeOf(*complete);
        changeText(*text_, outcome);
        // A long one is cut off.
        text_->SetToolTipText(outcome);
    }
    if (labelerButton_) presentWindow(*labelerButton_, labeler);
    if (!makeAnotherButton_) return;
    makeAnotherButton_->bind(XMLWindow::kLeft, labeler ? kLabelerButton : kCompleteIcon,
                             makeAnotherButton_->offset(XMLWindow::kLeft));
    presentWindow(*makeAnotherButton_, flags & CFT_ShowMakeAnother);
}

}  // namespace tovan::launcher
