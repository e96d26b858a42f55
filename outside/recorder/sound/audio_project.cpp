/*
 * Turns a list of audio files into a Recording whose tracks decode their songs as their blocks are
 * read. Added tracks stay plain values until the recording is asked for; then the songs are
 * opened, their lengths give the extents, and each song gets a block source that fills its track
 * up to whole blocks. Since a track may end with the beginning of the next song, neighbours are
 * linked in track order before anything reads them. Read-ahead goes around these sources, and
 * emphasis comes last, around that.
 */
#include "outside/recorder/sound/audio_project.h"

#include <algorithm>
#include <cstring>
#include <functional>

#include "outside/recorder/base/host_file.h"
#include "outside/recorder/base/read_ahead.h"
#include "outside/recorder/sound/emphasis.h"
#include "outside/recorder/sound/song.h"
#include "outside/recorder/track_marks.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan::recorder {

namespace {

// A CD numbers its tracks with two decimal digits.
constexpr std::size_t kMostTracks = 99;

/// Does it for that track, which a failure then names.
auto forTrack(std::size_t number, const auto& work) {
    try {
        return work();
    } catch (Failure& failure) {
        // Caught by reference and thrown on as the same object, so the result stays and only the
        // track is added.
        failure.track = static_cast<std::uint32_t>(number);
        throw;
    }
}

/// A track's pause and its sound, filled up with the beginning of the next or with silence.
class SoundBlocks : public BlockSource {
  public:
    // `pause` is in CD frames, but read() counts samples: 150 frames of 588 samples are 88,200, or
    // two seconds.
    SoundBlocks(std::unique_ptr<Song> song, TrackVolume volume, std::size_t number,
                std::uint32_t pause)
        : song_(std::move(song)),
          volume_(std::move(volume)),
          number_(number),
          silence_(std::size_t{pause} * kSamplesPerCdFrame) {}

    /// To be called before either is read, and for the tracks in their order.
    void endWith(SoundBlocks& next, std::uint64_t samples) {
        // What is decoded here moves the position of `next` on, so that track begins behind the
        // samples it lent. The second resize drops what a shorter song could not fill, and read()
        // leaves silence there.
        ending_.resize(samples);
        ending_.resize(next.decode(ending_));
    }

    // Pause, song and ending follow each other, also within one block. With no pause left and 200
    // samples of song for a block of 588, decode() leaves 388 to fill; an ending of 300 covers
    // most of them, and the last 88 stay zero.
    void read(std::span<std::byte> into) override {
        samples_.assign(into.size() / sizeof(StereoSample), {});
        const std::size_t silent = std::min(silence_, samples_.size());
        silence_ -= silent;
        std::span sound = std::span(samples_).subspan(silent);
        // A block that lies wholly in the pause leaves the song alone.
        if (!sound.empty()) sound = sound.subspan(decode(sound));
        const std::size_t count = std::min(sound.size(), ending_.size() - endingRead_);
        std::copy_n(ending_.begin() + endingRead_, count, sound.begin());
        endingRead_ += count;
        std::memcpy(into.data(), samples_.data(), into.size());
    }

  private:
    /// Answers how many samples there were.
    std::size_t decode(std::span<StereoSample> sound) {
        // The number is that of the song's own track, so a failure during endWith() names the next
        // track and not the one being filled up.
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
    std::vector<StereoSample> ending_;
    std::size_t endingRead_ = 0;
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
        // By reference, because the algorithm takes its function by value: a copy would lose the
        // filter's state at the end of each read.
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
    // Tracks that share a filter have to be read in order. If three tracks have emphasis and only
    // the third has a pause, the first two share one and the third starts with a fresh one, lest
    // the end of the second ring on into the pause.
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
        // A song is pushed only once it is complete, so the size plus one is the number of the
        // track being opened.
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
    // Checked before anything changes, so a refused track leaves the project as it was.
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

// `language` selects which of the track's texts is replaced.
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
    std::vector<TrackSound> lengths;
    for (std::size_t i = 0; i < songs.size(); ++i)
        lengths.push_back({songs[i]->samples(), tracks_[i].track.pregap == 0});
    const std::vector<TrackExtent> extents = extentsOf(lengths);
    std::vector<std::unique_ptr<BlockSource>> sounds;
    SoundBlocks* before = nullptr;
    for (std::size_t i = 0; i < tracks_.size(); ++i) {
        const Entry& entry = tracks_[i];
        auto sound = std::make_unique<SoundBlocks>(std::move(songs[i]), entry.source.volume, i + 1,
                                                   entry.track.pregap);
        // `before` stays valid although its owner has moved into `sounds`: only the pointer moves,
        // not the object.
        if (before) before->endWith(*sound, extents[i - 1].ofNext);
        before = sound.get();
        NewTrack track{.track = entry.track, .silentPause = true};
        track.track.length = extents[i].length;
        sounds.push_back(std::move(sound));
        recording.tracks.push_back(std::move(track));
    }
    // Has to come before emphasize(), which wraps the blocks that each track has by then.
    readAhead(recording, std::move(sounds));
    emphasize(recording);
    return recording;
}

}  // namespace tovan::recorder
