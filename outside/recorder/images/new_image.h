#pragma once

#include <filesystem>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/host_file.h"
#include "outside/recorder/base/progress.h"
#include "outside/recorder/values.h"

namespace tovan::recorder {

/// A disc in the making, in files. It gets its name only when it is whole.
class NewImage {
  public:
    /// Begins with what an earlier image holds, when there is one.
    NewImage(const std::filesystem::path& folder, ImageType type, const Disc& medium,
             const std::filesystem::path& previous = {});

    /// Records more; may be called again. The tracks must fit on the medium.
    void add(Recording& recording, Progress& progress);
    /// What the disc is by now. Its state and sizes are for the caller to set.
    Disc& disc() { return disc_; }

    /// Puts the files in place, unless the job has been cancelled by the time when they are safe on
    /// the disk. False when there is one of that name and it must stay.
    bool finish(const std::filesystem::path& path, bool replace, Progress& progress);

  private:
    class Written;

    std::uint64_t roomFor(const Recording& recording) const;
    void copy(const NewTrack& track, std::uint32_t first, Progress& progress);
    void mend(const Recording& recording, const Track& track, Progress& progress);
    bool finishSheet(const std::filesystem::path& path, bool replace, Progress& progress);

    NewFile file_;
    ImageType type_;
    Disc disc_;
    std::vector<TrackForm> forms_;
    /// Whether blocks are kept as they lie on a CD, which sound and mode 2 need.
    bool raw_;
    std::uint64_t blocksAt_;
};

}  // namespace tovan::recorder
