#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "launcher/foundation/errors.h"

namespace tovan::launcher {

struct ErrorRecord {
    int code;
    ErrorDomain domain;
    /// For when the message files do not know the code.
    std::u16string text;
};

/// The progress that a long operation reports. Whoever shows it overrides Update(), and cancels by
/// throwing CancelException there. Times are milliseconds of GetTickCount(); 0 stands for now.
class TovanStatus {
  public:
    /// The parent hears of every change and shares the cancel flag; `linked` is reset with this.
    explicit TovanStatus(TovanStatus* parent = nullptr, TovanStatus* linked = nullptr)
        : parent_(parent), linked_(linked) {}
    virtual ~TovanStatus() = default;

    virtual void Update();
    virtual void Yield();
    void Reset();

    void SetActive(bool active) { run_.isActive = active; }
    bool IsActive() const { return run_.isActive; }

    void SetError(const ErrorRecord& error);
    void SetStatusText(std::u16string_view text, std::optional<ErrorDomain> domain = {},
                       int code = 0);
    const std::u16string& GetStatusText() const { return run_.text; }
    std::optional<ErrorDomain> GetStatusDomain() const { return domain_; }
    int GetStatusCode() const { return code_; }

    /// Starts counting anew.
    void SetTotal(std::int64_t total);
    std::int64_t GetTotal() const { return run_.total; }
    void SetCurrent(std::int64_t current);
    std::int64_t GetCurrent() const { return run_.current; }
    int GetPercentDone() const;

    void SetStartTime(std::int64_t time);
    std::int64_t GetStartTime() const { return run_.startTime; }
    void SetUpdateTime(std::int64_t time);
    std::int64_t GetUpdateTime() const { return run_.updateTime; }

    /// Remembers the latest amount and its time, to measure a speed from.
    void Mark();
    void SetMarkValue(std::int64_t value) { run_.markValue = value; }
    std::int64_t GetMarkValue() const { return run_.markValue; }
    void SetMarkTime(std::int64_t time);
    std::int64_t GetMarkTime() const { return run_.markTime; }

    /// With a duration, progress goes by the clock and not by the amount.
    void SetExpectedDuration(std::int64_t duration) { run_.duration = duration; }
    std::int64_t GetExpectedDuration() const { return run_.duration; }
    /// Lets such a progress run out, and leaves the time to see that.
    void FinishTimedProgress();

    void SetCancelled(bool cancelled);
    bool IsCancelled() const { return run_.isCancelled || (parent_ && parent_->IsCancelled()); }
    void SetIgnoreCancel(bool ignores) { run_.ignoresCancel = ignores; }
    bool GetIgnoreCancel() const { return run_.ignoresCancel; }

  private:
    void updateOrCancel();
    std::int64_t elapsed() const;

    struct Run {
        std::u16string text;
        std::int64_t total = 0, current = 0, markValue = 0;
        std::int64_t startTime = 0, updateTime = 0, markTime = 0, duration = 0;
        bool isActive = true, isCancelled = false, ignoresCancel = false;
    };

    TovanStatus* parent_;
    TovanStatus* linked_;
    Run run_;
    std::optional<ErrorDomain> domain_;
    int code_ = 0;
};

}  // namespace tovan::launcher
