#include "outside/recorder/sound/song.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <utility>

#include "platform/base/text.h"

namespace tovan::recorder {

namespace {

enum class Edge { beginning, end };

/// At the file's own rate. What can't be read counts as silence: the songs around it are none the
/// worse for that, and who reads this one is told.
std::vector<ExactSample> edgeOf(const AudioCodecs& codecs, const std::u16string& path, Edge which) {
    if (path.empty()) return {};
    AudioReader reader(codecs, path, AudioReader::For::part);
    const AudioProperties& sound = reader.properties();
    std::vector<ExactSample> samples(std::min<std::uint64_t>(sound.samples, sound.sampleRate / 20));
    if (which == Edge::end) reader.seek(sound.samples - samples.size());
    samples.resize(reader.read(samples).value_or(0));
    return samples;
}

}  // namespace

Song::Song(const AudioCodecs& codecs, std::u16string path, HostFile file)
    : codecs_(codecs), path_(std::move(path)), file_(std::move(file)) {}

Song::Song(const AudioCodecs& codecs, const AudioTrack& checked, HostFile file, const Progress& job)
    : codecs_(codecs),
      path_(checked.path),
      file_(std::move(file)),
      job_(job.unwatched()),
      version_(checked.version.value_or(file_.version())),
      soundSum_(checked.soundSum) {}

void Song::goOnFrom(Song& before) {
    start_ = before.start_ + before.own_.samples;
    before_ = before.path_;
    before.after_ = path_;
}

std::uint64_t Song::samples() const {
    return atRateOfCd(start_ + own_.samples, own_.decodedRate) -
           atRateOfCd(start_, own_.decodedRate);
}

bool Song::isChanged() {
    const std::scoped_lock lock(reading_);
    return isWritten() && !goesOnAnew();
}

MeasuredSound Song::measure(Progress& progress) {
    {
        const std::scoped_lock lock(reading_);
        job_ = progress.unwatched();
    }
    AudioReader whole = opened(AudioReader::For::sound);
    MeasuredSound sound{facts(), findPeaks(whole, path_, progress)};
    // Last, since a codec that has no tags is not read any further.
    sound.file.album = whole.tags().album;
    const std::scoped_lock lock(reading_);
    if (!isWritten()) soundSum_ = sound.peaks.soundSum;
    return sound;
}

std::size_t Song::read(std::uint64_t from, std::span<StereoSample> into,
                       const TrackVolume& volume) {
    const std::scoped_lock lock(reading_);
    for (;;) {
        const auto count = decode(from, into, volume);
        std::optional<Failure> failure;
        if (!count) failure = soundFailure(origin_);
        if (isWritten() && (failure || soundSum_)) {
            // Whoever writes tags may move the sound meanwhile.
            if (goesOnAnew()) continue;
            throw readingFailure(origin_, Result::imageChanged);
        }
        if (failure) throw *failure;
        return *count;
    }
}

/// Only for single reads: to decode a whole song takes its time on any disk.
DiskLook Song::look() const {
    return DiskLook(origin_.file.native(), job_->looks());
}

FileVersion Song::versionNow() const {
    const DiskLook look = this->look();
    return file_.version();
}

AudioReader Song::opened(AudioReader::For use) const {
    const DiskLook look = this->look();
    return openSound(codecs_, path_, use);
}

AudioReader Song::openFirst() {
    const auto isAsChecked = [this] { return !file_ || !soundSum_ || !isWritten(); };
    if (isAsChecked()) {
        AudioReader reader = opened(AudioReader::For::part);
        if (isAsChecked()) return reader;
    }
    if (auto reader = openAnew()) return std::move(*reader);
    throw readingFailure(origin_, Result::imageChanged);
}

/// Waits until nobody writes to the file.
std::optional<AudioReader> Song::openAnew() {
    // A program takes a moment to write tags.
    constexpr auto kMoment = std::chrono::milliseconds(300);
    constexpr int kMostMoments = 30;
    for (int i = 0; soundSum_ && i < kMostMoments; ++i) {
        const FileVersion version = versionNow();
        std::this_thread::sleep_for(kMoment);
        std::optional<AudioReader> reader;
        if (versionNow() == version) reader = openIfAsChecked();
        job_->throwIfCancelled();
        if (versionNow() != version) continue;
        if (reader) version_ = version;
        return reader;
    }
    return std::nullopt;
}

/// None if it sounds otherwise, or is damaged.
std::optional<AudioReader> Song::openIfAsChecked() const try {
    AudioReader whole = opened(AudioReader::For::sound);
    if (findPeaks(whole, path_, *job_).soundSum != soundSum_) return std::nullopt;
    return opened(AudioReader::For::part);
} catch (const Failure&) {
    return std::nullopt;
}

bool Song::goesOnAnew() {
    auto reader = openAnew();
    if (!reader) return false;
    if (reader->properties().samples != own_.samples) {
        // It was half a file when it was opened, and that is what the disc has room for.
        version_ = {};
        return false;
    }
    reader_ = std::move(*reader);
    hasPlace_ = false;
    return true;
}

void Song::takePlace() {
    // Once more after a failure, since the disk may give what follows.
    if (!reader_) {
        reader_ = openSound(codecs_, path_, AudioReader::For::part);
        hasPlace_ = false;
    }
    if (std::exchange(hasPlace_, true)) return;
    next_ = 0;
    if (own_.decodedRate != kSamplesPerSecond &&
        !reader_.join({start_, edgeOf(codecs_, before_, Edge::end),
                       edgeOf(codecs_, after_, Edge::beginning)}))
        throw soundFailure(origin_);
}

std::optional<std::size_t> Song::decode(std::uint64_t from, std::span<StereoSample> into,
                                        const TrackVolume& volume) {
    const DiskLook look = this->look();
    takePlace();
    if (from != next_ && !reader_.seek(from)) return std::nullopt;
    const auto count =
        volume.changesNothing() ? reader_.read(into) : readScaled(from, into, volume);
    next_ = from + count.value_or(into.size());
    return count;
}

/// What is beyond full scale and turned down loses nothing.
std::optional<std::size_t> Song::readScaled(std::uint64_t from, std::span<StereoSample> into,
                                            const TrackVolume& volume) {
    exact_.resize(into.size());
    const auto count = reader_.read(exact_);
    for (std::size_t i = 0; i < count.value_or(0); ++i) {
        const double gain = volume.at(from + i);
        into[i] = {rounded(exact_[i].left * gain), rounded(exact_[i].right * gain)};
    }
    return count;
}

}  // namespace tovan::recorder
