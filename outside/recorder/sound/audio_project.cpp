#include "outside/recorder/sound/audio_project.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "outside/recorder/base/read_ahead.h"
#include "outside/recorder/sound/audio_file.h"

namespace tovan::recorder {

namespace {

constexpr std::size_t kMostTracks = 99;

/// Raises the highs of a track as far as players lower them again, and noise with them, when the
/// track says so. One for each channel.
class PreEmphasis {
  public:
    double operator()(double sample) {
        constexpr double kDoubleRate = 2 * 44'100;
        constexpr double kRaised = 50e-6 * kDoubleRate;
        constexpr double kEnd = 15e-6 * kDoubleRate;
        raised_ =
            ((1 + kRaised) * sample + (1 - kRaised) * before_ - (1 - kEnd) * raised_) / (1 + kEnd);
        before_ = sample;
        return raised_;
    }

  private:
    double before_ = 0;
    double raised_ = 0;
};

/// A track's pause and its sound, filled up with silence to whole blocks.
class SoundBlocks : public BlockSource {
  public:
    SoundBlocks(AudioReader reader, const AudioTrack& source, std::uint32_t pause)
        : reader_(std::move(reader)),
          source_(source),
          silence_(std::size_t{pause} * kSamplesPerCdFrame) {}

    void read(std::span<std::byte> into) override {
        samples_.assign(into.size() / sizeof(StereoSample), {});
        const std::size_t silent = std::min(silence_, samples_.size());
        silence_ -= silent;
        const std::span sound = std::span(samples_).subspan(silent);
        if (!sound.empty()) {
            if (!reader_.read(sound)) throw soundFailure(source_.path);
            if (source_.gain != 1.0 || source_.preEmphasis) {
                std::ranges::for_each(sound, [&](auto& sample) { change(sample); });
            }
        }
        std::memcpy(into.data(), samples_.data(), into.size());
    }

  private:
    void change(StereoSample& sample) {
        const auto changed = [&](std::int16_t value, PreEmphasis& emphasis) {
            double result = value * source_.gain;
            if (source_.preEmphasis) result = emphasis(result);
            return static_cast<std::int16_t>(std::clamp(std::lround(result), -32768l, 32767l));
        };
        sample = {changed(sample.left, left_), changed(sample.right, right_)};
    }

    AudioReader reader_;
    AudioTrack source_;
    std::size_t silence_;
    PreEmphasis left_;
    PreEmphasis right_;
    std::vector<StereoSample> samples_;
};

}  // namespace

void AudioProject::begin(const AudioDisc& disc) {
    disc_ = disc;
    tracks_.clear();
}

void AudioProject::add(const AudioTrack& source) {
    if (tracks_.size() == kMostTracks) throw Failure(Result::doesNotFit);
    Track track;
    track.audio = true;
    // The pause before the first track belongs to every disc.
    track.pregap = tracks_.empty() ? 0 : source.pregap;
    track.isrc = source.isrc;
    track.preEmphasis = source.preEmphasis;
    track.copyPermitted = source.copyPermitted;
    tracks_.push_back({source, std::move(track)});
}

void AudioProject::setText(CdText Track::*language, const CdText& text) {
    if (tracks_.empty()) throw Failure(Result::invalid);
    tracks_.back().track.*language = text;
}

Recording AudioProject::recording() const {
    if (tracks_.empty()) throw Failure(Result::nothingToWrite);
    const AudioCodecs codecs;
    Recording recording;
    recording.title = disc_.text.title.empty() ? disc_.japanese.title : disc_.text.title;
    recording.upc = disc_.upc;
    recording.text = disc_.text;
    recording.japanese = disc_.japanese;
    std::vector<std::unique_ptr<BlockSource>> sounds;
    for (const Entry& entry : tracks_) {
        AudioReader reader = openSound(codecs, entry.source.path);
        NewTrack track{entry.track, nullptr};
        track.track.length = reader.cdFrames();
        sounds.push_back(
            std::make_unique<SoundBlocks>(std::move(reader), entry.source, track.track.pregap));
        recording.tracks.push_back(std::move(track));
    }
    readAhead(recording, std::move(sounds));
    return recording;
}

}  // namespace tovan::recorder
