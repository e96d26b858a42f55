/*
 * Says what a task waits for at a drive, and has the drive look for its disc while a pane offers
 * to give up. Copies of a stop_source share one state, so the pane's copy stops the call that
 * holds the token.
 */
#include "plugins/framework/drive_wait.h"

#include "engine/interfaces/await_disc.h"
#include "engine/interfaces/task_errors.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::plugin {

ProgressText waitingForDrive(const PluginHost& host, IUnknown* drive) {
    return isSimulated(drive) ? waitingFor(host, imagePlace(drive))
                              : ProgressText{host.hubText(hub_text::kWaitingForDrive)};
}

std::optional<Failure> awaitDisc(const TaskHost& host, IUnknown* drive) {
    std::stop_source stop;
    const WaitingPane pane(
        host, [&] { return waitingForDrive(host, drive); },
        [stop]() mutable { stop.request_stop(); });
    const HRESULT found = ComPtr(drive).query<IAwaitDiscQv>()->AwaitDisc(stop.get_token());
    if (found == task_error::noAnswer) return silentDrive(host, drive);
    // Any other result, a failure too, lets the caller go on.
    return found == E_ABORT ? std::optional(Failure::givenUp()) : std::nullopt;
}

}  // namespace tovan::plugin
