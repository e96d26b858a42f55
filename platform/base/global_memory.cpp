#include "platform/base/global_memory.h"

#include <vector>

namespace tovan {

class GlobalMemoryData : public Numbered<GlobalMemoryData> {
  public:
    explicit GlobalMemoryData(std::size_t size) : bytes(size) {}

    std::vector<std::byte> bytes;
};

template class Counted<GlobalMemoryData>;

GlobalMemory GlobalMemory::allocate(std::size_t size) {
    return GlobalMemory(std::make_shared<GlobalMemoryData>(size));
}

std::span<std::byte> GlobalMemory::bytes() const {
    return data_ ? std::span(data_->bytes) : std::span<std::byte>();
}

}  // namespace tovan
