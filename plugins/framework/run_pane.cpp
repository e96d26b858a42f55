#include "plugins/framework/run_pane.h"

#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/format.h"
#include "platform/base/time.h"
#include "plugins/framework/disk_question.h"

namespace tovan::plugin {

RunPane::RunPane(const TaskHost& host, std::function<void()> cancel)
    : host_(host), cancel_(std::move(cancel)), kept_(host.panes().keepUp()) {
    waitFor(ProgressText{host.hubText(hub_text::kPleaseWait)});
    watch();
}

RunPane::Awaited RunPane::waitFor(Awaited awaited) {
    since_ = GetTickCount();
    told_.reset();
    if (!awaited && host_.panes().stopRule() == PSFT_HasNotBegun)
        host_.panes().setStopRule(PSFT_Default);
    return std::exchange(awaited_, std::move(awaited));
}

void RunPane::showStep(const ProgressText& text, LONG percent, LONG secondsLeft,
                       std::u16string_view place) {
    constexpr DWORD kLongForAStep = 5'000;
    std::u16string step = format(u"%s %s %d", text.status, text.details, percent);
    // Before a question, it stood still for its user.
    if (waitFor(std::nullopt) || step != step_) movedAt_ = GetTickCount();
    step_ = std::move(step);
    const bool waits = !place.empty() && GetTickCount() - movedAt_ >= kLongForAStep;
    // Nobody knows how long a disk takes.
    waits ? host_.panes().showProgress(waitingFor(host_, place), percent)
          : host_.panes().showProgress(text, percent, secondsLeft);
}

void RunPane::watch() {
    constexpr DWORD kPollInterval = 100;
    if (host_.panes().isAborted()) {
        const auto cancel = cancel_;
        return cancel();
    }
    tell();
    clock_.later(kPollInterval, [this] { watch(); });
}

void RunPane::tell() {
    constexpr DWORD kUnnoticed = 300;
    const bool isDue = awaited_ && GetTickCount() - since_ >= kUnnoticed;
    if (!isDue) return;
    ProgressText text = (*awaited_)();
    // Others may say there what they wait for.
    if (told_ == text && host_.panes().showsProgress()) return;
    host_.panes().showProgress(text);
    told_ = std::move(text);
    if (host_.panes().stopRule() == PSFT_Default) host_.panes().setStopRule(PSFT_HasNotBegun);
}

}  // namespace tovan::plugin
