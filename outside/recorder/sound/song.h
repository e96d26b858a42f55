#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "codec/audio.h"
#include "outside/recorder/base/host_file.h"
#include "outside/recorder/base/progress.h"
#include "outside/recorder/joined_sounds.h"
#include "outside/recorder/sound/audio_file.h"
#include "outside/recorder/values.h"
#include "platform/system/paths.h"

namespace tovan::recorder {

/// A file of sound, as a CD holds it. Any thread may read it, from any sample on, and what is read
/// twice is the same.
class Song {
  public:
    /// `file` is open, and stays the same one when its name is given to another. Throws why it
    /// cannot be heard.
    Song(const AudioCodecs& codecs, std::u16string path, HostFile file);
    /// For a job that has it checked. Throws `imageChanged` if the file sounds otherwise by now,
    /// and so does reading from then on.
    Song(const AudioCodecs& codecs, const AudioTrack& checked, HostFile file, const Progress& job);

    /// This is where `before` ends, which has the same sampling rate: there is no seam. To be
    /// called before either is read.
    void goOnFrom(Song& before);

    const Origin& origin() const { return origin_; }
    AudioFile facts() const { return describe(own_, version_); }
    bool isFinerThanCd() const { return own_.isFinerThanCd; }
    std::uint64_t samples() const;
    /// Whether somebody has written to the file since it was opened. One that was checked only
    /// counts as changed if it sounds otherwise: programs write tags whenever they like.
    bool isChanged();

    /// Checks all of it, and throws for any damage. From then on it is read for that job.
    MeasuredSound measure(Progress& progress);

    /// Answers how many samples there were: fewer than there is room for only at the end.
    std::size_t read(std::uint64_t from, std::span<StereoSample> into,
                     const TrackVolume& volume = {});

  private:
    DiskLook look() const;
    FileVersion versionNow() const;
    bool isWritten() const { return versionNow() != version_; }
    AudioReader opened(AudioReader::For use) const;
    AudioReader openFirst();
    std::optional<AudioReader> openAnew();
    std::optional<AudioReader> openIfAsChecked() const;
    bool goesOnAnew();
    void takePlace();
    std::optional<std::size_t> decode(std::uint64_t from, std::span<StereoSample> into,
                                      const TrackVolume& volume);
    std::optional<std::size_t> readScaled(std::uint64_t from, std::span<StereoSample> into,
                                          const TrackVolume& volume);

    const AudioCodecs codecs_;
    const std::u16string path_;
    const HostFile file_;
    const Origin origin_ = originOf(findHostPath(path_));
    std::shared_ptr<Progress> job_ = std::make_shared<Progress>();
    /// From before any decoder has seen anything of it.
    FileVersion version_ = file_.version();
    /// Once it was checked.
    std::optional<std::uint64_t> soundSum_;

    /// Of the whole recording, at its own rate: what lies before the song, and the files around it.
    std::uint64_t start_ = 0;
    std::u16string before_;
    std::u16string after_;

    std::mutex reading_;
    AudioReader reader_ = openFirst();
    /// Discs are laid out by its length, so that stays.
    const AudioProperties own_ = reader_.properties();
    bool hasPlace_ = false;
    std::uint64_t next_ = 0;
    std::vector<ExactSample> exact_;
};

}  // namespace tovan::recorder
