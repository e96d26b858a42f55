#include "platform/com/stream.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tovan {
namespace {

TEST(MemoryStream, ReadsFromWhereItStands) {
    const GlobalMemory memory = GlobalMemory::allocate(6);
    std::ranges::copy(std::as_bytes(std::span("skin.", 6)), memory.bytes().begin());
    const ComPtr<IStream> stream = CreateStreamOnHGlobal(memory);
    const auto read = [&](std::size_t size) {
        std::string text(size, '?');
        std::size_t count = 0;
        EXPECT_EQ(stream->Read(std::as_writable_bytes(std::span(text)), &count), S_OK);
        return text.substr(0, count);
    };
    EXPECT_EQ(read(2), "sk");
    EXPECT_EQ(stream->Seek(1, STREAM_SEEK_CUR, nullptr), S_OK);
    EXPECT_EQ(read(1), "n");
    std::uint64_t position = 0;
    EXPECT_EQ(stream->Seek(-2, STREAM_SEEK_END, &position), S_OK);
    EXPECT_EQ(position, 4u);
    EXPECT_EQ(read(100).front(), '.');
    EXPECT_EQ(read(100), "");
    EXPECT_EQ(stream->Seek(-1, STREAM_SEEK_SET, nullptr), E_INVALIDARG);
    EXPECT_EQ(stream->Seek(7, STREAM_SEEK_SET, nullptr), E_INVALIDARG);
}

}  // namespace
}  // namespace tovan
