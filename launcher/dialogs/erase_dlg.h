#pragma once

#include "engine/interfaces/disc_fate.h"
#include "engine/interfaces/ostrel_lib.h"
#include "engine/interfaces/quillet_lib.h"
#include "platform/com/event_sink.h"
#include "platform/dialogs/dialog.h"

namespace tovan::launcher {

/// Erases a disc and shows how far that has come. It ends with the engine's task and in no other
/// way, for a disc that is erased by half is of no use. DoModal() gives IDOK for an erased disc.
///
///     EraseDlg<Ostrel> erase;
///     erase.SetDrive(drive);
///     erase.SetDisc(disc);
///     const bool erased = erase.DoModal(frame) == IDOK;
template <class Engine>
class EraseDlg final : public CDialogImpl {
  public:
    using Drive = typename Engine::IDriveQv;

    static constexpr int kFailed = -1;

    EraseDlg();

    void SetDrive(ComPtr<Drive> drive) { drive_ = std::move(drive); }
    /// The one that the user has agreed to lose. No other is erased.
    void SetDisc(ComPtr<IUnknown> disc) { disc_ = std::move(disc); }
    void SetEraseType(ToolTaskType type) { type_ = type; }
    /// What the engine has answered: S_OK, or one of task_error.
    HRESULT result() const { return result_; }
    DiscFate fate() const { return task_ ? fateOfDisc(task_.get()) : DiscFate::unchanged; }

  private:
    using Events = typename Engine::IDiscTaskQvEvents;

    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnShown();
    void OnEndCommand() {}

    void OnInsertMedia(Drive* drive, NeedMediaType media, VARIANT_BOOL* cancel);
    void OnCheckMedia(Drive* drive, VARIANT_BOOL* cancel);
    void OnProgress(typename Engine::ITaskProgressQv* progress);
    void OnComplete();
    void OnError(typename Engine::ITaskErrorQv* error);
    void OnCancelled();

    void startTask();
    void giveDiscBack();

    ComPtr<Drive> drive_;
    ComPtr<IUnknown> disc_;
    ToolTaskType type_ = TTT_QuickErase;
    HRESULT result_ = S_OK;
    ComPtr<IUnknown> task_;
    EventSink<Events> events_;
};

}  // namespace tovan::launcher
