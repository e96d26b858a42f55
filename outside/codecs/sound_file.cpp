/*
 * Joins the links of a file into one run of samples. The constructor takes the properties of a
 * lone link from its decoder, while measure() first opens several links one after another, to fix
 * a common rate and where each begins. read() then opens the next link whenever one runs out, and
 * seek() finds the link by its beginning; both keep link_, position_ and the open decoder in step.
 */
#include "outside/codecs/sound_file.h"

#include <algorithm>

#include "outside/codecs/ogg_pages.h"

namespace tovan::codecs {

SoundFile::SoundFile(std::u16string_view path, Use use) : path_(path), use_(use) {
    const std::vector<ByteRange> links = linksOf(path_);
    if (links.size() == 1) {
        links_.push_back({links.front()});
        open(0);
        properties_ = first_->properties();
    } else {
        measure(links);
        open(0);
    }
}

void SoundFile::measure(const std::vector<ByteRange>& links) {
    std::vector<AudioProperties> found;
    for (const ByteRange& link : links)
        found.push_back(SoundDecoder(path_, link, Use::soundAtOwnRate).properties());
    const DWORD rate = found.front().sampleRate;
    const bool isOneRate = std::ranges::all_of(
        found, [&](const AudioProperties& link) { return link.sampleRate == rate; });
    // Settled here because the constructor calls open() next, which hands use_ to the decoder of
    // each link.
    use_ = isOneRate ? Use::soundAtOwnRate : Use::sound;
    properties_.decodedRate = properties_.sampleRate = isOneRate ? rate : kSamplesPerSecond;
    for (std::size_t i = 0; i < links.size(); ++i) {
        const AudioProperties& link = found[i];
        links_.push_back({links[i], properties_.samples});
        properties_.samples += isOneRate ? link.samples : atRateOfCd(link.samples, link.sampleRate);
        properties_.channels = std::max(properties_.channels, link.channels);
        properties_.isFloat |= link.isFloat;
        properties_.isFinerThanCd |= link.isFinerThanCd;
    }
}

void SoundFile::open(std::size_t link) {
    // With later_ empty, decoder() falls back to first_, as it must for link 0.
    later_.reset();
    (link == 0 ? first_ : later_).emplace(path_, links_[link].bytes, use_);
    link_ = link;
}

SoundDecoder::Sound SoundFile::read(std::span<ExactSample> into) {
    SoundDecoder::Sound all;
    for (;;) {
        const SoundDecoder::Sound sound = decoder().read(into.subspan(all.samples));
        all.samples += sound.samples;
        all.isDamaged |= sound.isDamaged;
        position_ += sound.samples;
        if (all.samples == into.size() || link_ + 1 == links_.size()) return all;
        open(link_ + 1);
    }
}

void SoundFile::seek(std::uint64_t sample) {
    position_ = std::min(sample, properties_.samples);
    // The last link that begins at or before position_: with beginnings 0, 1000 and 1000, sample
    // 1000 gives the third, so an empty link is passed over.
    const auto next = std::ranges::upper_bound(links_, position_, {}, &Link::begin);
    const std::size_t link = next - links_.begin() - 1;
    const std::uint64_t within = position_ - links_[link].begin;
    if (link != link_ || !decoder().canSeekTo(within)) open(link);
    decoder().seek(within);
}

}  // namespace tovan::codecs
