/*
 * Checks the gains that two neighbouring tracks get from TrackLevels. Short descriptions of songs
 * become made-up measurements, which go through TrackLevels::of, and the gains that come out are
 * compared. One test sets a common level and asks whether both tracks keep the same gain; the
 * other sets none and asks whether a track beyond full scale takes its neighbour down with it.
 */
#include "engine/tasks/track_levels.h"

#include <gtest/gtest.h>

#include <cmath>

namespace tovan::engine {
namespace {

using recorder::AudioMoment;
using recorder::MeasuredSound;

struct Song {
    /// In LUFS, for all of it but the last and the first tenth of a second.
    double loudness = -20;
    // It follows the loudness unless a case gives it, so {-26} is even throughout. It has to stay
    // behind loudness, because members are initialized in the order of their declaration.
    double atCut = loudness;
    std::u16string album = u"Live";
    int rate = 44'100;
    /// With floating-point samples, as far as they go.
    std::optional<double> floats = {};
};

MeasuredSound measured(const Song& song) {
    const auto moment = [&](double loudness) {
        // Ten decibels are a factor of ten in power: -20 gives a power of 0.01, and the square
        // root makes that an amplitude of 0.1.
        const double power = std::pow(10, loudness / 10);
        return AudioMoment{.power = static_cast<float>(power),
                           .plain = static_cast<float>(std::sqrt(power))};
    };
    constexpr std::size_t kTenth = AudioMoment::kPerSecond / 10;
    MeasuredSound sound{.followsAtOnce = true};
    sound.file = {.sampleRate = song.rate, .isFloat = song.floats.has_value(), .album = song.album};
    std::vector<AudioMoment>& moments = sound.peaks.moments;
    moments.assign(100 * kTenth, moment(song.loudness));
    // Both ends get the loudness at the cut, so a case need not say which end of its song meets
    // the other.
    std::fill_n(moments.begin(), kTenth, moment(song.atCut));
    std::fill_n(moments.rbegin(), kTenth, moment(song.atCut));
    sound.peaks.samples = moments.size() * AudioMoment::kSamples;
    sound.peaks.plain = song.floats.value_or(0.5);
    return sound;
}

TEST(TrackLevels, AreOneWhereARecordingWasCutWhateverItsFilesAre) {
    const struct {
        const char* what;
        Song first;
        Song second;
        bool isOne;
        bool hasPause = false;
    } cases[] = {
        {"a cut", {-26}, {-20}, true},
        {"another sampling rate", {-26}, {.rate = 48'000}, true},
        {"floating-point samples", {-26}, {.floats = 0.5}, true},
        {"right before a beat", {-26, -40}, {-20, -10}, true},
        {"a pause", {-26}, {-20}, false, true},
        {"silence at one end", {-26, -80}, {-20}, false},
        {"another album", {-26}, {.album = u"Studio"}, false},
        {"no tags", {-26, -26, u""}, {.album = u"", .rate = 48'000, .floats = 0.5}, true},
        {"tags in one file", {-26}, {.album = u""}, true},
        {"a fade-out without tags", {-26, -40, u""}, {-20, -20, u""}, false},
        {"samples that count in whole numbers", {-26}, {.floats = 20'000}, false},
    };
    for (const auto& cut : cases) {
        SCOPED_TRACE(cut.what);
        std::vector<MeasuredSound> sounds{measured(cut.first), measured(cut.second)};
        sounds[1].followsAtOnce = !cut.hasPause;
        const std::vector<TrackLevel> levels = TrackLevels{.common = 0.9}.of(sounds);
        // To sound equally loud, songs at -26 and -20 LUFS need gains about a factor of 2 apart,
        // so a tolerance of 0.01 clearly tells one recording from two.
        const double step = levels[0].volume.gain / levels[1].volume.gain;
        EXPECT_EQ(std::abs(step - 1) < 0.01, cut.isOne) << step;
    }
}

TEST(TrackLevels, AreTurnedDownTogetherWhereTheyBelongTogether) {
    const struct {
        const char* what;
        Song first;
        Song second;
        /// What becomes of the second, whose neighbour is twice as loud as a CD can be.
        double gain;
    } cases[] = {
        {"a cut between two kinds of files", {.floats = 2}, {}, 0.5},
        {"songs of two kinds", {.atCut = -80, .floats = 2}, {}, 1},
        {"songs of one studio", {.atCut = -80, .floats = 2}, {.floats = 0.5}, 0.5},
        {"two albums", {.floats = 2}, {.album = u"Other", .floats = 0.5}, 1},
    };
    for (const auto& cut : cases) {
        // Without a common level, just full scale matters: a peak of 2 gets a gain of 0.5, as 2 *
        // 0.5 = 1. A gain of 1 for the second means that it was left alone.
        const auto levels =
            TrackLevels().of(std::vector{measured(cut.first), measured(cut.second)});
        EXPECT_EQ(levels[0].volume.gain, 0.5) << cut.what;
        EXPECT_EQ(levels[1].volume.gain, cut.gain) << cut.what;
    }
}

}  // namespace
}  // namespace tovan::engine
