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

/// None if there is damage.
std::optional<std::uint64_t> soundSumOf(const AudioCodecs& codecs, const std::u16string& path) try {
    Progress unwatched;
    AudioReader reader = openSound(codecs, path);
    return findPeaks(reader, path, unwatched).soundSum;
} catch (const Failure&) {
    return std::nullopt;
}

}  // namespace

Song::Song(const AudioCodecs& codecs, std::u16string path, HostFile file)
    : codecs_(codecs),
      path_(std::move(path)),
      file_(std::move(file)),
      reader_(openSound(codecs_, path_, AudioReader::For::part)) {}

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
    return isOther();
}

void Song::requireChecked(std::optional<FileVersion> version, std::uint64_t soundSum) {
    const std::scoped_lock lock(reading_);
    version_ = version.value_or(version_);
    soundSum_ = soundSum;
    if (isOther()) throw Failure::whileReading(Result::imageChanged, toUtf8(path_));
}

AudioPeaks Song::findPeaks(Progress& progress) {
    AudioReader whole = openSound(codecs_, path_);
    const AudioPeaks peaks = recorder::findPeaks(whole, path_, progress);
    const std::scoped_lock lock(reading_);
    if (file_.version() == version_) soundSum_ = peaks.soundSum;
    return peaks;
}

std::size_t Song::read(std::uint64_t from, std::span<StereoSample> into, double gain) {
    const std::scoped_lock lock(reading_);
    for (;;) {
        open();
        const auto count = decode(from, into, gain);
        std::optional<Failure> failure;
        if (!count) failure = soundFailure(path_);
        const FileVersion version = version_;
        if (isOther() && (failure || soundSum_))
            throw Failure::whileReading(Result::imageChanged, toUtf8(path_));
        // Whoever writes tags may move the sound meanwhile.
        if (version_ != version) continue;
        if (failure) throw *failure;
        return *count;
    }
}

bool Song::isOther() {
    return file_.version() != version_ && (!soundSum_ || isOtherSound());
}

bool Song::isOtherSound() {
    // A program takes a moment to write tags.
    constexpr auto kMoment = std::chrono::milliseconds(300);
    constexpr int kMostMoments = 30;
    for (int i = 0; i < kMostMoments; ++i) {
        const FileVersion version = file_.version();
        std::this_thread::sleep_for(kMoment);
        const auto sum = file_.version() == version ? soundSumOf(codecs_, path_) : std::nullopt;
        if (file_.version() != version) continue;
        if (sum != soundSum_) return true;
        version_ = version;
        reader_ = openSound(codecs_, path_, AudioReader::For::part);
        hasPlace_ = false;
        return false;
    }
    return true;
}

/// Once more after a failure, since the disk may give what follows.
void Song::open() {
    if (!reader_) {
        reader_ = openSound(codecs_, path_, AudioReader::For::part);
        hasPlace_ = false;
    }
    if (std::exchange(hasPlace_, true)) return;
    next_ = 0;
    if (own_.decodedRate != kSamplesPerSecond &&
        !reader_.join({start_, edgeOf(codecs_, before_, Edge::end),
                       edgeOf(codecs_, after_, Edge::beginning)}))
        throw soundFailure(path_);
}

std::optional<std::size_t> Song::decode(std::uint64_t from, std::span<StereoSample> into,
                                        double gain) {
    if (from != next_ && !reader_.seek(from)) return std::nullopt;
    const auto count = gain == 1 ? reader_.read(into) : readScaled(into, gain);
    next_ = from + count.value_or(into.size());
    return count;
}

/// What is beyond full scale and turned down loses nothing.
std::optional<std::size_t> Song::readScaled(std::span<StereoSample> into, double gain) {
    exact_.resize(into.size());
    const auto count = reader_.read(exact_);
    for (std::size_t i = 0; i < count.value_or(0); ++i)
        into[i] = {rounded(exact_[i].left * gain), rounded(exact_[i].right * gain)};
    return count;
}

}  // namespace tovan::recorder
