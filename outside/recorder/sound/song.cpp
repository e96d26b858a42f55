#include "outside/recorder/sound/song.h"

#include <algorithm>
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

void Song::requireVersion(FileVersion version) const {
    if (file_.version() != version)
        throw Failure::whileReading(Result::imageChanged, toUtf8(path_));
}

AudioPeaks Song::findPeaks(Progress& progress) const {
    AudioReader whole = openSound(codecs_, path_);
    return recorder::findPeaks(whole, path_, progress);
}

std::size_t Song::read(std::uint64_t from, std::span<StereoSample> into, double gain) {
    const std::scoped_lock lock(reading_);
    open();
    std::optional<std::size_t> count;
    if (from == next_ || reader_.seek(from))
        count = gain == 1 ? reader_.read(into) : readScaled(into, gain);
    next_ = from + count.value_or(into.size());
    if (count) return *count;
    requireVersion(version_);
    throw soundFailure(path_);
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

/// What is beyond full scale and turned down loses nothing.
std::optional<std::size_t> Song::readScaled(std::span<StereoSample> into, double gain) {
    exact_.resize(into.size());
    const auto count = reader_.read(exact_);
    for (std::size_t i = 0; i < count.value_or(0); ++i)
        into[i] = {rounded(exact_[i].left * gain), rounded(exact_[i].right * gain)};
    return count;
}

}  // namespace tovan::recorder
