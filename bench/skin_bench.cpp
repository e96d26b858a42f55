/*
 * Loads a skin from a zip file through XMLSkin, and sets that against bare zlib and libpng on the
 * same content. files() makes the pictures and the definition once, in memory; loadSkin packs them
 * into a zip and the rival compresses the definition, both before their first lap.
 */
#include <png.h>
#include <zlib.h>

#include <cstring>

#include "bench/comparison.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_skin.h"
#include "platform/base/format.h"
#include "platform/formats/png_picture.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/zip_writer.h"

namespace tovan::bench {
namespace {

using namespace launcher;

constexpr int kPictures = 120;
constexpr int kLines = 400;

/// A background now and then, else icons and buttons: round, with soft edges.
std::string picture(int number) {
    // Numbers 0, 40 and 80 are backgrounds. The others are 24 high and 24 to 144 wide: number 5
    // gets 24 + 5 * 20 = 124.
    const SIZE size = number % 40 == 0 ? SIZE{1000, 700} : SIZE{24 + number % 7 * 20, 24};
    PngPicture picture{size, std::vector<DWORD>(static_cast<std::size_t>(size.cx * size.cy))};
    for (LONG at = 0; at < size.cx * size.cy; ++at) {
        const LONG x = at % size.cx;
        const LONG y = at / size.cx;
        // Small pictures are clear along the top and left edges and opaque once x * y reaches 128.
        const DWORD alpha = size.cx > 200 ? 255 : static_cast<DWORD>(std::min(255, x * y * 2));
        // A gradient from top to bottom with a fine pattern, scaled by alpha so that no colour
        // exceeds it. At x = 10, y = 12 of a height of 24: 100 ^ 2 = 102, alpha is 240, and 102 *
        // 240 / 255 = 96, which makes the pixel 0xF0606060.
        const DWORD shade =
            (static_cast<DWORD>(y * 200 / size.cy) ^ (x * y / 50 & 7)) * alpha / 255;
        picture.pixels[static_cast<std::size_t>(at)] = alpha << 24 | shade * 0x010101;
    }
    const std::vector<std::byte> file = encodePng(picture);
    return {reinterpret_cast<const char*>(file.data()), file.size()};
}

std::map<std::string, std::string> makeFiles() {
    std::map<std::string, std::string> files;
    std::string definition = "<TovanSkinDefinition>\n<bitmaps>\n";
    for (int i = 0; i < kPictures; ++i) {
        const std::string name = "p" + std::to_string(i);
        files[name + ".png"] = picture(i);
        definition += "<" + name + " file='" + name + ".png' alpha='true'/>\n";
    }
    definition += "</bitmaps>\n<buttons>\n";
    // Six lines open and close the sections and 120 name pictures, so 274 buttons bring the
    // definition to exactly 400 lines.
    for (int i = kPictures + 6; i < kLines; ++i) {
        definition += "<b" + std::to_string(i) + " up='p1' glow='p2' font='text.efont'/>\n";
    }
    files["Skin.xml"] = definition + "</buttons>\n</TovanSkinDefinition>\n";
    return files;
}

const std::map<std::string, std::string>& files() {
    static const auto all = makeFiles();
    return all;
}

void loadSkin(Laps& laps) {
    const TemporaryFolder folder;
    writeZip(folder.host() / "Bench.skn", files());
    while (laps.next()) {
        // A new skin for each lap, so that nothing loaded before is used again.
        XMLSkin skin(folder.path(u""), false);
        skin.Load(u"Bench", u"Skin.xml");
        for (int i = 0; i < kPictures; ++i) {
            // Asks for every picture, so that decoding falls into the lap even where loading puts
            // it off.
            skin.GetBitmap(format(u"p%d", i));
        }
    }
}

std::vector<png_byte> decodeWithLibrary(std::string_view file) {
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // The reader cuts what it has read off the front of `file`, which is this function's own copy
    // of the view.
    png_set_read_fn(png, &file, [](png_structp from, png_bytep into, std::size_t size) {
        auto& rest = *static_cast<std::string_view*>(png_get_io_ptr(from));
        std::memcpy(into, rest.data(), size);
        rest.remove_prefix(size);
    });
    png_read_info(png, info);
    // A picture stored without alpha gets an opaque one, so a row of 1000 RGB pixels grows from
    // 3000 to 4000 bytes. The length of a row may therefore be asked for only after the update
    // below.
    png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
    png_read_update_info(png, info);
    const std::size_t length = png_get_rowbytes(png, info);
    std::vector<png_byte> pixels(length * png_get_image_height(png, info));
    for (std::size_t at = 0; at < pixels.size(); at += length) {
        png_read_row(png, pixels.data() + at, nullptr);
    }
    png_destroy_read_struct(&png, &info, nullptr);
    return pixels;
}

void decodeWithLibraries(Laps& laps) {
    const std::string& definition = files().at("Skin.xml");
    // Room for the worst case; compress() then sets packedSize to what it has really used.
    std::vector<Bytef> packed(compressBound(definition.size()));
    uLongf packedSize = packed.size();
    compress(packed.data(), &packedSize, reinterpret_cast<const Bytef*>(definition.data()),
             definition.size());
    while (laps.next()) {
        std::vector<Bytef> text(definition.size());
        // Goes in as the room there is and comes out as the length written.
        uLongf size = text.size();
        uncompress(text.data(), &size, packed.data(), packedSize);
        std::vector<std::vector<png_byte>> pictures;
        for (const auto& [name, file] : files()) {
            // The map holds the definition too, which is not a picture.
            if (name.ends_with(".png")) pictures.push_back(decodeWithLibrary(file));
        }
    }
}

const Row skin{"load a skin of 120 pictures and 400 lines, all pictures decoded",
               Contest{loadSkin, decodeWithLibraries, "libpng and zlib", 1.2}};

}  // namespace
}  // namespace tovan::bench
