/*
 * Drives the gallery by keys, mouse and wheel and checks what its windows then show. Most of the
 * tests run on a desktop in memory, where the fixture opens a frame and pages are reached by
 * shortcut. The last one takes pictures in memory first and then expects the separate gallery
 * program to show the same ones on an X server.
 */
#include <gtest/gtest.h>

#include <set>

#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/controls/button.h"
#include "platform/controls/list_view.h"
#include "platform/dialogs/dialog.h"
#include "platform/display/testing/x_server.h"
#include "platform/system/processes.h"
#include "platform/testing/pictures.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"
#include "platform/window/scroll_bar.h"
#include "tools/gallery/gallery_frame.h"
#include "tools/gallery/texts.h"

namespace tovan::gallery {
namespace {

constexpr SIZE kScreen{1000, 700};

class Gallery : public testing::Test {
  protected:
    // Lets the messages left from opening the frame be handled before a test starts.
    Gallery() { MessageLoop::pump(0); }

    HWND open(int page) {
        // Ctrl+1 opens kButtonPage, Ctrl+2 the page after it, and so on, so this works for up to
        // nine pages.
        desktop.tap('1' + page - kButtonPage, {VK_CONTROL});
        return GetDlgItem(frame, page);
    }
    static POINT middleOf(HWND control) {
        const RECT place = GetWindowRect(control);
        return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }

    // The desktop must be declared before the frame, which is opened on it and has to be destroyed
    // first.
    MemoryDesktop desktop{kScreen};
    const GalleryFrame frame;
};

std::set<HWND> tabStops(HWND page) {
    std::set<HWND> stops;
    for (HWND each = GetFirstChild(page); each; each = GetNextSibling(each)) {
        if (GetWindowStyle(each) & WS_TABSTOP && IsWindowEnabled(each)) stops.insert(each);
    }
    return stops;
}

/// Leaves a picture of every page beside the program, for whoever has changed a control.
TEST_F(Gallery, IsGoneThroughByTheTabKey) {
    const HWND list = GetDlgItem(frame, kPageList);
    for (int number = kButtonPage; number <= kBrowserPage; ++number) {
        const HWND page = open(number);
        ASSERT_TRUE(IsWindowVisible(page));
        SetFocus(list);
        std::set<HWND> visited;
        // Starts at the page list and ends when Tab has come back to it.
        for (desktop.tap(VK_TAB); GetFocus() != list; desktop.tap(VK_TAB)) {
            // The focus may lie deeper, in a part of a control, so climb to the page's direct
            // child, which is what tabStops collects.
            HWND control = GetFocus();
            while (GetParent(control) != page) control = GetParent(control);
            // The links of a page are one control.
            ASSERT_TRUE(visited.insert(control).second || number == kBrowserPage);
        }
        EXPECT_EQ(visited, tabStops(page));
        keepPicture(desktop.picture(frame), "gallery-" + std::to_string(number));
    }
}

TEST_F(Gallery, AnswersItsUser) {
    constexpr int kTracks = 1301;
    const ListView tracks(GetDlgItem(open(kListPage), kTracks));
    const LONG widthBefore = GetClientRect(tracks).right;
    desktop.click(middleOf(tracks));
    desktop.turnWheel(-3);
    EXPECT_GT(GetScrollPos(tracks), 0);
    desktop.tap(VK_END);
    // The last of 100,000 rows, counted from 0.
    EXPECT_EQ(tracks.nextItem(-1, LVNI_SELECTED), 99'999);
    MoveWindow(frame, {0, 0, kScreen.cx, kScreen.cy});
    EXPECT_GT(GetClientRect(tracks).right, widthBefore);

    constexpr int kTitle = 1202;
    const HWND title = GetDlgItem(open(kTextPage), kTitle);
    // Alt+T moves the focus to the title field by its mnemonic, and the typing then goes there.
    desktop.tap('T', {VK_MENU});
    desktop.type(u"Night drive");
    EXPECT_EQ(GetWindowText(title), u"Night drive");
    EXPECT_TRUE(GetDlgItemText(frame, kStatusLine).starts_with(u"EDIT 1202"));
}

TEST_F(Gallery, LivesOnAfterAnError) {
    constexpr int kError = 1505;
    const Button error(GetDlgItem(open(kDialogPage), kError));
    bool told = false;
    // Set up before the click, because the click does not return while the message box is open.
    // The frame is disabled as long as the box is modal, and Return closes it.
    desktop.then([&] {
        told = !IsWindowEnabled(frame);
        desktop.tap(VK_RETURN);
    });
    desktop.click(middleOf(error));
    // Also fails when the steps above were never run, as told then stays false.
    EXPECT_TRUE(told);
    EXPECT_TRUE(IsWindowVisible(open(kButtonPage)));
}

/// The same picture on a real display, which a person uses there.
TEST(GalleryProgram, LooksOnADisplayAsItDoesInMemory) {
    constexpr double kScale = 1.5;
    setSysColor(SysColor::background, RGB(0, 0, 0));
    std::vector<Bitmap> expected;
    {
        MemoryDesktop desktop(kScreen, kScale);
        const GalleryFrame frame;
        // The X server has no task bar, so the middle is elsewhere.
        const SIZE size = GetWindowRect(frame).size();
        // A window of 960 by 640 lands at 20, 30 on this screen.
        MoveWindow(frame, RECT::at({(kScreen.cx - size.cx) / 2, (kScreen.cy - size.cy) / 2}, size));
        MessageLoop::pump(0);
        expected.push_back(desktop.picture());
        desktop.click({60, 170});
        expected.push_back(desktop.picture());
    }
    // The memory desktop and its frame are gone by now, and just their pictures are left to
    // compare.
    const display::XServer server(kScreen, kScale);
    std::u16string program = GetModuleFileName();
    // Joining an empty name leaves a separator at the end, so that the program's name can be
    // appended. The gallery must lie in the test's own folder.
    program = joinPath(parentFolder(program), u"");
    const Process gallery = CreateProcess(program + u"gallery", {});
    EXPECT_TRUE(server.comesToShow(expected[0]));
    // The same point as the click in memory, so that the second picture can match.
    server.use("mousemove 60 170 click 1");
    EXPECT_TRUE(server.comesToShow(expected[1]));
    server.use("key ctrl+q");
    gallery.wait();
    EXPECT_EQ(gallery.exitCode(), 0);
}

}  // namespace
}  // namespace tovan::gallery
