/*
 * Drives EDIT controls through the desktop of a test dialog: it types, clicks, pastes and scrolls,
 * then compares text, selection, scroll position and notices with what is expected. The tests get
 * their controls from addEdit, which also gives the new control the focus, so the keys that follow
 * go to the one made last. told() hands over the commands the dialog has had since the previous
 * call, so a call whose result is dropped clears the record.
 */
#include "platform/controls/edit.h"

#include "platform/controls/testing/test_dialog.h"
#include "platform/drawing/text_places.h"
#include "platform/window/scroll_bar.h"

namespace tovan {
namespace {

using testing::ElementsAre;

constexpr RECT kLine{10, 10, 210, 40};
constexpr RECT kPage{10, 50, 210, 150};

class Edits : public TestDialog {
  protected:
    HWND addEdit(DWORD style = 0, const RECT& place = kLine) {
        const HWND edit = add(u"EDIT", place, WS_BORDER | WS_TABSTOP | style);
        SetFocus(edit);
        // Drops the notices that focus and creation have caused, so that the next told() lists
        // what the test itself brings about.
        told();
        return edit;
    }
    /// Where a place in the first line of a text stands on the screen.
    static POINT pointOf(HWND edit, std::size_t place) {
        // Has to match the distance from the control's left edge to its text, or the clicks land
        // beside the character that is meant.
        constexpr LONG kPadding = 11;
        const int x = LinePlaces(GetWindowText(edit), Font()).xOf(place);
        return ClientToScreen(edit, {kPadding + x, 10});
    }
};

TEST_F(Edits, TakeWhatIsTyped) {
    const HWND edit = addEdit();
    // Eleven UTF-16 units but ten characters: the disc is a surrogate pair and brings one notice,
    // not two.
    desktop.type(u"Disc \U0001F4BF one");
    EXPECT_EQ(GetWindowText(edit), u"Disc \U0001F4BF one");
    // One notice for each character.
    EXPECT_EQ(told(), std::vector<Command>(10, Command(1, EN_CHANGE)));

    // Ctrl+Backspace takes the word "one", the next Backspace the space before it, and the last
    // one both halves of the disc.
    desktop.tap(VK_BACK, {VK_CONTROL});
    desktop.tap(VK_BACK);
    desktop.tap(VK_BACK);
    EXPECT_EQ(GetWindowText(edit), u"Disc ");
    desktop.tap(VK_HOME);
    desktop.tap(VK_DELETE);
    desktop.type(u"d");
    EXPECT_EQ(GetWindowText(edit), u"disc ");
}

TEST_F(Edits, SayWhatTheyStandForOnlyWhileTheyAreEmpty) {
    const HWND edit = addEdit();
    const auto looks = [&] {
        UpdateWindow(dialog);
        const Bitmap screen = desktop.picture();
        return std::vector(screen.pixels().begin(), screen.pixels().end());
    };
    // The three pictures are compared whole: the cue has to change the empty control while its
    // text stays empty, and taking the cue away must change nothing once there is an "x".
    const auto empty = looks();
    Edit(edit).setCue(u"(various)");
    EXPECT_TRUE(looks() != empty);
    EXPECT_EQ(GetWindowText(edit), u"");
    desktop.type(u"x");
    const auto typed = looks();
    Edit(edit).setCue(u"");
    EXPECT_TRUE(looks() == typed);
}

TEST_F(Edits, HaveAMenuAtTheRightButton) {
    const HWND edit = addEdit();
    const auto choose = [&](int letter) {
        // The letter is queued before the click, so that it is there when the menu waits for a
        // key.
        desktop.then([this, letter] { desktop.tap(letter); });
        desktop.click(middleOf(edit), MouseButton::right);
    };
    desktop.type(u"Disc");
    // A selects all and T cuts, which empties the control; P then pastes the same word twice.
    choose('A');
    choose('T');
    ASSERT_EQ(GetWindowText(edit), u"");
    choose('P');
    choose('P');
    EXPECT_EQ(GetWindowText(edit), u"DiscDisc");
}

TEST_F(Edits, TakeBackWhatWasDone) {
    const HWND edit = addEdit();
    desktop.type(u"Summer drive");
    // Typing is undone word by word: the first step leaves "Summer " with its space, the second
    // leaves nothing.
    desktop.tap('Z', {VK_CONTROL});
    EXPECT_EQ(GetWindowText(edit), u"Summer ");
    desktop.tap('Z', {VK_CONTROL});
    EXPECT_EQ(GetWindowText(edit), u"");
    desktop.tap('Y', {VK_CONTROL});
    desktop.tap('Y', {VK_CONTROL});
    EXPECT_EQ(GetWindowText(edit), u"Summer drive");

    // Typing over a selection is a single step, so one undo brings back both the twelve characters
    // and their selection.
    desktop.tap('A', {VK_CONTROL});
    desktop.type(u"x");
    desktop.tap('Z', {VK_CONTROL});
    EXPECT_EQ(GetWindowText(edit), u"Summer drive");
    EXPECT_EQ(Edit(edit).selection(), (TextRange{0, 12}));
}

TEST_F(Edits, RefuseWhatTheirOwnerDoesNotWant) {
    const HWND number = addEdit(ES_NUMBER);
    // The "a" is refused with a beep and leaves "12". Pasting "3 4" is refused as a whole with the
    // second beep, while the blanks and the line break around "56" are dropped, which gives
    // "1256".
    desktop.type(u"1a2");
    desktop.setClipboardText(u"3 4");
    desktop.tap('V', {VK_CONTROL});
    desktop.setClipboardText(u" 56\r\n");
    desktop.tap('V', {VK_CONTROL});
    EXPECT_EQ(GetWindowText(number), u"1256");
    EXPECT_EQ(desktop.beeps(), 2);

    Edit name(addEdit(0, kPage));
    // After "ab" there is room for one more unit. The disc needs two, so nothing of it goes in; of
    // "cd" the "c" still fits.
    name.limit(3);
    desktop.type(u"ab");
    // A character is never cut in two.
    desktop.setClipboardText(u"\U0001F4BF");
    desktop.tap('V', {VK_CONTROL});
    EXPECT_EQ(GetWindowText(name), u"ab");
    desktop.type(u"cd");
    EXPECT_EQ(GetWindowText(name), u"abc");
    // The limit binds the user and not the program: these 21 characters stay whole.
    SetWindowText(name, u"what the program sets");
    name.setReadOnly(true);
    desktop.type(u"x");
    desktop.tap(VK_DELETE);
    desktop.tap('X', {VK_CONTROL});
    EXPECT_EQ(GetWindowText(name), u"what the program sets");
}

TEST_F(Edits, MakeNoOtherNumberOfOneWithDecimals) {
    const HWND number = addEdit(ES_NUMBER);
    const auto typed = [&](std::u16string_view text) {
        desktop.tap('A', {VK_CONTROL});
        desktop.tap(VK_DELETE);
        desktop.type(text);
        return GetWindowText(number);
    };
    // The digits after a refused point or comma are refused too. Otherwise "1.5" would turn into
    // 15.
    EXPECT_EQ(typed(u"1.5"), u"1");
    EXPECT_EQ(typed(u"0,25"), u"0");
    EXPECT_EQ(typed(u".5"), u"");
    // Backspace ends the refusal that ".5" began, even though there is nothing to delete, so the 7
    // is taken.
    desktop.tap(VK_BACK);
    desktop.type(u"7");
    desktop.setClipboardText(u"2.5");
    desktop.tap('V', {VK_CONTROL});
    EXPECT_EQ(GetWindowText(number), u"7");
    // The point starts a new refusal and the End key lifts it, so the 0 follows the 7.
    desktop.type(u".");
    desktop.tap(VK_END);
    desktop.type(u"0");
    EXPECT_EQ(GetWindowText(number), u"70") << "its user goes on with the number";
}

TEST_F(Edits, CopyAndPaste) {
    const HWND line = addEdit();
    SetWindowText(line, u"Open road");
    // The caret is at the beginning after SetWindowText. A step by word takes the space behind the
    // word along, hence "Open ".
    desktop.tap(VK_RIGHT, {VK_SHIFT, VK_CONTROL});
    desktop.tap('X', {VK_CONTROL});
    EXPECT_EQ(desktop.clipboardText(), u"Open ");
    EXPECT_EQ(GetWindowText(line), u"road");
    // In a single line "\n" and "\r\n" each become one space. The caret is still at 0 after the
    // cut, so the text goes in before "road".
    desktop.setClipboardText(u"a\nb\r\nc");
    desktop.tap('V', {VK_CONTROL});
    EXPECT_EQ(GetWindowText(line), u"a b croad");

    const HWND page = addEdit(ES_MULTILINE, kPage);
    // The same clipboard text in a control of several lines: the lone "\n" is made a full "\r\n".
    desktop.tap('V', {VK_CONTROL});
    EXPECT_EQ(GetWindowText(page), u"a\r\nb\r\nc");
}

TEST_F(Edits, AreSelectedWithTheMouse) {
    Edit edit(addEdit());
    SetWindowText(edit, u"Open road, paper moon");
    desktop.moveMouse(pointOf(edit, 2));
    desktop.press();
    desktop.moveMouse(pointOf(edit, 7));
    desktop.release();
    EXPECT_EQ(edit.selection(), (TextRange{2, 7}));

    // With Shift the click keeps the beginning of the selection, 2, and moves its end to 12.
    desktop.pressKey(VK_SHIFT);
    desktop.click(pointOf(edit, 12));
    desktop.releaseKey(VK_SHIFT);
    EXPECT_EQ(edit.selection(), (TextRange{2, 12}));

    // Place 13 is within "paper", which stands from 11 to 16. Unlike the step by word, a double
    // click leaves out the space behind it.
    desktop.doubleClick(pointOf(edit, 13));
    EXPECT_EQ(edit.selection(), (TextRange{11, 16}));
}

TEST_F(Edits, SelectAllWhenTheTabKeyComes) {
    Edit edit(addEdit());
    SetWindowText(edit, u"Summer drive");
    add(u"BUTTON", kPage, WS_TABSTOP);
    // The button is a second tab stop: the first Tab leaves the edit, the second comes back to it.
    desktop.tap(VK_TAB);
    desktop.tap(VK_TAB);
    EXPECT_EQ(edit.selection(), (TextRange{0, 12}));
    told();
    // Left gives up the selection and puts the caret at 0; Right then goes on to 1.
    desktop.tap(VK_LEFT);
    desktop.tap(VK_RIGHT);
    EXPECT_EQ(edit.selection(), (TextRange{1, 1}));
    edit.selectAll();
    edit.select(-1, 0);
    EXPECT_TRUE(edit.selection().empty());
}

TEST_F(Edits, KeepToTheirColumnFromLineToLine) {
    Edit edit(addEdit(ES_MULTILINE, kPage));
    // The lines begin at 0, 6 and 9. From place 3, Down stops at 7, the end of the short line, and
    // the next Down returns to the third column at 9 + 3 = 12. Home leads to 9, and Left steps
    // over the whole line break to 7.
    SetWindowText(edit, u"mmmm\r\nm\r\nmmmm");
    edit.select(3, 3);
    desktop.tap(VK_DOWN);
    EXPECT_EQ(edit.selection().end, 7u);
    desktop.tap(VK_DOWN);
    EXPECT_EQ(edit.selection().end, 12u);
    desktop.tap(VK_HOME);
    desktop.tap(VK_LEFT);
    EXPECT_EQ(edit.selection().end, 7u);
}

TEST_F(Edits, BreakAndScrollLongTexts) {
    Edit edit(addEdit(ES_MULTILINE | WS_VSCROLL, kPage));
    std::u16string text;
    // 1100 characters without a line break, so the lines come from wrapping alone. End therefore
    // stops at the end of the first wrapped line, before place 40.
    for (int i = 0; i < 100; ++i) text += u"paper moon ";
    SetWindowText(edit, text);
    EXPECT_EQ(GetScrollPos(edit), 0);
    desktop.tap(VK_END);
    EXPECT_LT(edit.selection().end, 40u);
    desktop.tap(VK_END, {VK_CONTROL});
    const SCROLLINFO info = GetScrollInfo(edit);
    EXPECT_EQ(info.pos, info.lastPos());
    EXPECT_GT(info.pos, 300);
    desktop.moveMouse(middleOf(edit));
    desktop.turnWheel(1);
    EXPECT_LT(GetScrollPos(edit), info.pos);
}

TEST_F(Edits, LeaveEnterToTheDialogUnlessTheyWantIt) {
    const HWND page = addEdit(ES_MULTILINE, kPage);
    // Without ES_WANTRETURN the key reaches the dialog as a command with the ID 1, IDOK.
    // Ctrl+Enter breaks the line all the same, and the style makes plain Enter do so.
    desktop.tap(VK_RETURN);
    EXPECT_THAT(told(), ElementsAre(Command(1, 0)));
    desktop.tap(VK_RETURN, {VK_CONTROL});
    ModifyStyle(page, 0, ES_WANTRETURN);
    desktop.tap(VK_RETURN);
    EXPECT_EQ(GetWindowText(page), u"\r\n\r\n");
}

}  // namespace
}  // namespace tovan
