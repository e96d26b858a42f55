#pragma once

#include "plugins/archive/host_api/older_host.h"

namespace tovan::ferrow {

/// The data disc task's side of its quick scan panel.
class ScanPanel {
  public:
    explicit ScanPanel(const OlderHost& host) : host_(host) {}

    std::u16string source() const;
    void reset() const;
    void recorded() const;

    /// The project cannot be changed or recorded between these two.
    void scanStarted() const;
    void scanEnded() const;
    /// False when the user has cancelled.
    bool showProgress(LONG percent) const;

  private:
    LRESULT send(UINT message, WPARAM wparam = 0, LPARAM lparam = 0) const;
    void offerProject(bool offered) const;

    const OlderHost& host_;
};

}  // namespace tovan::ferrow
