#include "outside/codecs/joined_sound.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace tovan::codecs {

JoinedSound::JoinedSound(SoundDecoder& part, PlaceInRecording place)
    : part_(part),
      after_(std::move(place.after)),
      converter_(openConverter(exactForm(part.rate()), exactForm(kSamplesPerSecond))) {
    const int rate = part.rate();
    // More than any converter holds back.
    after_.resize(rate / 20);
    // The converter keeps the clock of the recording if it begins where both rates meet.
    const std::uint64_t step = rate / std::gcd(kSamplesPerSecond, rate);
    const std::uint64_t heard = std::min<std::uint64_t>(place.start, place.before.size());
    const std::uint64_t from = (place.start - heard) / step * step;
    std::vector<ExactSample> before(place.start - from);
    std::ranges::copy(std::span(place.before).last(heard), before.end() - heard);
    convert(before);

    const std::int64_t begin = atRate(kSamplesPerSecond, place.start, rate);
    taken_ = begin - atRate(kSamplesPerSecond, from, rate);
    samples_ = atRate(kSamplesPerSecond, place.start + part.properties().samples, rate) - begin;
}

SoundDecoder::Sound JoinedSound::read(std::span<ExactSample> into) {
    into = into.first(std::min<std::uint64_t>(into.size(), samples_ - delivered_));
    delivered_ += into.size();
    SoundDecoder::Sound sound{into.size()};
    while (!into.empty()) {
        while (taken_ >= ready_.size()) sound.isDamaged |= convertMore();
        const auto next = std::span(ready_).subspan(taken_);
        const std::size_t count = std::min(into.size(), next.size());
        std::ranges::copy(next.first(count), into.begin());
        into = into.subspan(count);
        taken_ += count;
    }
    return sound;
}

bool JoinedSound::convertMore() {
    taken_ -= ready_.size();
    ready_.clear();
    std::vector<ExactSample> stored(part_.rate() / 10);
    const SoundDecoder::Sound sound = part_.read(stored);
    convert(sound.samples > 0 ? std::span(stored).first(sound.samples) : std::span(after_));
    return sound.isDamaged;
}

void JoinedSound::convert(std::span<const ExactSample> sound) {
    const int count = static_cast<int>(sound.size());
    ready_.resize(checkMedia(swr_get_out_samples(converter_.get(), count)));
    auto* into = reinterpret_cast<std::uint8_t*>(ready_.data());
    const auto* from = reinterpret_cast<const std::uint8_t*>(sound.data());
    ready_.resize(checkMedia(
        swr_convert(converter_.get(), &into, static_cast<int>(ready_.size()), &from, count)));
}

}  // namespace tovan::codecs
