#pragma once

#include "plugins/archive/host_api/older_host.h"
#include "plugins/archive/recorder/data_disc_recorder.h"

namespace tovan::ferrow {

/// All on which the task's buttons and the launcher's gauge depend.
struct ProjectState {
    bool discLoaded = false;
    bool bootable = false;
    bool toImage = false;
    bool imageMode = false;
    bool spanDiscs = false;
    bool atRoot = true;
    bool edited = false;

    /// Whether it may take several discs.
    bool spans() const { return spanDiscs && !discLoaded && !bootable; }
};

/// Tells the user and the launcher how the project stands.
class ProjectStatus {
  public:
    ProjectStatus(const OlderHost& host, const DataDiscRecorder& recorder)
        : host_(host), recorder_(recorder) {}

    void show(const ProjectState& state) const;
    void updateButtons(const ProjectState& state) const;
    void UpdateBitbudgetStyle(const ProjectState& state) const;
    void UpdateSummary() const;

  private:
    void UpdateSpanCounts() const;

    const OlderHost& host_;
    const DataDiscRecorder& recorder_;
};

}  // namespace tovan::ferrow
