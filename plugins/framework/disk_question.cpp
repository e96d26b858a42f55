#include "plugins/framework/disk_question.h"

#include "platform/base/text.h"
#include "platform/system/shown_path.h"

namespace tovan::plugin {
namespace {

// Texts of the launcher
constexpr int kReachingPlace = 41847;  ///< %1: a file or folder
constexpr int kItsDiskMaySleep = 41848;

}  // namespace

ProgressText waitingFor(const PluginHost& host, std::u16string_view path) {
    if (path.empty())
        return {host.hubText(hub_text::kReachingFiles), host.hubText(hub_text::kDiskMaySleep)};
    return {host.hubText(kReachingPlace, shownPath(path)), host.hubText(kItsDiskMaySleep)};
}

// The question

void DiskQuestion::begin(std::u16string path, std::function<void()> givenUp) {
    // A disk that is awake answers before anybody could read a pane.
    constexpr DWORD kUnnoticed = 300;
    place_ = std::make_shared<LookedAt>(std::move(path));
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
    const std::u16string place = place_->path();
    ProgressText text = waitingFor(host_, place);
    if (note_) text.details = joined({text.details, note_(place)}, u"\n");
    host_.panes().showProgress(text);
    // Nothing has begun that could be lost.
    if (host_.panes().showsProgress() && !std::exchange(isShown_, true))
        host_.panes().progress().put_Flags(PSFT_DontShowCancelPrompt);
    if (!host_.panes().isAborted())
        return clock_->later(kPollInterval, [this] { showThatItWaits(); });
    disks_.drop();
    end();
    const auto givenUp = std::move(givenUp_);
    givenUp();
}

}  // namespace tovan::plugin
