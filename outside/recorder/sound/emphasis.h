#pragma once

#include <algorithm>
#include <cmath>

#include "codec/codecs.h"

namespace tovan::recorder {

/// The 50/15 microsecond emphasis of audio CDs (IEC 60908): a shelving filter, made by the bilinear
/// transform. Pre-emphasis raises the highs, de-emphasis lowers them again, and noise with them.
class Emphasis {
  public:
    static Emphasis applied() { return {kLong, kShort}; }
    static Emphasis undone() { return {kShort, kLong}; }
    static Emphasis none() { return {1, 1}; }

    /// The next sample of a track, multiplied by `gain`.
    StereoSample operator()(StereoSample sample, double gain = 1) {
        return {next(left_, sample.left * gain), next(right_, sample.right * gain)};
    }

  private:
    static constexpr double kLong = 50e-6 * 2 * kSamplesPerSecond;
    static constexpr double kShort = 15e-6 * 2 * kSamplesPerSecond;

    struct Channel {
        double in = 0;
        double out = 0;
    };

    Emphasis(double zero, double pole) : zero_(zero), pole_(pole) {}

    std::int16_t next(Channel& last, double in) const {
        last = {in,
                ((1 + zero_) * in + (1 - zero_) * last.in - (1 - pole_) * last.out) / (1 + pole_)};
        return static_cast<std::int16_t>(std::clamp(std::lround(last.out), -32768l, 32767l));
    }

    double zero_;
    double pole_;
    Channel left_;
    Channel right_;
};

}  // namespace tovan::recorder
