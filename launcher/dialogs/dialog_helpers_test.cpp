/*
 * Tests the message box, the list sorter and the transparent drawing on a desktop in memory. Where
 * a box would wait for the user, the test hands desktop.then() the steps to take while the box is
 * open, and does so before opening it.
 */
#include "launcher/dialogs/dialog_helpers.h"

#include <gmock/gmock.h>

#include "launcher/skin/skin_app.h"
#include "platform/controls/list_view.h"
#include "platform/drawing/dc.h"
#include "platform/window/keys.h"
#include "platform/window/memory_desktop.h"

namespace tovan::launcher {
namespace {

// The numbers matter to the test of the box: the middle is at 100 + 800 / 2 = 500 across and 50 +
// 600 / 2 = 350 down.
HWND topLevel(std::u16string_view kind) {
    return CreateWindowEx({.className = kind,
                           .style = WS_POPUP | WS_VISIBLE,
                           .x = 100,
                           .y = 50,
                           .cx = 800,
                           .cy = 600});
}

TEST(DialogHelpers, ABoxBringsTheMainWindowBackAndStandsInItsMiddle) {
    MemoryDesktop desktop;
    TovanSkinApp app(u"test");
    app.setAppName(u"Burner");
    const HWND frame = topLevel(u"Static");
    app.SetMainWindow(frame);
    ShowWindow(frame, Show::minimize);
    desktop.then([&] {
        const RECT box = GetWindowRect(GetActiveWindow());
        EXPECT_FALSE(IsIconic(frame));
        // One unit of tolerance, since halving whole numbers may round.
        EXPECT_NEAR((box.left + box.right) / 2, 500, 1);
        EXPECT_NEAR((box.top + box.bottom) / 2, 350, 1);
        EXPECT_EQ(GetWindowText(GetActiveWindow()), u"Burner");
        // Enter presses the default button, which for MB_YESNO is Yes. The box closes only by
        // this.
        desktop.tap(VK_RETURN);
    });
    EXPECT_EQ(CenteredMsgBox(u"Go on?", MB_YESNO).result(), IDYES);
    DestroyWindow(frame);
}

TEST(DialogHelpers, SortedRowsKeepTheirData) {
    const MemoryDesktop desktop;
    const ListView list(topLevel(u"SysListView32"));
    list.insertColumn(0, {});
    // Each row carries its own letter as data, so data() spells the order of the rows and shows at
    // once if a row got the wrong data back.
    for (const char16_t* text : {u"b", u"C", u"a"}) list.insertItem({.text = text, .param = *text});
    const auto data = [&] {
        std::string all;
        for (int item = 0; item < 3; ++item) all += static_cast<char>(list.itemParam(item));
        return all;
    };
    // The sorter is a temporary that is gone at the end of this statement, so data() already reads
    // the restored values. "C" comes after "b" because case is ignored; by character code it would
    // come first.
    CSortClass(list, 0).Sort(true);
    EXPECT_EQ(data(), "abC");
    CSortClass(list, 0).Sort(false);
    EXPECT_EQ(data(), "Cba");
    DestroyWindow(list);
}

TEST(DialogHelpers, TheTransparentColorIsLeftOut) {
    constexpr COLORREF kRed = RGB(255, 0, 0), kGreen = RGB(0, 255, 0), kBlue = RGB(0, 0, 255);
    MemoryDC source(Bitmap::create({2, 1})), target(Bitmap::create({4, 1}));
    source.FillRect({0, 0, 1, 1}, kGreen);
    source.FillRect({1, 0, 2, 1}, kRed);
    target.FillRect({0, 0, 4, 1}, kBlue);
    // Draws the two source pixels at 2 and 3. The green one is left out, so the blue below it
    // stays, and the red one covers.
    DrawBitmapTransparent(target, {2, 0, 4, 1}, source.bitmap(), kGreen);
    EXPECT_EQ(target.GetPixel({2, 0}), kBlue);
    EXPECT_EQ(target.GetPixel({3, 0}), kRed);
}

}  // namespace
}  // namespace tovan::launcher
