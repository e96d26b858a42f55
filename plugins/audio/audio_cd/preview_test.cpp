/*
 * Tests playing from the audio CD task by working the launcher's controls and comparing what
 * reaches a speaker in memory. The fixture drops three counted waves into the task, so each
 * stretch heard can be told by its song number, start and end. Beside the sound, the fixture keeps
 * the commands that the task windows are told, and reads from the list which rows are marked as
 * playing.
 */
#include <filesystem>

#include "launcher/core/player.h"
#include "launcher/foundation/paths.h"
#include "launcher/panes/quick_find/task_quick_find.h"
#include "launcher/testing/counted_music.h"
#include "platform/controls/combo_box.h"
#include "platform/testing/wait_until.h"
#include "plugins/audio/testing/music_scene.h"

namespace tovan::brantor {
namespace {

using namespace testing;
using launcher::kSecond, launcher::Stretch, launcher::thePlayer;

// Half of it is 2.5 seconds, which the slider test sees as 0:02.
constexpr int kLength = 5 * kSecond;

/// Outlives the launcher.
struct Loudspeaker {
    MemorySpeaker speaker;
};

// Bases are built in the order written and destroyed in reverse, so Loudspeaker has to stay in
// front of MusicScene.
class Listening : protected Loudspeaker, public MusicScene, private launcher::TaskWindowNotify {
  protected:
    explicit Listening(std::u16string_view language = u"ENU")
        : MusicScene(kAudioCDTaskClass, language) {
        for (const int song : {1, 2, 3}) {
            songs.push_back(launcher::countedWave(music, "Song " + std::to_string(song) + ".wav",
                                                  song, kLength));
        }
        drop(songs);
        // The Down key moves the combo box on by one entry. The tests need this, since player()
        // expects its buttons to be visible.
        const ComboBox areas(control(u"midcontrol.cmb"));
        SetFocus(areas);
        launcher.desktop.tap(VK_DOWN);
    }

    // Rows count from 0 and songs from 1, so play(1) begins with song 2.
    void play(int row) {
        launcher.desktop.click(pointOf(row));
        player(u"Play");
    }
    void player(const std::u16string& name) {
        // "Play" becomes fullAudioPlay.btn. A hidden or disabled button fails the test but is
        // clicked all the same, so a test that expects a disabled one looks at it directly.
        const HWND button = control(u"fullAudio" + name + u".btn");
        EXPECT_TRUE(IsWindowVisible(button) && IsWindowEnabled(button)) << toUtf8(name);
        click(button);
    }
    /// Lets the player begin, and gives what it has begun with.
    std::vector<Stretch> beginning() {
        // A quarter of a second is enough to tell the song and where it began. The tests count on
        // each call giving only what was heard since the one before.
        EXPECT_TRUE(comesTo([&] { return speaker.count() > kSecond / 4; }));
        player(u"Pause");
        return launcher::stretchesOf(speaker);
    }
    std::vector<int> markedRows() const {
        std::vector<int> rows;
        for (int row = 0; row < list().itemCount(); ++row) {
            if (imageOf(row) != idleImage_) rows.push_back(row);
        }
        return rows;
    }

    // Paths in the order of the rows: songs[2] is song 3.
    std::vector<std::u16string> songs;
    /// With their times.
    std::vector<std::pair<LONG, DWORD>> commands;

  private:
    // Runs after the constructor has filled the list and before a test plays anything, so the
    // image of row 0 is the idle one.
    void SetUp() override { idleImage_ = imageOf(0); }
    // Asks the list's parent for the image with the notification that a list view sends for cells
    // whose content is supplied on demand.
    int imageOf(int row) const {
        NMLVDISPINFO cell;
        cell.mask = LVIF_IMAGE;
        cell.item = row;
        cell.code = LVN_GETDISPINFO;
        cell.hwndFrom = list();
        cell.idFrom = GetDlgCtrlID(list());
        SendMessage(GetParent(list()), WM_NOTIFY, cell.idFrom, reinterpret_cast<LPARAM>(&cell));
        return cell.image;
    }
    void OnTaskNotify(const GUID&, launcher::PropBag& bag, launcher::PropertyId id) override {
        // Other properties change too; only commands are of interest here.
        if (id != launcher::prop::kCommand) return;
        const LONG command = bag.GetLong(launcher::prop::kCommand);
        // Unsaved projects are kept now and then.
        if (command != CT_SaveProject) commands.emplace_back(command, GetTickCount());
    }

    int idleImage_ = 0;
    // Begins before the constructor's body, so commands may already hold entries when a test
    // starts; tests that compare the whole list clear it first. As the last member it also ends
    // before commands is destroyed.
    launcher::Subscription told_ = launcher.tasks().AddTaskWindowNotify(*this);
};

TEST_F(Listening, GoesDownTheListAndEndsAfterTheLastTrack) {
    keep("player-idle");
    play(1);
    // Drops what starting the first track has sent, so that only the ends of tracks are compared.
    commands.clear();
    ASSERT_TRUE(waitUntil([&] {
        launcher.desktop.passTime(50);
        return !thePlayer->isBusy();
    }));
    EXPECT_THAT(launcher::stretchesOf(speaker),
                ElementsAre(Stretch{2, 0, kLength}, Stretch{3, 0, kLength}));
    // Each of the two tracks ends with a stop and a call for the next one, even the last. This has
    // to be an ASSERT because the next check indexes the list.
    ASSERT_THAT(commands, ElementsAre(Key(CT_PlayStopped), Key(CT_PlayNextEOM), Key(CT_PlayStopped),
                                      Key(CT_PlayNextEOM)));
    // The call for the next track follows the stop by 100 ms, two of the steps of 50 above.
    EXPECT_EQ(commands[1].second - commands[0].second, 100u);
    EXPECT_EQ(text(u"playbackInfo.stxt"), "Nothing is playing");
    EXPECT_THAT(markedRows(), IsEmpty());
}

TEST_F(Listening, FollowsTheButtonsAndTheSlider) {
    play(2);
    EXPECT_THAT(beginning(), ElementsAre(FieldsAre(3, 0, _)));
    // Song 3 is in the last row, so the next track is the first one again.
    player(u"NextTrack");
    EXPECT_THAT(beginning(), ElementsAre(FieldsAre(1, 0, _)));
    EXPECT_THAT(markedRows(), ElementsAre(0));
    EXPECT_EQ(text(u"playbackInfo.stxt"), "Song 1");

    // The click at x = 100 + 157 = 257 is expected to set the middle of the song. It is paused
    // then, so the new place shows in the time at once and in the sound only after Play.
    launcher.desktop.click(ClientToScreen(control(u"controlAreaPlayback"), {100 + 314 / 2, 80}));
    EXPECT_EQ(text(u"fullAudioTrackTimeText.stxt"), "0:02");
    keep("player-paused");
    player(u"Play");
    EXPECT_THAT(beginning(), ElementsAre(FieldsAre(1, kLength / 2, _)));

    player(u"Mute");
    player(u"PrevTrack");
    // Muted sound reads back as song 0. The marked row shows that going back from the first track
    // leads to the last.
    EXPECT_THAT(beginning(), Each(FieldsAre(0, 0, 1)));
    EXPECT_THAT(markedRows(), ElementsAre(2));
    // Turning the volume up also ends the muting. Song 3 is then heard from beyond its start,
    // because it ran on while it was silent.
    player(u"Plus");
    player(u"Play");
    EXPECT_THAT(beginning(), ElementsAre(FieldsAre(3, Gt(0), _)));
    player(u"Stop");
    EXPECT_THAT(markedRows(), IsEmpty());
    EXPECT_FALSE(thePlayer->isBusy());
}

TEST_F(Listening, PlaysWhatIsChosenInTheFinderAndTellsTheTaskNothing) {
    auto& pane = dynamic_cast<launcher::TaskQuickFind&>(*launcher::findQuickFindPane());
    click(u"quickFind.expand.btn");
    pane.hideShorterThan(-1);
    pane.AddFile(launcher::countedWave(music, "Found.wav", 7, kLength));
    // The added file is looked at in the background, and its row can only be clicked once that is
    // done.
    ASSERT_TRUE(comesTo([&] { return !pane.finder().list().IsBusy(); }));
    pane.finder().list().SetLocationInternal(launcher::Location::allFiles);
    const ListView found = pane.finder().list().shownList().view();
    const RECT label = found.itemRect(0, LVIR_LABEL).value();
    launcher.desktop.click(ClientToScreen(found, {label.left + 4, label.top + 8}));
    // From here on the task must hear nothing, neither of the beginning nor of the end.
    commands.clear();

    player(u"Play");
    EXPECT_THAT(beginning(), ElementsAre(FieldsAre(7, 0, _)));
    EXPECT_FALSE(IsWindowEnabled(control(u"fullAudioNextTrack.btn")));
    keep("player-finder");
    // beginning() has paused the song, so this goes on from there and plays the rest up to
    // kLength.
    player(u"Play");
    ASSERT_TRUE(comesTo([&] { return !thePlayer->isBusy(); }));
    EXPECT_THAT(launcher::stretchesOf(speaker), ElementsAre(FieldsAre(7, Gt(0), kLength)));
    EXPECT_THAT(commands, IsEmpty());
}

TEST_F(Listening, TheMiniPlayerOpensFilesInPlaceOfTheTasks) {
    play(0);
    // Pauses song 1 and takes what was heard of it, so that the last comparison sees song 3 alone.
    beginning();
    ASSERT_TRUE(
        launcher.tasks().shell().miniView->SelectTask(launcher.tasks().GetMiniAudioTaskId()));
    // The answer has to be ready before the command opens the file dialog.
    willChoose(songs[2]);
    send(CT_OpenAddFiles);
    EXPECT_THAT(commands, Contains(Key(CT_PlayStopped)));
    ASSERT_TRUE(comesTo([&] { return thePlayer->isBusy(); }));
    ASSERT_TRUE(comesTo([&] { return !thePlayer->isBusy(); }));
    EXPECT_THAT(launcher::stretchesOf(speaker), ElementsAre(Stretch{3, 0, kLength}));
    EXPECT_EQ(launcher.config().GetMusicOpenPath(), launcher::GetParentFolder(songs[2]));
}

// TEST_F builds its fixture without arguments, so another language needs a class of its own.
struct ListeningInGerman : Listening {
    ListeningInGerman() : Listening(u"DEU") {}
};

TEST_F(ListeningInGerman, TellsOfAFileThatHasGone) {
    // The task has looked after its songs by then, and knows nothing of this.
    launcher.desktop.passTime(3000);
    settle();
    play(0);
    beginning();
    keep("player-german");
    // Song 1 is paused and song 2 is removed behind the task's back, so the failure comes only
    // when NextTrack tries to open it.
    std::filesystem::remove(toHostPath(songs[1]));
    player(u"NextTrack");
    ASSERT_TRUE(comesTo([&] { return !thePlayer->isBusy(); }));
    settle();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("nicht gefunden")));
    EXPECT_THAT(markedRows(), IsEmpty());
    EXPECT_EQ(text(u"playbackInfo.stxt"), "Keine Wiedergabe");
}

}  // namespace
}  // namespace tovan::brantor
