#include "platform/controls/button.h"

#include "platform/controls/testing/test_dialog.h"
#include "platform/dialogs/dialog_procedure.h"

namespace tovan {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr RECT kPlace{10, 10, 110, 40};
constexpr POINT kOutside{200, 200};

class Buttons : public TestDialog {};

TEST_F(Buttons, AreClickedWhereTheyWerePressed) {
    const HWND button = add(u"button", kPlace);
    click(button);
    EXPECT_THAT(told(), ElementsAre(Command(1, BN_CLICKED)));

    desktop.moveMouse(middleOf(button));
    desktop.press();
    EXPECT_EQ(SendMessage(button, BM_GETSTATE), BST_PUSHED | BST_FOCUS);
    desktop.moveMouse(kOutside);
    EXPECT_EQ(SendMessage(button, BM_GETSTATE), BST_FOCUS);
    desktop.release();
    EXPECT_THAT(told(), IsEmpty());

    desktop.moveMouse(middleOf(button));
    desktop.press();
    desktop.moveMouse(kOutside);
    desktop.moveMouse(middleOf(button));
    desktop.release();
    EXPECT_THAT(told(), ElementsAre(Command(1, BN_CLICKED)));
}

TEST_F(Buttons, AreClickedByKeyboardAndProgram) {
    const HWND button = add(u"button", kPlace, WS_TABSTOP);
    desktop.tap(VK_TAB);
    desktop.pressKey(VK_SPACE);
    EXPECT_THAT(told(), IsEmpty());
    desktop.releaseKey(VK_SPACE);
    desktop.tap(VK_RETURN);
    Button(button).click();
    EXPECT_EQ(told().size(), 3u);

    desktop.pressKey(VK_SPACE);
    SetFocus(dialog);
    desktop.releaseKey(VK_SPACE);
    EnableWindow(button, false);
    Button(button).click();
    EXPECT_THAT(told(), IsEmpty());
}

TEST_F(Buttons, OutliveTheParentThatTheirClickEnds) {
    TestWindow panel(child(dialog, {0, 0, 200, 200}));
    panel.answer = [&](const MSG& m) {
        if (m.message == WM_COMMAND) DestroyWindow(panel);
        return passOn();
    };
    CREATESTRUCT description = child(panel, kPlace);
    description.className = u"BUTTON";
    const HWND button = CreateWindowEx(description);
    click(button);
    EXPECT_FALSE(IsWindow(button));
}

TEST_F(Buttons, CheckThemselves) {
    const Button box(add(u"BUTTON", kPlace, BS_AUTOCHECKBOX));
    click(box);
    EXPECT_TRUE(box.checked());
    click(box);
    EXPECT_FALSE(box.checked());

    const Button manual(add(u"BUTTON", kPlace.movedBy(0, 40), BS_CHECKBOX, 2));
    click(manual);
    EXPECT_FALSE(manual.checked());
    Button(manual).check();
    EXPECT_TRUE(manual.checked());
}

TEST_F(Buttons, OfOneGroupAreCheckedOneAtATime) {
    constexpr DWORD kFirst = BS_AUTORADIOBUTTON | WS_GROUP;
    const Button first(add(u"BUTTON", kPlace, kFirst | WS_TABSTOP, 1));
    const Button second(add(u"BUTTON", kPlace.movedBy(0, 40), BS_AUTORADIOBUTTON, 2));
    const Button other(add(u"BUTTON", kPlace.movedBy(0, 80), kFirst | WS_TABSTOP, 3));
    Button(other).check();
    click(first);
    desktop.tap(VK_DOWN);
    EXPECT_FALSE(first.checked());
    EXPECT_TRUE(second.checked());
    EXPECT_TRUE(other.checked());
    EXPECT_THAT(told(), ElementsAre(Command(1, BN_CLICKED), Command(2, BN_CLICKED)));
    // The Tab key comes back to the one that is checked.
    desktop.tap(VK_TAB);
    EXPECT_EQ(GetFocus(), other.hwnd());
    desktop.tap(VK_TAB);
    EXPECT_EQ(GetFocus(), second.hwnd());
}

TEST_F(Buttons, LookLikeWhatEnterPresses) {
    RegisterClassEx(dialogClass());
    CREATESTRUCT description = child(dialog, {0, 0, 300, 200});
    description.className = dialogClass().className;
    description.exStyle = WS_EX_CONTROLPARENT;
    const HWND panel = CreateWindowEx(description);
    const auto addTo = [&](DWORD type, int id) {
        CREATESTRUCT button = child(panel, kPlace, id);
        button.className = u"BUTTON";
        button.style |= type | WS_TABSTOP;
        return CreateWindowEx(button);
    };
    const HWND ok = addTo(BS_DEFPUSHBUTTON, 1);
    const HWND cancel = addTo(BS_PUSHBUTTON, 2);
    const HWND box = addTo(BS_AUTOCHECKBOX, 3);
    const auto isDefault = [](HWND button) {
        return (SendMessage(button, WM_GETDLGCODE) & DLGC_DEFPUSHBUTTON) != 0;
    };
    SetFocus(cancel);
    EXPECT_TRUE(isDefault(cancel));
    EXPECT_FALSE(isDefault(ok));
    SetFocus(box);
    EXPECT_FALSE(isDefault(cancel));
    EXPECT_TRUE(isDefault(ok));
}

TEST_F(Buttons, LetTheirOwnerPaintThem) {
    const HWND button = add(u"BUTTON", kPlace, BS_OWNERDRAW, 5);
    UINT state = 0;
    dialog.answer = [&](const MSG& m) -> Answer {
        if (m.message == WM_COMMAND) commands.emplace_back(LOWORD(m.wparam), HIWORD(m.wparam));
        if (m.message != WM_DRAWITEM) return passOn();
        auto& item = *reinterpret_cast<DRAWITEMSTRUCT*>(m.lparam);
        state = item.state;
        item.dc->FillRect(item.rect, RGB(1, 2, 3));
        return true;
    };
    EXPECT_EQ(colorAt(button, {0, 0}), RGB(1, 2, 3));
    desktop.moveMouse(middleOf(button));
    desktop.press();
    UpdateWindow(button);
    EXPECT_EQ(state, ODS_SELECTED | ODS_FOCUS | ODS_HOTLIGHT);
    desktop.release();
    desktop.passTime(1000);
    desktop.doubleClick(middleOf(button));
    EXPECT_THAT(told(), ElementsAre(Command(5, BN_CLICKED), Command(5, BN_CLICKED),
                                    Command(5, BN_DOUBLECLICKED)));
}

TEST_F(Buttons, ShowTheFocusToThoseWhoUseTheKeyboard) {
    SendMessage(dialog, WM_UPDATEUISTATE, MAKELONG(UIS_SET, UISF_HIDEFOCUS));
    const HWND button = add(u"BUTTON", kPlace, WS_TABSTOP);
    constexpr POINT kOnRing{50, 1};
    click(button);
    EXPECT_NE(colorAt(button, kOnRing), focusColor());
    desktop.tap(VK_TAB);
    EXPECT_EQ(colorAt(button, kOnRing), focusColor());
}

TEST_F(Buttons, StandOnTheGroundOfTheirParent) {
    const HWND button = add(u"BUTTON", kPlace, BS_AUTOCHECKBOX);
    const auto answerColors = [&](const Brush& brush) {
        dialog.answer = [brush](const MSG& m) -> Answer {
            if (m.message == WM_CTLCOLORSTATIC) return brush.handle().lparam();
            if (m.message != WM_ERASEBKGND) return passOn();
            DC::find(HDC::from(m.wparam))->FillRect({0, 0, 400, 300}, RGB(9, 9, 9));
            return true;
        };
        InvalidateRect(button);
    };
    constexpr POINT kCorner{99, 0};
    const Brush red(RGB(200, 0, 0));
    answerColors(red);
    EXPECT_EQ(colorAt(button, kCorner), RGB(200, 0, 0));
    answerColors(Brush::null());
    EXPECT_EQ(colorAt(button, kCorner), RGB(9, 9, 9));
}

TEST_F(Buttons, GroupsLeaveTheMouseAndTheirContentsAlone) {
    add(u"BUTTON", {0, 0, 300, 200}, BS_GROUPBOX, 7, u"Group");
    const Button inside(add(u"BUTTON", kPlace.movedBy(0, 30), BS_AUTOCHECKBOX));
    click(inside);
    EXPECT_TRUE(inside.checked());
}

}  // namespace
}  // namespace tovan
