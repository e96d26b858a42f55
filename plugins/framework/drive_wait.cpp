#include "plugins/framework/drive_wait.h"

#include "launcher/hubapi/interfaces/pane_flags.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::plugin {
namespace {

ProgressText textFor(const PluginHost& host, IUnknown* drive) {
    return isSimulated(drive) ? waitingFor(host, imagePlace(drive))
                              : ProgressText{host.hubText(hub_text::kPleaseWait)};
}

}  // namespace

DriveWait::DriveWait(const TaskHost& host, IUnknown* drive, std::function<void()> cancel)
    : host_(host), text_(textFor(host, drive)), cancel_(std::move(cancel)) {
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

}  // namespace tovan::plugin
