#include "outside/recorder/sound/audio_project.h"

#include <algorithm>
#include <cstring>
#include <functional>

#include "outside/recorder/base/host_file.h"
#include "outside/recorder/base/read_ahead.h"
#include "outside/recorder/sound/audio_file.h"
#include "outside/recorder/sound/emphasis.h"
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

/// A song's file while it is decoded. What another program writes to it meanwhile would make the
/// track a mixture of two versions, and so is a failure.
class Song {
  public:
    Song(const AudioCodecs& codecs, const AudioTrack& track, AudioReader::For use,
         const DiskLooks& looks)
        : looks_(looks),
          path_(track.path),
          file_(HostFile::open(toHostPath(path_))),
          version_(track.version.value_or(file_.version())),
          gain_(track.gain),
          reader_(openSound(codecs, path_, use)) {
        requireSameVersion();
    }

    std::uint64_t samples() const { return reader_.properties().samples; }
    bool hasRateOfCd() const { return reader_.properties().sampleRate == kSamplesPerSecond; }

    enum class Edge { beginning, end };
    /// Of a part, at its own rate. What can't be read counts as silence: the song itself is none
    /// the worse for that, and who reads this one is told.
    std::vector<ExactSample> edge(const AudioCodecs& codecs, Edge which) const {
        const DiskLook look(looks_, toHostPath(path_));
        AudioReader reader(codecs, path_, AudioReader::For::part);
        const AudioProperties& sound = reader.properties();
        std::vector<ExactSample> samples(
            std::min<std::uint64_t>(sound.samples, sound.sampleRate / 20));
        if (which == Edge::end) reader.seek(sound.samples - samples.size());
        samples.resize(reader.read(samples).value_or(0));
        return samples;
    }
    void join(PlaceInRecording place) {
        if (!reader_.join(std::move(place))) throw soundFailure(path_);
    }

    /// Answers how many samples there were.
    std::size_t read(std::span<StereoSample> sound) {
        const DiskLook look(looks_, toHostPath(path_));
        const auto count = gain_ == 1 ? reader_.read(sound) : readScaled(sound);
        requireSameVersion();
        if (!count) throw soundFailure(path_);
        return *count;
    }

  private:
    void requireSameVersion() const {
        if (file_.version() != version_)
            throw Failure::whileReading(Result::imageChanged, toUtf8(path_));
    }

    /// What is beyond full scale and turned down loses nothing.
    std::optional<std::size_t> readScaled(std::span<StereoSample> sound) {
        exact_.resize(sound.size());
        const auto count = reader_.read(exact_);
        for (std::size_t i = 0; i < count.value_or(0); ++i)
            sound[i] = {rounded(exact_[i].left * gain_), rounded(exact_[i].right * gain_)};
        return count;
    }

    DiskLooks looks_;
    std::u16string path_;
    HostFile file_;
    /// From before any decoder has seen anything of it.
    FileVersion version_;
    double gain_;
    AudioReader reader_;
    std::vector<ExactSample> exact_;
};

/// A track's pause and its sound, filled up with silence to its length.
class SoundBlocks : public BlockSource {
  public:
    SoundBlocks(Song song, std::size_t number, std::uint32_t pause)
        : song_(std::move(song)),
          number_(number),
          silence_(std::size_t{pause} * kSamplesPerCdFrame),
          soundLength_(song_.samples()) {}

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
        return forTrack(number_, [&] { return song_.read(sound); });
    }

    Song song_;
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

/// Opens the songs of all tracks. A recording that was cut into several gets no seams when its
/// sampling rate is changed.
std::vector<Song> openSongs(std::span<const AudioTrack> tracks, const DiskLooks& looks) {
    const AudioCodecs codecs;
    std::vector<Song> songs;
    std::vector<PlaceInRecording> places(tracks.size());
    const auto isPart = [&](std::size_t i) {
        return tracks[i].goesOn || (i + 1 < tracks.size() && tracks[i + 1].goesOn);
    };
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        songs.push_back(forTrack(i + 1, [&] {
            const DiskLook look(looks, toHostPath(tracks[i].path));
            using enum AudioReader::For;
            return Song(codecs, tracks[i], isPart(i) ? part : sound, looks);
        }));
        if (i == 0 || !tracks[i].goesOn || songs[i].hasRateOfCd()) continue;
        places[i].start = places[i - 1].start + songs[i - 1].samples();
        places[i].before = songs[i - 1].edge(codecs, Song::Edge::end);
        places[i - 1].after = songs[i].edge(codecs, Song::Edge::beginning);
    }
    for (std::size_t i = 0; i < tracks.size(); ++i)
        if (isPart(i) && !songs[i].hasRateOfCd())
            forTrack(i + 1, [&] { songs[i].join(std::move(places[i])); });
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

Recording AudioProject::recording(const DiskLooks& looks) const {
    if (tracks_.empty()) throw Failure(Result::nothingToWrite);
    Recording recording;
    recording.title = shownText(disc_).title;
    recording.upc = disc_.upc;
    recording.text = disc_.text;
    recording.japanese = disc_.japanese;
    std::vector<AudioTrack> sources;
    for (const Entry& entry : tracks_) sources.push_back(entry.source);
    std::vector<Song> songs = openSongs(sources, looks);
    std::vector<std::unique_ptr<BlockSource>> sounds;
    SoundBlocks* before = nullptr;
    for (const Entry& entry : tracks_) {
        const std::size_t number = sounds.size() + 1;
        auto sound =
            std::make_unique<SoundBlocks>(std::move(songs[number - 1]), number, entry.track.pregap);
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
