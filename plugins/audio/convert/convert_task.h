#pragma once

#include <memory>

#include "platform/controls/list_view.h"
#include "platform/controls/tool_tip.h"
#include "plugins/audio/brantor_lib.h"
#include "plugins/framework/plugin_task.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

class ConvertPage;

/// Turns the tracks of an audio CD into files. It passes on to its page what the launcher says.
class ConvertTask final : public plugin::PluginTask<IConvertTask, IPluginPreTranslateMessage> {
  public:
    static constexpr GUID kClassId = kConvertTaskClass;

    ConvertTask();
    ~ConvertTask() override;

    HRESULT ExecCmd(CmdType command, const VARIANT& data, LONG* result) override;
    /// In the list of tracks some keys mean more than in others.
    HRESULT NotifyPreTranslateMessage(MSG* message, VARIANT_BOOL* handled) override;

  private:
    std::u16string_view windowClassName() const override { return kConvertWindow; }
    const MessageMap& messages() const override;

    void OnLoadTask() override;
    void OnUnloadTask() override;
    void OnActivate() override;
    void OnDeactivate() override;
    void OnOptionsClosed(bool saved) override;
    void OnDriveUseChanged() override;
    void OnUIChange(UIChangeNotifyType type) override;

    Answer OnCommand(int id, int code, HWND control);
    Answer OnListItemChanged(NMLISTVIEW& change);
    Answer OnToolTipGetText(NMTTDISPINFO& request);

    const plugin::TaskHost host_;
    /// From loading to unloading.
    std::unique_ptr<ConvertPage> page_;
};

}  // namespace tovan::brantor
