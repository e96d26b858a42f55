/*
 * Tests the life of windows from creation to destruction, along with their order, place, state and
 * classes. Most tests build small trees of test windows, which record the messages they get and
 * may answer them through a function of their own. The tests then compare the recorded sequence,
 * or what the window functions report, with what is expected. Where only later messages matter,
 * the record is emptied first.
 */
#include "platform/window/window.h"

#include <gmock/gmock.h>

#include "platform/window/input_pause.h"
#include "platform/window/metrics.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

using testing::ElementsAre;

TEST(Creation, SendsTheFirstSizeAndMoveAfterCreateToInvisibleChildrenToo) {
    TestWindow frame(popup({10, 10, 210, 110}));
    CREATESTRUCT hidden = child(frame, {5, 6, 25, 36}, 7);
    hidden.style &= ~WS_VISIBLE;
    TestWindow window(hidden);
    // The move comes last and carries the position within the parent, not on the screen.
    EXPECT_EQ(window.messages.back().lparam, toParam(POINT{5, 6}));
    // WM_SHOWWINDOW is among those looked for, so its absence from the result shows that a hidden
    // child gets none.
    EXPECT_THAT(window.taken({WM_NCCREATE, WM_CREATE, WM_SIZE, WM_MOVE, WM_SHOWWINDOW}),
                ElementsAre(WM_NCCREATE, WM_CREATE, WM_SIZE, WM_MOVE));
    EXPECT_EQ(GetDlgItem(frame, 7), window);
    EXPECT_THAT(frame.taken({WM_PARENTNOTIFY}), ElementsAre(WM_PARENTNOTIFY));
}

TEST(Creation, IsRefusedByTheFirstTwoMessages) {
    for (const UINT refusing : {WM_NCCREATE, WM_CREATE}) {
        // The two messages refuse differently: WM_NCCREATE with 0, WM_CREATE with -1.
        const LRESULT refusal = refusing == WM_CREATE ? -1 : 0;
        TestWindow window(popup({0, 0, 10, 10}), [&](const MSG& m) {
            return m.message == refusing ? Answer(refusal) : passOn();
        });
        EXPECT_FALSE(window.window);
        // Even a window that was refused gets WM_NCDESTROY as its last message, so whatever was
        // set up for it can be released. Its handle is no longer valid after that.
        EXPECT_EQ(window.messages.back().message, WM_NCDESTROY);
        EXPECT_FALSE(IsWindow(window.messages.back().window));
    }
    EXPECT_FALSE(CreateWindowEx({.className = u"no such class"}));
}

TEST(Creation, UsesWhatWmCreateHasWrittenIntoTheRecord) {
    TestWindow window(popup({0, 0, 10, 10}), [](const MSG& m) {
        // lparam points to the record that creation goes on to use, so clearing the style here
        // keeps the window from being shown.
        if (m.message == WM_CREATE) reinterpret_cast<CREATESTRUCT*>(m.lparam)->style &= ~WS_VISIBLE;
        return passOn();
    });
    EXPECT_FALSE(IsWindowVisible(window));
}

TEST(Ending, GoesInwardsWithDestroyAndOutwardsWithNcDestroy) {
    std::vector<std::pair<char, UINT>> ends;
    const auto note = [&](char name) {
        return [&ends, name](const MSG& m) {
            if (m.message == WM_DESTROY || m.message == WM_NCDESTROY)
                ends.push_back({name, m.message});
            return passOn();
        };
    };
    TestWindow frame(popup({0, 0, 100, 100}), note('f'));
    TestWindow inside(child(frame, {0, 0, 50, 50}), note('i'));
    CREATESTRUCT dialog = popup({0, 0, 10, 10});
    dialog.parent = inside;
    TestWindow owned(dialog, note('o'));
    // A popup can't belong to a child, so the top-level window around that child becomes its
    // owner.
    EXPECT_EQ(GetParent(owned), frame);

    EXPECT_TRUE(DestroyWindow(frame));
    using Ends = std::vector<std::pair<char, UINT>>;
    // The owned popup ends completely before the frame hears of its own end. Then WM_DESTROY goes
    // from the frame to its child, and WM_NCDESTROY comes back from the child to the frame.
    EXPECT_EQ(ends, (Ends{{'o', WM_DESTROY},
                          {'o', WM_NCDESTROY},
                          {'f', WM_DESTROY},
                          {'i', WM_DESTROY},
                          {'i', WM_NCDESTROY},
                          {'f', WM_NCDESTROY}}));
    EXPECT_FALSE(DestroyWindow(frame));
}

TEST(Ending, OfTwoFramesThatTakeEachOtherAlongHappensOnce) {
    TestWindow full(popup({0, 0, 10, 10}));
    TestWindow mini(popup({0, 0, 10, 10}));
    // Destroying one window calls for the end of the other, which asks for the first again while
    // that is still under way.
    const auto takes = [](HWND other) {
        return [other](const MSG& m) {
            if (m.message == WM_DESTROY) DestroyWindow(other);
            return passOn();
        };
    };
    full.answer = takes(mini);
    mini.answer = takes(full);
    full.messages.clear();
    DestroyWindow(full);
    EXPECT_FALSE(IsWindow(mini));
    // The second request must not repeat the messages: one of each, in the usual order.
    EXPECT_THAT(full.taken({WM_DESTROY, WM_NCDESTROY}), ElementsAre(WM_DESTROY, WM_NCDESTROY));
}

TEST(Order, OfChildrenIsThatOfCreationUntilTheyAreRaised) {
    TestWindow frame(popup({0, 0, 100, 100}));
    TestWindow a(child(frame, {0, 0, 10, 10}));
    TestWindow b(child(frame, {0, 0, 10, 10}));
    TestWindow c(child(frame, {0, 0, 10, 10}));
    const auto order = [&] {
        std::vector<HWND> found;
        // Runs from the top down; with new children placed below their siblings, this is the order
        // of creation.
        for (HWND each = GetFirstChild(frame); each; each = GetNextSibling(each))
            found.push_back(each);
        return found;
    };
    constexpr UINT kOrderOnly = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE;
    EXPECT_THAT(order(), ElementsAre(a.window, b.window, c.window));
    SetWindowPos(c, HWND_TOP, {}, kOrderOnly);
    EXPECT_THAT(order(), ElementsAre(c.window, a.window, b.window));
    // The second argument is the window to stand directly below, so c moves from the top to the
    // place after a.
    SetWindowPos(c, a, {}, kOrderOnly);
    EXPECT_THAT(order(), ElementsAre(a.window, c.window, b.window));
    SetWindowPos(a, HWND_BOTTOM, {}, kOrderOnly);
    EXPECT_THAT(order(), ElementsAre(c.window, b.window, a.window));
}

TEST(Place, CountsFromTheClientAreaInsideOfBorders) {
    TestWindow frame(popup({100, 200, 300, 400}));
    CREATESTRUCT edged = child(frame, {10, 20, 110, 120});
    edged.exStyle = WS_EX_CLIENTEDGE;
    TestWindow panel(edged);
    TestWindow button(child(panel, {1, 1, 11, 11}));
    // The panel is 100 wide and high, and the edge takes 2 pixels on each side, which leaves 96.
    EXPECT_EQ(GetClientRect(panel), (RECT{0, 0, 96, 96}));
    // Horizontally 100 for the frame, 10 for the panel, 2 for its edge and 1 for the button make
    // 113; vertically 200 + 20 + 2 + 1 make 223.
    EXPECT_EQ(GetWindowRect(button), (RECT{113, 223, 123, 233}));
    EXPECT_EQ(ScreenToClient(button, {113, 223}), POINT());
    // The button's corner at (113, 223) on the screen, less the frame's (100, 200).
    EXPECT_EQ(MapWindowRect(button, frame, {0, 0, 10, 10}), (RECT{13, 23, 23, 33}));

    // A scroll bar takes its room at once, and gives it back.
    panel.messages.clear();
    ModifyStyle(panel, 0, WS_VSCROLL);
    EXPECT_LT(GetClientRect(panel).right, 96);
    ModifyStyle(panel, WS_VSCROLL, 0);
    EXPECT_EQ(GetClientRect(panel), (RECT{0, 0, 96, 96}));
    // One size message for the bar that comes and one for the bar that goes.
    EXPECT_THAT(panel.taken({WM_SIZE}), ElementsAre(WM_SIZE, WM_SIZE));
}

TEST(Place, MaximisedAndMinimisedWindowsReturnToWhatTheyWere) {
    const RECT normal{100, 100, 300, 300};
    TestWindow frame(popup(normal));
    frame.messages.clear();
    SendMessage(frame, WM_SYSCOMMAND, SC_MAXIMIZE);
    EXPECT_TRUE(IsZoomed(frame));
    EXPECT_EQ(GetWindowRect(frame), GetWorkArea());
    SendMessage(frame, WM_SYSCOMMAND, SC_MINIMIZE);
    EXPECT_TRUE(IsIconic(frame));
    SendMessage(frame, WM_SYSCOMMAND, SC_RESTORE);
    // It was minimised while maximised, so the first restore leads back to that state and only the
    // second to the normal place.
    EXPECT_TRUE(IsZoomed(frame));
    SendMessage(frame, WM_SYSCOMMAND, SC_RESTORE);
    EXPECT_EQ(GetWindowRect(frame), normal);
    std::vector<SizeKind> kinds;
    for (const MSG& m : frame.messages) {
        if (m.message == WM_SIZE) kinds.push_back(static_cast<SizeKind>(m.wparam));
    }
    EXPECT_THAT(kinds, ElementsAre(SizeKind::maximized, SizeKind::minimized, SizeKind::maximized,
                                   SizeKind::restored));
}

TEST(State, OfAncestorsCounts) {
    TestWindow frame(popup({0, 0, 100, 100}));
    TestWindow panel(child(frame, {0, 0, 50, 50}));
    TestWindow button(child(panel, {0, 0, 10, 10}));
    ShowWindow(panel, Show::hide);
    EXPECT_FALSE(IsWindowVisible(button));
    // The button keeps its own style bit; it is hidden only because its parent is.
    EXPECT_TRUE(GetWindowStyle(button) & WS_VISIBLE);
    ShowWindow(panel, Show::show);
    EXPECT_TRUE(IsWindowVisible(button));

    // The answer is the former parent. From here on, hiding the panel no longer concerns the
    // button.
    EXPECT_EQ(SetParent(button, frame), panel);
    ShowWindow(panel, Show::hide);
    EXPECT_TRUE(IsWindowVisible(button));
    // Refused, since the frame would end up inside its own descendant.
    EXPECT_FALSE(SetParent(frame, button));
}

TEST(State, InputComesBackWithTheLastWhoKeptItAway) {
    TestWindow window(popup({0, 0, 100, 100}));
    // As when another window takes the place of a hidden one while dialogs come and go.
    EnableWindow(window, false);
    std::optional<InputPause> first(window);
    // While a pause lasts, this is only remembered and takes effect when the last pause ends.
    EnableWindow(window, true);
    EXPECT_FALSE(IsWindowEnabled(window));
    std::optional<InputPause> second(window);
    // The pauses end in the order they began, not nested; the second one still keeps input away.
    first.reset();
    EXPECT_FALSE(IsWindowEnabled(window));
    window.messages.clear();
    second.reset();
    EXPECT_TRUE(IsWindowEnabled(window));
    // However many pauses there were, the window hears once that it has input again.
    EXPECT_THAT(window.taken({WM_ENABLE}), ElementsAre(WM_ENABLE));

    first.emplace(window);
    EnableWindow(window, false);
    first.reset();
    EXPECT_FALSE(IsWindowEnabled(window)) << "that was meant to last";
}

TEST(Classes, KeepTheirFirstDescription) {
    WNDCLASSEX first{.className = u"Kept", .style = CS_DBLCLKS};
    // The same name but for case, so its empty style must not replace the first one.
    WNDCLASSEX second{.className = u"kept"};
    const WORD number = RegisterClassEx(first);
    EXPECT_EQ(RegisterClassEx(second), number);
    EXPECT_EQ(GetClassInfoEx(u"KEPT")->style, CS_DBLCLKS);
    WNDCLASSEX unnamed;
    EXPECT_NE(RegisterClassEx(unnamed), number);
    // The lookup works because registering has written the made-up name back into the description.
    EXPECT_TRUE(GetClassInfoEx(unnamed.className));
    EXPECT_FALSE(GetClassInfoEx(u"missing"));
}

}  // namespace
}  // namespace tovan
