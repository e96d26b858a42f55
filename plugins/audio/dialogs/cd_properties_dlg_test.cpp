/*
 * Drives the properties dialog by keyboard and compares what it hands over with what it was given;
 * the checks of UPC and ISRC are also tested directly. edit() queues a test's steps to run once
 * the modal dialog is up, and returns the properties taken, or nothing if the dialog was
 * cancelled. The tests go through refused input, several tracks at once, no tracks, the end of the
 * session, turning pages and other languages.
 */
#include "plugins/audio/dialogs/cd_properties_dlg.h"

#include <gmock/gmock.h>

#include "platform/base/locale.h"
#include "platform/controls/tab_control.h"
#include "platform/window/input.h"
#include "plugins/audio/brantor_lib.h"
#include "plugins/audio/dialogs/album_edit_dlg.h"
#include "plugins/audio/dialogs/track_edit_dlg.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan::brantor {
namespace {

using testing::Contains;
using testing::HasSubstr;

TEST(CDCodes, AreOnlyWhatACueSheetTakes) {
    for (const auto* upc : {u"", u"4006381333931"}) EXPECT_TRUE(isValidUpc(upc));
    for (const auto* upc : {u"400638133393", u"40063813339311", u"400638133393A"}) {
        EXPECT_FALSE(isValidUpc(upc)) << toUtf8(upc);
    }
    // Lower case is fine, and the three places after the first two letters may hold digits, as 123
    // does here.
    for (const auto* isrc : {u"", u"DEA1C0712345", u"us1230712345"}) EXPECT_TRUE(isValidIsrc(isrc));
    // In turn: a digit among the first two letters, a hyphen, a letter among the last seven
    // digits, 11 characters, 13 characters, and a letter outside A to Z.
    for (const auto* isrc : {u"D1ABC0712345", u"DE-BC0712345", u"DEABC071234X", u"DEABC071234",
                             u"DEABC07123456", u"DÉABC0712345"}) {
        EXPECT_FALSE(isValidIsrc(isrc)) << toUtf8(isrc);
    }
}

class Properties : public plugin::PluginScene {
  protected:
    using Steps = std::function<void()>;

    explicit Properties(std::u16string language = u"ENU")
        : PluginScene(
              {.plugin = kBrantor, .task = kConvertTaskClass, .language = std::move(language)}) {}
    ~Properties() override { setUserLocale(""); }

    /// The steps have to close the dialog.
    std::optional<CDProperties> edit(std::vector<TrackProperties> tracks, const Steps& steps) {
        // DoModal() blocks, so the steps are queued from within, when the dialog exists. If it is
        // still visible after them, it is closed, so that DoModal() returns.
        boxes.will([&](HWND dialog) {
            launcher.desktop.then([&, dialog] {
                steps();
                if (IsWindowVisible(dialog)) PostMessage(dialog, WM_CLOSE);
            });
        });
        std::optional<CDProperties> taken;
        CDPropertiesDlg(host, {album, std::move(tracks)}, false, [&](const CDProperties& edited) {
            taken = edited;
        }).DoModal();
        return taken;
    }
    /// Types over what the field has, to which that key leads.
    void enter(char key, std::u16string_view text) {
        launcher.desktop.tap(key, {VK_MENU});
        launcher.desktop.tap('A', {VK_CONTROL});
        launcher.desktop.type(text);
    }
    void confirm() { launcher.desktop.tap(VK_RETURN); }
    static int focus() { return GetDlgCtrlID(GetFocus()); }

    const plugin::TaskHost host = taskHost(kConvertWindow);
    const AlbumProperties album{u"Summer", u"Various"};
    // Of the texts, codes and gaps, the two tracks share only the composer.
    const TrackProperties first{0, u"Open road", u"The Lanterns", u"Vale"};
    const TrackProperties second{1, u"Paper moon", u"Ida Vale", u"Vale", u"DEABC0712345", 4};
};

TEST_F(Properties, EditOneTrackByKeyboardWithATypedGap) {
    const auto edited = edit({second}, [&] {
        keep("properties", GetActiveWindow());
        // The name is selected when the dialog opens, so typing replaces it, and the spaces around
        // it are dropped.
        launcher.desktop.type(u" Low tide ");
        enter('G', u"35");
        confirm();
        EXPECT_THAT(boxes.take(), Contains(HasSubstr("0 to 20 seconds")));
        EXPECT_EQ(focus(), TrackEditDlg::kPregap);
        launcher.desktop.type(u"20");
        // Without its hyphen this has 11 characters, one too few. The code typed below has 12
        // without its hyphens, and is taken in upper case.
        enter('S', u"DE-BC0712345");
        confirm();
        EXPECT_THAT(boxes.take(), Contains(HasSubstr("ISRC has")));
        EXPECT_EQ(focus(), TrackEditDlg::kIsrc);
        launcher.desktop.type(u"us-abc-07-00001");
        confirm();
    });
    ASSERT_TRUE(edited);
    EXPECT_EQ(edited->tracks[0],
              (TrackProperties{1, u"Low tide", u"Ida Vale", u"Vale", u"USABC0700001", 20}));
    EXPECT_EQ(edited->album, album);
}

TEST_F(Properties, SeveralTracksKeepWhatIsNotTypedOver) {
    auto edited = edit({first, second}, [&] {
        constexpr int kTabs = 1101;
        EXPECT_EQ(TabControl(GetDlgItem(GetActiveWindow(), kTabs)).item(0).text, u"2 tracks");
        keep("properties-several", GetActiveWindow());
        EXPECT_EQ(focus(), TrackEditDlg::kPerformer);
        confirm();
    });
    EXPECT_EQ(edited.value().tracks, (std::vector{first, second}));

    // What was typed and deleted again has never been there. What all had in common has.
    edited = edit({first, second}, [&] {
        launcher.desktop.type(u"x");
        launcher.desktop.tap(VK_BACK);
        enter('G', u"7");
        launcher.desktop.tap(VK_BACK);
        // This leaves the common composer, Vale, selected, so Delete empties it for both tracks,
        // whereas the performer and the gap, typed and erased above, stay as each track had them.
        enter('C', u"");
        launcher.desktop.tap(VK_DELETE);
        confirm();
    });
    ASSERT_TRUE(edited);
    for (const TrackProperties& before : {first, second}) {
        TrackProperties expected = before;
        expected.composer.clear();
        EXPECT_EQ(edited->tracks[static_cast<std::size_t>(before.row)], expected);
    }

    edited = edit({first, second}, [&] {
        click(GetFocus());
        launcher.desktop.type(u"Both");
        // Row 0 keeps its 2 seconds, since the gap before the first track is fixed; row 1 gets the
        // 0.
        enter('G', u"0");
        confirm();
    });
    EXPECT_EQ(edited.value().tracks,
              (std::vector<TrackProperties>{{0, first.name, u"Both", u"Vale", u"", 2},
                                            {1, second.name, u"Both", u"Vale", second.isrc, 0}}));
}

TEST_F(Properties, WithoutTracksTheAlbumIsEditedAndCancelChangesNothing) {
    const auto edited = edit({}, [&] {
        keep("properties-album", GetActiveWindow());
        // It has 13 characters, but the last is a letter. The code typed next has spaces, which
        // are dropped.
        enter('U', u"400638133393A");
        confirm();
        EXPECT_EQ(focus(), AlbumEditDlg::kUpc);
        launcher.desktop.type(u"4 006381 333931");
        confirm();
    });
    EXPECT_EQ(edited.value().album.upc, u"4006381333931");
    // Escape does not call take, so edit() returns nothing.
    EXPECT_FALSE(edit({first}, [&] { launcher.desktop.tap(VK_ESCAPE); }));
}

TEST_F(Properties, CountWithoutAnyQuestionWhenTheSessionEnds) {
    const auto edited = edit({second}, [&] {
        launcher.desktop.type(u"Low tide");
        enter('S', u"DE-BC0712345");
        // Nothing is confirmed, so the result comes from the end of the session: the typed name
        // counts, and the ISRC that is not valid gives way to the earlier one.
        SendMessage(launcher.suite().fullFrameWindow(), WM_ENDSESSION, true);
    });
    ASSERT_TRUE(edited);
    EXPECT_EQ(edited->tracks[0].name, u"Low tide");
    EXPECT_EQ(edited->tracks[0].isrc, second.isrc);
    EXPECT_THAT(boxes.take(), Not(Contains(HasSubstr("ISRC has"))));
}

TEST_F(Properties, CtrlTabTurnsThePage) {
    const auto edited = edit({first}, [&] {
        launcher.desktop.tap(VK_TAB, {VK_CONTROL});
        launcher.desktop.type(u"Winter");
        // Winter stays in its field while the album's page is hidden.
        launcher.desktop.tap(VK_TAB, {VK_CONTROL, VK_SHIFT});
        launcher.desktop.type(u"Low tide");
        confirm();
    });
    EXPECT_EQ(edited.value().album.title, u"Winter");
    EXPECT_EQ(edited.value().tracks[0].name, u"Low tide");

    // The page of the tracks has nothing to edit then.
    EXPECT_TRUE(edit({}, [&] {
        for (int turn = 0; turn < 2; ++turn) launcher.desktop.tap(VK_TAB, {VK_CONTROL});
        confirm();
    }));
}

TEST_F(Properties, InTheFarEastItAsksAboutLettersThatCdTextCannotHold) {
    setUserLocale("ja_JP");
    const auto edited = edit({first}, [&] {
        launcher.desktop.type(u"夏");
        // No keeps the dialog open with the focus on the name, and Yes to the second question
        // takes the letter as it is.
        boxes.willPress({IDNO, IDYES});
        confirm();
        EXPECT_EQ(focus(), TrackEditDlg::kName);
        confirm();
    });
    EXPECT_EQ(edited.value().tracks[0].name, u"夏");
}

struct PropertiesInGerman : Properties {
    PropertiesInGerman() : Properties(u"DEU") {}
};

TEST_F(PropertiesInGerman, SpeakIt) {
    edit({first, second}, [&] {
        keep("properties-de", GetActiveWindow());
        // P leads to the gap in German, where English has G. 35 is refused, so the dialog stays
        // open until edit() closes it.
        enter('P', u"35");
        confirm();
        EXPECT_THAT(boxes.take(), Contains(HasSubstr("0 bis 20 Sekunden")));
    });
}

}  // namespace
}  // namespace tovan::brantor
