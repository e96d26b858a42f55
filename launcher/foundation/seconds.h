#pragma once

#include <cmath>
#include <compare>
#include <string>
#include <string_view>

namespace tovan::launcher {

/// How a time is written. The numbers travel with times that are dragged and copied; 16 to 18 and
/// 25 mean nothing.
enum TimecodeMode : int {
    /// Written like TC_2997_NONDROP, never read.
    TC_GLOBAL = 0,
    TC_SECONDS = 1,
    // Hours, minutes, seconds and frames, at that many frames a second.
    TC_30 = 2,
    /// Numbers two frames less in most minutes, so that 29.97 frames a second keep up with a clock.
    TC_2997_DROP = 3,
    TC_CD_VIDEO = 4,
    TC_24 = 5,
    TC_25 = 6,
    TC_SAMPLES = 7,
    // Feet of film and frames, at 16 or 40 frames a foot.
    TC_FEET40 = 8,
    TC_FEET16 = 9,
    TC_FEET40_24 = 10,
    TC_FEET40_25 = 11,
    TC_FEET40_30 = 12,
    TC_FEET16_24 = 13,
    TC_FEET16_25 = 14,
    TC_FEET16_30 = 15,
    TC_2997_NONDROP = 19,
    TC_30_DROP = 20,
    TC_FEET40_23976 = 21,
    TC_FEET16_23976 = 22,
    /// The same as TC_GLOBAL.
    TC_DEFAULT = 23,
    /// Minutes, seconds and the 75 frames of an audio CD.
    TC_CD = 24,
    TC_23976_PULLDOWN = 26,
};

/// A place in time, known up to a tolerance: two are equal when their intervals touch.
class FuzzyTime {
  public:
    constexpr FuzzyTime(double value, double tolerance) : value_(value), tolerance_(tolerance) {}

    constexpr double tolerance() const { return tolerance_; }

    friend bool operator==(const FuzzyTime& a, const FuzzyTime& b) { return (a <=> b) == 0; }
    friend std::partial_ordering operator<=>(const FuzzyTime& a, const FuzzyTime& b) {
        const FuzzyTime& low = a.value_ < b.value_ ? a : b;
        const FuzzyTime& high = a.value_ < b.value_ ? b : a;
        const bool touching = high.value_ - high.tolerance_ <= low.value_ + low.tolerance_;
        return touching ? std::partial_ordering::equivalent : a.value_ <=> b.value_;
    }

  protected:
    constexpr double value() const { return value_; }

  private:
    double value_;
    double tolerance_;
};

/// A time that is read from timecodes and written as one.
class Seconds : public FuzzyTime {
  public:
    static constexpr double kTolerance = 5e-6;

    constexpr explicit Seconds(double value = 0, double tolerance = kTolerance)
        : FuzzyTime(value, tolerance) {}
    /// Rounded to a whole frame; a "*" at the end adds half of one. A text that means no time in
    /// that mode gives 0 and clears `ok`; without `ok` it throws a BR_X of the domain "DVer".
    Seconds(std::u16string_view text, int mode, bool* ok = nullptr);
    void SetTimecode(std::u16string_view text, int mode, bool* ok = nullptr);

    constexpr double GetSeconds() const { return value(); }
    /// "??:??:??:??" for what the mode cannot write, which is all from 25 hours on. A "*" marks
    /// half a frame, if wanted.
    std::u16string ToTimecode(int mode, bool markHalfFrame = false) const;
};

// Audio CDs count 75 frames a second.
constexpr int FramesToSeconds(int frames) {
    return frames / 75;
}
constexpr int SecondsToFrames(int seconds) {
    return seconds * 75;
}

}  // namespace tovan::launcher
