#pragma once

#include "engine/interfaces/quillet_lib.h"
#include "platform/com/event_sink.h"
#include "platform/dialogs/dialog.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::ferrow {

/// Asks whether a DVD+R with two layers shall be closed, although discs are left open.
class DualLayerPromptDialog final : public CDialogImpl {
  public:
    enum Template : UINT { kWarning = 95, kAdvice = 97 };
    static constexpr int kCloseDisc = 1156;

    DualLayerPromptDialog(const plugin::PluginHost& host, Template id)
        : CDialogImpl(host.library(), id) {}
    /// After IDOK.
    bool closesDisc() const { return closesDisc_; }

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnOK();

    bool closesDisc_ = true;
};

/// Erases the disc in a drive, and ends with IDOK or kFailed. It cannot be closed before.
class EraseProgressDialog final : public CDialogImpl {
  public:
    static constexpr int kFailed = -1;

    EraseProgressDialog(const plugin::PluginHost& host, ComPtr<Quillet::IDriveQv> drive,
                        ToolTaskType type = TTT_QuickErase);
    /// None unless the engine has reported one.
    const ComPtr<Quillet::ITaskErrorQv>& error() const { return error_; }

  private:
    using Events = Quillet::IDiscTaskQvEvents;

    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnEndCommand() {}
    void start();

    void OnInsertMedia(Quillet::IDriveQv*, NeedMediaType, VARIANT_BOOL* cancel);
    void OnProgress(Quillet::ITaskProgressQv* progress);
    void OnComplete();
    void OnError(Quillet::ITaskErrorQv* error);
    void OnCancelled();

    const plugin::PluginHost& host_;
    const ComPtr<Quillet::IDriveQv> drive_;
    const ToolTaskType type_;
    ComPtr<Quillet::ITaskErrorQv> error_;
    EventSink<Events> events_;
};

}  // namespace tovan::ferrow
