#pragma once

#include "engine/interfaces/quillet_lib.h"
#include "plugins/archive/host_api/vn_plugin_api.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// The host of a task that speaks the older interface.
class OlderHost : public plugin::TaskHost {
  public:
    /// Throws when the launcher has no task of that name.
    explicit OlderHost(std::u16string_view windowName);

    vn::IHubApp5& hubApp() const { return *app_; }
    vn::IHubTaskUI4& taskUI() const { return *ui_; }
    vn::IHubCommonDlg& commonDlg() const { return *dialogs_; }

    /// What is chosen in the destination box.
    std::u16string currentPath() const;
    /// None when that is no drive.
    ComPtr<Quillet::IDriveQv> currentDrive() const;
    /// As it was last seen, also by the launcher's engine: its drive, or the disk of an image, may
    /// take its time. While the drive starts up, a pane says so. None without a drive, and when the
    /// user does not wait for it.
    ComPtr<Quillet::IDiscQv> currentDisc() const;
    /// `id` is kIHubBrowseForPath or kIHubBrowseForPath2. Throws when there is none.
    ComPtr<IHubBrowseForPath> browser(const GUID& id) const;

  private:
    ComPtr<vn::IHubApp5> app_;
    ComPtr<vn::IHubTaskUI4> ui_;
    ComPtr<vn::IHubCommonDlg> dialogs_;
};

}  // namespace tovan::ferrow
