#include "platform/controls/combo_box_ex.h"

#include "platform/controls/testing/test_dialog.h"

namespace tovan {
namespace {

using testing::ElementsAre;

/// The end of a text in the field, as its owner hears of it.
struct End {
    EditEnd why;
    bool changed;
    std::u16string text;
    int selection;
    bool operator==(const End&) const = default;
};

class ComboBoxesWithImages : public TestDialog {
  protected:
    ComboBoxesWithImages() {
        dialog.answer = [this](const MSG& m) -> Answer {
            if (m.message != WM_NOTIFY) return passOn();
            const auto& end = *reinterpret_cast<NMCBEENDEDIT*>(m.lparam);
            if (end.code == CBEN_ENDEDIT) {
                ends.push_back({end.why, end.changed, end.text, end.newSelection});
            }
            return 0;
        };
        box.insertItem({.text = u"My disc", .image = 0});
        box.insertItem({.text = u"Music", .image = 0, .indent = 1});
        box.select(0);
    }

    std::vector<End> ends;
    const ComboBoxEx box{add(u"ComboBoxEx32", {10, 10, 210, 110}, CBS_DROPDOWN | WS_TABSTOP)};
};

TEST_F(ComboBoxesWithImages, TellHowWritingHasEnded) {
    desktop.tap(VK_TAB);
    EXPECT_EQ(GetFocus(), box.edit().hwnd());
    desktop.type(u"Music");
    desktop.tap(VK_RETURN);
    desktop.type(u"x");
    desktop.tap(VK_ESCAPE);
    EXPECT_EQ(GetWindowText(box), u"My disc");
    SetFocus(dialog);
    EXPECT_THAT(ends, ElementsAre(End{EditEnd::enter, true, u"Music", 1},
                                  End{EditEnd::escape, true, u"Musicx", -1},
                                  End{EditEnd::killFocus, false, u"My disc", 0}));
}

TEST_F(ComboBoxesWithImages, ShowImagesBesideTheTexts) {
    ImageList images({16, 16});
    const Bitmap picture = Bitmap::create({16, 16});
    MemoryDC(picture).FillRect({0, 0, 16, 16}, RGB(1, 2, 3));
    images.Add(picture);
    const RECT before = GetPlace(box.edit());
    box.setImageList(images);
    EXPECT_EQ(GetPlace(box.edit()).left, before.left + 24);
    EXPECT_EQ(colorAt(box, {before.left + 8, 15}), RGB(1, 2, 3));

    box.setItem({.item = 0, .text = u"Summer"});
    EXPECT_EQ(GetWindowText(box), u"Summer");
    box.showDropDown();
    UpdateWindow(dialog);
    MessageLoop::pump(0);
    // The second item stands one step further in.
    const MemoryDC screen(desktop.picture());
    const POINT second{10 + 12 + 10, 44 + 4 + 30 + 15};
    EXPECT_EQ(screen.GetPixel(second + POINT{1, 0}), RGB(1, 2, 3));
    EXPECT_NE(screen.GetPixel(second - POINT{2, 0}), RGB(1, 2, 3));
}

}  // namespace
}  // namespace tovan
