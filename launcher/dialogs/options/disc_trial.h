#pragma once

#include <functional>
#include <string>

#include "engine/interfaces/ostrel_lib.h"
#include "platform/com/event_sink.h"

namespace tovan::launcher {

/// Has the engine try how well a disc can be recorded, and says in words how that goes.
class DiscTrial {
  public:
    /// Every report of a running test is followed by one that is not.
    using Report = std::function<void(const std::u16string& status, bool running)>;

    explicit DiscTrial(Report report);
    /// Nobody waits for a drive that does not answer: the engine ends the test by itself.
    ~DiscTrial();

    void start(const ComPtr<Ostrel::IDriveQv>& drive);
    /// The last report follows once the drive has stopped.
    void stop();
    bool isRunning() const { return isRunning_; }

  private:
    using Events = Ostrel::IDiscTaskQvEvents;

    void cancel();
    void startTask(const ComPtr<Ostrel::IDriveQv>& drive);
    void OnInsertMedia(Ostrel::IDriveQv* drive, NeedMediaType media, VARIANT_BOOL* cancel);
    void OnComplete();
    void OnFailed();
    void OnCancelled();
    void end(const std::u16string& status);

    Report report_;
    bool isRunning_ = false;
    ComPtr<Ostrel::IDiscToolTaskQv2> tool_;
    EventSink<Events> events_;
};

}  // namespace tovan::launcher
