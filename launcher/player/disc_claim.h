#pragma once

#include <functional>
#include <memory>
#include <string>

#include "launcher/player/track_info.h"

namespace tovan::launcher {

class HubTaskUI;

/// The player's hold on the drive that it plays from. No task gets the drive meanwhile.
class DiscClaim {
  public:
    /// `discGone` is called when the disc leaves that drive.
    explicit DiscClaim(std::function<void()> discGone);
    ~DiscClaim();

    /// False when a task has the drive.
    bool claim(HubTaskUI* task, std::u16string_view root);
    /// Lets go of the drive but remembers it, for a playlist that may be played again.
    void release();
    void forget();
    /// "D:\"; empty for none.
    const std::u16string& root() const { return root_; }
    /// What the engine knows of a track, by CD-Text or a lookup.
    TrackInfo infoOf(int number) const;

  private:
    class Hold;

    const std::function<void()> discGone_;
    std::u16string root_;
    std::unique_ptr<Hold> hold_;
};

}  // namespace tovan::launcher
