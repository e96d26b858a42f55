#pragma once

#include <algorithm>
#include <cmath>

#include "codec/audio.h"

namespace tovan::recorder {

/// The 50/15 microsecond emphasis of audio CDs (IEC 60908): a shelving filter. Pre-emphasis raises
/// the highs, de-emphasis lowers them again, and noise with them.
class Emphasis {
  public:
    static Emphasis applied() { return {kZero, kPole}; }
    static Emphasis undone() { return {kPole, kZero}; }

    /// What becomes of the next sample.
    StereoSample operator()(StereoSample sample) {
        take(sample.left, sample.right);
        return {rounded(left_.out / 32768), rounded(right_.out / 32768)};
    }
    /// How loud the next sample becomes where nothing limits it.
    double levelOf(ExactSample sample) {
        take(sample.left, sample.right);
        return std::max(std::abs(left_.out), std::abs(right_.out));
    }

  private:
    // Zero and pole of pre-emphasis, fitted to the analogue curve: up to 20 kHz they keep within
    // 0.08 dB of it, where the bilinear transform of its time constants is 1 dB off.
    static constexpr double kZero = 0.6268;
    static constexpr double kPole = 0.1897;

    struct Channel {
        double in = 0;
        double out = 0;
    };

    Emphasis(double zero, double pole) : zero_(zero), pole_(pole) {}

    void take(double left, double right) {
        left_ = next(left_, left);
        right_ = next(right_, right);
    }
    Channel next(const Channel& last, double in) const {
        return {in, gain_ * (in - zero_ * last.in) + pole_ * last.out};
    }

    double zero_;
    double pole_;
    /// Leaves the lows as they are.
    double gain_ = (1 - pole_) / (1 - zero_);
    Channel left_;
    Channel right_;
};

}  // namespace tovan::recorder
