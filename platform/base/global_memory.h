#pragma once

#include <cstddef>
#include <span>

#include "platform/base/handle.h"

namespace tovan {

class GlobalMemoryData;
using HGLOBAL = Handle<GlobalMemoryData>;
extern template class Counted<GlobalMemoryData>;

/// A block of bytes for data that changes hands: dragged, pasted or sent with a message, which
/// carries its number. Copies refer to the same bytes; the last one frees them.
class GlobalMemory : public Counted<GlobalMemoryData> {
  public:
    using Counted::Counted;

    /// Filled with zeros; throws std::bad_alloc when there is no room.
    static GlobalMemory allocate(std::size_t size);

    /// They stay where they are. None for no block.
    std::span<std::byte> bytes() const;
};

}  // namespace tovan
