#pragma once

#include "launcher/hubapi/interfaces/audio_interfaces.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// A task's side of the launcher's quick-find pane. Without such a pane nothing happens.
class QuickFind {
  public:
    QuickFind(const plugin::TaskHost& host, bool showsFileSizes);

    bool exists() const { return bool(pane_); }
    void ShowQuickFind(bool show) const;
    void ApplyQuickFindSettings() const;
    // Between these two it is for the user to open and close.
    void restoreExpanded();
    void SaveQuickFindExpanded();
    void add(std::u16string_view path) const;

  private:
    const plugin::TaskHost& host_;
    const ComPtr<IHubQuickFind> pane_;
    bool isRestored_ = false;
};

}  // namespace tovan::brantor
