/*
 * Presents a list of songs as one run of stereo samples. A read finds the song in which a byte
 * offset falls and goes on into the next ones until the buffer is full or the music ends, with
 * each song multiplied by its gain. The gains come from check() or turnDown(), which measure the
 * songs; until one of them is through, samples pass with a gain of 1. The lock guards the gains
 * alone and is not held while songs are read or measured.
 */
#include <algorithm>
#include <cstring>
#include <mutex>

#include "outside/recorder/images/image_bytes.h"
#include "outside/recorder/joined_sounds.h"

namespace tovan::recorder {

namespace {

class SoundBytes : public ImageBytes {
  public:
    explicit SoundBytes(std::vector<std::shared_ptr<Song>> songs) : songs_(std::move(songs)) {}

    std::uint64_t size() const override {
        std::uint64_t samples = 0;
        for (const auto& song : songs_) samples += song->samples();
        return samples * sizeof(StereoSample);
    }

    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) override {
        std::vector<StereoSample> samples(into.size() / sizeof(StereoSample));
        std::span<StereoSample> left = samples;
        // Only the first song is entered in its middle. With songs of 100 and 50 samples, a read
        // of 40 from sample 90 takes 10 from the first and 30 from the second.
        for (auto [i, from] = placeOf(at); i < songs_.size() && !left.empty(); ++i, from = 0) {
            Song& song = *songs_[i];
            const auto part = left.first(std::min(left.size(), song.samples() - from));
            reading(song, [&] { song.read(from, part, {gainOf(i)}); });
            left = left.subspan(part.size());
        }
        // Whole samples only: odd bytes at the end of the buffer stay untouched. The count also
        // falls short where the last song ends.
        const std::size_t count = std::span(samples).size_bytes() - left.size_bytes();
        std::memcpy(into.data(), samples.data(), count);
        return count;
    }

    std::filesystem::path changedFile() const override {
        for (const auto& song : songs_)
            if (song->isChanged()) return song->origin().file;
        return {};
    }
    const Origin& originAt(std::uint64_t at) const override {
        // An offset at or past the end belongs to the last song. There must be at least one song,
        // or the index wraps around.
        return songs_[std::min(placeOf(at).song, songs_.size() - 1)]->origin();
    }

    void check(Progress& progress) override {
        std::vector<MeasuredSound> sounds;
        for (const auto& song : songs_)
            reading(*song, [&] { sounds.push_back(song->measure(progress)); });
        setGains(std::move(sounds));
    }

    void turnDown(const Progress& job) override {
        if (hasGains()) return;
        const std::shared_ptr<Progress> measuring = job.unwatched();
        std::vector<MeasuredSound> sounds;
        // The facts alone stand in for a song that is not measured or fails, so each index still
        // matches songs_.
        for (const auto& song : songs_) sounds.push_back({song->facts()});
        const auto measure = [&](bool areFloat) {
            for (std::size_t i = 0; i < songs_.size(); ++i) {
                if (sounds[i].file.isFloat != areFloat) continue;
                try {
                    sounds[i] = songs_[i]->measure(*measuring);
                } catch (const Failure&) {
                    // A cancelled job must not pass for a song that cannot be read.
                    job.throwIfCancelled();
                    // Who reads that song is told, and the others are none the worse for it.
                }
            }
        };
        measure(true);
        // Only beside such music the others may have to be turned down as well.
        if (std::ranges::any_of(sounds, [](const auto& each) { return excessOf(each) > 1; }))
            measure(false);
        setGains(std::move(sounds));
    }

  private:
    struct Place {
        std::size_t song = 0;
        std::uint64_t sample = 0;
    };
    Place placeOf(std::uint64_t at) const {
        // Past the last sample this ends with `song` equal to songs_.size(), which callers have to
        // expect.
        Place place{0, at / sizeof(StereoSample)};
        while (place.song < songs_.size() && place.sample >= songs_[place.song]->samples())
            place.sample -= songs_[place.song++]->samples();
        return place;
    }

    /// A failure then names that file.
    static void reading(const Song& song, const std::function<void()>& work) {
        try {
            work();
        } catch (Failure& failure) {
            blame(song.origin(), failure);
            throw;
        }
    }

    void setGains(std::vector<MeasuredSound> sounds) {
        for (MeasuredSound& sound : sounds) sound.followsAtOnce = true;
        const std::scoped_lock lock(changing_);
        gains_ = gainsWithinFullScale(sounds);
    }
    bool hasGains() {
        const std::scoped_lock lock(changing_);
        return !gains_.empty();
    }
    double gainOf(std::size_t song) {
        const std::scoped_lock lock(changing_);
        return gains_.empty() ? 1 : gains_[song];
    }

    const std::vector<std::shared_ptr<Song>> songs_;
    std::mutex changing_;
    /// What each song is multiplied by, once that is known.
    std::vector<double> gains_;
};

}  // namespace

std::shared_ptr<ImageBytes> soundBytes(std::vector<std::shared_ptr<Song>> songs) {
    return std::make_shared<SoundBytes>(std::move(songs));
}

}  // namespace tovan::recorder
