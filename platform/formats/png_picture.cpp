/*
 * Reads and writes PNG data through libpng, between its plain RGBA and the premultiplied BGRA of
 * PngPicture. Decoder reads the header first, refuses sizes that are too large or that the data
 * cannot fill, and only then allocates and reads the rows, which finishRow() converts in place.
 * Errors of the library leave it by longjmp and end in attempt(), so objects with destructors are
 * made outside the calls it runs. encodePng() goes the other way with plain(), whose rounding
 * matches that of premultiplied().
 */
#include "platform/formats/png_picture.h"

#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <new>

#include "platform/base/last_error.h"
#include "platform/formats/deflate.h"

namespace tovan {
namespace {

// 67,108,864 pixels, which take 256 MiB at four bytes each.
constexpr std::uint64_t kMostPixels = 64u << 20;
constexpr double kScreenGamma = 2.2;

// The bytes C8 64 32 80 of the file are read as 0x803264C8 and become 0x80C86432. Green and alpha
// stay in place.
DWORD withRedAndBlueSwapped(DWORD pixel) {
    return (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
}

/// Multiplies the colours by alpha / 255 and rounds down, red and blue in one go.
DWORD premultiplied(DWORD pixel) {
    const DWORD alpha = pixel >> 24;
    // Two colours lie 16 bits apart, and 255 * 255 still fits in 16 bits, so neither spills into
    // the other. Adding 1 and the product's own upper byte before the shift divides by 255: for
    // 200 at alpha 128, 25600 + 1 + 100 = 25701, and 25701 >> 8 is 100.
    const auto scaled = [alpha](DWORD colors) {
        const DWORD product = colors * alpha;
        return (product + 0x00010001 + (product >> 8 & 0x00FF00FF)) >> 8 & 0x00FF00FF;
    };
    return alpha << 24 | scaled(pixel & 0x00FF00FF) | scaled(pixel >> 8 & 0xFF) << 8;
}

/// From the file's order of colours to ours. The loops are plain enough to be vectorised, which the
/// library's own swap is not, and most rows are opaque.
void finishRow(std::span<DWORD> row) {
    // Its upper byte stays 255 only if every pixel has alpha 255. Such a row is finished, as
    // multiplying would change nothing.
    DWORD inAll = ~DWORD();
    for (DWORD& pixel : row) {
        pixel = withRedAndBlueSwapped(pixel);
        inAll &= pixel;
    }
    if (inAll >> 24 == 255) return;
    for (DWORD& pixel : row) pixel = premultiplied(pixel);
}

/// Rounds up, so that premultiplied() gives the same pixel again.
DWORD plain(DWORD pixel) {
    const DWORD alpha = pixel >> 24;
    if (alpha == 0) return 0;
    DWORD result = alpha << 24;
    for (int shift = 0; shift < 24; shift += 8) {
        // For 100 at alpha 128 this gives 200, which premultiplied() turns back into 100; rounded
        // down, 199 would come back as 99. Only a colour greater than its alpha exceeds 255 and is
        // cut.
        const DWORD color = ((pixel >> shift & 0xFF) * 255 + alpha - 1) / alpha;
        result |= std::min(color, DWORD(255)) << shift;
    }
    return result;
}

// Owns the library's two structures for one picture and serves for one decode(), as reading uses
// up the data. It can be neither copied nor moved: the library holds the address of data_.
class Decoder {
  public:
    explicit Decoder(std::span<const std::byte> data)
        : data_(data),
          png_(png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, jumpOut, ignoreWarning)),
          info_(png_ ? png_create_info_struct(png_) : nullptr) {
        // The destructor does not run when the constructor throws, so what was created is freed
        // here.
        if (!info_) {
            png_destroy_read_struct(&png_, nullptr, nullptr);
            throw std::bad_alloc();
        }
        png_set_read_fn(png_, &data_, readData);
        // Nobody asks for texts and colour profiles, and a few of them can unpack to gigabytes.
        constexpr png_byte kSkipped[] = "zTXt\0iTXt\0iCCP";
        // The names lie one after another, five bytes each with their zero: 15 / 5 gives the count
        // of 3.
        png_set_keep_unknown_chunks(png_, PNG_HANDLE_CHUNK_NEVER, kSkipped,
                                    sizeof kSkipped / sizeof "zTXt");
        // Every chunk has a CRC of its own, which finds the same damage.
        png_set_option(png_, PNG_IGNORE_ADLER32, PNG_OPTION_ON);
    }
    ~Decoder() { png_destroy_read_struct(&png_, &info_, nullptr); }
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;

    std::optional<PngPicture> decode() {
        // Taken before the first call, since readData() shortens data_ as it goes.
        const std::size_t packed = data_.size();
        if (!attempt([this] { png_read_info(png_, info_); })) return std::nullopt;
        const std::uint64_t width = png_get_image_width(png_, info_);
        const std::uint64_t height = png_get_image_height(png_, info_);
        const std::uint64_t unpacked = png_get_rowbytes(png_, info_) * height;
        // Must come before the vector below is made, as the header alone decides its size.
        if (width * height > kMostPixels || !canUnpackTo(packed, unpacked)) {
            return std::nullopt;
        }

        PngPicture picture{{static_cast<LONG>(width), static_cast<LONG>(height)},
                           std::vector<DWORD>(width * height)};
        // Takes a bare pointer to the pixels. The vector itself lives outside, so a jump out of
        // the library skips no destructor.
        const auto readRows = [this, width, height, pixels = picture.pixels.data()] {
            chooseFormat();
            const int passes = png_set_interlace_handling(png_);
            png_read_update_info(png_, info_);
            // png_read_row() is not told how large the buffer is. A row of any other size would be
            // written past its place.
            if (png_get_rowbytes(png_, info_) != width * sizeof(DWORD)) png_error(png_, "format");
            // Interlaced pictures come in 7 passes, each adding pixels to rows that keep the
            // earlier ones. Rows are therefore finished in the last pass only; sooner, colours
            // would be swapped and multiplied repeatedly.
            for (int pass = 0; pass < passes; ++pass) {
                for (DWORD* row = pixels; row != pixels + width * height; row += width) {
                    png_read_row(png_, reinterpret_cast<png_bytep>(row), nullptr);
                    if (pass == passes - 1) finishRow({row, width});
                }
            }
        };
        if (!attempt(readRows)) return std::nullopt;
        return picture;
    }

  private:
    /// Runs calls of the library. One that fails jumps right out of them, so nothing in `calls` may
    /// need a destructor.
    template <class Calls>
    bool attempt(const Calls& calls) {
        // An error in `calls` comes back to this line with a value other than 0. The frame must
        // still be alive then, so setjmp() cannot move to a function of its own.
        if (setjmp(png_jmpbuf(png_))) return false;
        calls();
        return true;
    }

    // The library requires that its error handler does not return.
    [[noreturn]] static void jumpOut(png_structp png, png_const_charp) { png_longjmp(png, 1); }
    static void ignoreWarning(png_structp, png_const_charp) {}

    static void readData(png_structp png, png_bytep into, std::size_t size) {
        auto& data = *static_cast<std::span<const std::byte>*>(png_get_io_ptr(png));
        if (size > data.size()) png_error(png, "the data ends too early");
        std::memcpy(into, data.data(), size);
        data = data.subspan(size);
    }

    /// Whatever the file holds, rows arrive as red, green, blue and alpha of 8 bits each.
    void chooseFormat() {
        png_set_strip_16(png_);
        png_set_expand(png_);
        png_set_gray_to_rgb(png_);
        // Fills in 255 only where the picture has no alpha of its own, after png_set_expand() has
        // made one from transparent palette entries.
        png_set_add_alpha(png_, 0xFF, PNG_FILLER_AFTER);
        // The background is given in the file's own format, hence the 1 that has it expanded like
        // the pixels.
        if (png_color_16p background; png_get_bKGD(png_, info_, &background)) {
            png_set_background(png_, background, PNG_BACKGROUND_GAMMA_FILE, 1, 1.0);
        }
        // A file that states no gamma keeps its values.
        if (double gamma; png_get_gAMA(png_, info_, &gamma))
            png_set_gamma(png_, kScreenGamma, gamma);
    }

    std::span<const std::byte> data_;
    png_structp png_;
    png_infop info_;
};

}  // namespace

std::optional<PngPicture> decodePng(std::span<const std::byte> data) {
    std::optional<PngPicture> picture = Decoder(data).decode();
    if (!picture) {
        // Damage, foreign data and too large a picture all give this one error. Lack of memory is
        // thrown instead.
        SetLastError(ERROR_INVALID_DATA);
        return std::nullopt;
    }
    return picture;
}

std::optional<SIZE> pngSize(std::span<const std::byte> data) {
    constexpr std::size_t kSignature = 8;
    constexpr std::size_t kWidthAt = 16;
    constexpr std::size_t kHeightAt = 20;
    const auto* const bytes = reinterpret_cast<png_const_bytep>(data.data());
    // Behind the signature come 4 bytes of length and 4 of type, so the width begins at 16 and the
    // height ends at 24. Shorter data is refused before a byte is read.
    if (data.size() < kHeightAt + sizeof(png_uint_32) || png_sig_cmp(bytes, 0, kSignature) != 0) {
        return std::nullopt;
    }
    const auto lengthAt = [&](std::size_t place) {
        // Larger numbers are cut to 0x7FFFFFFF, or they would turn negative as LONG.
        return static_cast<LONG>(std::min(png_get_uint_32(bytes + place), PNG_UINT_31_MAX));
    };
    return SIZE{lengthAt(kWidthAt), lengthAt(kHeightAt)};
}

std::vector<std::byte> encodePng(const PngPicture& picture) {
    std::vector<DWORD> pixels = picture.pixels;
    std::ranges::transform(pixels, pixels.begin(), plain);
    png_image image{.version = PNG_IMAGE_VERSION,
                    .width = static_cast<png_uint_32>(picture.size.cx),
                    .height = static_cast<png_uint_32>(picture.size.cy),
                    .format = PNG_FORMAT_BGRA};
    // An upper bound for this size. The writer puts the true length in `size`, and the vector is
    // cut to it afterwards.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::vector<std::byte> data(size);
    // The writer learns only width and height, so `pixels` must hold as many values as these ask
    // for.
    if (!png_image_write_to_memory(&image, data.data(), &size, 0, pixels.data(), 0, nullptr)) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return {};
    }
    data.resize(size);
    return data;
}

}  // namespace tovan
