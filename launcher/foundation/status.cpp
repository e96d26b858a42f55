#include "launcher/foundation/status.h"

#include <algorithm>

#include "launcher/foundation/error_messages.h"
#include "platform/base/time.h"

namespace tovan::launcher {
namespace {

std::int64_t orNow(std::int64_t time) {
    return time != 0 ? time : GetTickCount();
}

int percent(std::int64_t part, std::int64_t whole) {
    return static_cast<int>(100.0 * static_cast<double>(part) / static_cast<double>(whole));
}

}  // namespace

void TovanStatus::Update() {
    if (parent_) parent_->Update();
}

void TovanStatus::Yield() {
    if (parent_) parent_->Yield();
}

void TovanStatus::Reset() {
    run_ = {};
    Update();
    if (linked_) linked_->Reset();
}

void TovanStatus::SetError(const ErrorRecord& error) {
    SetStatusText(CErrorMessageFinder().GetMessage(error.code, error.domain, error.text),
                  error.domain, error.code);
}

void TovanStatus::SetStatusText(std::u16string_view text, std::optional<ErrorDomain> domain,
                                int code) {
    if (text == run_.text) return;
    run_.text = text;
    domain_ = domain;
    code_ = code;
    updateOrCancel();
}

void TovanStatus::SetTotal(std::int64_t total) {
    run_.total = total;
    run_.current = run_.markValue = 0;
    SetStartTime(0);
}

void TovanStatus::SetCurrent(std::int64_t current) {
    run_.current = current;
    SetUpdateTime(0);
    updateOrCancel();
}

int TovanStatus::GetPercentDone() const {
    if (run_.duration != 0) return percent(std::min(elapsed(), run_.duration), run_.duration);
    return run_.total == 0 ? 0 : percent(run_.current, run_.total);
}

void TovanStatus::SetStartTime(std::int64_t time) {
    run_.startTime = run_.markTime = run_.updateTime = orNow(time);
}

void TovanStatus::SetUpdateTime(std::int64_t time) {
    run_.updateTime = orNow(time);
}

void TovanStatus::SetMarkTime(std::int64_t time) {
    run_.markTime = orNow(time);
}

void TovanStatus::Mark() {
    SetMarkTime(run_.updateTime);
    SetMarkValue(run_.current);
}

void TovanStatus::FinishTimedProgress() {
    constexpr int kSteps = 10;
    constexpr DWORD kStepTime = 250;
    constexpr DWORD kPause = 1000;
    const std::int64_t step = std::max<std::int64_t>((run_.duration - elapsed()) / kSteps, 1);
    // Once the duration is down to the time that has passed, there is nothing more to see.
    while (run_.duration > std::max<std::int64_t>(elapsed(), 1)) {
        SetExpectedDuration(std::max<std::int64_t>(run_.duration - step, 1));
        Update();
        Sleep(kStepTime);
    }
    Sleep(kPause);
}

void TovanStatus::SetCancelled(bool cancelled) {
    run_.isCancelled = cancelled;
    if (parent_) parent_->SetCancelled(cancelled);
}

void TovanStatus::updateOrCancel() {
    try {
        Update();
    } catch (const CancelException&) {
        if (run_.ignoresCancel) return;
        run_.isCancelled = true;
        throw;
    } catch (const BR_X& error) {
        if (run_.ignoresCancel) return;
        if (error.GetCode() == kCancelled) run_.isCancelled = true;
        throw;
    }
}

std::int64_t TovanStatus::elapsed() const {
    return static_cast<DWORD>(GetTickCount() - run_.startTime);
}

}  // namespace tovan::launcher
