#pragma once

#include <vector>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/progress.h"
#include "outside/recorder/values.h"

namespace tovan::recorder {

/// An audio disc that is put together from files.
class AudioProject {
  public:
    void begin(const AudioDisc& disc);
    void add(const AudioTrack& track);
    /// Of the track that was added last.
    void setText(CdText Track::*language, const CdText& text);

    /// Opens all files, and decodes them while that job records them.
    Recording recording(const Progress& job) const;

  private:
    struct Entry {
        AudioTrack source;
        Track track;
    };

    AudioDisc disc_;
    std::vector<Entry> tracks_;
};

}  // namespace tovan::recorder
