#pragma once

#include <memory>
#include <span>
#include <string>

#include "codec/audio.h"

namespace tovan::player {

struct SoundInfo {
    std::uint64_t samples = 0;
    std::u16string title;
    std::u16string artist;
    std::u16string album;
};

/// The samples of a file or of a CD's track. What fails throws one of `play_error`.
class Sound {
  public:
    virtual ~Sound() = default;

    virtual SoundInfo info() = 0;
    /// 0 at the end. There must be room for a CD frame.
    virtual std::size_t read(std::span<StereoSample> into) = 0;
    virtual void seek(std::uint64_t sample) = 0;
};

/// Of a CD, else a file.
bool isTrack(std::u16string_view url);
/// A path, or what trackUrl() gives.
std::unique_ptr<Sound> openSound(std::u16string_view url);

std::u16string trackUrl(char16_t drive, int number);
/// Of the disc in that drive; throws when there is none.
int countTracks(char16_t drive);

}  // namespace tovan::player
