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

    void start(const ComPtr<Ostrel::IDriveQv>& drive);

  private:
    using Events = Ostrel::IDiscTaskQvEvents;

    void startTask(const ComPtr<Ostrel::IDriveQv>& drive);
    void OnInsertMedia(Ostrel::IDriveQv* drive, NeedMediaType media, VARIANT_BOOL* cancel);
    void OnComplete();
    void OnFailed();

    Report report_;
    ComPtr<Ostrel::IDiscToolTaskQv2> tool_;
    EventSink<Events> events_;
};

}  // namespace tovan::launcher
