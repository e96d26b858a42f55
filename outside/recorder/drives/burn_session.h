#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/progress.h"
#include "outside/recorder/values.h"

namespace burn {
struct burn_drive;
struct burn_write_opts;
}  // namespace burn

namespace tovan::recorder {

/// Records to the disc in an open unit.
class BurnSession {
  public:
    BurnSession(burn::burn_drive* drive, const Disc& before, const WriteOptions& options);

    void write(Recording& recording, Progress& progress);

  private:
    void writeSession(Recording& recording, std::span<NewTrack> tracks, bool last,
                      Progress& progress);
    void setTexts(burn::burn_write_opts* settings, const Recording& recording,
                  std::span<const NewTrack> tracks) const;
    void wait(std::span<const NewTrack> tracks, const std::function<void()>& throwIfFailed,
              Progress& progress);
    void writeHead(const Recording& recording);

    burn::burn_drive* drive_;
    const Disc& before_;
    const WriteOptions& options_;
    std::uint64_t done_ = 0;
};

/// Ends the disc as it is.
void closeDisc(burn::burn_drive* drive);

}  // namespace tovan::recorder
