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
    Song(const AudioCodecs& codecs, const AudioTrack& track, const DiskLooks& looks)
        : looks_(looks),
          path_(track.path),
          hasPause_(track.pregap > 0),
          file_(HostFile::open(toHostPath(path_))),
          version_(file_.version()),
          gain_(track.gain),
          reader_(openSound(codecs, path_)) {}

    std::uint64_t samples() const { return reader_.properties().samples; }
    std::uint64_t storedSamples() const { return reader_.properties().storedSamples; }

    /// Whether both may be parts of one recording.
    bool leadsInto(const Song& next) const {
        return !next.hasPause_ &&
               reader_.properties().sampleRate == next.reader_.properties().sampleRate;
    }
    /// With those around it, as far as there are any, and behind so many stored samples.
    void join(const Song* before, const Song* after, std::uint64_t start) {
        const DiskLook look(looks_, toHostPath(path_));
        const auto pathOf = [](const Song* song) { return song ? song->path_ : std::u16string(); };
        if (!reader_.join({pathOf(before), pathOf(after), start})) throw soundFailure(path_);
    }

    /// Answers how many samples there were.
    std::size_t read(std::span<StereoSample> sound) {
        const DiskLook look(looks_, toHostPath(path_));
        const auto count = gain_ == 1 ? reader_.read(sound) : readScaled(sound);
        if (file_.version() != version_)
            throw Failure::whileReading(Result::imageChanged, toUtf8(path_));
        if (!count) throw soundFailure(path_);
        return *count;
    }

  private:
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
    bool hasPause_;
    HostFile file_;
    /// From before the decoder has seen anything of it.
    FileVersion version_;
    double gain_;
    AudioReader reader_;
    std::vector<ExactSample> exact_;
};

/// A recording that was cut into tracks gets no seams when its sampling rate is changed.
void joinSongs(std::span<Song> songs) {
    std::uint64_t start = 0;
    for (std::size_t i = 0; i < songs.size(); ++i) {
        Song* const before = i > 0 && songs[i - 1].leadsInto(songs[i]) ? &songs[i - 1] : nullptr;
        Song* const after =
            i + 1 < songs.size() && songs[i].leadsInto(songs[i + 1]) ? &songs[i + 1] : nullptr;
        start = before ? start + before->storedSamples() : 0;
        if (before || after) forTrack(i + 1, [&] { songs[i].join(before, after, start); });
    }
}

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
    const AudioCodecs codecs;
    Recording recording;
    recording.title = shownText(disc_).title;
    recording.upc = disc_.upc;
    recording.text = disc_.text;
    recording.japanese = disc_.japanese;
    std::vector<Song> songs;
    for (const Entry& entry : tracks_) {
        songs.push_back(forTrack(songs.size() + 1, [&] {
            const DiskLook look(looks, toHostPath(entry.source.path));
            return Song(codecs, entry.source, looks);
        }));
    }
    joinSongs(songs);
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
