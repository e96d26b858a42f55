#pragma once

#include "plugins/copy/common/engine_objects.h"

namespace tovan::caddeck {

/// The engine's task that gets a fitting disc into a drive, without reading or writing it.
class InsertMediaTask {
  public:
    /// False when the user gives up.
    using AskForDisc = std::function<bool(IUnknown& drive, NeedMediaType needed)>;

    /// An engine without that task is no reason to refuse copies.
    explicit InsertMediaTask(AskForDisc ask)
        : ask_(std::move(ask)),
          events_(this, onEvent(Ostrel::IDiscTaskQvEvents::OnInsertMedia,
                                &InsertMediaTask::OnInsertMedia)) {
        if (SUCCEEDED(CoCreateInstance(Ostrel::kInsertMediaTaskQv, &task_))) {
            CheckError(events_.advise(task_.get()));
        }
    }

    /// Asks until the disc fits; false when it never does.
    bool InsertMedia(const Drive& drive, NeedMediaType needed) const {
        return task_ && SUCCEEDED(task_->InsertMedia(drive.get(), needed));
    }

  private:
    void OnInsertMedia(Ostrel::IDriveQv* drive, NeedMediaType needed, VARIANT_BOOL* cancel) {
        *cancel = !drive || !ask_(*drive, needed);
    }

    const AskForDisc ask_;
    ComPtr<Ostrel::IInsertMediaTaskQv> task_;
    EventSink<Ostrel::IDiscTaskQvEvents> events_;
};

}  // namespace tovan::caddeck
