/*
 * Declares the window of the packet writing task, which is a task, a drop target and a listener
 * for the small mode in one object. Buttons and drops go to the PacketDisc member, with this
 * window as the owner that is disabled during the work.
 */
#pragma once

#include "plugins/archive/ferrow_lib.h"
#include "plugins/archive/packet_writing/packet_disc.h"
#include "plugins/framework/file_drop_target.h"
#include "plugins/framework/plugin_task.h"

namespace tovan::ferrow {

/// Packet writing: files that are dropped here go onto a rewritable disc at once.
class ZelTask final : public plugin::PluginTask<IZelTask, IDropTarget, vn::IMiniModeNotify> {
  public:
    static constexpr GUID kClassId = kZelTaskClass;

    ZelTask();

    HRESULT ExecCmd(CmdType command, const VARIANT& data, LONG* result) override;

    // While something is dragged nothing is looked at; only Drop() opens the data.
    HRESULT DragEnter(IDataObject*, DWORD, POINT, DWORD*) override { return S_OK; }
    HRESULT DragOver(DWORD, POINT, DWORD*) override { return S_OK; }
    HRESULT DragLeave() override { return S_OK; }
    HRESULT Drop(IDataObject* data, DWORD, POINT, DWORD*) override;

    HRESULT EnterMiniMode() override;
    HRESULT LeaveMiniMode() override;

  private:
    std::u16string_view windowClassName() const override { return u"ZelTask"; }
    const MessageMap& messages() const override;

    void OnLoadTask() override;
    void OnUnloadTask() override;
    void OnActivate() override;
    void OnDeactivate() override;
    // The base class and IMiniModeNotify both lead to the same two methods, so the mode changes in
    // one place.
    void OnMiniModeActivate() override { EnterMiniMode(); }
    void OnMiniModeDeactivate() override { LeaveMiniMode(); }

    void AddData();
    void FormatDisc() { disc_.FormatDisc(hwnd()); }
    void MakeCompatible() { disc_.MakeCompatible(hwnd()); }
    void DropFiles(IDataObject& data) { disc_.copy(hwnd(), filesIn(data)); }
    Answer OnCommand(int id, int code, HWND control);
    void OnTimer(WPARAM timer);
    void UpdateMiniBitbudget();
    /// They depend on the recorder.
    void showInstructions() const;

    // Has to stand before disc_, which keeps a reference to it: members are built in this order
    // and destroyed in reverse.
    const OlderHost host_{taskWindowName()};
    PacketDisc disc_{host_};
    std::vector<ComPtr<plugin::FileDropTarget>> dropTargets_;
    // Decides whether the budget timer serves the small gauge or the large one.
    bool miniMode_ = false;
};

}  // namespace tovan::ferrow
