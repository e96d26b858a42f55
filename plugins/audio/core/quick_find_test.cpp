/*
 * Drives the launcher's quick-find pane beside the audio CD task as a user would, with clicks and
 * keys, and checks the rows it lists, its status text and what reaches the task. Finder supplies a
 * small music folder, simulated CDs and helpers. The usual path is scan(), choose() for a
 * location, clickRow() and the add button, then finish() before the task's list is read. Scans,
 * playlists and discs take a while, so tests wait with comesTo() or waitForMusic(), and
 * boxes.take() collects the message boxes.
 */
#include "engine/interfaces/engine_values.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/places.h"
#include "launcher/panes/quick_find/task_quick_find.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/testing/song_files.h"
#include "platform/controls/list_selection.h"
#include "platform/controls/row_look.h"
#include "platform/system/volumes.h"
#include "platform/testing/memory_speaker.h"
#include "platform/window/paint.h"
#include "platform/window/window_font.h"
#include "plugins/audio/testing/music_scene.h"

namespace tovan::brantor {
namespace {

namespace fs = std::filesystem;
using namespace std::literals;
using launcher::Location;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr int kTitleColumn = 0;

/// Somebody who looks for music beside the audio CD task.
class Finder : public MusicScene {
  public:
    // The scan is kept to the scene's own folder, as music found elsewhere on the computer would
    // add rows and break the exact lists that the tests expect.
    explicit Finder(std::u16string_view language = u"ENU")
        : MusicScene(kAudioCDTaskClass, language) {
        store(u"ScanLocalDrives", 0);
        store(u"SelectedScanPath", music.path(u""));
    }
    ~Finder() override {
        const std::string cache = toHostPath(launcher::GetAppDataFolder() + u"\\sndfind.dat");
        // Which saves it.
        launcher.shutDown();
        // FinderCache sets `forgets` to false, so that a second launcher finds the file. Elsewhere
        // it goes, so that no test starts with the songs of another.
        if (forgets) fs::remove(cache);
    }

    // The songs last 12, 14, 2, 11 and 13 seconds. No two are equal, so sorting by length has one
    // right order, and the 2-second Jingle is the one that counts as short. The damaged and the
    // empty file are there to be left out, and Trip names its songs in an order that is not that
    // of their titles.
    void fill(const TemporaryFolder& folder) const {
        const auto song = [&](const char* name, const launcher::SongTags& tags, double seconds) {
            folder.write(name, id3v2(tags) + launcher::mp3Frames(seconds));
        };
        song("ida/1.mp3", {"Paper moon", "Ida Vale", "Tide", "Folk"}, 12);
        song("ida/2.mp3", {"Glass houses", "Ida Vale", "Tide", "Folk"}, 14);
        song("ida/3.mp3", {"Jingle", "Ida Vale", "Tide"}, 2);
        song("lanterns/1.mp3", {"Open road", "The Lanterns", "North"}, 11);
        // No artist, so it stands under Unknown artist. Its genre is just the ID3v1 number 32,
        // Classical, and the pane has to find the word for it: the German launcher says Klassik.
        folder.write("old.mp3", launcher::mp3Frames(13) + launcher::id3v1({"Prelude"}, 32));
        folder.write("damaged.mp3", "no music");
        folder.write("empty.wav");
        folder.write("Trip.m3u", "lanterns/1.mp3\nida/1.mp3\nida/2.mp3\n");
    }

    launcher::TaskQuickFind& findPane() const {
        return dynamic_cast<launcher::TaskQuickFind&>(*launcher::findQuickFindPane());
    }
    launcher::SndFind& finder() const { return findPane().finder(); }
    ListView found() const { return finder().list().shownList().view(); }
    std::vector<std::string> names() const {
        std::vector<std::string> all;
        for (int row = 0; row < found().itemCount(); ++row)
            all.push_back(toUtf8(found().itemText(row)));
        return all;
    }
    POINT at(int row) const {
        const RECT label = found().itemRect(row, LVIR_LABEL).value();
        return ClientToScreen(found(), {label.left + 4, label.top + 8});
    }
    void clickRow(int row) {
        // Without the pause a click soon after another could count as a double click, which adds
        // the song.
        launcher.desktop.passTime(1000);
        launcher.desktop.click(at(row));
    }
    std::string status() const {
        return IsWindowVisible(finder().statusBox()) ? toUtf8(GetWindowText(finder().statusBox()))
                                                     : "";
    }
    bool enabled(std::u16string_view id) const { return IsWindowEnabled(control(id)); }

    void expand() { click(u"quickFind.expand.btn"); }
    void waitForMusic() {
        ASSERT_TRUE(comesTo([&] { return !finder().list().IsBusy(); }));
    }
    void scan() {
        fill(music);
        expand();
        click(u"quickFind.scan.btn");
        waitForMusic();
    }
    /// With the keyboard, in the box.
    void choose(std::u16string_view location) {
        const ComboBox box = finder().locationBox();
        // The sign gives the direction: from entry 3 to entry 1 the result is -2, so the up key is
        // tapped twice. Return then takes the entry.
        const int steps = box.findString(-1, location) - box.selected();
        SetFocus(box);
        for (int i = 0; i < std::abs(steps); ++i) launcher.desktop.tap(steps < 0 ? VK_UP : VK_DOWN);
        launcher.desktop.tap(VK_RETURN);
    }
    void insertCd(const std::string& cueSheet, int tracks) {
        // A CD sector of audio has 2352 bytes and 75 of them make a second, so 300 sectors give
        // each track 4 seconds. Ten tracks take 7,056,000 bytes of silence. How they are divided
        // is up to the cue sheet.
        launcher.folder.write("cd.bin",
                              std::string(static_cast<std::size_t>(tracks) * 300 * 2352, '\0'));
        launcher.folder.write("cd.cue", "FILE \"cd.bin\" BINARY\n" + cueSheet);
        launcher.insert({.image = launcher.folder.path(u"cd.cue")});
    }

    using MusicScene::comesTo, MusicScene::select, MusicScene::settle;
    bool forgets = true;
};

TEST_F(Finder, GroupsThatAreAddedOrDraggedGiveTheirTracksInOrder) {
    keep("finder-condensed");
    scan();
    EXPECT_THAT(names(), ElementsAre("Unknown artist", "Ida Vale", "The Lanterns"));
    EXPECT_FALSE(enabled(u"quickFind.add.btn"));
    // Opening Ida Vale puts two of the three songs under it, sorted by title: Jingle is too short
    // to be listed. The group itself is the chosen row, so it can be added but not played.
    clickRow(1);
    EXPECT_THAT(names(), ElementsAre("Unknown artist", "Ida Vale", "Glass houses", "Paper moon",
                                     "The Lanterns"));
    EXPECT_FALSE(enabled(u"quickFind.preview.btn"));
    click(u"quickFind.add.btn");
    finish();
    EXPECT_THAT(column(kTitleColumn), ElementsAre("Glass houses", "Paper moon"));
    keep("finder-artists");

    choose(u"Playlists");
    EXPECT_THAT(names(), ElementsAre("Trip"));
    const RECT target = GetWindowRect(list());
    // Dragging runs a message loop of its own until the button is released. So the way to the
    // target and the release are queued with then() first, and the last move, away from the
    // pressed spot, starts the drag. The drop lands 30 above the list's lower edge, past its two
    // rows, so the songs are appended in the playlist's order, even those that the list already
    // has.
    launcher.desktop.moveMouse(at(0));
    launcher.desktop.press();
    launcher.desktop.then([&] {
        launcher.desktop.moveMouse({target.left + 100, target.bottom - 30});
        launcher.desktop.release();
    });
    launcher.desktop.moveMouse(at(0) - POINT{20, 0});
    finish();
    EXPECT_THAT(column(kTitleColumn), ElementsAre("Glass houses", "Paper moon", "Open road",
                                                  "Paper moon", "Glass houses"));

    // It is as it was left.
    choose(u"Artists");
    EXPECT_EQ(names().size(), 5u);
    clickRow(1);
    EXPECT_EQ(names().size(), 3u);
    launcher.desktop.tap(VK_RIGHT);
    EXPECT_EQ(names().size(), 5u);
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(Finder, FilesAreSortedAddedAndHiddenWhenShort) {
    scan();
    choose(u"All music");
    EXPECT_THAT(names(), ElementsAre("Paper moon", "Glass houses", "Open road", "Prelude"));
    clickRow(1);
    EXPECT_TRUE(enabled(u"quickFind.preview.btn"));
    const auto clickTitle = [&](int column) {
        const RECT title = found().header().itemRect(column);
        launcher.desktop.passTime(1000);
        launcher.desktop.click(ClientToScreen(found().header(), {title.left + 20, title.top + 8}));
    };
    clickTitle(0);
    EXPECT_THAT(names(), ElementsAre("Glass houses", "Open road", "Paper moon", "Prelude"));
    // The first click sorts by rising length, the second by falling: 14, 13, 12 and 11 seconds.
    clickTitle(1);
    clickTitle(1);
    EXPECT_THAT(names(), ElementsAre("Glass houses", "Prelude", "Paper moon", "Open road"));
    EXPECT_EQ(found().itemText(0, 1), u"0:14");
    keep("finder-all");

    // Three ways to add one song each. Return takes Glass houses, which was chosen as row 1 and is
    // still chosen after sorting has moved it to row 0. A double click takes Open road in row 3.
    // The context menu takes Prelude in row 1, and its key is queued first, as the menu's own loop
    // holds up the click.
    SetFocus(found());
    launcher.desktop.tap(VK_RETURN);
    finish();
    launcher.desktop.doubleClick(at(3));
    finish();
    launcher.desktop.then([&] { launcher.desktop.type(u"a"); });
    launcher.desktop.click(at(1), MouseButton::right);
    finish();
    EXPECT_THAT(column(kTitleColumn), ElementsAre("Glass houses", "Open road", "Prelude"));

    SetFocus(found());
    launcher.desktop.tap('A', {VK_CONTROL});
    EXPECT_EQ(DragQueryFiles(finder().list().BuildFileDrop()).size(), 4u);
    EXPECT_FALSE(enabled(u"quickFind.preview.btn"));

    // -1 hides nothing, so Jingle comes last in the falling order. A limit of 13 keeps the song of
    // just 13 seconds and hides those of 12, 11 and 2.
    findPane().hideShorterThan(-1);
    EXPECT_EQ(names().back(), "Jingle");
    findPane().hideShorterThan(13);
    EXPECT_THAT(names(), ElementsAre("Glass houses", "Prelude"));
}

TEST_F(Finder, TheRowThatSaysNothingWasFoundIsAwayWhileAScanRuns) {
    // With one song of 2 seconds there is music, but none to show. Among the artists there are no
    // rows and the status explains it, while All music has one row of its own for that, which must
    // go when Scan() begins and come back when it ends.
    music.write("jingle.mp3", launcher::mp3Frames(2));
    expand();
    click(u"quickFind.scan.btn");
    waitForMusic();
    EXPECT_THAT(names(), IsEmpty());
    EXPECT_THAT(status(), HasSubstr("short files are hidden"));
    choose(u"Playlists");
    EXPECT_THAT(status(), HasSubstr("No playlists yet"));
    choose(u"All music");
    const std::vector<std::string> nothingFound = names();
    ASSERT_EQ(nothingFound.size(), 1u);
    EXPECT_THAT(status(), HasSubstr("short files are hidden"));

    finder().list().Scan();
    EXPECT_THAT(names(), IsEmpty());
    waitForMusic();
    EXPECT_EQ(names(), nothingFound);

    findPane().hideShorterThan(1);
    EXPECT_THAT(names(), ElementsAre("jingle"));
    EXPECT_EQ(status(), "");
}

// The playlist is found, but its song is not, so the artists say that there is no music and not
// that short files are hidden. Among the playlists Trip itself is a row, hence no status, and
// opening it shows a row for what is missing.
TEST_F(Finder, APlaylistWhoseSongsAreGoneDoesNotStandForShortOnes) {
    music.write("Trip.m3u", "gone.mp3\n");
    expand();
    click(u"quickFind.scan.btn");
    waitForMusic();
    EXPECT_THAT(status(), HasSubstr("No music yet"));
    choose(u"Playlists");
    EXPECT_EQ(status(), "");
    clickRow(0);
    ASSERT_TRUE(comesTo([&] { return names().size() > 1; }));
    EXPECT_THAT(names(), ElementsAre("Trip", "Tracks not found"));
}

TEST_F(Finder, TheChosenSongIsPlayedAndThePaneLeavesWhileTheDiscIsRecorded) {
    MemorySpeaker speaker;
    scan();
    choose(u"All music");
    clickRow(0);
    click(u"quickFind.preview.btn");
    ASSERT_TRUE(comesTo([&] { return launcher::thePlayer->isBusy(); }));
    keep("finder-playing");
    launcher::thePlayer->stop();

    click(u"quickFind.add.btn");
    finish();
    go();
    // The pane is still away when recording is done, and comes back with the Done button. It then
    // takes its room from the list again, whose right edge has to meet the pane's left.
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_FALSE(IsWindowVisible(findPane()));
    click(u"taskComplete.done.btn");
    EXPECT_TRUE(IsWindowVisible(finder()));
    EXPECT_EQ(GetWindowRect(list()).right, GetWindowRect(findPane()).left);
}

TEST_F(Finder, RecordingTakesTheDriveFromTheCdThatIsBeingPlayed) {
    MemorySpeaker speaker;
    scan();
    clickRow(1);
    click(u"quickFind.add.btn");
    finish();
    // One track with the length of 30: 30 times 4 seconds are 2 minutes. Its own end thus does not
    // explain why the player is silent right after go().
    insertCd("TRACK 01 AUDIO\nINDEX 01 00:00:00\n", 30);
    ASSERT_TRUE(comesTo([&] { return names() == std::vector<std::string>{"Track 1"}; }));
    settle();
    clickRow(0);
    click(u"quickFind.preview.btn");
    ASSERT_TRUE(comesTo([&] { return launcher::thePlayer->isBusy(); }));
    go();
    EXPECT_FALSE(launcher::thePlayer->isBusy());
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
}

TEST_F(Finder, APlaylistThatIsAddedTellsOfItsMissingSongs) {
    music.write("Gaps.m3u", "gone.mp3\nida/3.mp3\nold.mp3\n");
    music.write("Shared.m3u", "old.mp3\nsmb://nas/far.mp3\n");
    scan();
    choose(u"Playlists");
    // Shared starts in row 1. Clicking Gaps opens it and puts Prelude under it, without the short
    // Jingle and the missing song, so Shared is in row 2 by the second round.
    for (const auto& [row, missing] : {std::pair(0, "gone.mp3"), std::pair(2, "far.mp3")}) {
        clickRow(row);
        click(u"quickFind.add.btn");
        finish();
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr(missing + "” was not added"s)));
    }
    // Whole, although the list hides short songs.
    EXPECT_THAT(column(kTitleColumn), ElementsAre("Jingle", "Prelude", "Prelude"));
}

TEST_F(Finder, AChangedPlaylistIsReadAgainWhenItIsOpened) {
    scan();
    choose(u"Playlists");
    const fs::path list = music.write("Trip.m3u", "old.mp3\n");
    // Two writes in quick succession could leave the same time on the file. An hour more makes
    // sure that it looks changed.
    fs::last_write_time(list, fs::last_write_time(list) + std::chrono::hours(1));
    clickRow(0);
    ASSERT_TRUE(comesTo([&] { return names().size() > 1; }));
    EXPECT_THAT(names(), ElementsAre("Trip", "Prelude"));

    fs::remove(list);
    // The first click closes the playlist, the second opens it again, and opening is what finds
    // the file gone.
    clickRow(0);
    clickRow(0);
    EXPECT_TRUE(comesTo([&] { return names().empty(); }));
}

TEST_F(Finder, APlaylistThatIsReadAgainIsNotChosenBesideWhatTheUserChoosesMeanwhile) {
    music.write("Zest.m3u", "old.mp3\n");
    scan();
    choose(u"Playlists");
    const fs::path list = music.write("Trip.m3u", "old.mp3\n");
    fs::last_write_time(list, fs::last_write_time(list) + std::chrono::hours(1));
    clickRow(0);
    // Item -1 stands for all items. So while Trip is being read, its row loses the selection and
    // Zest, the last, gets it. When Prelude is put under Trip, Zest moves from row 1 to row 2 and
    // has to stay the one selected row.
    found().setItemState(-1, 0, LVIS_SELECTED);
    found().setItemState(found().itemCount() - 1, LVIS_SELECTED, LVIS_SELECTED);
    ASSERT_TRUE(comesTo([&] { return names().size() > 2; }));
    EXPECT_THAT(names(), ElementsAre("Trip", "Prelude", "Zest"));
    EXPECT_THAT(selectedItems(found()), ElementsAre(2));

    // Its disk may sleep, and the user need not wait for that.
    launcher::MusicLibrary& library = finder().list().library();
    library.refreshPlaylist(music.path(u"Trip.m3u"));
    EXPECT_FALSE(ui().GetBool(TPBT_Running)) << "the launcher would refuse to end";
    finder().SetLocation(Location::artists);
    ASSERT_TRUE(comesTo([&] { return !library.isRefreshingPlaylist(); }));
    EXPECT_THAT(names(), ElementsAre("Unknown artist", "Ida Vale", "The Lanterns"));
}

TEST_F(Finder, ASongThatHasGoneLeavesTheListsOnceSomebodyWantsIt) {
    MemorySpeaker speaker;
    scan();
    // From the bottom up: opening Ida Vale first would push The Lanterns down from row 2.
    clickRow(2);
    clickRow(1);
    EXPECT_THAT(names(), ElementsAre("Unknown artist", "Ida Vale", "Glass houses", "Paper moon",
                                     "The Lanterns", "Open road"));
    fs::remove(music.host() / "ida/2.mp3");
    clickRow(2);
    click(u"quickFind.add.btn");
    ASSERT_TRUE(comesTo([&] { return names().size() == 5; }));
    finish();
    EXPECT_THAT(names(), ElementsAre("Unknown artist", "Ida Vale", "Paper moon", "The Lanterns",
                                     "Open road"));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("2.mp3” was not added")));

    choose(u"Playlists");
    clickRow(0);
    ASSERT_TRUE(comesTo([&] { return names().size() == 3; }));
    fs::remove(music.host() / "lanterns/1.mp3");
    clickRow(1);
    click(u"quickFind.preview.btn");
    ASSERT_TRUE(comesTo([&] { return names().size() == 2; }));
    EXPECT_THAT(names(), ElementsAre("Trip", "Paper moon"));
    EXPECT_TRUE(comesTo([&] { return !launcher::thePlayer->isBusy(); }));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("was not found")));
    choose(u"All music");
    EXPECT_THAT(names(), ElementsAre("Paper moon", "Prelude"));

    fs::remove(music.host() / "ida/1.mp3");
    fs::remove(music.host() / "old.mp3");
    SetFocus(found());
    launcher.desktop.tap('A', {VK_CONTROL});
    click(u"quickFind.add.btn");
    ASSERT_TRUE(comesTo([&] { return names().empty(); }));
    finish();
    // Jingle is still on the disk, so the text is about short files and not about a lack of music.
    EXPECT_THAT(status(), HasSubstr("short files are hidden"));
}

TEST_F(Finder, ThePaneSharesTheRoomWithItsTaskAndIsSizedByItsEdge) {
    const LONG whole = GetWindowRect(list()).right;
    expand();
    EXPECT_THAT(status(), HasSubstr("No music yet"));
    keep("finder-empty");
    // With no control to start from, this is the first tab stop of the window. It has to be in the
    // task and not in the pane.
    EXPECT_FALSE(IsChild(findPane(), GetNextDlgTabItem(*findPane().parent(), {}, false)));
    const auto dragEdgeBy = [&](int distance) {
        const POINT edge = ClientToScreen(findPane(), {4, 200});
        launcher.desktop.moveMouse(edge);
        launcher.desktop.press();
        launcher.desktop.moveMouse(edge + POINT{distance, 0});
        launcher.desktop.release();
        EXPECT_EQ(GetWindowRect(list()).right, GetWindowRect(findPane()).left);
    };
    // Both drags go further than allowed and end at a limit: the pane keeps a width of 235, the
    // list one of 310.
    dragEdgeBy(200);
    EXPECT_EQ(GetWindowRect(findPane()).width(), 235);
    dragEdgeBy(-700);
    EXPECT_EQ(GetWindowRect(list()).width(), 310);
    LONG columns = 0;
    for (int index = 0; index < found().header().columns()->count(); ++index) {
        const LONG width = (*found().header().columns())[index].width;
        EXPECT_GT(width, 0) << index;
        columns += width;
    }
    EXPECT_EQ(columns, GetClientRect(found()).width());
    for (const ListView& narrow : {ListView(list()), found()}) {
        EXPECT_GE((*narrow.header().columns())[1].width,
                  look::cellWidth(GetWindowFont(narrow), u"1:30:00"));
    }
    dragEdgeBy(250);

    select(kConvertTaskClass);
    EXPECT_FALSE(IsWindowVisible(findPane()));
    select(kAudioCDTaskClass);
    EXPECT_TRUE(IsWindowVisible(finder()));
    SendMessage(frame(), WM_COMMAND, launcher::menu::kMiniMode);
    settle();
    ASSERT_TRUE(launcher.tasks().isMiniMode());
    launcher.tasks().ActivateTask(kAudioCDTaskClass);
    settle();
    EXPECT_TRUE(IsWindowVisible(finder()));
    EXPECT_EQ(GetWindowRect(list()).right, GetWindowRect(findPane()).left);
    click(u"quickFind.condense.btn");
    EXPECT_EQ(GetWindowRect(list()).right, whole);
    EXPECT_FALSE(IsWindowVisible(finder()));
}

TEST_F(Finder, TheFirstVisitOffersAScanWhichCanBeCancelled) {
    fill(music);
    select(kConvertTaskClass);
    // Set from another task, as the offer is made when the audio CD task is entered.
    launcher.config().SetQuickFindRanOnce(false);
    select(kAudioCDTaskClass);
    ASSERT_TRUE(comesTo([&] { return IsWindowVisible(control(u"quickFind.offer.stxt")); }));
    EXPECT_THAT(text(u"quickFind.offer.stxt"), HasSubstr("search this computer"));
    click(u"quickFind.accept.btn");
    ASSERT_TRUE(comesTo([&] { return names().size() == 3; }));
    EXPECT_THAT(boxes.take(), ElementsAre());
    EXPECT_TRUE(launcher.config().GetQuickFindRanOnce());
    // A search that goes on shows what it has found, and begins no other.
    waitForMusic();

    findPane().ShowSettings();
    EXPECT_FALSE(IsWindowVisible(finder()));
    EXPECT_TRUE(IsWindowVisible(control(u"quickFind.cancel.btn")));
    RedrawWindow(frame(), nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW);
    keep("finder-scanning", frame());
    // A click would run messages, and the scan might end under the mouse.
    SendMessage(findPane(), WM_COMMAND, launcher::command::kQuickFindCancel);
    // The search ends later than the command, so the disabled button shows that the cancel has
    // been taken. What was found before stays: 3 groups.
    EXPECT_FALSE(enabled(u"quickFind.cancel.btn"));
    waitForMusic();
    EXPECT_TRUE(IsWindowVisible(finder()));
    EXPECT_EQ(names().size(), 3u);

    findPane().ShowSettings();
    findPane().stopScan();
    EXPECT_TRUE(IsWindowVisible(finder()));

    findPane().SetScanPath(music.path(u"ida"));
    EXPECT_THAT(names(), ElementsAre("Ida Vale"));
    findPane().SetScanPath(music.path(u""));
    // As when its disk is unplugged.
    const fs::path folder = music.host(), away = folder.native() + "-away";
    // The whole folder is out of reach for this scan. That has to be told in one message, and the
    // known songs must not be dropped as if they had been deleted.
    fs::rename(folder, away);
    click(u"quickFind.scan.btn");
    waitForMusic();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("was not found")));
    EXPECT_EQ(names().size(), 3u);
    fs::rename(away, folder);
    // The launcher ends in the middle of this one.
    findPane().ShowSettings();
}

// A plain TEST, as two launchers follow each other. The first must be destroyed before the second
// starts, since its destructor has the cache saved, and the music folder has to outlive both. Of
// the three added files the damaged one gives no genre. Folk is a text in its song's tag, while
// Klassik comes from the number 32 of Prelude.
TEST(FinderCache, TheNextStartKnowsTheMusicAndNamesGenresInItsLanguage) {
    const TemporaryFolder music;
    {
        Finder first;
        first.forgets = false;
        first.fill(music);
        first.findPane().AddFile(music.path(u"old.mp3"));
        first.findPane().AddFile(music.path(u"ida\\1.mp3"));
        first.findPane().AddFile(music.path(u"damaged.mp3"));
        first.waitForMusic();
    }
    Finder second(u"DEU");
    second.waitForMusic();
    second.expand();
    second.choose(u"Genres");
    EXPECT_THAT(second.names(), ElementsAre("Folk", "Klassik"));
    MoveWindow(GetTopLevelWindow(second.findPane()), {0, 0, 900, 600});
    second.keep("finder-german");
    second.findPane().SetExpanded(kAudioCDTaskClass, false);
    second.keep("finder-german-condensed");
}

// No other task is chosen before the window goes, so the state has to be saved by the closing
// itself.
TEST_F(Finder, ClosingTheLauncherKeepsThatThePaneIsOpen) {
    select(kJukeboxCDTaskClass);
    select(kAudioCDTaskClass);
    expand();
    DestroyWindow(GetTopLevelWindow(findPane()));
    EXPECT_EQ(storedNumber(u"QuickFindExpanded"), 1);
}

TEST_F(Finder, TheAudioTracksOfACdAreListedUntilItIsEjected) {
    expand();
    std::string cueSheet = "TRACK 01 MODE1/2352\nINDEX 01 00:00:00\n";
    // Every track starts 4 seconds after the one before: track 2 at 00:04, track 10 at 00:36.
    // Track 1 has data, which leaves 9 to list, and track 3 alone has a title, so the rest are
    // called by their number on the disc.
    for (int track = 2; track <= 10; ++track) {
        cueSheet += toUtf8(format(u"TRACK %02d AUDIO\n%sINDEX 01 00:%02d:00\n", track,
                                  track == 3 ? u"TITLE \"Paper moon\"\n" : u"", 4 * (track - 1)));
    }
    insertCd(cueSheet, 10);
    ASSERT_TRUE(comesTo([&] { return names().size() == 9; }));
    settle();
    EXPECT_EQ(finder().GetLocation(), Location::drive);
    // Sorted by number: by text, Track 10 would come before Track 2.
    EXPECT_THAT(names(), ElementsAre("Track 2", "Paper moon", "Track 4", "Track 5", "Track 6",
                                     "Track 7", "Track 8", "Track 9", "Track 10"));
    EXPECT_EQ(found().itemText(1, 1), u"0:04");
    EXPECT_EQ(finder().list().rows().front().path(), launcher.drivePath() + u"Track02.cda");
    EXPECT_EQ(finder().list().rows().back().path(), launcher.drivePath() + u"Track10.cda");
    EXPECT_EQ(status(), "");
    keep("finder-cd");

    // Without its image there is no CD to speak of.
    launcher.insert({});
    ASSERT_TRUE(comesTo([&] { return finder().GetLocation() == Location::artists; }));
    EXPECT_LT(finder().locationBox().findString(-1, u"Audio CD"), 0);
    choose(u"Choose a disc image");
    EXPECT_EQ(finder().GetLocation(), Location::artists) << "cancelled";
    EXPECT_THAT(status(), HasSubstr("No music yet"));
    boxes.take();

    launcher.folder.write("data.cue",
                          "FILE \"cd.bin\" BINARY\nTRACK 01 MODE1/2352\nINDEX 01 00:00:00\n");
    willChoose(launcher.folder.path(u"data.cue"));
    choose(u"Choose a disc image");
    EXPECT_TRUE(comesTo([&] {
        const std::vector<std::string> told = boxes.take();
        return !told.empty() &&
               told.back().find("no audio CD tracks in “data.cue”") != std::string::npos;
    }));
    EXPECT_EQ(finder().GetLocation(), Location::artists);

    launcher.folder.write("other.cue",
                          "FILE \"cd.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    willChoose(launcher.folder.path(u"other.cue"));
    choose(u"Choose a disc image");
    EXPECT_TRUE(comesTo([&] { return names() == std::vector<std::string>{"Track 1"}; }));
    EXPECT_THAT(toUtf8(GetWindowText(finder().locationBox())), HasSubstr("Audio CD"));
}

TEST_F(Finder, ADriveThatIsEmptyStaysAndAsksForADisc) {
    const recorder::Unit unit = launcher.add({.passesForReal = true});
    ASSERT_TRUE(comesTo([&] { return GetDriveType(u"E:\\") == DRIVE_CDROM; }));
    expand();
    launcher.folder.write("cd.bin", std::string(std::size_t{300} * 2352, '\0'));
    launcher.folder.write("cd.cue", "FILE \"cd.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    const recorder::SimulatedDisc cd{.image = launcher.folder.path(u"cd.cue")};
    qv(library::insertDisc, unit, cd);
    ASSERT_TRUE(comesTo([&] { return names() == std::vector<std::string>{"Track 1"}; }));
    settle();
    // The location stays at the emptied drive, unlike that of a CD whose image was taken away, and
    // the status asks for a disc without a message box.
    findDrive(*launcher.suite().GetEngine(), std::u16string_view(u"E:\\"))->Eject(VARIANT_TRUE);
    ASSERT_TRUE(comesTo([&] { return names().empty(); }));
    EXPECT_EQ(status(), "Insert an audio CD.");
    EXPECT_THAT(boxes.take(), IsEmpty());

    // A search leaves the empty drive, and shows what it has found.
    fill(music);
    click(u"quickFind.scan.btn");
    waitForMusic();
    EXPECT_THAT(names(), ElementsAre("Unknown artist", "Ida Vale", "The Lanterns"));
    // Nobody is asked for a disc in a drive that another task uses.
    auto& other = *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    BSTR owner;
    VARIANT_BOOL granted;
    other.UsePath(u"E:\\", &owner, &granted);
    choose(u"Audio CD");
    EXPECT_THAT(boxes.take(), IsEmpty());
    other.UnusePaths();
    choose(u"Artists");
    qv(library::insertDisc, unit, recorder::SimulatedDisc{});
    settle();
    // The answer is prepared before the question appears: it inserts the CD and then posts OK,
    // which the box handles after this function has returned.
    boxes.will([&](HWND question) {
        qv(library::insertDisc, unit, cd);
        PostMessage(question, WM_COMMAND, IDOK);
    });
    choose(u"Audio CD");
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Insert an audio CD.")));
    EXPECT_TRUE(comesTo([&] { return names() == std::vector<std::string>{"Track 1"}; }));
}

TEST_F(Finder, TwoDrivesKeepTheirOwnTracksAndATaskTakesThem) {
    const recorder::Unit second = launcher.add();
    expand();
    insertCd("TRACK 01 AUDIO\nTITLE \"First\"\nINDEX 01 00:00:00\n", 1);
    launcher.folder.write("b.bin", std::string(300 * 2352, '\0'));
    launcher.folder.write(
        "b.cue", "FILE \"b.bin\" BINARY\nTRACK 01 AUDIO\nTITLE \"Second\"\nINDEX 01 00:00:00\n");
    qv(library::insertDisc, second,
       recorder::SimulatedDisc{.image = launcher.folder.path(u"b.cue")});
    ASSERT_TRUE(comesTo([&] { return names() == std::vector<std::string>{"Second"}; }));
    // The CD inserted last is shown. With two drives the entry also names the recorder, which
    // tells the first drive from the second.
    choose(u"Audio CD (Disc Image Recorder)");
    EXPECT_THAT(names(), ElementsAre("First"));

    clickRow(0);
    click(u"quickFind.add.btn");
    EXPECT_TRUE(comesTo([&] { return list().itemCount() == 1; }));
    finish();
    EXPECT_THAT(column(kTitleColumn), ElementsAre(HasSubstr("First")));

    // The shown one is unplugged.
    const auto engine = launcher.suite().GetEngine();
    // The first character of the drive's path is its letter. Excluding it and scanning again
    // removes the drive, and the pane goes back to the artists at once and not to the second CD,
    // although that is still in.
    engine->put_DriveExclude(launcher.drivePath().substr(0, 1));
    ASSERT_EQ(engine->ScanForDrives(), S_OK);
    EXPECT_EQ(finder().GetLocation(), Location::artists);
    EXPECT_EQ(GetWindowText(finder().locationBox()), u"Artists");
}

}  // namespace
}  // namespace tovan::brantor
