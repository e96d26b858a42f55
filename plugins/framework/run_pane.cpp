/*
 * Looks at the progress pane every 100 ms, each tick arranging the next, to notice an abort and to
 * refresh the text. Two states take turns: while awaited_ is set, tell() shows its text once the
 * wait has lasted 300 ms; after showStep() has cleared it, the steps themselves are shown, and one
 * that has not changed for five seconds is put down to the disk, if a place is known.
 */
#include "plugins/framework/run_pane.h"

#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/format.h"
#include "platform/base/time.h"
#include "plugins/framework/disk_question.h"

namespace tovan::plugin {

RunPane::RunPane(const TaskHost& host, std::function<void()> cancel,
                 std::function<std::u16string()> silentPlace)
    : host_(host),
      cancel_(std::move(cancel)),
      silentPlace_(std::move(silentPlace)),
      kept_(host.panes().keepUp()) {
    waitFor(ProgressText{host.hubText(hub_text::kPleaseWait)});
    watch();
}

RunPane::Awaited RunPane::waitFor(Awaited awaited) {
    since_ = GetTickCount();
    told_.reset();
    // Undoes only the rule that tell() sets for a wait; any other rule stays.
    if (!awaited && host_.panes().stopRule() == PSFT_HasNotBegun)
        host_.panes().setStopRule(PSFT_Default);
    return std::exchange(awaited_, std::move(awaited));
}

void RunPane::showStep(const ProgressText& text, LONG percent, LONG secondsLeft,
                       std::u16string_view place) {
    // The percentage is part of the comparison, so going from 41 to 42 counts as movement, while a
    // new estimate of secondsLeft alone does not.
    std::u16string step = format(u"%s %s %d", text.status, text.details, percent);
    // Before a question, it stood still for its user.
    if (waitFor(std::nullopt) || step != step_) movedAt_ = GetTickCount();
    step_ = std::move(step);
    percent_ = percent;
    // Nobody knows how long a disk takes.
    !place.empty() && standsStill() ? host_.panes().showProgress(waitingFor(host_, place), percent)
                                    : host_.panes().showProgress(text, percent, secondsLeft);
}

bool RunPane::standsStill() const {
    constexpr DWORD kLongForAStep = 5'000;
    // The unsigned subtraction gives the right span even when the tick count wraps in between.
    return GetTickCount() - movedAt_ >= kLongForAStep;
}

void RunPane::watch() {
    constexpr DWORD kPollInterval = 100;
    if (host_.panes().isAborted()) {
        // The call may end this object and cancel_ with it, so a copy runs and no member is
        // touched afterwards. No further tick is arranged, hence the single call.
        const auto cancel = cancel_;
        return cancel();
    }
    tell();
    clock_.later(kPollInterval, [this] { watch(); });
}

void RunPane::tell() {
    constexpr DWORD kUnnoticed = 300;
    if (!awaited_) return tellWhyItStands();
    if (GetTickCount() - since_ < kUnnoticed) return;
    ProgressText text = (*awaited_)();
    // Others may say there what they wait for.
    if (told_ == text && host_.panes().showsProgress()) return;
    host_.panes().showProgress(text);
    told_ = std::move(text);
    if (host_.panes().stopRule() == PSFT_Default) host_.panes().setStopRule(PSFT_HasNotBegun);
}

void RunPane::tellWhyItStands() {
    if (!silentPlace_ || !standsStill() || !host_.panes().showsProgress()) return;
    const std::u16string place = silentPlace_();
    if (!place.empty()) host_.panes().showProgress(waitingFor(host_, place), percent_);
}

}  // namespace tovan::plugin
