/*
 * Runs the launcher's link panes and checks what a user would see: the quick links on home, a
 * category's guide, the application links and the recent pane. LinkPanes feeds a small XML skin
 * and matching texts to the scene, and its helpers read texts and positions back from the real
 * windows. Two derived fixtures swap the skin, one to force the cut to six links and one to make
 * the guide overflow. Registry entries go in through the callback given to start, since the panes
 * make their links as they are set up.
 */
#include "launcher/testing/control_scene.h"
#include "launcher/testing/pane_scene.h"
#include "platform/testing/desktop_opener.h"
#include "platform/window/scroll_bar.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

/// Without "buttons", which the quick links would like to find.
constexpr std::string_view kSkin = R"(
    <categories><audio type="Audio"/> <copying type="Copy"/></categories>
    <tasks>
      <A string="Audio CD" category="audio" priority="9" smallIco="audioCd.task.ebmp"
         button="audioCd.task.ebtn" description="Music for any CD player, up to 80 minutes."/>
      <B string="Jukebox disc" category="audio" priority="8" smallIco="jukebox.task.ebmp"
         button="jukebox.task.ebtn"/>
      <C string="Convert audio" category="audio" priority="7" smallIco="convert.task.ebmp"
         button="convert.task.ebtn" description="Turn a CD or files into MP3 or FLAC."/>
      <E string="Hidden" category="audio" priority="6" addQuickLink="false"/>
      <F string="Hidden" category="audio" priority="5" quickLinkIncrementTask="A"/>
      <D string="Copy a disc" category="copying" smallIco="copyDisc.task.ebmp"/>
    </tasks>
    <a task="A"/> <b task="B"/> <c task="C"/> <d task="D"/> <e task="E"/> <f task="F"/>)";

class LinkPanes : public PaneScene {
  protected:
    explicit LinkPanes(std::string_view skin = kSkin) : PaneScene(skin) {
        // Each string and description in kSkin has its text here, and the skins of the derived
        // fixtures draw on the same texts.
        plugin.texts = {u"Audio CD",
                        u"Jukebox disc",
                        u"Convert audio",
                        u"Copy a disc",
                        u"Hidden",
                        u"Music for any CD player, up to 80 minutes.",
                        u"Turn a CD or files into MP3 or FLAC."};
    }

    // The name that a use count is stored under, in the form that useCountKey gives a task that is
    // not a command task.
    std::u16string key(std::u16string_view task) { return StringFromGUID2(plugin[task].id); }
    // Both edges are screen coordinates, so the two windows need not share a parent. Overlapping
    // windows would give a negative gap.
    LONG gap(std::u16string_view above, std::u16string_view below) const {
        return GetWindowRect(at(below)).top - GetWindowRect(at(above)).bottom;
    }
    // The prefix leaves out other children such as the heading quickLinks.stxt. The order is that
    // of the pane's children, and the text is the window text that AddLink sets last.
    std::vector<std::string> quickLinks() const {
        std::vector<std::string> texts;
        for (const auto& child : find(u"taskQuickStart")->children()) {
            if (child->id().starts_with(u"link")) texts.push_back(toUtf8(GetWindowText(*child)));
        }
        return texts;
    }
};

// Used 5 and 3 times, A and C lead. D is unused but stands first in its category, so it ranks as
// if used once; B is unused and second in its category, so it ranks with 0 and comes last. E and F
// are left out by their attributes.
TEST_F(LinkPanes, QuickLinksPutTheMostUsedFirstAndThenOneOfEachCategory) {
    const auto counts = std::u16string(kPreferenceKey) + u"\\RecentTasks";
    // The counts have to be stored before home is made, because TaskQuickStart ranks its links
    // once, in OnCreate.
    start(u"ENU", [&] {
        auto stored = RegistryKey::create(Hive::currentUser, counts);
        EXPECT_TRUE(stored.set(key(u"a"), 5u));
        EXPECT_TRUE(stored.set(key(u"c"), 3u));
    });
    EXPECT_THAT(quickLinks(),
                ElementsAre("Audio CD", "Convert audio", "Copy a disc", "Jukebox disc"));
    // The 1 that D ranks with is for sorting alone and must not end up in the stored counts.
    EXPECT_EQ(RegistryKey::open(Hive::currentUser, counts).number(key(u"d")), 0u);
    EXPECT_EQ(gap(u"quickLinks.stxt", u"link0._link_"), 5);
    EXPECT_EQ(gap(u"link2._link_", u"link3._link_"), 2);

    // The third link is Copy a disc, which belongs to window d.
    click(u"link2._link_");
    EXPECT_TRUE(tasks().IsCurrentTask(plugin[u"d"].id));
}

TEST_F(LinkPanes, TheGuideListsTheTasksThatSayWhatTheyAreFor) {
    // English comes last because the checks after the loop compare with English text.
    for (const auto language : {u"DEU", u"ENU"}) {
        start(language);
        keep("home");
        select(taskOf(u"Audio", u"taskGuide"));
        keep("guide");
    }
    EXPECT_EQ(text(u"taskGuide.stxt"), "Audio at a glance");
    // Only A and C have both a description and a button. Numbers count the skipped tasks too: the
    // guide itself is 1, A is 2, B is 3 and C is 4, so buttons 2 and 4 are neighbours.
    EXPECT_EQ(find(u"taskGuideScrollArea")->children().size(), 2u);
    EXPECT_EQ(gap(u"taskGuidBtn2", u"taskGuidBtn4"), 2);
    EXPECT_FALSE(tasks().GetCurrentTaskUI()->GetBool(TPBT_ShowActionBtn, true));

    click(u"taskGuidBtn4");
    EXPECT_TRUE(tasks().IsCurrentTask(plugin[u"c"].id));
}

// Twelve tasks, Ta to Tl, in one category, each with the description and button that the guide
// asks for. With the guide as number 1, their buttons run from taskGuidBtn2 to taskGuidBtn13.
std::string manyTasks() {
    std::string definitions, windows;
    for (const char name : std::string_view("abcdefghijkl")) {
        definitions += std::string("<T") + name + R"( string="Audio CD" category="audio"
            button="audioCd.task.ebtn" description="Hidden"/>)";
        windows += std::string("<") + name + " task='T" + name + "'/>";
    }
    return "<categories><audio type='Audio'/></categories><tasks>" + definitions + "</tasks>" +
           windows;
}

/// The last task of the first category would be the first by its name.
struct TranslatedPanes : LinkPanes {
    TranslatedPanes()
        : LinkPanes(R"(<categories><audio type="Audio"/> <copying type="Copy"/></categories>
              <tasks>
                <A string="Audio CD" category="audio" priority="9"/>
                <B string="Jukebox disc" category="audio" priority="8"/>
                <C string="Hidden" category="audio" priority="7"/>
                <D string="Convert audio" category="audio" priority="6"/>
                <E string="Copy a disc" category="copying" priority="9"/>
                <F string="Hidden" category="copying" priority="8"/>
                <G string="Hidden" category="copying" priority="7"/>
              </tasks>
              <a task="A"/> <b task="B"/> <c task="C"/> <d task="D"/> <e task="E"/> <f task="F"/>
              <g task="G"/>)") {}
};

// With no use counts, the ranking takes A and E, then B and F, then C and G; D, fourth in its
// category, is the seventh and falls out. Were the names compared before the cut, Convert audio
// would get in ahead of the Hidden ones. The six that stay are then shown by name, after the two
// that rank with 1.
TEST_F(TranslatedPanes, WhichQuickLinksANewUserFindsDoesNotHangOnTheLanguage) {
    start();
    EXPECT_THAT(quickLinks(), ElementsAre("Audio CD", "Copy a disc", "Hidden", "Hidden", "Hidden",
                                          "Jukebox disc"));
}

struct CrowdedPanes : LinkPanes {
    CrowdedPanes() : LinkPanes(manyTasks()) {}
};

TEST_F(CrowdedPanes, TheGuideScrollsNoFurtherThanToItsLastLink) {
    start();
    // Twelve tasks qualify, but kMostLinks stops at six.
    EXPECT_EQ(quickLinks().size(), 6u);
    const HWND frame = launcher->suite().fullFrameWindow();
    MoveWindow(frame, {0, 0, 900, 600});
    select(taskOf(u"Audio", u"taskGuide"));
    const HWND area = at(u"taskGuideScrollArea");
    // How far the first link has moved above the area's top edge, which is the scroll position as
    // seen from outside.
    const auto hiddenAbove = [&] {
        return GetWindowRect(area).top - GetWindowRect(at(u"taskGuidBtn2")).top;
    };
    SendMessage(area, WM_VSCROLL, SB_LINEDOWN);
    EXPECT_EQ(hiddenAbove(), 1);
    // Focus scrolls through reveal. The last link lies below the area, so it moves up just until
    // the bottom edges meet.
    SetFocus(at(u"taskGuidBtn13"));
    EXPECT_EQ(GetWindowRect(GetFocus()).bottom, GetWindowRect(area).bottom);
    // The first link now lies above the area, so reveal goes back by its negative top and ends at
    // 0.
    SetFocus(at(u"taskGuidBtn2"));
    EXPECT_EQ(hiddenAbove(), 0);
    const RECT link = GetWindowRect(GetFocus());
    desktop().moveMouse({link.left + 10, link.top + 10});
    // One notch towards the user is a turn of -120, and at two units a pixel that scrolls 60
    // pixels down. The pointer is over a link, so the turn has to reach the area from there.
    desktop().turnWheel(-1);
    EXPECT_EQ(hiddenAbove(), 60);
    for (int i = 0; i < 5; ++i) SendMessage(area, WM_VSCROLL, SB_PAGEDOWN);
    keep("guide-scrolled");

    // A taller area lowers the largest position. The resize has to clamp the old one again, or a
    // blank strip would open below the last link.
    MoveWindow(frame, {0, 0, 900, 800});
    EXPECT_EQ(GetWindowRect(at(u"taskGuidBtn13")).bottom, GetWindowRect(area).bottom);
    // Now the whole content fits, so the position falls to 0 and the scroll bar goes.
    MoveWindow(frame, {0, 0, 900, 1200});
    EXPECT_EQ(hiddenAbove(), 0);
    EXPECT_FALSE(GetWindowStyle(area) & WS_VSCROLL);
}

TEST_F(LinkPanes, ApplicationsStandInTwoGroupsAndStartOnAClick) {
    const DesktopOpener opener;
    const TemporaryFolder folder;
    folder.write("guide.txt", "");
    const auto enter = [&](std::u16string name, DWORD area) {
        auto key = RegistryKey::create(Hive::localMachine,
                                       uR"(SOFTWARE\Zembo\Mavelin33\Applications\)" + name);
        EXPECT_TRUE(key.set(u"Name", name));
        EXPECT_TRUE(key.set(u"ShellExecute", folder.path(u"guide.txt")));
        EXPECT_TRUE(key.set(u"LaunchArea", area));
    };
    for (const auto language : {u"DEU", u"ENU"}) {
        start(language, [&] {
            enter(u"Sound editor", 0);
            enter(u"Label maker", 0);
            enter(u"Drive check", 1);
        });
        select(taskOf(u"Home", u"taskApplications"));
        keep("applications");
    }
    // Looks within one group, because quick links and application links take their ids from the
    // same idOfLink and an id alone does not tell the panes apart.
    const auto link = [&](std::u16string_view group, std::u16string_view id) {
        return find(group)->FindChildWindow(id)->hwnd();
    };
    const HWND second = link(u"appGroup.frame", u"link1._link_");
    EXPECT_EQ(GetWindowText(second), u"Sound editor");
    // The 8 is kApplicationGap, between neighbours in one group.
    EXPECT_EQ(GetPlace(second).top, GetPlace(link(u"appGroup.frame", u"link0._link_")).bottom + 8);
    // Numbers run on across the groups: the utility is link2 although it is the first in its own
    // frame.
    EXPECT_EQ(GetWindowText(link(u"utilsGroup.frame", u"link2._link_")), u"Drive check");

    tasks().sendCommand(CT_Help);
    EXPECT_TRUE(opener.opens("kt_main_applications.html"));
    desktop().click(ClientToScreen(second, POINT{30, 8}));
    EXPECT_TRUE(opener.opens("guide.txt"));
    // The entries set no value about minimizing, and the launcher still gets out of the way of the
    // started program.
    EXPECT_TRUE(IsIconic(launcher->suite().fullFrameWindow()));
}

// The pane has to paint its child and send the child's click back to it.
TEST(RecentPane, ShowsItsChildrenAndLetsThemHandleTheirClicks) {
    ControlScene scene(
        "<taskRecent id='full' width='100' height='50'>"
        "<iconButton id='it' button='look' width='60' height='30'/></taskRecent>"
        "<taskRecent id='empty' width='0' height='0'/>",
        "<buttons><look up='redSquare'/></buttons>");
    // WS_EX_CONTROLPARENT lets the Tab key go on into the children. The pane without size or
    // children must carry the same styles.
    for (const auto id : {u"full", u"empty"}) {
        EXPECT_TRUE(GetWindowStyle(scene.frame[id]) & WS_TABSTOP);
        EXPECT_TRUE(GetWindowExStyle(scene.frame[id]) & WS_EX_CONTROLPARENT);
    }
    const HWND button = scene.frame[u"it"];
    EXPECT_EQ(scene.colorAt(button, {30, 15}), kRed);

    int reflected = 0;
    ParentListener listener(button);
    // Counts the click's WM_COMMAND as it returns to the button in reflected form, and passes each
    // message on so that the button still handles it.
    listener.answers = [&](const MSG& message) {
        reflected += message.message == OCM_BASE + WM_COMMAND;
        return passOn();
    };
    scene.desktop.click(ClientToScreen(button, POINT{30, 15}));
    EXPECT_EQ(reflected, 1);
}

}  // namespace
}  // namespace tovan::launcher
