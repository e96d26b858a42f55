#include "launcher/dialogs/options/disc_trial.h"

#include "launcher/core/engine_values.h"
#include "launcher/core/services.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/com/activation.h"

namespace tovan::launcher {
namespace {

int verdictOf(MediaTestResult result) {
    switch (result) {
        case MTR_Good:
            return text::kMediaTestGood;
        case MTR_Slow:
            return text::kMediaTestSlow;
        case MTR_Bad:
            return text::kMediaTestBad;
        default:
            return text::kMediaTestUnknown;
    }
}

}  // namespace

DiscTrial::DiscTrial(Report report)
    : report_(std::move(report)),
      events_(this, onEvent(Events::OnInsertMedia, &DiscTrial::OnInsertMedia),
              onEvent(Events::OnComplete, &DiscTrial::OnComplete),
              onEvent(Events::OnError, &DiscTrial::OnFailed),
              onEvent(Events::OnCancelled, &DiscTrial::OnCancelled)) {}

DiscTrial::~DiscTrial() {
    if (isRunning_) cancel();
}

void DiscTrial::start(const ComPtr<Ostrel::IDriveQv>& drive) {
    ComPtr<Ostrel::IDiscQv> disc;
    if (drive) drive->get_Disc(DIT_Normal, &disc);
    if (!isSet(disc, &Ostrel::IDiscQv::get_Valid)) {
        return report_(LoadResString(text::kMediaTestNoDisc), false);
    }
    VARIANT_BOOL recordable = false;
    disc->IsMedia(NMT_DISC | NMT_BLANK | NMT_APPEND, &recordable);
    if (!recordable) return report_(LoadResString(text::kMediaTestDiscFull), false);

    const BSTR path = valueOf(drive, &Ostrel::IDriveQv::get_Path);
    if (requireTaskMgr()->FindPathOwner(path)) {
        return report_(requireTaskMgr()->whyDriveIsTaken(path), false);
    }
    isRunning_ = true;
    report_(LoadResString(text::kMediaTestRunning), true);
    if (FAILED(resultOf([&] { startTask(drive); }))) OnFailed();
}

void DiscTrial::startTask(const ComPtr<Ostrel::IDriveQv>& drive) {
    events_.unadvise();
    CheckError(CoCreateInstance(Ostrel::kDiscToolTaskQv, &tool_));
    CheckError(events_.advise(tool_.get()));
    CheckError(tool_->put_TaskType(TTT_MediaTest));

    const auto task = tool_.query<Ostrel::IDiscTaskQv>();
    CheckError(task->put_EjectWhenDone(false));
    CheckError(task->put_Drive(drive.get()));
    CheckError(task->Start(SDTT_Test));
}

void DiscTrial::stop() {
    if (!isRunning_) return;
    report_(LoadResString(text::kMediaTestStopping), true);
    cancel();
}

void DiscTrial::cancel() {
    tool_.query<Ostrel::IDiscTaskQv>()->Cancel();
}

void DiscTrial::OnInsertMedia(Ostrel::IDriveQv*, NeedMediaType, VARIANT_BOOL* cancel) {
    *cancel = true;
}

void DiscTrial::OnComplete() {
    const MediaTestResult result = valueOf(tool_, &Ostrel::IDiscToolTaskQv2::get_MediaTestResult);
    end(LoadResString(verdictOf(result)) + u' ' + LoadResString(text::kMediaTestAdvice));
}

void DiscTrial::OnFailed() {
    end(LoadResString(text::kMediaTestFailed));
}

void DiscTrial::OnCancelled() {
    end(LoadResString(text::kMediaTestStopped));
}

void DiscTrial::end(const std::u16string& status) {
    isRunning_ = false;
    report_(status, false);
}

}  // namespace tovan::launcher
