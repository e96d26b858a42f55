/*
 * Drives real list windows through a simulated desktop of mouse, keyboard and clock, then compares
 * what the list answers, what it tells its owner and which pixels it paints. A test first makes
 * its list, mostly through fill(), and then puts a handler into `notified`, through which the
 * dialog passes every WM_NOTIFY. Mouse places are screen coordinates, so they are worked out from
 * the list's own client rectangles. Where pauses matter, the clock is stopped and only passTime()
 * moves it on.
 */
#include "platform/controls/list_view.h"

#include "platform/base/text.h"
#include "platform/controls/row_look.h"
#include "platform/controls/testing/test_dialog.h"
#include "platform/testing/colors.h"
#include "platform/window/metrics.h"
#include "platform/window/scroll_bar.h"

namespace tovan {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;
using testing::IsEmpty;

/// A list with rows named "row 0", "row 1" and so on, and their numbers as data.
class ListViewTest : public TestDialog {
  protected:
    // The handler is looked up anew for each notification, so a test may set or replace `notified`
    // after the list exists. Without one the answer is 0, which refuses nothing and leaves the
    // list to its default.
    ListViewTest() {
        dialog.answer = [this](const MSG& m) -> Answer {
            if (m.message != WM_NOTIFY) return passOn();
            auto& record = *reinterpret_cast<NMHDR*>(m.lparam);
            return notified ? notified(record) : 0;
        };
    }

    // The fixed sizes are what the tests calculate with: a list 200 by 200, one column of 100 and
    // rows 20 high. Without titles, row 1 thus covers y 20 to 39. Calling it with 0 rows still
    // makes the column.
    void fill(int rows, DWORD style = 0) {
        list = ListView(add(u"SysListView32", {0, 0, 200, 200}, LVS_REPORT | style));
        list.insertColumn(0, {.text = u"Name", .width = 100});
        list.setItemHeight(20);
        for (int i = 0; i < rows; ++i)
            list.insertItem({.text = u"row " + fromUtf8(std::to_string(i)), .param = i});
    }
    std::vector<int> selected() const {
        std::vector<int> rows;
        // Each search goes on behind the row found last, and a negative answer ends it. With rows
        // 1 and 3 selected, `row` runs through -1, 1, 3, -1.
        for (int row = -1; (row = list.nextItem(row, LVNI_SELECTED)) >= 0;) rows.push_back(row);
        return rows;
    }
    // Gives -1 when no row has the focus.
    int focused() const { return list.nextItem(-1, LVNI_FOCUSED); }
    // A point two pixels into the cell's label, halfway down, in screen coordinates. The row has
    // to exist, because the rectangle is taken without asking whether there is one.
    POINT at(int row, int column = 0) const {
        const RECT cell = *list.subItemRect(row, column, LVIR_LABEL);
        return ClientToScreen(list, {cell.left + 2, (cell.top + cell.bottom) / 2});
    }
    // The key is held only around the click, so that later input is not changed by it.
    void clickWith(int key, int row) {
        desktop.pressKey(key);
        desktop.click(at(row));
        desktop.releaseKey(key);
    }

    // No window until a test assigns one.
    ListView list;
    // What the owner answers to notifications; may stay empty.
    std::function<Answer(NMHDR&)> notified;
};

TEST_F(ListViewTest, KeysMoveAndExtendTheSelection) {
    fill(50);
    SetFocus(list);
    // Taking the keyboard gives the first row the focus but does not select it.
    EXPECT_EQ(focused(), 0);
    EXPECT_THAT(selected(), IsEmpty());
    // Plain Down selects row 1, which becomes the fixed end. Shift then moves only the other end,
    // so Up gives back row 3 and keeps 1 and 2.
    desktop.tap(VK_DOWN);
    desktop.tap(VK_DOWN, {VK_SHIFT});
    desktop.tap(VK_DOWN, {VK_SHIFT});
    EXPECT_THAT(selected(), ElementsAre(1, 2, 3));
    desktop.tap(VK_UP, {VK_SHIFT});
    EXPECT_THAT(selected(), ElementsAre(1, 2));
    // Ctrl walks without choosing, until the blank is pressed.
    desktop.tap(VK_DOWN, {VK_CONTROL});
    // The focus has now gone from 2 over 3 to 4, and the blank adds row 4 to the selection without
    // touching the rest.
    desktop.tap(VK_DOWN, {VK_CONTROL});
    EXPECT_THAT(selected(), ElementsAre(1, 2));
    desktop.tap(VK_SPACE, {VK_CONTROL});
    EXPECT_THAT(selected(), ElementsAre(1, 2, 4));

    std::vector<int> keys;
    notified = [&](NMHDR& record) {
        if (record.code == LVN_KEYDOWN) keys.push_back(static_cast<NMLVKEYDOWN&>(record).key);
        return 0;
    };
    // Keys pressed together with Alt have to reach the owner too, first Alt itself and then the
    // arrow.
    desktop.tap(VK_LEFT, {VK_MENU});
    EXPECT_THAT(keys, ElementsAre(VK_MENU, VK_LEFT));

    desktop.tap(VK_END);
    EXPECT_THAT(selected(), ElementsAre(49));
    // Being focused is not enough: the last row must also have been scrolled fully into view.
    EXPECT_LE(list.itemRect(49, LVIR_BOUNDS)->bottom, GetClientRect(list).bottom);
    desktop.tap(VK_PRIOR);
    // At 20 a row, at most ten rows fit into the height of 200. A page is therefore less than ten
    // rows, but it must be more than five here.
    EXPECT_LT(focused(), 44);
    desktop.tap(VK_HOME);
    EXPECT_EQ(focused(), 0);
}

TEST_F(ListViewTest, TellsTheWholeOfATextThatItHasCut) {
    constexpr std::u16string_view kReason = u"Its disk does not answer";
    fill(2);
    list.insertColumn(1, {.text = u"Problem", .width = 60});
    list.setItem({.item = 0, .subItem = 1, .text = kReason});
    list.setItem({.item = 1, .subItem = 1, .text = u"Gone"});
    const auto tipAt = [&](POINT place) {
        desktop.moveMouse(place);
        // Long enough for the mouse to count as resting, which is when the tip comes up.
        desktop.passTime(600);
        const HWND tip = FindWindow(u"tooltips_class32");
        // A hidden tip counts as no text, so one left over from an earlier cell is not taken for
        // an answer.
        return IsWindowVisible(tip) ? GetWindowText(tip) : std::u16string();
    };
    EXPECT_EQ(tipAt(at(0)), u"");
    EXPECT_EQ(tipAt(at(0, 1)), kReason);
    EXPECT_EQ(tipAt(at(1, 1)), u"");
}

TEST_F(ListViewTest, TypedLettersFindRows) {
    fill(0);
    for (const auto* name : {u"Apple", u"Banana", u"Blue moon", u"blue sky", u"Cherry"})
        list.insertItem({.text = name});
    // With the clock stopped, letters typed in a row belong to one search however slowly the test
    // runs. Only the pauses of 2000 begin a new one.
    desktop.stopClock();
    SetFocus(list);
    desktop.type(u"b");
    EXPECT_EQ(focused(), 1);
    // The same letter again means the next row beginning with it, not a search for "bb".
    desktop.type(u"b");
    EXPECT_EQ(focused(), 2);
    desktop.passTime(2000);
    // The search ignores case and takes the blank as a letter instead of as a command to select.
    // Row 2, "Blue moon", fits up to "blue ", and the "s" moves on to row 3.
    desktop.type(u"blue s");
    EXPECT_EQ(focused(), 3);
    desktop.passTime(2000);
    // The owner uses the letter for something else.
    notified = [](NMHDR& record) { return record.code == LVN_KEYDOWN; };
    // The answer is not 0, so the letter never gets to the search. Otherwise the focus would go to
    // "Apple" in row 0.
    desktop.type(u"a");
    EXPECT_EQ(focused(), 3);
}

TEST_F(ListViewTest, ClicksChooseAsInEveryList) {
    fill(8);
    desktop.click(at(1));
    clickWith(VK_SHIFT, 3);
    EXPECT_THAT(selected(), ElementsAre(1, 2, 3));
    // Ctrl turns over one row at a time: 2 leaves the selection and 5 joins it. The last of these
    // clicks also moves the mark, to 5.
    clickWith(VK_CONTROL, 2);
    clickWith(VK_CONTROL, 5);
    EXPECT_THAT(selected(), ElementsAre(1, 3, 5));
    EXPECT_EQ(list.selectedCount(), 3);
    EXPECT_EQ(list.selectionMark(), 5);
    // The right button leaves a selection that it meets.
    desktop.click(at(3), MouseButton::right);
    EXPECT_THAT(selected(), ElementsAre(1, 3, 5));
    desktop.click(at(4), MouseButton::right);
    EXPECT_THAT(selected(), ElementsAre(4));
    // Eight rows of 20 and the titles end above y 195, so this click meets no row and clears the
    // selection.
    desktop.click(ClientToScreen(list, {50, 195}));
    EXPECT_THAT(selected(), IsEmpty());
}

TEST_F(ListViewTest, SeveralRowsAreDraggedTogether) {
    fill(5);
    std::vector<int> dragged;
    int clicks = 0;
    notified = [&](NMHDR& record) {
        // The selection is read while the notification is under way, which shows what the owner
        // would find when it starts the drag.
        if (record.code == LVN_BEGINDRAG) dragged = selected();
        if (record.code == LVN_CLICK) ++clicks;
        return 0;
    };
    desktop.click(at(1));
    clickWith(VK_SHIFT, 3);
    const int clicksBefore = clicks;
    desktop.moveMouse(at(2));
    desktop.press();
    // Three pixels are still within what a shaky click may move.
    desktop.moveMouse(at(2) + POINT{3, 0});
    EXPECT_THAT(dragged, IsEmpty());
    desktop.moveMouse(at(4));
    // All three rows are still selected, so pressing on a selected row must not reduce the
    // selection at once. That has to wait for a release without a drag.
    EXPECT_THAT(dragged, ElementsAre(1, 2, 3));
    desktop.release();
    EXPECT_EQ(clicks, clicksBefore);
    // Without a drag the click means the one row.
    desktop.click(at(3));
    EXPECT_THAT(selected(), ElementsAre(3));
}

TEST_F(ListViewTest, TellsWhatWasClickedAndChanged) {
    fill(3, LVS_SINGLESEL);
    list.insertColumn(1, {.width = 50});
    // Done before the handler is set, so this change is not among those told.
    list.setItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    std::vector<std::tuple<int, int, UINT, UINT>> told;
    notified = [&](NMHDR& record) {
        if (record.code != LVN_CLICK && record.code != LVN_ITEMCHANGED) return 0;
        const auto& item = static_cast<NMLISTVIEW&>(record);
        // Changes of other states, such as the focus, are reported as well. The exclusive or keeps
        // only those where the selected bit differs: from 2 to 0 it gives 2, from 2 to 2 it gives
        // 0.
        const bool selection = (item.oldState ^ item.newState) & LVIS_SELECTED;
        if (selection || record.code == LVN_CLICK)
            told.emplace_back(item.item, item.subItem, item.oldState & LVIS_SELECTED,
                              item.newState & LVIS_SELECTED);
        return 0;
    };
    desktop.click(at(2, 1));
    const UINT on = LVIS_SELECTED;
    // Both changes come before the click, so an owner handling the click finds the new selection.
    // Changes concern the whole row and name column 0; only the click names column 1.
    EXPECT_THAT(told, ElementsAre(std::tuple(0, 0, on, 0u), std::tuple(2, 0, 0u, on),
                                  std::tuple(2, 1, 0u, 0u)));
    // A selected row that is deleted is reported as deselected, under the number it had.
    list.deleteItem(2);
    EXPECT_EQ(told.back(), std::tuple(2, 0, on, 0u));
}

TEST_F(ListViewTest, CheckBoxesAnswerMouseAndBlank) {
    fill(3);
    list.setExtendedStyle(LVS_EX_CHECKBOXES, LVS_EX_CHECKBOXES);
    list.insertItem({.text = u"later"});
    // Rows added after the style was set get a box as well. 0x1000 is index 1 shifted by 12 bits:
    // unchecked.
    EXPECT_EQ(list.itemState(3, LVIS_STATEIMAGEMASK), 0x1000u);
    // Halfway down row 1, which is 20 high, and far enough left to meet the box and not the text.
    const POINT box = ClientToScreen(list, {14, list.itemRect(1, LVIR_BOUNDS)->top + 10});
    desktop.click(box);
    EXPECT_TRUE(list.checked(1));
    // Who clicks fast clicks twice.
    desktop.click(box);
    EXPECT_FALSE(list.checked(1));
    // Clicks on a box change the box and leave the selection alone.
    EXPECT_THAT(selected(), IsEmpty());
    desktop.click(at(2));
    desktop.tap(VK_SPACE);
    EXPECT_TRUE(list.checked(2));
    desktop.tap(VK_SPACE);
    EXPECT_FALSE(list.checked(2));
}

TEST_F(ListViewTest, ScrollsByWheelAndThumb) {
    fill(1000);
    const RECT client = GetClientRect(list);
    EXPECT_EQ(client.right, 200 - GetSystemMetrics(SM_CXVSCROLL));
    // Takes the row at half height, so the titles are not in the way. Only the difference between
    // two calls matters.
    const auto first = [&] { return list.hitTest({5, client.bottom / 2}).item; };
    const int before = first();
    desktop.moveMouse(at(0));
    desktop.turnWheel(-1);
    // One notch of the wheel is three rows.
    EXPECT_EQ(first(), before + 3);
    desktop.turnWheel(1);
    EXPECT_EQ(first(), before);

    // The thumb is taken at its upper end and pulled far below the bar.
    const POINT thumb = ClientToScreen(list, {client.right + 5, 3});
    desktop.moveMouse(thumb);
    // The pull and the release are arranged before the press, because the list is expected to be
    // at its end as soon as press() returns.
    desktop.then([&] {
        desktop.moveMouse({thumb.x, thumb.y + 400});
        desktop.release();
    });
    desktop.press();
    // Pulling 400 down in a list only 200 high must stop at the last row, not run past it.
    EXPECT_EQ(list.hitTest({5, client.bottom - 2}).item, 999);

    while (list.itemCount() > 5) list.deleteItem(5);
    // Five rows need no bar, so its width goes back to the rows.
    EXPECT_EQ(GetClientRect(list), (RECT{0, 0, 200, 200}));
    EXPECT_EQ(list.hitTest({5, 199 - 20}).item, -1);
}

TEST_F(ListViewTest, WideColumnsScrollTogetherWithTheirTitles) {
    fill(3);
    list.insertColumn(1, {.text = u"Artist", .width = 400});
    // The columns add up to 500 in a width of 200, so a bar takes its height from the client area.
    EXPECT_EQ(GetClientRect(list).bottom, 200 - GetSystemMetrics(SM_CYHSCROLL));
    const LONG before = list.subItemRect(0, 1, LVIR_BOUNDS)->left;
    const POINT bar = ClientToScreen(list, {150, GetClientRect(list).bottom + 5});
    desktop.then([&] { desktop.release(); });
    desktop.moveMouse(bar);
    desktop.press();
    const LONG after = list.subItemRect(0, 1, LVIR_BOUNDS)->left;
    EXPECT_LT(after, before);
    // The header answers in its own coordinates. They are mapped to the list's, where title and
    // cell must begin at the same x.
    EXPECT_EQ(MapWindowRect(list.header(), list, list.header().itemRect(1)).left, after);

    MoveWindow(list, {0, 0, 700, 100});
    // All columns fit now, so the header starts at the left edge again and spans the whole width,
    // beyond the 500 that the columns need.
    EXPECT_EQ(GetPlace(list.header()).right, 700);

    const ListView still(add(u"SysListView32", {200, 0, 400, 200}, LVS_REPORT | LVS_NOSCROLL));
    still.insertColumn(0, {.width = 1000});
    EXPECT_EQ(GetClientRect(still), (RECT{0, 0, 200, 200}));
}

TEST_F(ListViewTest, AsksOnlyForTheTextsThatAreSeen) {
    fill(0);
    for (int i = 0; i < 1000; ++i) list.insertItem({.text = LPSTR_TEXTCALLBACK, .param = 7 * i});
    std::vector<int> asked;
    notified = [&](NMHDR& record) {
        if (record.code != LVN_GETDISPINFO) return 0;
        auto& display = static_cast<NMLVDISPINFO&>(record);
        asked.push_back(display.item);
        display.text = fromUtf8(std::to_string(display.param));
        return 0;
    };
    // Nothing has been asked so far. Scrolling to the end first shows that the rows passed over
    // are not asked for either.
    list.ensureVisible(999);
    UpdateWindow(list);
    // Ten rows of 20 fill the height of 200, so ten questions are the most that one painting may
    // need.
    EXPECT_LE(asked.size(), 10u);
    EXPECT_THAT(asked, testing::Each(testing::Ge(990)));
    // A row out of sight is asked for when its text is wanted. The owner answers from the data, 7
    // * 500.
    EXPECT_EQ(list.itemText(500), u"3500");
}

TEST_F(ListViewTest, SortingTakesSelectionAndFocusAlong) {
    fill(6);
    desktop.click(at(4));
    // By parity, and otherwise as before.
    list.sortItems([](LPARAM a, LPARAM b) { return static_cast<int>(a % 2 - b % 2); });
    std::vector<LPARAM> order;
    for (int row = 0; row < 6; ++row) order.push_back(list.itemParam(row));
    EXPECT_THAT(order, ElementsAre(0, 2, 4, 1, 3, 5));
    // The row with the data 4 was clicked in place 4 and now stands in place 2. Selection, focus
    // and mark belong to the row, not to its place.
    EXPECT_THAT(selected(), ElementsAre(2));
    EXPECT_EQ(focused(), 2);
    EXPECT_EQ(list.selectionMark(), 2);
}

TEST_F(ListViewTest, TitlesSizeAndSortColumns) {
    fill(3);
    list.insertColumn(1, {.text = u"Length", .width = 60});
    list.setItem({.item = 0, .subItem = 1, .text = u"3:42"});
    std::vector<std::pair<int, int>> told;
    notified = [&](NMHDR& record) {
        const bool click = record.code == LVN_COLUMNCLICK;
        if (click) told.emplace_back(record.code, static_cast<NMLISTVIEW&>(record).subItem);
        if (record.code == HDN_ITEMCLICK || record.code == HDN_ENDTRACK)
            told.emplace_back(record.code, static_cast<NMHEADER&>(record).item);
        return 0;
    };
    // Column 1 covers 100 to 160, so x 130 is well inside its title and away from the edges that
    // size columns.
    desktop.click(ClientToScreen(list, {130, 10}));
    EXPECT_THAT(told,
                ElementsAre(std::pair(int{LVN_COLUMNCLICK}, 1), std::pair(int{HDN_ITEMCLICK}, 1)));
    told.clear();

    // One pixel to the right of the border at 100 still takes hold of column 0.
    desktop.moveMouse(ClientToScreen(list, {101, 10}));
    EXPECT_EQ(desktop.cursor().shape(), SystemCursor::sizeWE);
    desktop.press();
    desktop.moveMouse(ClientToScreen(list, {131, 10}));
    // The border follows while the button is down: from 101 to 131 the mouse went 30, so 100
    // becomes 130. The release adds only HDN_ENDTRACK and no click.
    EXPECT_EQ(list.subItemRect(0, 1, LVIR_BOUNDS)->left, 130);
    desktop.release();
    EXPECT_THAT(told, ElementsAre(std::pair(int{HDN_ENDTRACK}, 0)));

    // A column in between moves the cells behind it.
    list.insertColumn(1, {.width = 10});
    EXPECT_EQ(list.itemText(0, 2), u"3:42");
    list.deleteColumn(1);
    EXPECT_EQ(list.itemText(0, 1), u"3:42");
}

TEST_F(ListViewTest, EditsTheTextOfARow) {
    fill(5, LVS_EDITLABELS);
    desktop.stopClock();
    std::vector<std::pair<int, std::optional<std::u16string>>> ended;
    bool refuses = false;
    bool accepts = true;
    notified = [&](NMHDR& record) {
        if (record.code == LVN_BEGINLABELEDIT) return refuses;
        if (record.code != LVN_ENDLABELEDIT) return false;
        const auto& edit = static_cast<NMLVLABELEDIT&>(record);
        ended.emplace_back(edit.item, edit.text);
        return accepts;
    };

    // The second click on a row means its text, unless it becomes a double click.
    desktop.click(at(1));
    // The pause keeps the next click from being the second half of a double click. The one after
    // that click lets the editing begin.
    desktop.passTime(2000);
    desktop.click(at(1));
    desktop.passTime(2000);
    // Stops the test here, because the typing below would otherwise go to the list and search for
    // rows.
    ASSERT_NE(GetFocus(), list);
    desktop.type(u"Low tide");
    // Rows may come in above meanwhile.
    list.insertItem({.item = 0, .text = u"new"});
    // The edited row has moved from 1 to 2, and both the notification and the new text must follow
    // it there.
    desktop.tap(VK_RETURN);
    EXPECT_EQ(list.itemText(2), u"Low tide");
    EXPECT_EQ(GetFocus(), list);

    // Row 3 is the former row 2, because of the row inserted on top. Escape reports the end with
    // no text.
    EXPECT_TRUE(list.editLabel(3));
    desktop.type(u"no");
    desktop.tap(VK_ESCAPE);
    EXPECT_EQ(list.itemText(3), u"row 2");

    accepts = false;
    list.editLabel(3);
    desktop.type(u"taken by the owner");
    // Clicking elsewhere ends the editing and offers the text. As the owner answers FALSE, the row
    // keeps its old one.
    desktop.click(at(4));
    EXPECT_EQ(list.itemText(3), u"row 2");
    EXPECT_THAT(ended,
                ElementsAre(std::pair(2, std::optional(u"Low tide"s)), std::pair(3, std::nullopt),
                            std::pair(3, std::optional(u"taken by the owner"s))));
    refuses = true;
    EXPECT_FALSE(list.editLabel(0));

    // A command takes what is being typed for written, even if nothing takes the keyboard.
    refuses = false;
    accepts = true;
    list.editLabel(3);
    desktop.type(u"in time");
    // The text must be in the row by the time SendMessage() returns, so that a command works with
    // what the user sees.
    SendMessage(dialog, WM_COMMAND, 1);
    EXPECT_EQ(list.itemText(3), u"in time");
    EXPECT_EQ(ended.size(), 4u);

    list.editLabel(4);
    // Deleting the row takes the text field away without an LVN_ENDLABELEDIT, as there is no row
    // left to receive the text. The header is again the first child.
    list.deleteItem(4);
    EXPECT_EQ(GetFirstChild(list), list.header());
    EXPECT_EQ(ended.size(), 4u);
}

TEST_F(ListViewTest, TheFirstClickOnARowThatTheOwnerSelectedEditsNothing) {
    fill(5, LVS_EDITLABELS);
    desktop.stopClock();
    const auto clickAndWait = [&] {
        desktop.click(at(1));
        desktop.passTime(2000);
    };
    clickAndWait();
    // As after the removal of a song.
    list.deleteItem(1);
    constexpr UINT kChosen = LVIS_SELECTED | LVIS_FOCUSED;
    // Selection, focus and mark are all as a click would leave them, so the list cannot tell by
    // these alone that the user has not clicked here yet.
    list.setItemState(1, kChosen, kChosen);
    list.setSelectionMark(1);
    clickAndWait();
    EXPECT_EQ(GetFocus(), list);
    // This is the user's second click on the row, and only now does its text open.
    clickAndWait();
    EXPECT_NE(GetFocus(), list);
}

TEST_F(ListViewTest, PathsLoseFoldersInTheMiddle) {
    constexpr std::u16string_view kPath = u"~/Music/Recordings/a.wav";
    fill(0, LVS_NOCOLUMNHEADER);
    const auto shown = [&](std::u16string_view text, unsigned format) {
        list.deleteAllItems();
        list.setColumn(0, {.format = format});
        list.insertItem({.text = text});
        UpdateWindow(dialog);
        return desktop.picture(list);
    };
    MemoryDC dc;
    dc.SelectFont(look::cellFont({}));
    // The room for text is the column's 100 less the padding on both sides, measured in the font
    // of the cells. The text shortened by hand must then paint exactly like the full path in a
    // column for paths.
    const std::u16string fitting = dc.PathCompactPath(kPath, 100 - 2 * look::kCellPadding);
    EXPECT_TRUE(fitting.ends_with(u"/a.wav"));
    EXPECT_TRUE(std::ranges::equal(shown(kPath, LVCFMT_PATHS).pixels(),
                                   shown(fitting, LVCFMT_LEFT).pixels()));
}

TEST_F(ListViewTest, TheFirstTextRunsOnOverEmptyCells) {
    fill(0, LVS_NOCOLUMNHEADER);
    list.insertColumn(1, {});
    list.insertItem({.text = u"A name that needs more room"});
    const auto shown = [&](int firstWidth) {
        list.setColumnWidth(0, firstWidth);
        // Both widths always add up to 150, so the pictures can differ only in how the first text
        // is painted.
        list.setColumnWidth(1, 150 - firstWidth);
        UpdateWindow(dialog);
        return desktop.picture(list);
    };
    const Bitmap whole = shown(150);
    EXPECT_TRUE(std::ranges::equal(shown(100).pixels(), whole.pixels()));
    const RECT second = list.subItemRect(0, 1, LVIR_BOUNDS).value();
    // Only the second cell is invalid, yet part of the first cell's text lies in it and has to be
    // painted again too.
    InvalidateRect(list, &second);
    EXPECT_TRUE(std::ranges::equal(shown(100).pixels(), whole.pixels()));
    // Even a single dot makes the cell count as filled, and the first text then has to end at its
    // own column.
    list.setItem({.item = 0, .subItem = 1, .text = u"."});
    EXPECT_FALSE(std::ranges::equal(shown(100).pixels(), whole.pixels()));
}

TEST_F(ListViewTest, MayHaveRowsBeforeColumns) {
    // Does without fill(), which would insert a column. Painting a row that has no cells must not
    // fail.
    list = ListView(add(u"SysListView32", {0, 0, 200, 200}, LVS_REPORT));
    list.insertItem({.text = u"row"});
    UpdateWindow(dialog);
    EXPECT_EQ(list.itemCount(), 1);
}

TEST_F(ListViewTest, ACellKeepsItsColorWhereThatCanBeReadOnASelection) {
    fill(0, LVS_NOCOLUMNHEADER);
    SetFocus(list);
    const auto shown = [&](std::optional<COLORREF> color) {
        list.deleteAllItems();
        list.insertItem({.text = u"warning", .color = color});
        list.setItemState(0, LVIS_SELECTED, LVIS_SELECTED);
        UpdateWindow(dialog);
        return desktop.picture(list);
    };
    for (const ColorScheme scheme : {ColorScheme::standard, ColorScheme::highContrastDark}) {
        const SchemeInForce colors(scheme);
        const bool isPlain =
            std::ranges::equal(shown(RGB(255, 0, 0)).pixels(), shown(std::nullopt).pixels());
        // In the standard scheme the red remains visible on the selection. With high contrast the
        // picture is the same as without a color, because the selection's own text color wins.
        EXPECT_EQ(isPlain, scheme != ColorScheme::standard);
    }
}

TEST_F(ListViewTest, ShowsWhereADropWillLand) {
    fill(3, LVS_NOCOLUMNHEADER);
    const COLORREF ground = colorAt(list, {150, 30});
    list.setItemState(1, LVIS_DROPHILITED, LVIS_DROPHILITED);
    EXPECT_NE(colorAt(list, {150, 30}), ground) << "in the row";
    list.setExtendedStyle(LVS_EX_DROPSBETWEEN, LVS_EX_DROPSBETWEEN);
    // With the style set, the same state draws a line at y 20, the upper edge of row 1, and leaves
    // its middle as it was.
    EXPECT_EQ(colorAt(list, {150, 30}), ground);
    EXPECT_NE(colorAt(list, {150, 20}), ground) << "above it";
    EXPECT_EQ(colorAt(list, {150, 40}), ground);
    // The mask names both states, so the line above is taken away in the same step that sets the
    // one below.
    list.setItemState(1, LVIS_DROPBEHIND, LVIS_DROPHILITED | LVIS_DROPBEHIND);
    EXPECT_EQ(colorAt(list, {150, 20}), ground);
    EXPECT_NE(colorAt(list, {150, 39}), ground) << "below it";
}

TEST_F(ListViewTest, AnEmptyOneShowsThatItHasTheKeyboard) {
    fill(0, LVS_NOCOLUMNHEADER);
    // A pixel near the left edge, halfway down, where the sign of the focus runs around a list
    // that has no row to carry it.
    const COLORREF ground = colorAt(list, {1, 100});
    SetFocus(list);
    EXPECT_NE(colorAt(list, {1, 100}), ground);
    list.insertItem({.text = u"row"});
    EXPECT_EQ(colorAt(list, {1, 100}), ground);
}

TEST_F(ListViewTest, TilesStandSideBySide) {
    fill(5, LVS_NOCOLUMNHEADER);
    list.insertColumn(1, {});
    list.setItemHeight(40);
    // A mask of 0 means that the whole style is set, not that nothing changes.
    list.setExtendedStyle(0, LVS_EX_TILES | LVS_EX_CHECKBOXES);
    list.setItem({.item = 3, .subItem = 1, .text = u"below", .color = RGB(255, 0, 0)});
    const RECT first = *list.itemRect(0, LVIR_BOUNDS);
    const RECT last = *list.itemRect(3, LVIR_BOUNDS);
    EXPECT_EQ(first.right, last.left);
    EXPECT_EQ(first.bottom, last.top);
    EXPECT_EQ(list.hitTest({last.left + 40, last.top + 5}).item, 3);
    // Tile 4 stands under 2, so there is nothing under 3.
    EXPECT_EQ(list.hitTest({last.left + 40, last.bottom + 5}).item, -1);
    const RECT name = *list.subItemRect(3, 0, LVIR_LABEL);
    const RECT below = *list.subItemRect(3, 1, LVIR_LABEL);
    EXPECT_EQ(name.bottom, below.top);
    EXPECT_EQ(name.left, below.left);

    SetFocus(list);
    std::vector<int> way;
    for (const int key : {VK_RIGHT, VK_DOWN, VK_DOWN, VK_UP, VK_LEFT, VK_UP, VK_UP}) {
        desktop.tap(key);
        way.push_back(focused());
    }
    // Down from 3 finds no tile below and takes the last one, 4. Left from 2 goes back to 1 at the
    // end of the line above, and Up in the first line stays.
    EXPECT_THAT(way, ElementsAre(1, 3, 4, 2, 1, 1, 1));
}

TEST_F(ListViewTest, TheOwnerDrawsRowsItself) {
    fill(3, LVS_NOCOLUMNHEADER);
    std::vector<std::pair<WPARAM, UINT>> drawn;
    notified = [&](NMHDR& record) -> Answer {
        if (record.code != NM_CUSTOMDRAW) return 0;
        auto& draw = static_cast<NMCUSTOMDRAW&>(record);
        // Without this answer the owner would not be asked about the single rows.
        if (draw.drawStage == CDDS_PREPAINT) return CDRF_NOTIFYITEMDRAW;
        if (draw.drawStage != CDDS_ITEMPREPAINT) return CDRF_DODEFAULT;
        drawn.emplace_back(draw.item, draw.itemState);
        draw.dc->FillRect(draw.rect, RGB(1, 2, 3));
        // Keeps the list from painting its own row over the filled one.
        return CDRF_SKIPDEFAULT;
    };
    list.setItemState(2, LVIS_SELECTED, LVIS_SELECTED);
    SetFocus(list);
    desktop.moveMouse(at(1));
    // Forgets the paintings caused by the selection, the focus and the mouse, so that only the
    // next one counts.
    drawn.clear();
    InvalidateRect(list);
    // Has to come before the look at `drawn`: InvalidateRect() only marks the list, and reading
    // the color needs it painted.
    EXPECT_EQ(colorAt(list, {150, 30}), RGB(1, 2, 3));
    EXPECT_THAT(drawn, ElementsAre(std::pair(0, CDIS_FOCUS), std::pair(1, CDIS_HOT),
                                   std::pair(2, CDIS_SELECTED)));
}

}  // namespace
}  // namespace tovan
