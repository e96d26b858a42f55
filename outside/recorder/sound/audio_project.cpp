#include "outside/recorder/sound/audio_project.h"

#include <algorithm>
#include <cstring>

#include "outside/recorder/base/read_ahead.h"
#include "outside/recorder/sound/audio_file.h"
#include "outside/recorder/sound/emphasis.h"

namespace tovan::recorder {

namespace {

constexpr std::size_t kMostTracks = 99;

/// Does it for that track, which a failure then names.
auto forTrack(std::size_t number, const auto& work) {
    try {
        return work();
    } catch (Failure& failure) {
        failure.track = static_cast<std::uint32_t>(number);
        throw;
    }
}

/// A track's pause and its sound, filled up with silence to its length.
class SoundBlocks : public BlockSource {
  public:
    SoundBlocks(AudioReader reader, const AudioTrack& source, std::size_t number,
                std::uint32_t pause)
        : reader_(std::move(reader)),
          source_(source),
          number_(number),
          silence_(std::size_t{pause} * kSamplesPerCdFrame) {}

    void read(std::span<std::byte> into) override {
        samples_.assign(into.size() / sizeof(StereoSample), {});
        const std::size_t silent = std::min(silence_, samples_.size());
        silence_ -= silent;
        const std::span sound = std::span(samples_).subspan(silent);
        if (!sound.empty()) {
            forTrack(number_, [&] {
                if (!reader_.read(sound)) throw soundFailure(source_.path);
            });
            if (source_.gain != 1.0 || source_.preEmphasis) {
                for (StereoSample& sample : sound) sample = emphasis_(sample, source_.gain);
            }
        }
        std::memcpy(into.data(), samples_.data(), into.size());
    }

  private:
    AudioReader reader_;
    AudioTrack source_;
    std::size_t number_;
    std::size_t silence_;
    Emphasis emphasis_ = source_.preEmphasis ? Emphasis::applied() : Emphasis::none();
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
        const std::size_t number = sounds.size() + 1;
        AudioReader reader = forTrack(number, [&] { return openSound(codecs, entry.source.path); });
        NewTrack track{.track = entry.track, .silentPause = true};
        track.track.length = std::max(reader.cdFrames(), kShortestCdTrack);
        sounds.push_back(std::make_unique<SoundBlocks>(std::move(reader), entry.source, number,
                                                       track.track.pregap));
        recording.tracks.push_back(std::move(track));
    }
    readAhead(recording, std::move(sounds));
    return recording;
}

}  // namespace tovan::recorder
