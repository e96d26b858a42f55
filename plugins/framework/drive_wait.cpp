#include "plugins/framework/drive_wait.h"

#include "engine/interfaces/await_disc.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::plugin {

ProgressText waitingForDrive(const PluginHost& host, IUnknown* drive) {
    return isSimulated(drive) ? waitingFor(host, imagePlace(drive))
                              : ProgressText{host.hubText(hub_text::kPleaseWait)};
}

DriveWait::DriveWait(const TaskHost& host, IUnknown* drive, std::function<void()> cancel)
    : host_(host), text_(waitingForDrive(host, drive)), cancel_(std::move(cancel)) {
    tellLater();
}

DriveWait::~DriveWait() {
    if (host_.panes().stopRule() == PSFT_HasNotBegun) host_.panes().setStopRule(PSFT_Default);
}

void DriveWait::tellLater() {
    constexpr DWORD kUnnoticed = 300;
    clock_.later(kUnnoticed, [this] {
        host_.panes().showProgress(text_, 0, 0);
        host_.panes().setStopRule(PSFT_HasNotBegun);
        host_.panes().isAborted() ? cancel_() : tellLater();
    });
}

std::optional<Failure> awaitDisc(const TaskHost& host, IUnknown* drive) {
    std::stop_source stop;
    const WaitingPane pane(
        host, [&] { return waitingForDrive(host, drive); },
        [stop]() mutable { stop.request_stop(); });
    const HRESULT found = ComPtr(drive).query<IAwaitDiscQv>()->AwaitDisc(stop.get_token());
    if (found == task_error::noAnswer) return silentDrive(host, drive);
    return found == E_ABORT ? std::optional(Failure::givenUp()) : std::nullopt;
}

}  // namespace tovan::plugin
