#include "platform/drawing/picture_memory.h"

#include <sys/mman.h>

#include <algorithm>
#include <memory>
#include <mutex>
#include <vector>

namespace tovan {
namespace {

constexpr QImage::Format kFormat = QImage::Format_ARGB32_Premultiplied;
/// Smaller ones the heap serves as fast.
constexpr std::size_t kLarge = 1 << 20;
constexpr std::size_t kMostKept = 64 << 20;

/// Not of the heap: it would keep as much for every thread from then on.
struct Block {
    struct Unmap {
        std::size_t size = 0;
        void operator()(uchar* bytes) const { munmap(bytes, size); }
    };

    std::unique_ptr<uchar, Unmap> bytes;

    std::size_t size() const { return bytes.get_deleter().size; }
};

/// Never destroyed: pictures may outlive all that stands in a library.
struct Kept {
    std::mutex changing;
    /// The last that came back stands last.
    std::vector<Block> blocks;
};
Kept& kept() {
    static auto* const value = new Kept;
    return *value;
}

Block* take(std::size_t size) {
    const std::scoped_lock lock(kept().changing);
    auto& blocks = kept().blocks;
    // A much larger one is left to a picture that needs it.
    const auto found = std::ranges::find_if(
        blocks, [&](const Block& each) { return each.size() >= size && each.size() / 2 <= size; });
    if (found == blocks.end()) return nullptr;
    auto block = std::make_unique<Block>(std::move(*found));
    blocks.erase(found);
    return block.release();
}

Block* make(std::size_t size) {
    // The next step of a growing window fits in too.
    size += size / 4;
    void* const bytes =
        mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (bytes == MAP_FAILED) return nullptr;
    return new Block{{static_cast<uchar*>(bytes), {size}}};
}

void giveBack(void* given) {
    const std::unique_ptr<Block> block(static_cast<Block*>(given));
    const std::scoped_lock lock(kept().changing);
    auto& blocks = kept().blocks;
    blocks.push_back(std::move(*block));
    std::size_t size = 0;
    for (const Block& each : blocks) size += each.size();
    while (size > kMostKept) {
        size -= blocks.front().size();
        blocks.erase(blocks.begin());
    }
}

}  // namespace

QImage newImage(int width, int height) {
    const std::size_t size = std::size_t{4} * static_cast<std::size_t>(width) * height;
    if (size < kLarge) return {width, height, kFormat};
    Block* block = take(size);
    if (!block) block = make(size);
    if (!block) return {};
    return {block->bytes.get(), width, height, kFormat, giveBack, block};
}

}  // namespace tovan
