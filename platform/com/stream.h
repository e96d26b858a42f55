#pragma once

#include "platform/base/global_memory.h"
#include "platform/com/com_ptr.h"

namespace tovan {

enum STREAM_SEEK : DWORD { STREAM_SEEK_SET, STREAM_SEEK_CUR, STREAM_SEEK_END };

/// Bytes that are read one after the other.
struct IStream : IUnknown {
    /// Fewer bytes than there is room for only at the end.
    virtual HRESULT Read(std::span<std::byte> into, std::size_t* count) = 0;
    /// `position` may be null; it gets the new place, counted from the beginning.
    virtual HRESULT Seek(std::int64_t distance, STREAM_SEEK from, std::uint64_t* position) = 0;
};
template <>
inline constexpr GUID idOf<IStream> = "{0000000C-0000-0000-C000-000000000046}"_guid;

/// Reads a block of memory, which stays as long as the stream.
ComPtr<IStream> CreateStreamOnHGlobal(GlobalMemory memory);

}  // namespace tovan
