#include "engine/disclib/root_folder.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <cstddef>
#include <string_view>
#include <vector>

#include "outside/recorder/qv_library.h"

namespace tovan::engine {
namespace {

using recorder::Result;
using Block = std::vector<std::byte>;

/// Empty when it cannot be read.
Block readBlock(recorder::Unit unit, std::uint32_t block) {
    recorder::Reader reader{};
    if (qv(library::openReader, unit, reader) != Result::done) return {};
    Block content(recorder::kDataBlock);
    const Result read = qv(library::readBlocks, reader, block, content);
    qv(library::closeReader, reader);
    return read == Result::done ? content : Block();
}

/// From the primary volume descriptor of ISO 9660, in which its record lies.
std::uint32_t placeOfRoot(const Block& descriptor) {
    constexpr std::size_t kPlaceAt = 156 + 2;
    constexpr std::string_view kPrimary = "\1CD001";
    const auto* const text = reinterpret_cast<const char*>(descriptor.data());
    if (!std::string_view(text, descriptor.size()).starts_with(kPrimary)) return 0;
    std::uint32_t place = 0;
    for (std::size_t i = 0; i < sizeof place; ++i)
        place |= std::to_integer<std::uint32_t>(descriptor[kPlaceAt + i]) << 8 * i;
    return place;
}

std::uint64_t sumOf(const Block& block) {
    return XXH3_64bits(block.data(), block.size());
}

}  // namespace

std::optional<RootFolder> rootFolderOf(recorder::Unit unit) {
    constexpr std::uint32_t kFirstDescriptor = 16;
    std::uint32_t start = 0;
    if (qv(library::lastSessionStart, unit, start) != Result::done) return std::nullopt;
    const std::uint32_t place = placeOfRoot(readBlock(unit, start + kFirstDescriptor));
    const Block content = place > 0 ? readBlock(unit, place) : Block();
    if (content.empty()) return std::nullopt;
    return RootFolder{place, sumOf(content)};
}

std::optional<bool> hasRootFolder(recorder::Unit unit, const RootFolder& folder) {
    const Block content = readBlock(unit, folder.block);
    if (content.empty()) return std::nullopt;
    return sumOf(content) == folder.sum;
}

}  // namespace tovan::engine
