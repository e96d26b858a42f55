#include "outside/recorder/sound/audio_project.h"

#include <algorithm>
#include <cstring>
#include <functional>

#include "outside/recorder/base/host_file.h"
#include "outside/recorder/base/read_ahead.h"
#include "outside/recorder/sound/emphasis.h"
#include "outside/recorder/sound/song.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"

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
    SoundBlocks(std::unique_ptr<Song> song, TrackVolume volume, std::size_t number,
                std::uint32_t pause)
        : song_(std::move(song)),
          volume_(std::move(volume)),
          number_(number),
          silence_(std::size_t{pause} * kSamplesPerCdFrame),
          soundLength_(song_->samples()) {}

    /// In blocks, without the pause.
    std::uint32_t length() const {
        const std::uint64_t blocks = (soundLength_ + kSamplesPerCdFrame - 1) / kSamplesPerCdFrame;
        return std::max(static_cast<std::uint32_t>(blocks), kShortestCdTrack);
    }

    /// Where one track leads into the other, as in a live recording, even a part of a block that
    /// is silent is heard as a click. The next track's beginning takes its place.
    void leadInto(SoundBlocks& next) {
        const std::uint64_t room = std::uint64_t{length()} * kSamplesPerCdFrame - soundLength_;
        if (room == 0 || room >= kSamplesPerCdFrame) return;
        ending_.resize(room);
        ending_.resize(next.decode(ending_));
        next.soundLength_ -= ending_.size();
    }

    void read(std::span<std::byte> into) override {
        samples_.assign(into.size() / sizeof(StereoSample), {});
        const std::size_t silent = std::min(silence_, samples_.size());
        silence_ -= silent;
        const std::span sound = std::span(samples_).subspan(silent);
        const std::size_t count = sound.empty() ? 0 : decode(sound);
        if (count < sound.size()) std::ranges::copy(ending_, sound.begin() + count);
        std::memcpy(into.data(), samples_.data(), into.size());
    }

  private:
    /// Answers how many samples there were.
    std::size_t decode(std::span<StereoSample> sound) {
        return forTrack(number_, [&] {
            const std::size_t count = song_->read(next_, sound, volume_);
            next_ += count;
            return count;
        });
    }

    std::unique_ptr<Song> song_;
    const TrackVolume volume_;
    std::uint64_t next_ = 0;
    std::size_t number_;
    std::size_t silence_;
    /// In samples, without what the track before has taken.
    std::uint64_t soundLength_;
    std::vector<StereoSample> ending_;
    std::vector<StereoSample> samples_;
};

/// Raises the highs of a track.
class EmphasizedBlocks : public BlockSource {
  public:
    EmphasizedBlocks(std::unique_ptr<BlockSource> sound, std::shared_ptr<Emphasis> emphasis)
        : sound_(std::move(sound)), emphasis_(std::move(emphasis)) {}

    void read(std::span<std::byte> into) override {
        samples_.resize(into.size() / sizeof(StereoSample));
        sound_->read(std::as_writable_bytes(std::span(samples_)));
        std::ranges::transform(samples_, samples_.begin(), std::ref(*emphasis_));
        std::memcpy(into.data(), samples_.data(), into.size());
    }

  private:
    std::unique_ptr<BlockSource> sound_;
    std::shared_ptr<Emphasis> emphasis_;
    std::vector<StereoSample> samples_;
};

/// The player's filter knows of no tracks: where one leads into the other, so does this one. Hence
/// it works on what is written, in order, and not on the files, which are read side by side.
void emphasize(Recording& recording) {
    std::shared_ptr<Emphasis> emphasis;
    for (NewTrack& each : recording.tracks) {
        if (!each.track.preEmphasis) {
            emphasis.reset();
            continue;
        }
        // A pause stays silent.
        if (!emphasis || each.track.pregap > 0)
            emphasis = std::make_shared<Emphasis>(Emphasis::applied());
        each.blocks = std::make_unique<EmphasizedBlocks>(std::move(each.blocks), emphasis);
    }
}

/// Opens the songs of all tracks.
std::vector<std::unique_ptr<Song>> openSongs(std::span<const AudioTrack> tracks,
                                             const Progress& job) {
    const AudioCodecs codecs;
    std::vector<std::unique_ptr<Song>> songs;
    for (const AudioTrack& track : tracks) {
        forTrack(songs.size() + 1, [&] {
            HostFile file = [&] {
                const DiskLook look(job.looks(), toHostPath(track.path));
                return HostFile::open(findHostPath(track.path));
            }();
            auto song = std::make_unique<Song>(codecs, track, std::move(file), job);
            if (track.goesOn && !songs.empty()) song->goOnFrom(*songs.back());
            songs.push_back(std::move(song));
        });
    }
    return songs;
}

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

Recording AudioProject::recording(const Progress& job) const {
    if (tracks_.empty()) throw Failure(Result::nothingToWrite);
    Recording recording;
    recording.title = shownText(disc_).title;
    recording.upc = disc_.upc;
    recording.text = disc_.text;
    recording.japanese = disc_.japanese;
    std::vector<AudioTrack> sources;
    for (const Entry& entry : tracks_) sources.push_back(entry.source);
    std::vector<std::unique_ptr<Song>> songs = openSongs(sources, job);
    std::vector<std::unique_ptr<BlockSource>> sounds;
    SoundBlocks* before = nullptr;
    for (const Entry& entry : tracks_) {
        const std::size_t number = sounds.size() + 1;
        auto sound = std::make_unique<SoundBlocks>(std::move(songs[number - 1]),
                                                   entry.source.volume, number, entry.track.pregap);
        if (before && entry.track.pregap == 0) before->leadInto(*sound);
        before = sound.get();
        NewTrack track{.track = entry.track, .silentPause = true};
        track.track.length = sound->length();
        sounds.push_back(std::move(sound));
        recording.tracks.push_back(std::move(track));
    }
    readAhead(recording, std::move(sounds));
    emphasize(recording);
    return recording;
}

}  // namespace tovan::recorder
