/*
 * Keeps a set of hashes for files that broke and turns it into a mark of fixed size and back. on()
 * looks for that mark where a session's volume ends, before the padding, and gives an empty set
 * where no place yields one.
 */
#include "outside/recorder/data/broken_files.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <cstring>
#include <string_view>

#include "outside/recorder/data/file_systems.h"

namespace tovan::recorder {

namespace {

/// Then come their number and their keys.
constexpr std::string_view kMagic = "FILES THAT BROKE WHILE THEY WERE READ\n";
constexpr std::size_t kKeysAt = 64;
// With blocks of 2048 bytes this is (32768 - 64) / 8 = 4088 keys.
constexpr std::size_t kMostKeys =
    (BrokenFiles::kBlocks * kDataBlock - kKeysAt) / sizeof(std::uint64_t);

}  // namespace

// Size and time seed the hash of the path, so the path has to be spelled the same when the disc is
// continued.
std::uint64_t BrokenFiles::keyOf(IsoFile* file, const std::string& path) {
    const std::int64_t version[] = {iso_file_get_size(file),
                                    iso_node_get_mtime(reinterpret_cast<IsoNode*>(file))};
    return XXH3_64bits_withSeed(path.data(), path.size(), XXH3_64bits(version, sizeof version));
}

std::vector<std::byte> BrokenFiles::mark() const {
    std::vector<std::byte> mark(kBlocks * kDataBlock);
    std::vector<std::uint64_t> words{0};
    // The first word is kept for the count, hence <=; keys beyond kMostKeys are dropped.
    for (const std::uint64_t key : files_)
        if (words.size() <= kMostKeys) words.push_back(key);
    words.front() = words.size() - 1;
    std::memcpy(mark.data(), kMagic.data(), kMagic.size());
    std::memcpy(&mark[kKeysAt - sizeof(std::uint64_t)], words.data(),
                words.size() * sizeof(std::uint64_t));
    return mark;
}

bool BrokenFiles::read(std::span<const std::byte> mark) {
    if (std::memcmp(mark.data(), kMagic.data(), kMagic.size()) != 0) return false;
    std::uint64_t count = 0;
    std::memcpy(&count, &mark[kKeysAt - sizeof count], sizeof count);
    // A count larger than the mark can hold is cut, or the copy would run past its end.
    std::vector<std::uint64_t> keys(std::min<std::uint64_t>(count, kMostKeys));
    std::memcpy(keys.data(), &mark[kKeysAt], keys.size() * sizeof(std::uint64_t));
    files_.insert(keys.begin(), keys.end());
    return true;
}

BrokenFiles BrokenFiles::on(DiscReader& disc, const Track& session, std::uint32_t padding) {
    BrokenFiles found;
    const std::uint64_t volume = volumeBlocks(disc, session);
    std::vector<std::byte> mark(kBlocks * kDataBlock);
    // Some count from their own beginning, others from that of the disc.
    for (const std::uint64_t end : {session.start + volume, volume}) {
        const std::uint64_t at = end - padding - kBlocks;
        // Also catches an end so small that the subtraction above wrapped around. For a session at
        // 1000 with a volume of 500 and padding of 10, the ends are 1500, tried at 1474, and 500,
        // which is passed over.
        if (end < session.start + padding + kBlocks || at + kBlocks > session.end()) continue;
        try {
            disc.read(session, static_cast<std::uint32_t>(at), mark);
        } catch (const Failure&) {
            continue;
        }
        if (found.read(mark)) break;
    }
    return found;
}

}  // namespace tovan::recorder
