#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "outside/recorder/track_volume.h"

namespace tovan::recorder {

/// The K-weighting of ITU-R BS.1770-4, for the sampling rate of a CD: a head makes highs louder,
/// and ears hardly hear the lowest lows.
class KWeighting {
  public:
    double operator()(double sample) { return ears_(head_(sample)); }

  private:
    /// Of the second order, in the transposed direct form II.
    class Filter {
      public:
        constexpr Filter(double b0, double b1, double b2, double a1, double a2)
            : b0_(b0), b1_(b1), b2_(b2), a1_(a1), a2_(a2) {}
        double operator()(double in) {
            const double out = b0_ * in + first_;
            first_ = b1_ * in - a1_ * out + second_;
            second_ = b2_ * in - a2_ * out;
            return out;
        }

      private:
        double b0_, b1_, b2_, a1_, a2_;
        double first_ = 0;
        double second_ = 0;
    };

    Filter head_{1.53084123, -2.65097999, 1.16907908, -1.66365511, 0.71259543};
    Filter ears_{1, -2, 1, -1.98916967, 0.98919904};
};

/// Measures how loud each moment of a sound is.
class LoudnessMeter {
  public:
    /// `plain` and `emphasized` are how far the sample goes without and with pre-emphasis.
    void take(ExactSample sample, double plain, double emphasized) {
        const double left = left_(sample.left);
        const double right = right_(sample.right);
        power_ += left * left + right * right;
        now_.plain = std::max(now_.plain, static_cast<float>(plain));
        now_.emphasized = std::max(now_.emphasized, static_cast<float>(emphasized));
        if (++count_ == AudioMoment::kSamples) endMoment();
    }
    /// Of all that was taken; the last one may be shorter.
    std::vector<AudioMoment> moments() && {
        if (count_ > 0) endMoment();
        return std::move(moments_);
    }

  private:
    void endMoment() {
        // The weighting makes a tone of 1 kHz 0.691 dB louder, which the standard takes off again.
        constexpr double kOfTone = 0.8529;
        now_.power = static_cast<float>(kOfTone * power_ / static_cast<double>(count_));
        // What is left of a sound in silence would only slow the filters down.
        if (now_.plain == 0) left_ = right_ = {};
        moments_.push_back(std::exchange(now_, {}));
        power_ = 0;
        count_ = 0;
    }

    KWeighting left_;
    KWeighting right_;
    std::vector<AudioMoment> moments_;
    AudioMoment now_;
    double power_ = 0;
    std::uint64_t count_ = 0;
};

}  // namespace tovan::recorder
