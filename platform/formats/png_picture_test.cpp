/*
 * Checks the PNG code against files that pngOf() makes with libpng's own writer, in formats
 * encodePng() does not produce. They are interlaced, so the decoder's passes are tested along the
 * way. The expected pixels are written as 0xAARRGGBB with the colours multiplied by alpha. The
 * last tests cut a good file short or change its header, and expect a refusal.
 */
#include "platform/formats/png_picture.h"

#include <gmock/gmock.h>
#include <png.h>
#include <zlib.h>

#include <functional>
#include <string>

namespace tovan {
namespace {

using testing::ElementsAre;

using Chunks = std::function<void(png_structp, png_infop)>;

/// Raw samples as an interlaced PNG file.
std::vector<std::byte> pngOf(SIZE size, int depth, int type, std::string samples,
                             const Chunks& chunks = {}) {
    std::vector<std::byte> file;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    const auto write = [](png_structp png, png_bytep data, std::size_t size) {
        auto& file = *static_cast<std::vector<std::byte>*>(png_get_io_ptr(png));
        const auto* bytes = reinterpret_cast<const std::byte*>(data);
        file.insert(file.end(), bytes, bytes + size);
    };
    png_set_write_fn(png, &file, write, nullptr);
    png_set_IHDR(png, info, size.cx, size.cy, depth, type, PNG_INTERLACE_ADAM7, 0, 0);
    // Must come before png_write_info(), which writes palette, gamma and background to the file.
    if (chunks) chunks(png, info);
    png_write_info(png, info);
    const std::size_t rowSize = png_get_rowbytes(png, info);
    // Each pass is given all rows in full; the library picks the pixels that belong to it.
    for (int pass = png_set_interlace_handling(png); pass > 0; --pass) {
        for (std::size_t start = 0; start < samples.size(); start += rowSize) {
            png_write_row(png, reinterpret_cast<png_bytep>(&samples[start]));
        }
    }
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return file;
}

// A refused file gives no pixels, so it shows as a failed comparison.
std::vector<DWORD> pixelsOf(const std::vector<std::byte>& file) {
    const std::optional<PngPicture> picture = decodePng(file);
    return picture ? picture->pixels : std::vector<DWORD>();
}

// 0xC8 is 200, and 200 * 128 / 255 rounds down to 100, or 0x64. The opaque pixel keeps its
// colours. The count behind the bytes lets the string hold zeros.
TEST(Png, MultipliesColoursByAlpha) {
    EXPECT_THAT(
        pixelsOf(pngOf({2, 1}, 8, PNG_COLOR_TYPE_RGBA, {"\xC8\x64\x32\x80\x01\x02\x03\xFF", 8})),
        ElementsAre(0x80643219, 0xFF010203));
}

TEST(Png, MakesOneFormatOfAll) {
    // Only the upper byte of a 16 bit sample counts: 0x11FF becomes 0x11, though 0x12 would be
    // nearer.
    EXPECT_THAT(pixelsOf(pngOf({1, 1}, 16, PNG_COLOR_TYPE_RGB, {"\x11\xFF\x22\0\x33\0", 6})),
                ElementsAre(0xFF112233));
    EXPECT_THAT(pixelsOf(pngOf({2, 1}, 8, PNG_COLOR_TYPE_GRAY_ALPHA, {"\x40\xFF\x40\0", 4})),
                ElementsAre(0xFF404040, 0));
    // One bit for each pixel: 0x40 begins with 0 and 1, black and white.
    EXPECT_THAT(pixelsOf(pngOf({2, 1}, 1, PNG_COLOR_TYPE_GRAY, "\x40")),
                ElementsAre(0xFF000000, 0xFFFFFFFF));
    // Nine different pixels, so that one put in the wrong place by a pass would show.
    EXPECT_THAT(pixelsOf(pngOf({3, 3}, 8, PNG_COLOR_TYPE_GRAY, "123456789")),
                ElementsAre(0xFF313131, 0xFF323232, 0xFF333333, 0xFF343434, 0xFF353535, 0xFF363636,
                            0xFF373737, 0xFF383838, 0xFF393939));
    const Chunks palette = [](png_structp png, png_infop info) {
        const png_color colors[] = {{1, 2, 3}, {4, 5, 6}};
        png_byte alpha[] = {0xFF, 0};
        png_set_PLTE(png, info, colors, 2);
        png_set_tRNS(png, info, alpha, 2, nullptr);
    };
    // The byte holds the indexes 0 and 1, of four bits each. The second colour has alpha 0 and so
    // vanishes altogether.
    EXPECT_THAT(pixelsOf(pngOf({2, 1}, 4, PNG_COLOR_TYPE_PALETTE, "\x01", palette)),
                ElementsAre(0xFF010203, 0));
}

TEST(Png, LaysPicturesOnTheirBackground) {
    const Chunks background = [](png_structp png, png_infop info) {
        const png_color_16 blue{.blue = 0xFF};
        png_set_bKGD(png, info, &blue);
    };
    // The first pixel is fully transparent and shows the blue behind it; the second is opaque and
    // stays red. Both come out opaque.
    EXPECT_THAT(
        pixelsOf(pngOf({2, 1}, 8, PNG_COLOR_TYPE_RGBA, {"\xFF\0\0\0\xFF\0\0\xFF", 8}, background)),
        ElementsAre(0xFF0000FF, 0xFFFF0000));
}

TEST(Png, CorrectsGamma) {
    const Chunks linear = [](png_structp png, png_infop info) { png_set_gAMA(png, info, 1.0); };
    // Half the light is not half the value.
    const std::vector<DWORD> pixels =
        pixelsOf(pngOf({1, 1}, 8, PNG_COLOR_TYPE_GRAY, "\x80", linear));
    ASSERT_EQ(pixels.size(), 1u);
    // 128 / 255 is about 0.502; raised to 1 / 2.2 it is about 0.731, and times 255 about 186.
    EXPECT_NEAR(pixels[0] & 0xFF, 186, 1);
}

TEST(Png, ComesBackAsItWasSaved) {
    PngPicture picture{{256, 256}, {}};
    for (DWORD alpha = 0; alpha < 256; ++alpha) {
        for (DWORD color = 0; color < 256; ++color) {
            // No colour may exceed its alpha, or it could not come back. Red rises, green falls
            // and blue is half of red, so a mix-up of channels would show.
            const DWORD value = std::min(color, alpha);
            picture.pixels.push_back(alpha << 24 | value << 16 | (alpha - value) << 8 | value / 2);
        }
    }
    const std::optional<PngPicture> read = decodePng(encodePng(picture));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->size, picture.size);
    EXPECT_EQ(read->pixels, picture.pixels);
}

TEST(Png, RefusesDamage) {
    const std::vector<std::byte> good = pngOf({1, 1}, 8, PNG_COLOR_TYPE_GRAY, "\x80");
    ASSERT_TRUE(decodePng(good));
    // The last 16 bytes are the checksum of the pixel data and the closing chunk. decode() stops
    // after the last row, so a cut there need not be noticed.
    for (std::size_t size = 0; size < good.size() - 16; ++size) {
        EXPECT_FALSE(decodePng(std::span(good).first(size))) << size;
    }
}

TEST(Png, TakesNoMemoryForLies) {
    std::vector<std::byte> file = pngOf({1, 1}, 8, PNG_COLOR_TYPE_GRAY, "\x80");
    ASSERT_TRUE(decodePng(file));
    const auto patch = [&](std::size_t place, std::uint32_t number) {
        for (int shift = 24; shift >= 0; shift -= 8) file[place++] = std::byte(number >> shift);
    };
    // The header's width and height, which its checksum covers.
    for (const std::uint32_t side : {5000u, 60'000u, 0x7FFFFFFFu}) {
        patch(16, side);
        patch(20, side);
        // The checksum covers 17 bytes from 12 on, type and content of the header, and stands
        // right behind them at 29. Without a new one the file would be refused for that alone.
        patch(29, static_cast<std::uint32_t>(crc32(0, reinterpret_cast<Bytef*>(&file[12]), 17)));
        EXPECT_FALSE(decodePng(file));
    }
}

}  // namespace
}  // namespace tovan
