/*
 * Shows what a task waits for once 300 ms have passed, then renews the text every 100 ms until the
 * user gives up or the object ends.
 */
#include "plugins/framework/waiting_pane.h"

#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/window/message_loop.h"

namespace tovan::plugin {

WaitingPane::WaitingPane(const TaskHost& host, Text text, std::function<void()> givenUp)
    : host_(host), text_(std::move(text)), givenUp_(std::move(givenUp)) {
    constexpr DWORD kUnnoticed = 300;
    clock_.later(kUnnoticed, [this] { show(); });
}

WaitingPane::~WaitingPane() {
    if (!isShown_) return;
    // A pane that is to stay up gets a neutral text, or it would go on naming a wait that is over.
    if (host_.panes().isKeptUp())
        host_.panes().showProgress({host_.phrased(host_.hubText(hub_text::kPleaseWait))});
    else
        host_.panes().hide();
}

void WaitingPane::show() {
    constexpr DWORD kPollInterval = 100;
    host_.panes().showProgress(text_());
    isShown_ = host_.panes().showsProgress();
    // In the middle of a run, that has said what it leaves.
    if (host_.panes().stopRule() == PSFT_Default) host_.panes().setStopRule(PSFT_HasNotBegun);
    if (!isGivenUp()) return clock_.later(kPollInterval, [this] { show(); });
    // The call may destroy this object and `givenUp_` with it, so a local copy runs and no member
    // is used afterwards.
    const auto givenUp = givenUp_;
    givenUp();
}

void awaitAnswer(const TaskHost& host, const std::function<bool()>& hasAnswered) {
    constexpr DWORD kPollInterval = 50;
    // An abort counts only while progress is shown.
    const auto isGivenUp = [&] { return host.panes().showsProgress() && host.panes().isAborted(); };
    while (!hasAnswered() && !isGivenUp() && MessageLoop::pump(kPollInterval)) continue;
}

}  // namespace tovan::plugin
