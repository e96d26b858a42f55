#pragma once

#include <string>
#include <string_view>

#include "platform/com/unknown.h"

/// What host objects ask of the launcher's windows. Those implement these interfaces beside
/// XMLWindow; the host objects never include them.
namespace tovan::launcher {

/// The view of the full mode.
class DriveEjector {
  public:
    /// Opens or closes the tray of "D:\", if all tasks agree.
    virtual void EjectDrive(std::u16string_view path) = 0;

  protected:
    ~DriveEjector() = default;
};

/// The file view, which a plug-in places in its skin.
class FileView {
  public:
    /// An Ostrel::IFileContainerQv.
    virtual void SetFileContainer(IUnknown& container) = 0;
    virtual void SetBootablePath(std::u16string_view path) = 0;
    virtual std::u16string bootablePath() const = 0;
    virtual void SetVolumeLabel(std::u16string_view label) = 0;
    virtual std::u16string GetVolumeLabel() = 0;
    virtual void SetLabelMaxLength(int length) = 0;
    /// The address box, which shows the label.
    virtual void enableVolumeLabel(bool enable) = 0;
    virtual void setBrowsePath(std::u16string_view path) = 0;
    virtual std::u16string browsePath() const = 0;
    virtual void SetTipText(std::u16string_view text) = 0;

    virtual void NavigateTo(std::u16string_view folder) = 0;
    virtual std::u16string currentPath() const = 0;
    virtual void ShowFolder(std::u16string_view folder) = 0;
    virtual void ClearNavHistory() = 0;

    virtual void AddFiles() = 0;
    virtual void Empty() = 0;
    virtual bool IsModified() const = 0;

  protected:
    ~FileView() = default;
};

/// "taskQuickFind" in the view of the full mode.
class QuickFindPane {
  public:
    virtual bool IsEnabled() const = 0;

    // For each task
    virtual void SetExpanded(const GUID& task, bool expanded) = 0;
    virtual bool IsExpanded(const GUID& task) const = 0;
    virtual void SetVisible(const GUID& task, bool visible) = 0;
    virtual void EnableAudioCDView(const GUID& task, bool enable) = 0;
    virtual void ShowFileSizes(const GUID& task, bool show) = 0;

    // For all
    /// -1 hides nothing.
    virtual void hideShorterThan(int seconds) = 0;
    virtual void setScanEntireSystem(bool everything) = 0;
    virtual void SetScanPath(std::u16string_view path) = 0;
    virtual void enableCdLookup(bool enable) = 0;
    /// An Ostrel::IDriveQv.
    virtual void SetCDDrive(IUnknown& drive) = 0;

    /// Starts a scan.
    virtual void ShowSettings() = 0;
    virtual void stopScan() = 0;
    virtual void stopLoad() = 0;
    virtual bool IsScanRunning() const = 0;
    virtual bool IsCacheLoading() const = 0;
    virtual void AddFile(std::u16string_view path) = 0;
    virtual bool hasAudioFiles() const = 0;

  protected:
    ~QuickFindPane() = default;
};

/// Null while there is none.
QuickFindPane* findQuickFindPane();

}  // namespace tovan::launcher
