#pragma once

#include "platform/base/time.h"
#include "plugins/archive/categories.h"
#include "plugins/archive/ferrow_lib.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// The controls beside a data disc's files with which files are found by their kind.
class QuickScanPanel {
  public:
    explicit QuickScanPanel(std::u16string_view taskName);

    /// Returns when the scan is over.
    void Scan();
    void Cancel();
    /// -1 hides the bar. False once the user has cancelled.
    bool showProgress(int percent) const;
    bool isScanning() const { return isScanning_; }

    void Expand();
    void Condense();
    void Reset();
    /// After a box was clicked, or the panel has changed its state.
    void ShowIdleLayout() const;
    void restartDate() const;

    void BrowseSource() const;
    HWND sourceBox() const { return host_.control(u"quickFind.source.combobox"); }

  private:
    void layOut(bool expanded);
    void ScanCategory(FileTypes bit) const;
    void SaveSelections() const;
    void ApplyRememberedSelections() const;
    void setSource(const std::u16string& folder) const;
    std::u16string source() const;
    FILETIME changedSince() const;
    bool isChecked(std::u16string_view id) const;

    const plugin::TaskHost host_;
    const ComPtr<IDataTask> task_;
    bool isExpanded_ = false;
    bool isScanning_ = false;
    bool isCancelled_ = false;
};

}  // namespace tovan::ferrow
