#pragma once

#include <memory>
#include <string>

#include "launcher/core/subscription.h"

namespace tovan::launcher {

class MediaManager;
class MRUConfig;

/// The launcher's use of the media-library server: the bridge for the audio finder, and the
/// server's projects among the recent ones. Without a server there is neither.
class MediaLibrary {
  public:
    MediaLibrary(std::u16string lcid, MRUConfig& recentProjects);
    ~MediaLibrary();

  private:
    std::unique_ptr<MediaManager> bridge_;
    Subscription published_;
};

}  // namespace tovan::launcher
