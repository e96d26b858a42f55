#include "outside/recorder/drives/sound_reader.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/failure.h"

namespace tovan::recorder {

namespace {

constexpr int kTries = 16;
/// Blocks that one command reads; every adapter moves as many.
constexpr std::uint32_t kRun = 26;
/// Blocks that are read again to see where those after them belong.
constexpr std::uint32_t kOverlap = 5;

std::uint32_t blocksIn(std::span<const std::byte> sound) {
    return static_cast<std::uint32_t>(sound.size() / kAudioBlock);
}

std::span<const std::byte> firstBlocks(std::span<const std::byte> sound, std::uint32_t count) {
    return sound.first(std::min(sound.size(), count * kAudioBlock));
}

/// How many blocks are the same in both, up to the first that differs.
std::uint32_t agreeingBlocks(std::span<const std::byte> a, std::span<const std::byte> b) {
    const auto size = std::min(a.size(), b.size());
    const auto differing = std::ranges::mismatch(a.first(size), b.first(size)).in1;
    return blocksIn(a.first(static_cast<std::size_t>(differing - a.begin())));
}

/// What a unit has read that may have slipped, moved to where it fits the beginning that is
/// `known`. Nothing when it fits nowhere, or in several places: periodic sound does not tell its
/// own.
std::vector<std::byte> putRight(std::vector<std::byte> reading, std::span<const std::byte> known) {
    constexpr std::ptrdiff_t kSample = 4, kReach = 2 * kAudioBlock;
    const auto fits = [&](std::ptrdiff_t late) {
        const auto missing = static_cast<std::size_t>(std::max<std::ptrdiff_t>(late, 0));
        const auto surplus = static_cast<std::size_t>(std::max<std::ptrdiff_t>(-late, 0));
        if (missing > known.size() || surplus > reading.size()) return false;
        const std::size_t size = std::min(known.size() - missing, reading.size() - surplus);
        return std::ranges::equal(known.subspan(missing, size),
                                  std::span(reading).subspan(surplus, size));
    };
    if (fits(0)) return reading;
    std::optional<std::ptrdiff_t> found;
    for (std::ptrdiff_t late = -kReach; late <= kReach; late += kSample) {
        if (!fits(late)) continue;
        if (found) return {};
        found = late;
    }
    if (!found) return {};
    if (*found < 0)
        reading.erase(reading.begin(), reading.begin() - *found);
    else
        reading.insert(reading.begin(), known.begin(), known.begin() + *found);
    return reading;
}

}  // namespace

SoundReader::SoundReader(ReadRun readRun, std::vector<Track> tracks, bool slips)
    : readRun_(std::move(readRun)), tracks_(std::move(tracks)), slips_(slips) {}

std::uint32_t SoundReader::end() const {
    return first_ + blocksIn(sound_);
}

std::uint32_t SoundReader::endOfSoundAt(std::uint32_t block) const {
    std::uint32_t end = block;
    for (const Track& track : tracks_)
        if (track.audio && track.start - track.pregap <= end) end = std::max(end, track.end());
    if (end == block)
        throw Failure::whileReading(Result::readFailed, "no sound at " + std::to_string(block));
    return end;
}

void SoundReader::read(std::uint32_t block, std::span<std::byte> into,
                       const std::stop_token& stop) {
    if (block < first_ || block > end()) {
        first_ = block;
        sound_.clear();
    }
    while (!into.empty()) {
        if (block == end()) readOn(blocksIn(into), stop);
        const auto known = std::span(sound_).subspan((block - first_) * kAudioBlock);
        const std::size_t size = std::min(known.size(), into.size());
        std::ranges::copy(known.first(size), into.begin());
        into = into.subspan(size);
        block += blocksIn(known.first(size));
    }
}

/// Adds at least a block to the sound.
void SoundReader::readOn(std::uint32_t wanted, const std::stop_token& stop) {
    // Jobs want a megabyte at once. With so much more, a unit no longer has the beginning in its
    // memory when that is read again. Players want little, but at the pace of the sound.
    constexpr std::uint32_t kAhead = 3, kSecond = 75;
    const std::uint32_t overlap = slips_ ? std::min(blocksIn(sound_), kOverlap) : 0;
    const auto known = std::span(sound_).last(overlap * kAudioBlock);
    const std::uint32_t begin = end() - overlap;
    std::uint32_t until = std::min(end() + std::max(kAhead * wanted, kSecond), endOfSoundAt(end()));

    std::vector<Sound> readings;
    for (int i = 0; i < kTries && !stop.stop_requested(); ++i) {
        // What was lost between two commands shows when the next reading has them elsewhere.
        const Sound reading = readOnce(begin, until, i % 2 ? kRun / 2 : kRun, stop);
        for (const Sound& earlier : readings) {
            const auto beginning = firstBlocks(earlier, overlap + kOverlap);
            const std::uint32_t agreeing = agreeingBlocks(earlier, placed(reading, beginning));
            if (agreeing > overlap)
                return append(firstBlocks(earlier, agreeing).subspan(known.size()));
        }
        readings.push_back(placed(reading, known));
        const std::uint32_t reached = begin + blocksIn(readings.back());
        // Damage further on is left to whoever wants that.
        until = i == 0 && reached > end() ? std::min(until, reached)
                                          : std::min({until, end() + wanted, end() + kRun});
    }
    throw Failure::whileReading(Result::readFailed,
                                "the sound is damaged near block " + std::to_string(end()));
}

/// What came before is let go of, but for the last blocks.
void SoundReader::append(std::span<const std::byte> sound) {
    const std::uint32_t kept = std::min(blocksIn(sound_), kOverlap);
    first_ = end() - kept;
    sound_.erase(sound_.begin(), sound_.end() - kept * kAudioBlock);
    sound_.insert(sound_.end(), sound.begin(), sound.end());
}

SoundReader::Sound SoundReader::placed(const Sound& reading,
                                       std::span<const std::byte> known) const {
    return slips_ ? putRight(reading, known) : reading;
}

/// As far as the unit gives it. The first command reads `run` blocks.
SoundReader::Sound SoundReader::readOnce(std::uint32_t block, std::uint32_t end, std::uint32_t run,
                                         const std::stop_token& stop) const {
    Sound sound;
    for (; block < end && !stop.stop_requested(); block += std::exchange(run, kRun)) {
        Sound part(std::min(run, end - block) * kAudioBlock);
        try {
            readRun_(block, part);
        } catch (const Failure& failure) {
            if (failure.result != Result::readFailed) throw;
            break;
        }
        sound.insert(sound.end(), part.begin(), part.end());
    }
    return sound;
}

}  // namespace tovan::recorder
