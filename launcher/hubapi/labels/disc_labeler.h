#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "launcher/foundation/ref_ptr.h"

namespace tovan::launcher {

/// Collects what a disc's label shall say and hands it to an outside label program, which shows its
/// own window. What fails in that program ends the launch and is only logged.
class DiscLabeler {
  public:
    struct Track {
        std::u16string title;
        std::u16string artist;
        int seconds = 0;
    };
    struct Label {
        std::u16string title;
        std::u16string artist;
        std::u16string description;
        /// As people read them: "12 files".
        std::u16string fileCount;
        std::u16string folderCount;
        std::uint32_t kilobytes = 0;
        std::uint32_t seconds = 0;
        std::vector<Track> tracks;
    };

    virtual ~DiscLabeler() = default;

    Label& label() { return label_; }
    void AddAudioTrack(Track track) { label_.tracks.push_back(std::move(track)); }
    void AddDataTrack(std::u16string title) { label_.tracks.push_back({std::move(title)}); }

    virtual void LaunchAudio() const = 0;
    virtual void LaunchData() const = 0;
    virtual bool IsInstalled() const = 0;
    /// With an empty label.
    virtual void Launch() const = 0;

  protected:
    Label label_;
};

/// Oskel's program, unless it is missing or the product prefers the companion program, and that one
/// is installed. Never null.
ref_ptr<DiscLabeler> CreateDiscLabeler();

}  // namespace tovan::launcher
