#pragma once

#include <bit>
#include <cstddef>
#include <cstring>
#include <span>
#include <type_traits>

namespace tovan {

/// Walks through stored data whose numbers are little-endian. Once something lies beyond the end,
/// the reader is false and gives only zeros, so a format can be read whole and checked once.
class ByteReader {
  public:
    explicit ByteReader(std::span<const std::byte> data) : rest_(data) {}

    explicit operator bool() const { return !failed_; }
    /// For data that is there but wrong.
    void fail() { failed_ = true; }

    std::span<const std::byte> take(std::size_t count) {
        if (count > rest_.size()) fail();
        if (failed_) return {};
        const auto taken = rest_.first(count);
        rest_ = rest_.subspan(count);
        return taken;
    }
    void skip(std::size_t count) { take(count); }

    template <class Value>
    requires std::is_trivially_copyable_v<Value> Value read() {
        static_assert(std::endian::native == std::endian::little);
        Value value{};
        const auto bytes = take(sizeof value);
        if (!bytes.empty()) std::memcpy(static_cast<void*>(&value), bytes.data(), sizeof value);
        return value;
    }

  private:
    std::span<const std::byte> rest_;
    bool failed_ = false;
};

}  // namespace tovan
