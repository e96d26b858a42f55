/*
 * Drives the controls of the skin "Showcase" with a simulated mouse and keyboard and compares
 * pictures of them before and after. The fixture builds a memory desktop, a loaded skin and a
 * frame for each kind of screen; SetUp fills the first page, and turnPage replaces it with the
 * second. Most checks ask only that a state looks different from another, not how it looks. The
 * pictures are also kept under the name of the screen and the state, for people to look at. A last
 * test measures the contrast between text colours and their grounds.
 */
#include <gmock/gmock.h>

#include <cstdlib>

#include "launcher/controls/lists/color_sets_combo_box.h"
#include "launcher/controls/lists/image_list_box.h"
#include "launcher/controls/lists/recent_combo_box.h"
#include "launcher/controls/sliders/playhead_slider.h"
#include "launcher/controls/sliders/slider.h"
#include "launcher/controls/timecode/timecode_edit.h"
#include "launcher/foundation/paths.h"
#include "launcher/skin/color_element.h"
#include "launcher/suite_skin/suite_skin.h"
#include "launcher/testing/skin_scene.h"
#include "launcher/testing/suite_texts.h"
#include "platform/base/text.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/list_box.h"
#include "platform/controls/progress_bar.h"
#include "platform/controls/track_bar.h"
#include "platform/controls/tree_view.h"
#include "platform/system/modules.h"
#include "platform/testing/colors.h"
#include "platform/testing/pictures.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

constexpr SIZE kWindow{960, 620};

struct ScreenKind {
    std::string name;
    double scale = 1;
    ColorScheme colors = ColorScheme::standard;
};
// GoogleTest finds this by argument-dependent lookup, so it must stay in the namespace of
// ScreenKind.
void PrintTo(const ScreenKind& kind, std::ostream* out) {
    *out << kind.name;
}

/// The skin "Showcase" on a screen, with somebody in front of it who uses the Tab key.
class Showcase : public testing::TestWithParam<ScreenKind> {
  protected:
    // Loads in its constructor, because the frame is a member too and is built from the skin
    // before SetUp runs.
    struct LoadedSkin : SuiteSkin {
        LoadedSkin() : SuiteSkin(GetParentFolder(GetModuleFileName())) {
            Load(u"Showcase", u"Skin.XML");
        }
    };

    // Gives the controls some content, such as a slider away from its start, so that their
    // pictures show more than empty frames.
    void SetUp() override {
        const ComboBox choice(frame[u"choice"]);
        choice.addString(u"D: Disc recorder");
        choice.select(0);
        TrackBar(frame[u"trackBar"]).setPos(40);
        ProgressBar(frame[u"progress"]).setPos(70);
    }

    /// Puts the second page in the place of the first.
    void turnPage() {
        // The children of the first page are hidden, not destroyed. This comes before the new page
        // is created, which would otherwise be hidden as well.
        for (const auto& child : frame.children()) ShowWindow(*child, Show::hide);
        ASSERT_NE(frame.CreateChildByName(u"workspace"), nullptr);
        frame.child<TovanPlayheadSlider>(u"playhead")->setRange(Seconds(0), Seconds(60));
        for (const auto id : {u"slider", u"upright"}) {
            frame.child<TovanSlider>(id)->setRange(0, 10);
            frame.child<TovanSlider>(id)->SetPosition(3);
        }
        frame.child<CTimeCodeEditCtrl>(u"timecode")->SetValue(Seconds(205.4));
        // AddEntry returns the index that select needs, so the entry is shown wherever the list
        // has put it.
        ComboBox(frame[u"recent"])
            .select(frame.child<CComboBoxMRU>(u"recent")->AddEntry(u"Summer drive"));
        const CComboBoxColorSets::ColorSet ember{
            {{RGB(212, 65, 15)}, {RGB(255, 107, 61)}, {RGB(255, 107, 61), 40}}};
        ComboBox(frame[u"colorSets"])
            .select(frame.child<CComboBoxColorSets>(u"colorSets")->addColorSet(u"Ember", ember));
        const TreeView tree(frame[u"tree"]);
        // Read from the inside out: "Music" goes below the root, its handle becomes the parent of
        // "Recordings", and that child is selected.
        tree.select(tree.insertItem(tree.insertItem(TVI_ROOT, {u"Music"}), {u"Recordings"}));
        for (const auto caption : {u"Summer drive", u"Paper moon"}) {
            frame.child<TovanListBox>(u"list")->addItem(
                skin.GetBitmap(u"disc.paper.ebmp")->picture(), caption);
        }
        ListBox(frame[u"list"]).select(0);
    }

    Bitmap look(const HWND& window) {
        // Paints what is still pending; otherwise the picture could show the state before the last
        // input.
        UpdateWindow(frame);
        return desktop.picture(window);
    }
    void show(const std::string& name) {
        // On the screen "fine", "rest" is kept as "fine rest", so the screens do not overwrite
        // each other's pictures.
        keepPicture(look(frame), std::string(GetParam().name) + " " + name);
    }
    POINT middleOf(const HWND& window) {
        const RECT place = GetWindowRect(window);
        return {(place.left + place.right) / 2, (place.top + place.bottom) / 2};
    }

    // The order of these members matters, since they are built from top to bottom and destroyed in
    // reverse. The colours must be in force before the skin loads, and the skin and the desktop
    // must exist before the frame and outlive it.
    const SuiteTexts texts;
    const SchemeInForce colors{GetParam().colors};
    MemoryDesktop desktop{kWindow, GetParam().scale};
    LoadedSkin skin;
    SkinnedFrame frame{skin, kWindow};
    // IsDialogMessage is what turns the Tab key into a move of the focus among the frame's
    // children.
    MessageFilter keys{[this](MSG& message) { return IsDialogMessage(frame, message); }};
};

bool differ(const Bitmap& one, const Bitmap& other) {
    return !std::ranges::equal(one.pixels(), other.pixels());
}

TEST_P(Showcase, EveryControlShowsItsStates) {
    show("rest");
    for (const auto id : {u"chrome", u"eject", u"add", u"link", u"record", u"tools", u"trackBar",
                          u"check", u"choice"}) {
        SCOPED_TRACE(toUtf8(id));
        const HWND control = frame[id];
        // Parks the mouse in the corner, so that the resting picture is not taken with the pointer
        // on the control.
        desktop.moveMouse({1, 1});
        const Bitmap rest = look(control);
        desktop.moveMouse(middleOf(control));
        const Bitmap hot = look(control);
        EXPECT_TRUE(differ(rest, hot));
        show(toUtf8(id) + std::string("-hot"));
        // A press would open the list of a combo box, so this one goes from hot straight to
        // disabled.
        if (id != std::u16string_view(u"choice")) {
            desktop.press();
            EXPECT_TRUE(differ(hot, look(control)));
            show(toUtf8(id) + std::string("-pressed"));
            // The mouse leaves before the button is released, since a release on the control would
            // complete a click.
            desktop.moveMouse({1, 1});
            desktop.release();
        }
        // The controls stay disabled, so the picture after the loop shows all of them in that
        // state.
        EnableWindow(control, false);
        EXPECT_TRUE(differ(rest, look(control)));
    }
    desktop.moveMouse({1, 1});
    show("disabled");

    const RECT pane = GetWindowRect(frame[u"left"]);
    // The right edge of a window rectangle lies just outside the window, so this point is on the
    // strip beside the pane. The drag goes from 1 to 60 pixels past the edge, and the picture is
    // taken with the button still down.
    desktop.moveMouse({pane.right + 1, pane.top + 100});
    desktop.press();
    desktop.moveMouse({pane.right + 60, pane.top + 100});
    show("splitter-pressed");
    desktop.release();
}

TEST_P(Showcase, TheFocusCanBeFollowed) {
    std::vector<std::string> visited;
    for (;;) {
        // Taken anew in each round, so it shows the focus on the control before; the Tab key must
        // change something in the frame.
        const Bitmap unfocused = look(frame);
        desktop.tap(VK_TAB);
        const XMLWindow* const control = frame.FindChildByHandle(GetFocus(), true);
        ASSERT_NE(control, nullptr);
        const std::string id = toUtf8(control->id());
        // Back at the first control the round is complete. Leaving before push_back keeps that
        // control from being listed twice.
        if (!visited.empty() && id == visited.front()) break;
        EXPECT_TRUE(differ(unfocused, look(frame))) << id;
        visited.push_back(id);
        show("focus-" + id);
    }
    EXPECT_THAT(visited, testing::ElementsAre("chrome", "eject", "knob", "add", "link", "tools",
                                              "trackBar", "check", "field", "choice", "record"));
}

TEST_P(Showcase, TheSecondPageShowsItsStates) {
    turnPage();
    show("more-rest");
    for (const std::u16string id :
         {u"icon", u"iconMenu", u"box", u"toggle", u"wrapping", u"menu", u"font", u"pad"}) {
        SCOPED_TRACE(toUtf8(id));
        const Bitmap rest = look(frame[id]);
        desktop.moveMouse(middleOf(frame[id]));
        show("more-" + toUtf8(id) + "-hot");
        desktop.press();
        // Compared with the resting picture, not the hot one: a control may look the same hot and
        // pressed.
        EXPECT_TRUE(differ(rest, look(frame[id])));
        show("more-" + toUtf8(id) + "-pressed");
        desktop.moveMouse({1, 1});
        desktop.release();
    }
    // Whole clicks this time, press and release in place, so that the choice remains for the next
    // picture.
    for (const auto id : {u"box", u"toggle", u"discTab"}) desktop.click(middleOf(frame[id]));
    show("more-chosen");
    for (const auto id : {u"icon", u"iconMenu", u"box", u"toggle", u"wrapping", u"menu", u"font",
                          u"pad", u"playhead", u"time", u"timecode", u"slider", u"upright",
                          u"marked", u"recent", u"colorSets", u"tree", u"list"}) {
        const Bitmap enabled = look(frame[id]);
        // Comes before the scheme is looked at, so that "more-disabled" shows every listed control
        // disabled under all schemes, even where the comparison is skipped.
        EnableWindow(frame[id], false);
        // Those schemes have no paler colour for everything.
        if (GetParam().colors != ColorScheme::standard) continue;
        EXPECT_TRUE(differ(enabled, look(frame[id]))) << toUtf8(id);
    }
    show("more-disabled");
}

TEST_P(Showcase, TheSecondPageCanBeUsedByKeyboard) {
    turnPage();
    // The expected order of the Tab key. A repeated id stands for several stops inside one
    // control: three in "pad", four in "timecode". The closing "icon" shows that the focus comes
    // round to the start.
    for (const std::u16string id :
         {u"icon",     u"iconMenu",  u"box",       u"toggle",   u"wrapping", u"menu",
          u"font",     u"pad",       u"pad",       u"pad",      u"playhead", u"time",
          u"timecode", u"timecode",  u"timecode",  u"timecode", u"slider",   u"upright",
          u"marked",   u"recent",    u"colorSets", u"tree",     u"list",     u"tabs",
          u"onTab",    u"tracksTab", u"onPane",    u"discTab",  u"icon"}) {
        SCOPED_TRACE(toUtf8(id));
        const Bitmap before = look(frame[id]);
        desktop.tap(VK_TAB);
        // The focus may also be in a window directly inside the control, such as the edit field of
        // a combo box.
        ASSERT_TRUE(GetFocus() == frame[id] || GetParent(GetFocus()) == frame[id]);
        EXPECT_TRUE(differ(before, look(frame[id])));
        show("more-focus-" + toUtf8(id));
    }
}

TEST_P(Showcase, TextsCanBeRead) {
    // Each row is a text colour, the ground below it and the least contrast allowed: 3 for
    // disabled texts, 4.5 for the others.
    constexpr struct {
        std::u16string_view text;
        std::u16string_view ground;
        double atLeast;
    } kPairs[] = {
        {u"chrome.text.eclr", u"chrome.eclr", 4.5},
        {u"chrome.text.eclr", u"chrome.raised.eclr", 4.5},
        {u"chrome.secondary.eclr", u"chrome.eclr", 4.5},
        {u"chrome.bad.eclr", u"chrome.eclr", 4.5},
        {u"chrome.disabled.eclr", u"chrome.raised.eclr", 3},
        {u"text.eclr", u"paper.eclr", 4.5},
        {u"secondary.text.eclr", u"paper.side.eclr", 4.5},
        {u"bad.text.eclr", u"paper.side.eclr", 4.5},
        {u"disabled.text.eclr", u"paper.side.eclr", 3},
        {u"ember.text.eclr", u"record.eclr", 4.5},
        {u"ember.text.eclr", u"record.hot.eclr", 4.5},
        {u"link.eclr", u"paper.side.eclr", 4.5},
    };
    // Asks the skin by name, so under a high-contrast scheme the replacement colours are measured.
    const auto color = [this](std::u16string_view name) { return skin.GetColor(name)->rgb(); };
    for (const auto& [text, ground, atLeast] : kPairs)
        EXPECT_GE(contrast(color(text), color(ground)), atLeast) << toUtf8(text);
    // It stays on a row that is selected, but for strong contrasts.
    if (colorScheme() == ColorScheme::standard) {
        EXPECT_GE(contrast(color(u"bad.text.eclr"), GetSysColor(SysColor::highlight)), 4.5);
    }
}

// Runs every test of the fixture four times. "light" and "dark" keep the scale 1, so only the
// colours set them apart from "plain".
INSTANTIATE_TEST_SUITE_P(OnEachScreen, Showcase,
                         testing::Values(ScreenKind{"plain"}, ScreenKind{"fine", 1.5},
                                         ScreenKind{"light", 1, ColorScheme::highContrastLight},
                                         ScreenKind{"dark", 1, ColorScheme::highContrastDark}));

}  // namespace
}  // namespace tovan::launcher
