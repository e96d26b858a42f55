/*
 * Tests bitmaps, icons, image lists, system colours and the pointer. The pictures are mostly
 * filled with one colour, so a single pixel shows which of them was used or whether a copy was
 * made. Screen scale, pointer display and system image list are shared by the tests in this
 * program: the first two are set back where they are changed, and the list keeps what is added.
 */
#include <gtest/gtest.h>

#include <random>

#include "platform/drawing/image_list.h"
#include "platform/drawing/scale.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/temporary_files.h"
#include "platform/testing/colors.h"

namespace tovan {
namespace {

using Bytes = std::vector<std::byte>;

Bitmap filled(SIZE size, DWORD pixel) {
    const Bitmap bitmap = Bitmap::create(size);
    std::ranges::fill(bitmap.pixels(), pixel);
    return bitmap;
}

Bytes bytesOf(std::string_view text) {
    const auto bytes = std::as_bytes(std::span(text));
    return {bytes.begin(), bytes.end()};
}

// The square covers the middle half of the drawing and leaves a transparent edge all around.
Bytes drawing() {
    return bytesOf(
        "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 24 24'>"
        "<rect x='6' y='6' width='12' height='12' fill='#00f'/></svg>");
}

/// An .ico file with these pictures in it.
Bytes iconFile(std::initializer_list<Bitmap> pictures) {
    Bytes file;
    const auto put = [&](std::uint32_t value, int bytes) {
        // Lowest byte first, as the .ico format wants its numbers.
        for (int i = 0; i < bytes; ++i) file.push_back(std::byte(value >> 8 * i));
    };
    put(0, 2);
    put(1, 2);
    put(static_cast<std::uint32_t>(pictures.size()), 2);
    // The header takes 6 bytes and each entry 16, and the pictures follow. With three of them the
    // first starts at 54.
    std::size_t offset = 6 + 16 * pictures.size();
    for (const Bitmap& picture : pictures) {
        // Entries need the length of each file before the content is written, so the pictures are
        // encoded here and once more below. Both runs must give the same bytes.
        const auto size = picture.encodePng().size();
        put(static_cast<std::uint32_t>(picture.size().cx), 1);
        put(static_cast<std::uint32_t>(picture.size().cy), 1);
        put(0, 2);
        put(1, 2);
        put(32, 2);
        put(static_cast<std::uint32_t>(size), 4);
        put(static_cast<std::uint32_t>(offset), 4);
        offset += size;
    }
    for (const Bitmap& picture : pictures) {
        const Bytes content = picture.encodePng();
        file.insert(file.end(), content.begin(), content.end());
    }
    return file;
}

TEST(Bitmap, IsNoneWhenItCannotBeHeld) {
    for (const SIZE size : {SIZE{0, 5}, SIZE{5, -1}, SIZE{60000, 60000}, SIZE{INT32_MAX, 1}})
        EXPECT_FALSE(Bitmap::create(size));

    Bytes large = filled({4, 4}, 0xFF102030).encodePng();
    EXPECT_EQ(Bitmap::decode(large).pixels()[0], 0xFF102030);
    // The header of a PNG file claims its size at these places.
    large[18] = large[22] = std::byte{0xEA};
    // The header now claims 59908 by 59908 pixels, more than 14 GB at four bytes each, although
    // the file is tiny.
    EXPECT_FALSE(Bitmap::decode(large));
}

TEST(Bitmap, ComesBackFromItsFile) {
    const std::u16string path = GetTempFileName(GetTempPath(), u"pic");
    // Half transparent, so that a lost alpha value would show.
    const Bitmap picture = filled({3, 2}, 0x80402010);
    ASSERT_TRUE(picture.save(path));
    const Bitmap loaded = Bitmap::decode(*readFile(path));
    EXPECT_TRUE(std::ranges::equal(loaded.pixels(), picture.pixels()));
    EXPECT_FALSE(picture.save(u"C:\\no\\such\\folder\\picture.png"));
    DeleteFile(path);
}

TEST(Bitmap, GivesTheOutlineOfWhatItShows) {
    const Bitmap picture = Bitmap::create({3, 1});
    std::ranges::copy(std::initializer_list<DWORD>{0xFF202020, 0x01000000, 0xFF302F2F},
                      picture.pixels().begin());
    // The middle pixel has an alpha of 1, and that is enough to belong to the outline.
    EXPECT_EQ(picture.opaqueRegion(), Region(RECT{0, 0, 3, 1}));
    picture.pixels()[1] = 0;
    const RECT sides[] = {{0, 0, 1, 1}, {2, 0, 3, 1}};
    EXPECT_EQ(picture.opaqueRegion(), Region(sides));
    // The tolerance reaches upwards from the key only.
    EXPECT_EQ(picture.regionWithout(RGB(0x20, 0x20, 0x20)), Region(RECT{1, 0, 2, 1}));
    // The last pixel is 0x2F in green and blue, just below the key, and so it stays. With the key
    // 0x20 above it went, being 0x10 and 0x0F higher.
    EXPECT_EQ(picture.regionWithout(RGB(0x30, 0x30, 0x30)), Region(RECT{0, 0, 3, 1}));
}

TEST(Icon, IsAsSharpAsTheScreen) {
    const auto colorAt = [](const Icon& icon, std::size_t at) {
        return icon.picture().pixels()[at];
    };
    const Icon drawn = Icon::decode(drawing(), {16, 16});
    EXPECT_EQ(drawn.picture().size(), (SIZE{16, 16}));
    EXPECT_EQ(colorAt(drawn, 0), 0u);
    // At 16 pixels the square reaches from 4 to 12, so the pixel at 8, 8 lies inside it.
    EXPECT_EQ(colorAt(drawn, 16 * 8 + 8), 0xFF0000FF);

    const Bytes file = iconFile(
        {filled({16, 16}, 0xFF111111), filled({24, 24}, 0xFF222222), filled({48, 48}, 0xFF333333)});
    EXPECT_EQ(colorAt(Icon::decode(file, {16, 16}), 0), 0xFF111111);
    // No picture has 20 pixels; 24 is the smallest that is large enough.
    EXPECT_EQ(colorAt(Icon::decode(file, {20, 20}), 0), 0xFF222222);
    EXPECT_EQ(colorAt(Icon::decode(file, {64, 64}), 0), 0xFF333333);
    // 16 units are 24 pixels now, so the second picture fits exactly. The scale is set back before
    // the checks, which leaves it right for later tests even if they fail.
    setScreenScale(1.5);
    const Icon fine = Icon::decode(file, {16, 16});
    setScreenScale(1);
    EXPECT_EQ(colorAt(fine, 0), 0xFF222222);
    // The size is still told in units, whatever the number of pixels.
    EXPECT_EQ(fine.picture().size(), (SIZE{16, 16}));
}

TEST(Icon, IsNoneWhenTheFileIsDamaged) {
    EXPECT_FALSE(Icon::load(u"C:\\no\\such\\icon.ico", {16, 16}));
    EXPECT_FALSE(Icon::decode({}, {16, 16}));
    // This starts like a drawing but breaks off at once.
    EXPECT_FALSE(Icon::decode(bytesOf("<svg"), {16, 16}));
    EXPECT_FALSE(Icon::decode(drawing(), {0, 16}));

    // A fixed seed gives the same damage at each run, so that a failure can be repeated.
    std::mt19937 random(3);
    for (const Bytes& whole : {drawing(), iconFile({filled({16, 16}, 0xFF111111)}),
                               filled({9, 9}, 0x80402010).encodePng()}) {
        for (int i = 0; i < 300; ++i) {
            Bytes file = whole;
            for (int damage = 0; damage < 4; ++damage)
                file[random() % file.size()] = std::byte(random());
            // About half of the files also lose their end. The cut is at most one byte less than
            // the whole, so something is left.
            file.resize(file.size() - random() % 2 * (random() % file.size()));
            // Whatever comes of it, it is an icon of that size or none.
            const Icon icon = Icon::decode(file, {16, 16});
            EXPECT_EQ(icon.picture().size(), icon ? (SIZE{16, 16}) : SIZE());
        }
    }
}

TEST(ImageList, CutsAStripAndKeepsIt) {
    // Two images fit into the strip of 5, and only the second one is red.
    ImageList list(SIZE{2, 2});
    const Bitmap strip = Bitmap::create({5, 2});
    MemoryDC(strip).FillRect({2, 0, 4, 2}, RGB(255, 0, 0));
    EXPECT_EQ(list.Add(strip), 0);
    EXPECT_EQ(list.count(), 2);
    // The strip turns blue after the cut; the list must still draw red.
    MemoryDC(strip).FillRect({0, 0, 5, 2}, RGB(0, 0, 255));
    MemoryDC dc(SIZE{4, 4});
    list.Draw(dc, 1, {1, 1});
    // A number without an image draws nothing, so the pixel at 0, 0 stays black.
    list.Draw(dc, 7, {0, 0});
    EXPECT_EQ(dc.GetPixel({1, 1}), RGB(255, 0, 0));
    EXPECT_EQ(dc.GetPixel({0, 0}), RGB(0, 0, 0));

    const Icon icon(filled({2, 2}, 0xFF00FF00));
    EXPECT_EQ(list.ReplaceIcon(0, icon), 0);
    // Two images were there, so the new one at the end gets number 2.
    EXPECT_EQ(list.ReplaceIcon(-1, icon), 2);
    EXPECT_EQ(list.ReplaceIcon(5, icon), -1);
    EXPECT_EQ(list.picture(0), icon.picture());
    // The copy shares its data with the system's list, whose number 0 is taken already. The icon
    // stays in that list for the rest of the run.
    EXPECT_GT(ImageList(ImageList::system()).ReplaceIcon(-1, icon), 0);
}

TEST(SysColor, LetsEveryTextBeRead) {
    // Greyed text may stand out less than other text, but not without limit.
    constexpr struct {
        SysColor text;
        SysColor ground;
        double atLeast;
    } kPairs[] = {
        {SysColor::windowText, SysColor::window, 4.5},
        {SysColor::hotLight, SysColor::window, 4.5},
        {SysColor::menuText, SysColor::menu, 4.5},
        {SysColor::buttonText, SysColor::buttonFace, 4.5},
        {SysColor::buttonText, SysColor::buttonHighlight, 4.5},
        {SysColor::highlightText, SysColor::highlight, 4.5},
        {SysColor::infoText, SysColor::infoBackground, 4.5},
        {SysColor::captionText, SysColor::activeCaption, 4.5},
        {SysColor::inactiveCaptionText, SysColor::inactiveCaption, 4.5},
        {SysColor::grayText, SysColor::window, 3},
        {SysColor::grayText, SysColor::buttonFace, 3},
    };
    for (const ColorScheme scheme :
         {ColorScheme::highContrastDark, ColorScheme::highContrastLight, ColorScheme::standard}) {
        const SchemeInForce colors(scheme);
        for (const auto& [text, ground, atLeast] : kPairs) {
            EXPECT_GE(contrast(GetSysColor(text), GetSysColor(ground)), atLeast)
                << static_cast<int>(scheme) << ": " << static_cast<int>(text) << " on "
                << static_cast<int>(ground);
        }
        // Only the dark scheme may have a black window; this shows that the schemes really change.
        EXPECT_EQ(GetSysColor(SysColor::window) == 0, scheme == ColorScheme::highContrastDark);
    }
}

TEST(Cursor, TellsTheDisplayWhenItChanges) {
    EXPECT_FALSE(Cursor(SystemCursor{12}));
    std::vector<SystemCursor> shown;
    setCursorDisplay([&](const Cursor& cursor) { shown.push_back(cursor.shape()); });
    const Cursor wait(SystemCursor::wait);
    const Cursor before = SetCursor(wait);
    // Setting the same pointer again must not reach the display, which is why only two changes are
    // expected below.
    SetCursor(wait);
    EXPECT_EQ(SetCursor(before), wait);
    // The function refers to the local list, so it has to be taken away before the test ends.
    setCursorDisplay(nullptr);
    EXPECT_EQ(shown, (std::vector{SystemCursor::wait, before.shape()}));
}

}  // namespace
}  // namespace tovan
