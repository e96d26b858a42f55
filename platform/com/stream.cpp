/*
 * Presents a block of memory as a stream that owns it. Read and Seek share position_, which stays
 * between 0 and the size of the block, both included.
 */
#include "platform/com/stream.h"

#include <algorithm>

#include "platform/com/object.h"

namespace tovan {
namespace {

class MemoryStream : public ComObject<IStream> {
  public:
    explicit MemoryStream(GlobalMemory memory) : memory_(std::move(memory)) {}

    HRESULT Read(std::span<std::byte> into, std::size_t* count) override {
        if (!count) return E_POINTER;
        // subspan() needs a position within the block. At the end the rest is empty, and the call
        // succeeds with a count of 0.
        const auto rest = memory_.bytes().subspan(position_);
        *count = std::min(rest.size(), into.size());
        std::ranges::copy(rest.first(*count), into.begin());
        position_ += *count;
        return S_OK;
    }

    HRESULT Seek(std::int64_t distance, STREAM_SEEK from, std::uint64_t* position) override {
        const auto size = static_cast<std::int64_t>(memory_.bytes().size());
        const std::int64_t start = from == STREAM_SEEK_SET   ? 0
                                   : from == STREAM_SEEK_CUR ? static_cast<std::int64_t>(position_)
                                                             : size;
        // Checked without forming start + distance, which could overflow. With size 10 and
        // position 4, STREAM_SEEK_CUR accepts -4 to 6.
        if (distance < -start || distance > size - start) return E_INVALIDARG;
        position_ = static_cast<std::size_t>(start + distance);
        if (position) *position = position_;
        return S_OK;
    }

  private:
    const GlobalMemory memory_;
    std::size_t position_ = 0;
};

}  // namespace

ComPtr<IStream> CreateStreamOnHGlobal(GlobalMemory memory) {
    return makeObject<MemoryStream>(std::move(memory));
}

}  // namespace tovan
