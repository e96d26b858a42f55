/*
 * Connects the data disc project to the hub: framework events, host notifications, button handlers
 * and drops arrive here and are passed on to the one DataDiscProject that the task holds.
 * withProject runs a piece of work on it and gives back an HRESULT, while the short button
 * handlers call the project directly. Changes of the interface and of mini mode are led to the
 * methods that serve the host's notifications, so both ways have the same effect.
 */
#pragma once

#include <optional>

#include "platform/shell/drag_drop.h"
#include "platform/window/message_window.h"
#include "plugins/archive/data_disc/data_disc_project.h"
#include "plugins/archive/ferrow_lib.h"
#include "plugins/archive/host_api/notify_trans.h"
#include "plugins/framework/plugin_task.h"

namespace tovan::ferrow {

/// Records files that the user picks one by one. All calls fail until the task is loaded.
class DataTask final
    : public plugin::PluginTask<IDataTask, vn::IContainerNotify, vn::IDestinationNotify,
                                vn::IDeviceNotify, vn::IMiniModeNotify, IDropTarget,
                                vn::ContainerNotifyTrans, IPluginViewManagerEvents2,
                                vn::DriveNotifyTrans, IPluginDriveNotify> {
  public:
    static constexpr GUID kClassId = kDataTaskClass;

    DataTask() : PluginTask(kClassId) {}

    HRESULT ExecCmd(CmdType command, const VARIANT& data, LONG* result) override;

    HRESULT AddScanCategory(std::u16string_view name, const SAFEARRAY& extensions,
                            const SAFEARRAY& includePaths, const SAFEARRAY& excludePaths) override;
    HRESULT ClearScanCategories() override;
    HRESULT Scan(LONG timeLo, LONG timeHi) override;

    HRESULT OnContainerChange() override;
    HRESULT OnNavigationChange(std::u16string_view path) override;
    HRESULT ContainerOverflow() override;
    HRESULT OnDestinationChange(std::u16string_view destination) override;
    HRESULT OnEjectRequest(std::u16string_view drive, VARIANT_BOOL* allow) override;
    /// A loaded disc is missed only when files are to be added to it.
    HRESULT OnMediaChange(std::u16string_view) override { return S_OK; }
    HRESULT EnterMiniMode() override { return withProject(&DataDiscProject::updateStatus); }
    HRESULT LeaveMiniMode() override { return S_OK; }

    // The three drag methods return S_OK and leave the effect as the caller has set it; the data
    // object is taken up in Drop.
    HRESULT DragEnter(IDataObject*, DWORD, POINT, DWORD*) override { return S_OK; }
    HRESULT DragOver(DWORD, POINT, DWORD*) override { return S_OK; }
    HRESULT DragLeave() override { return S_OK; }
    HRESULT Drop(IDataObject* data, DWORD, POINT, DWORD*) override;

  private:
    std::u16string_view windowClassName() const override { return u"DataTask"; }
    const MessageMap& messages() const override;
    std::u16string shownFolder() const override;

    void OnLoadTask() override;
    void OnUnloadTask() override;
    void OnActivate() override;
    void OnDeactivate() override { isInFront_ = false; }
    void OnPostActivate() override;
    void OnMiniModeActivate() override { EnterMiniMode(); }
    void OnMiniModeDeactivate() override { LeaveMiniMode(); }
    // The kind of change is ignored: the current path is read anew and passed on as a destination,
    // even if it is the same as before.
    void OnUIChange(UIChangeNotifyType) override { OnDestinationChange(host_.currentPath()); }

    void LoadDisc();
    // value() throws std::bad_optional_access while project_ is empty, so these handlers need a
    // project to exist.
    void AddData() { project_.value().AddData(); }
    void NewProject() { project_.value().NewProject(); }
    void Save() { host_.hubApp().SendWindowCmd(WCT_Save); }
    void MakeBootable() { project_.value().MakeBootable(); }
    void OnTimer();

    LONG execute(CmdType command, const VARIANT& data);
    /// What the work throws is shown to the user.
    template <class Work>
    HRESULT withProject(const Work& work);

    const OlderHost host_{taskWindowName()};
    // Empty after construction. Declared after host_, so it is destroyed while host_ still exists.
    std::optional<DataDiscProject> project_;
    bool isInFront_ = false;
    MessageWindow clock_;
};

}  // namespace tovan::ferrow
