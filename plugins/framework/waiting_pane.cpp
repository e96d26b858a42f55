#include "plugins/framework/waiting_pane.h"

namespace tovan::plugin {

WaitingPane::WaitingPane(const TaskHost& host, Text text, std::function<void()> givenUp)
    : host_(host), text_(std::move(text)), givenUp_(std::move(givenUp)) {
    constexpr DWORD kUnnoticed = 300;
    clock_.later(kUnnoticed, [this] { show(); });
}

WaitingPane::~WaitingPane() {
    if (isShown_) host_.panes().hide();
}

void WaitingPane::show() {
    constexpr DWORD kPollInterval = 100;
    host_.panes().showProgress(text_());
    // Nothing has begun that could be lost.
    if (host_.panes().showsProgress() && !std::exchange(isShown_, true))
        host_.panes().progress().put_Flags(PSFT_DontShowCancelPrompt);
    if (!isGivenUp()) return clock_.later(kPollInterval, [this] { show(); });
    const auto givenUp = givenUp_;
    givenUp();
}

}  // namespace tovan::plugin
