#pragma once

#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "plugins/archive/host_api/vn_plugin_api.h"

/// Bases of a task: they take the launcher's notifications and pass them on to the older interfaces
/// that the same object implements.
namespace tovan::ferrow::vn {

class ContainerNotifyTrans : public IPluginViewManagerEvents2 {
  public:
    HRESULT ContainerChange() override { return task()->OnContainerChange(); }
    HRESULT NavigationChange(std::u16string_view path) override {
        return task()->OnNavigationChange(path);
    }
    HRESULT ContainerChangeBegin() override { return S_OK; }
    /// The launcher tells of another folder only as the end of a change.
    HRESULT ContainerChangeEnd() override { return NavigationChange(shownFolder()); }

  protected:
    ~ContainerNotifyTrans() = default;
    virtual std::u16string shownFolder() const = 0;

  private:
    ComPtr<IContainerNotify> task() { return ComPtr<IUnknown>(this).query<IContainerNotify>(); }
};

class DriveNotifyTrans : public IPluginDriveNotify {
  public:
    HRESULT NotifyPreMoveMedia(std::u16string_view drive, VARIANT_BOOL,
                               VARIANT_BOOL* allow) override {
        return ComPtr<IUnknown>(this).query<IDestinationNotify>()->OnEjectRequest(drive, allow);
    }
    HRESULT NotifyPostMoveMedia(std::u16string_view drive, VARIANT_BOOL) override {
        return ComPtr<IUnknown>(this).query<IDeviceNotify>()->OnMediaChange(drive);
    }

  protected:
    ~DriveNotifyTrans() = default;
};

}  // namespace tovan::ferrow::vn
