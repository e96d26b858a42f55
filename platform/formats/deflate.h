#pragma once

#include <cstdint>

namespace tovan {

/// Whether packed data can hold so much at all. Nothing is packed tighter than 1032 to 1, so that a
/// file which claims more gets no memory for its lie.
constexpr bool canUnpackTo(std::uint64_t packedSize, std::uint64_t size) {
    return size / 1032 <= packedSize;
}

}  // namespace tovan
