#pragma once

#include <chrono>

#include "platform/formats/playlist.h"
#include "plugins/audio/core/recording/busy_state.h"
#include "plugins/audio/core/recording/work_watch.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {

/// Writes M3U playlists. Entries without a length get it from their files, and those without texts
/// the files' tags. With thousands of songs that takes a while, so the task shows how far it is.
class PlaylistSaving {
  public:
    PlaylistSaving(const plugin::TaskHost& host, BusyState& busy) : host_(host), busy_(busy) {}

    /// `ended` hears whether there is one. Else the user has cancelled it, or has been told why.
    void save(const std::u16string& path, std::vector<PlaylistEntry> entries,
              std::function<void(bool isSaved)> ended);
    bool isRunning() const { return work_.has_value(); }

  private:
    using Clock = std::chrono::steady_clock;

    /// False once the user has cancelled it.
    bool showProgress();
    bool isCancelled() const { return isShown_ && host_.panes().isAborted(); }
    /// Whether it is saved.
    bool finish(const std::u16string& path, DWORD failure);

    const plugin::TaskHost& host_;
    BusyState& busy_;
    Clock::time_point begun_;
    bool isShown_ = false;
    LONG percent_ = 0;
    /// At which song it is. Its disk may sleep.
    std::shared_ptr<plugin::LookedAt> song_;
    std::optional<BackgroundWork> work_;
    std::optional<WorkWatch> watch_;
};

}  // namespace tovan::brantor
