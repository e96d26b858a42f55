#include "outside/recorder/data/used_places.h"

#include <algorithm>
#include <set>

namespace tovan::recorder {

namespace {

/// Close together at the beginning, where most begins, and from there on ever farther apart:
/// nothing is missed which is as long as what lies before it. People also begin at round numbers,
/// which are powers of two, or 5/4 of one, as 40 MB.
std::set<std::uint32_t> places(std::uint32_t capacity) {
    constexpr std::uint32_t kLeadingBlocks = 64;
    // UDF's last anchors. The copy of a GPT lies there, too.
    constexpr std::uint32_t kFromEnd[] = {1, 257};
    std::set<std::uint32_t> found;
    for (std::uint64_t block = 0; block < capacity;
         block = block < kLeadingBlocks ? block + kPlace : 2 * block) {
        found.insert(static_cast<std::uint32_t>(block));
        const std::uint64_t round = block / 4 * 5;
        if (block >= kLeadingBlocks && round < capacity)
            found.insert(static_cast<std::uint32_t>(round));
    }
    for (const std::uint32_t blocks : kFromEnd)
        if (blocks <= capacity) found.insert((capacity - blocks) / kPlace * kPlace);
    return found;
}

}  // namespace

std::vector<std::uint32_t> usedPlaces(DiscReader& reader, std::uint32_t capacity,
                                      std::size_t most) {
    std::vector<std::uint32_t> used;
    std::vector<std::uint32_t> unreadable;
    std::vector<std::byte> blocks;
    for (const std::uint32_t place : places(capacity)) {
        if (used.size() >= most) break;
        blocks.resize(std::min(kPlace, capacity - place) * kDataBlock);
        try {
            reader.read({.length = capacity}, place, blocks);
        } catch (const Failure& failure) {
            if (failure.result != Result::readFailed) throw;
            unreadable.push_back(place);
            continue;
        }
        used.insert(used.end(), unreadable.begin(), unreadable.end());
        unreadable.clear();
        if (std::ranges::any_of(blocks, [](std::byte each) { return each != std::byte{}; }))
            used.push_back(place);
    }
    used.resize(std::min(used.size(), most));
    return used;
}

}  // namespace tovan::recorder
