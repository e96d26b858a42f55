#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "codec/audio.h"

namespace tovan::recorder {

/// A part of a file, so short that nobody hears what becomes of it beside a crackle.
struct AudioMoment {
    static constexpr std::uint64_t kPerSecond = 300;
    static constexpr std::uint64_t kSamples = kSamplesPerSecond / kPerSecond;

    /// How loud people hear it: the power of ITU-R BS.1770, with 1 for 0 LUFS.
    float power = 0;
    /// Its loudest sample, without and with pre-emphasis.
    float plain = 0;
    float emphasized = 0;
};

/// How loud a file gets on a disc.
struct TrackVolume {
    /// What every sample is multiplied by, before it is limited to full scale.
    double gain = 1;
    /// What the loudest moments are turned down by besides: a factor for the beginning of each
    /// moment, and one for the end of the last. It changes steadily between them.
    std::vector<float> dips;
    /// Where the file begins in the first moment, in samples: moments run through all files that
    /// one recording was cut into.
    std::uint64_t begin = 0;

    bool changesNothing() const { return gain == 1 && dips.empty(); }
    double at(std::uint64_t sample) const {
        if (dips.empty()) return gain;
        const double place = static_cast<double>(begin + sample) / AudioMoment::kSamples;
        const std::size_t moment = std::min(static_cast<std::size_t>(place), dips.size() - 2);
        return gain * std::lerp(dips[moment], dips[moment + 1], std::min(place - moment, 1.0));
    }
};

}  // namespace tovan::recorder
