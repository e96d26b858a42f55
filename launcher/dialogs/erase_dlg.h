#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "platform/com/event_sink.h"
#include "platform/dialogs/dialog.h"

namespace tovan::launcher {

/// Erases a disc and shows how far that has come. It ends with the engine's task and in no other
/// way, for a disc that is erased by half is of no use. DoModal() gives IDOK for an erased disc.
///
///     EraseDlg erase;
///     erase.SetDrive(drive);
///     const bool erased = erase.DoModal(frame) == IDOK;
class EraseDlg final : public CDialogImpl {
  public:
    static constexpr int kFailed = -1;

    EraseDlg();

    void SetDrive(ComPtr<Ostrel::IDriveQv> drive) { drive_ = std::move(drive); }
    void SetEraseType(ToolTaskType type) { type_ = type; }
    /// Why the engine's task has failed; null after any other end.
    const ComPtr<Ostrel::ITaskErrorQv>& error() const { return error_; }

  private:
    using Events = Ostrel::IDiscTaskQvEvents;

    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnEndCommand() {}

    void OnInsertMedia(Ostrel::IDriveQv* drive, NeedMediaType media, VARIANT_BOOL* cancel);
    void OnProgress(Ostrel::ITaskProgressQv* progress);
    void OnComplete();
    void OnError(Ostrel::ITaskErrorQv* error);
    void OnCancelled();

    void startTask();
    void giveDiscBack();

    ComPtr<Ostrel::IDriveQv> drive_;
    ToolTaskType type_ = TTT_QuickErase;
    ComPtr<Ostrel::ITaskErrorQv> error_;
    /// Keeps the task alive.
    EventSink<Events> events_;
};

}  // namespace tovan::launcher
