#include "plugins/framework/disk_question.h"

namespace tovan::plugin {

void DiskQuestion::begin(std::function<void()> givenUp) {
    // A disk that is awake answers before anybody could read a pane.
    constexpr DWORD kUnnoticed = 300;
    givenUp_ = std::move(givenUp);
    clock_.emplace().later(kUnnoticed, [this] { showThatItWaits(); });
}

void DiskQuestion::end() {
    clock_.reset();
    if (std::exchange(isShown_, false)) host_.panes().hide();
}

void DiskQuestion::giveUpAfter(DWORD milliseconds, std::function<void()> tooLate) {
    clock_->later(milliseconds, [this, tooLate = std::move(tooLate)] {
        disks_.drop();
        end();
        tooLate();
    });
}

void DiskQuestion::drop() {
    disks_.drop();
    clock_.reset();
    isShown_ = false;
}

void DiskQuestion::showThatItWaits() {
    constexpr DWORD kPollInterval = 100;
    if (!std::exchange(isShown_, true)) {
        host_.panes().showProgress(
            {host_.hubText(hub_text::kReachingFiles), host_.hubText(hub_text::kDiskMaySleep)});
        // Nothing has begun that could be lost.
        host_.panes().progress().put_Flags(PSFT_DontShowCancelPrompt);
    }
    if (!host_.panes().isAborted())
        return clock_->later(kPollInterval, [this] { showThatItWaits(); });
    disks_.drop();
    end();
    const auto givenUp = std::move(givenUp_);
    givenUp();
}

}  // namespace tovan::plugin
