/*
 * Converts one part of a longer recording to the rate of a CD so that it joins its neighbours
 * without a seam. seek() comes first: it opens a fresh converter, feeds it sound from before the
 * wanted sample and notes in `taken_` how much of the result to drop. read() then hands out
 * `ready_` and has convertMore() refill it from the part and, behind its end, from what follows in
 * the recording.
 */
#include "outside/codecs/joined_sound.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace tovan::codecs {

JoinedSound::JoinedSound(SoundFile& part, PlaceInRecording place)
    : part_(part),
      place_(std::move(place)),
      begin_(atRateOfCd(place_.start, part.rate())),
      samples_(atRateOfCd(place_.start + part.properties().samples, part.rate()) - begin_) {
    // Brings what follows to a fixed length, with silence where too little is known.
    place_.after.resize(heardAround());
}

std::uint64_t JoinedSound::seek(std::uint64_t sample) {
    // Going on at the same place keeps the converter and what it holds back.
    if (converter_ && sample == delivered_) return part_.position();
    delivered_ = std::min(sample, samples_);
    const std::uint64_t rate = part_.rate();
    const std::uint64_t next = (begin_ + delivered_) * rate / kSamplesPerSecond;
    // The converter keeps the clock of the recording if it begins where both rates meet.
    const std::uint64_t step = rate / std::gcd<std::uint64_t>(kSamplesPerSecond, rate);
    // At 48,000 Hz the clocks meet every 160 samples. For CD sample 44,100 of a recording's first
    // part, `next` is 48,000, less 2400 is 45,600, already a multiple of 160. That is CD sample
    // 41,895, so 2205 are dropped.
    const std::uint64_t from = (next - std::min(next, heardAround())) / step * step;
    converter_ = openConverter(exactForm(part_.rate()), exactForm(kSamplesPerSecond));
    ready_.clear();
    isReadyDamaged_ = false;
    taken_ = begin_ + delivered_ - atRateOfCd(from, rate);
    if (from >= place_.start) return from - place_.start;

    std::vector<ExactSample> before(place_.start - from);
    const std::size_t known = std::min(before.size(), place_.before.size());
    // What is known goes to the end, next to the part; anything earlier stays silent.
    std::ranges::copy(std::span(place_.before).last(known), before.end() - known);
    convert(before);
    return 0;
}

SoundDecoder::Sound JoinedSound::read(std::span<ExactSample> into) {
    into = into.first(std::min<std::uint64_t>(into.size(), samples_ - delivered_));
    delivered_ += into.size();
    SoundDecoder::Sound sound{into.size()};
    while (!into.empty()) {
        while (taken_ >= ready_.size()) convertMore();
        const auto next = std::span(ready_).subspan(taken_);
        const std::size_t count = std::min(into.size(), next.size());
        std::ranges::copy(next.first(count), into.begin());
        into = into.subspan(count);
        taken_ += count;
        sound.isDamaged |= isReadyDamaged_;
    }
    return sound;
}

void JoinedSound::convertMore() {
    // Carries the samples still to be dropped over to the next piece. read() calls this only when
    // `taken_` has reached the size, so it can't wrap.
    taken_ -= ready_.size();
    // A short end may give nothing by itself.
    isReadyDamaged_ &= ready_.empty();
    std::vector<ExactSample> stored(part_.rate() / 40);
    const SoundDecoder::Sound sound = part_.read(stored);
    // A part that ends early is followed by `after`, as often as needed to fill the length it
    // told.
    convert(sound.samples > 0 ? std::span(stored).first(sound.samples) : std::span(place_.after));
    isReadyDamaged_ |= sound.isDamaged;
}

void JoinedSound::convert(std::span<const ExactSample> sound) {
    const int count = static_cast<int>(sound.size());
    // FFmpeg tells an upper bound first; the second resize cuts to what really came.
    ready_.resize(checkMedia(swr_get_out_samples(converter_.get(), count)));
    auto* into = reinterpret_cast<std::uint8_t*>(ready_.data());
    const auto* from = reinterpret_cast<const std::uint8_t*>(sound.data());
    ready_.resize(checkMedia(
        swr_convert(converter_.get(), &into, static_cast<int>(ready_.size()), &from, count)));
}

}  // namespace tovan::codecs
