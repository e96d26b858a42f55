/*
 * Plays real files and a simulated audio CD through a running launcher and checks what reaches a
 * speaker in memory, what the windows show and which message boxes appear. The sounds are counted,
 * so a stretch of samples tells which song it came from and from where to where. Time passes only
 * when a test lets it, which makes pauses, delays and buffers repeatable. One fixture works with
 * the mini player, the other with quick finds from a CD in the full window.
 */
#include <gmock/gmock.h>

#include "launcher/core/task_objects/hub_play_control.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/mini/mini_frame.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/player/player_session.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/counted_music.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/song_files.h"
#include "outside/recorder/qv_library.h"
#include "platform/shell/drag_drop.h"
#include "platform/testing/pictures.h"
#include "platform/testing/wait_until.h"
#include "platform/window/input.h"
#include "platform/window/session_change.h"

namespace tovan::launcher {
namespace {

using namespace testing;

/// What the speaker takes while time stands still.
constexpr int kBuffered = kSecond * AudioOutput::kLatencyMilliseconds / 1000;
// Lengths are counts of samples, so they can be compared directly with the stretches that were
// heard.
constexpr int kShort = kSecond / 5;
constexpr int kLong = 20 * kSecond;

class PlayerScene : public Test {
  protected:
    // The cast is to a reference, so a player of another class ends the test with an exception,
    // not with a null pointer.
    PlayerSession& session() const { return dynamic_cast<PlayerSession&>(*thePlayer.get()); }
    AudioPlayerHost& host() const { return session().host(); }

    // Lets the given time pass before each look, so the condition is never checked without the
    // launcher having had a turn.
    bool comesTo(const std::function<bool()>& holds, DWORD step = 20) {
        return waitUntil([&] {
            launcher.desktop.passTime(step);
            return holds();
        });
    }
    /// Without time passing.
    bool starts() {
        const auto hasBegun = [&] {
            // Waits for a full buffer as well as for the state, so tests that look at the samples
            // right afterwards find some.
            return host().GetPlayState() == PlayState::playing && speaker.count() >= kBuffered;
        };
        return comesTo(hasBegun, 0);
    }
    bool playsToTheEnd() {
        return comesTo([&] { return !session().isBusy(); });
    }
    /// What is heard a moment from now.
    std::vector<std::int16_t> listen() {
        // Throws away what was buffered before the call, which may still have the old volume or
        // song.
        speaker.take();
        EXPECT_TRUE(comesTo([&] { return speaker.count() > 0; }));
        return speaker.take();
    }

    std::u16string song(int number, int samples) const {
        return countedWave(launcher.folder, "Song " + std::to_string(number) + ".wav", number,
                           samples);
    }
    std::u16string file(const std::string& name, const std::string& content) const {
        return fromHostPath(launcher.folder.write(name, content).string());
    }
    /// A short track with CD-Text and a long one without. Gives the drive.
    std::u16string insertAudioCd() {
        // The first track takes four seconds of the image, which is why the cue sheet starts the
        // second at 00:04:00, in minutes, seconds and frames.
        file("cd.bin", countedSound(1, 4 * kSecond) + countedSound(2, kLong));
        launcher.insert({.image = file("cd.cue", R"(TITLE "Harbour"
FILE "cd.bin" BINARY
TRACK 01 AUDIO
TITLE "Low tide"
PERFORMER "Ida Vale"
INDEX 01 00:00:00
TRACK 02 AUDIO
INDEX 01 00:04:00
)")});
        return launcher.drivePath();
    }

    // Declared before the launcher, so the speaker exists before anything can play and outlives
    // it.
    MemorySpeaker speaker;
    RunningLauncher launcher;
    BoxReader boxes;
};

class MiniPlayer : public PlayerScene {
  protected:
    MiniPlayer() {
        EXPECT_TRUE(launcher.tasks().shell().miniView->SelectTask(TaskMgr::GetMiniAudioTaskId()));
    }

    XMLWindow& window() const {
        return *launcher.tasks().GetTaskWindow(TaskMgr::GetMiniAudioTaskId());
    }
    HWND control(const std::u16string& name) const {
        return *window().FindChildWindow(u"miniAudio" + name);
    }
    std::string title() const { return toUtf8(GetWindowText(control(u"TrackText.stxt"))); }
    std::string time() const { return toUtf8(GetWindowText(control(u"TrackTimeText.stxt"))); }
    void press(const std::u16string& name) {
        const HWND button = control(name + u".btn");
        EXPECT_TRUE(IsWindowVisible(button) && IsWindowEnabled(button)) << toUtf8(name);
        launcher.desktop.click(ClientToScreen(button, {10, 10}));
    }
    POINT onTrack(double share) const {
        // The track starts 10 pixels from the left and is 242 wide: a share of 0.5 is at 10 + 121
        // = 131. Shares above 1 give points beyond its end.
        return ClientToScreen(window(), {10 + static_cast<LONG>(242 * share), 29});
    }
    DWORD drop(const std::vector<std::u16string>& paths, POINT at = {100, 20}) {
        Drag drag(makeDataObject({}, paths), DROPEFFECT_COPY | DROPEFFECT_MOVE);
        drag.move(ClientToScreen(window(), at), 0);
        const DWORD effect = drag.drop(ClientToScreen(window(), at), 0);
        // PlayFiles() only asks the disks; the list exists once that question is over. A refused
        // drop has no question, so this holds at once.
        EXPECT_TRUE(comesTo([&] { return !session().isOpening(); }, 0));
        return effect;
    }
    void keep(const std::string& name) {
        launcher.desktop.passTime(0);
        keepPicture(launcher.desktop.picture(*launcher.suite().miniFrame()), name);
    }
};

TEST_F(MiniPlayer, PlaysWhatIsDroppedWholeAndInOrder) {
    EXPECT_EQ(title(), "Nothing is playing");
    keep("mini-player-empty");
    // Songs 2 and 3 are not dropped themselves; only the playlist names them, and in reverse
    // order.
    song(2, kShort);
    song(3, kShort);
    const std::vector paths{song(1, kShort),
                            file("list.m3u", "Song 3.wav\ngone.mp3\nSong 2.wav\na.ogg\n"),
                            file("damaged.MP3", "no sound"), song(4, 100)};
    // The same files are refused at one place of the window and taken at another. Only the second
    // drop may play, or each song would be heard twice.
    EXPECT_EQ(drop(paths, {340, 60}), DROPEFFECT_NONE);
    EXPECT_EQ(drop(paths), DROPEFFECT_COPY);
    ASSERT_TRUE(playsToTheEnd());
    // Skipped songs are gathered for a moment before they are told, so the box about damaged.MP3
    // needs this time.
    launcher.desktop.passTime(1000);
    EXPECT_THAT(boxes.take(),
                ElementsAre(AllOf(HasSubstr("left out, such as “a.ogg”"),
                                  HasSubstr("“list.m3u” names"), HasSubstr("“gone.mp3”")),
                            HasSubstr("or gone:\n\ndamaged.MP3")));
    EXPECT_THAT(stretchesOf(speaker), ElementsAre(Stretch{1, 0, kShort}, Stretch{3, 0, kShort},
                                                  Stretch{2, 0, kShort}, Stretch{4, 0, 100}));
    EXPECT_THAT(boxes.take(), IsEmpty());

    press(u"Play");
    ASSERT_TRUE(starts());
    EXPECT_EQ(title(), "Song 1");
    // Five songs went into the list, and the damaged one was removed when it failed.
    EXPECT_EQ(host().PlaylistCount(), 4);
}

TEST_F(MiniPlayer, PausesSeeksAndSkips) {
    drop({song(1, kLong), song(2, kLong)});
    ASSERT_TRUE(starts());
    // There is nothing before the first song.
    EXPECT_FALSE(IsWindowEnabled(control(u"PrevTrack.btn")));
    press(u"Pause");
    // The pressed button gives way to its counterpart, which must take over the focus.
    EXPECT_EQ(GetFocus(), control(u"Play.btn"));
    const std::size_t paused = speaker.count();
    launcher.desktop.passTime(5000);
    EXPECT_EQ(speaker.count(), paused);
    press(u"Play");
    ASSERT_TRUE(comesTo([&] { return time() == "0:01"; }));
    press(u"Pause");
    // stretchesOf() gives what was heard since the speaker was last emptied, so each check in this
    // test sees only its own part.
    EXPECT_THAT(stretchesOf(speaker), ElementsAre(FieldsAre(1, 0, Ge(kSecond))));

    launcher.desktop.moveMouse(onTrack(0.5));
    launcher.desktop.press();
    // Half of a song of 20 seconds. Pressing beside the thumb moves the position at once, without
    // waiting for the release.
    EXPECT_EQ(host().GetPosition(), 10);
    launcher.desktop.release();
    launcher.desktop.passTime(1000);
    EXPECT_EQ(time(), "0:10");
    press(u"Play");
    ASSERT_TRUE(starts());
    keep("mini-player");
    press(u"Pause");
    EXPECT_THAT(stretchesOf(speaker), ElementsAre(FieldsAre(1, kLong / 2, _)));

    // The thumb, dragged beyond the end
    launcher.desktop.moveMouse(onTrack(0.51));
    // This point is on the thumb, which stands at 0.5, so the press begins a drag instead of a
    // jump.
    launcher.desktop.press();
    launcher.desktop.moveMouse(onTrack(1.2));
    // The label follows the mouse and stops at the end of the song, while the position stays near
    // 10 until the button is released.
    EXPECT_EQ(time(), "0:20");
    EXPECT_LT(host().GetPosition(), 11);
    launcher.desktop.release();
    EXPECT_EQ(host().GetPosition(), 20);

    press(u"NextTrack");
    ASSERT_TRUE(starts());
    EXPECT_EQ(title(), "Song 2");
    press(u"Stop");
    EXPECT_THAT(stretchesOf(speaker), ElementsAre(FieldsAre(2, 0, _)));
    EXPECT_EQ(time(), "");
    // Moving to another song after a stop does not start it; Play does, from its beginning.
    press(u"PrevTrack");
    press(u"Play");
    ASSERT_TRUE(starts());
    EXPECT_THAT(stretchesOf(speaker), ElementsAre(FieldsAre(1, 0, _)));
}

TEST_F(MiniPlayer, NamesAFileByItsTags) {
    drop({file("1.mp3", id3v2({"Paper moon", "Ida Vale", "Tide"}) + mp3Frames(12))});
    ASSERT_TRUE(starts());
    EXPECT_EQ(title(), "Paper moon");
    // The fields are title, album and artist. The title has been checked in the window already.
    EXPECT_THAT(*session().info(), FieldsAre(_, u"Tide", u"Ida Vale"));
}

TEST_F(MiniPlayer, CanBePausedBeforeAnythingIsHeard) {
    drop({song(1, kShort)});
    // No wait for starts() here: the pause comes while the file may still be opening. Its duration
    // must become known all the same, and no sample may be lost once it goes on.
    host().pause();
    ASSERT_TRUE(comesTo([&] { return host().GetDuration() > 0; }));
    EXPECT_EQ(host().GetPlayState(), PlayState::paused);
    press(u"Play");
    ASSERT_TRUE(playsToTheEnd());
    EXPECT_THAT(stretchesOf(speaker), ElementsAre(Stretch{1, 0, kShort}));
}

TEST_F(MiniPlayer, PlaysNothingThatWasStoppedWhileItsDiskWasAsked) {
    // Called directly because drop() would wait until the disk has answered.
    session().PlayFiles({song(1, kLong)});
    EXPECT_EQ(title(), "Loading your music…");
    press(u"Stop");
    EXPECT_FALSE(IsWindowEnabled(control(u"Stop.btn")));
    // Time enough for the answer to arrive, which must no longer start anything.
    launcher.desktop.passTime(1000);
    EXPECT_FALSE(session().isBusy());
}

TEST_F(MiniPlayer, PlaysACdWhoseDriveAnswersWhenTheUserHasGoneOn) {
    session().PlayFiles({insertAudioCd() + u"Track01.cda"});
    // The task is closed while the disk is still being asked, so the claim is made when another
    // page may be active.
    ASSERT_TRUE(launcher.tasks().CloseActiveTask());
    EXPECT_TRUE(starts());
    EXPECT_THAT(boxes.take(), IsEmpty());
    // The drive must still be held in the name of a task, or another one could start to use it
    // under the music.
    const PluginTaskInfo* const owner = launcher.tasks().FindPathOwner(launcher.drivePath());
    EXPECT_TRUE(owner && owner->taskUI->playsFrom(launcher.drivePath())) << "a task could take it";
}

TEST_F(MiniPlayer, VolumeAndMuteShapeTheSamples) {
    host().SetVolume(50);
    drop({song(8, kLong)});
    ASSERT_TRUE(starts());
    // Volume 50 leaves a quarter of the sample's value, not half: the volume works as a square,
    // 0.5 × 0.5.
    EXPECT_EQ(speaker.take()[1], 8 * kPlacesOfSong / 4);

    press(u"Mute");
    EXPECT_EQ(GetFocus(), control(u"Unmute.btn"));
    EXPECT_THAT(listen(), Each(0));
    // A new song does not end the mute.
    drop({song(8, kLong)});
    EXPECT_THAT(listen(), Each(0));

    host().SetVolume(98);
    // press() demands a visible button, so this also shows that setting the volume has ended the
    // mute.
    press(u"Mute");
    // Plus ends the mute too, and from 98 the volume stops at 100.
    press(u"Plus");
    EXPECT_EQ(host().GetVolume(), 100);
    EXPECT_TRUE(IsWindowVisible(control(u"Mute.btn")));
    // Song 8 is heard at its full value again.
    EXPECT_EQ(listen()[1] / kPlacesOfSong, 8);

    // One pixel into the volume slider. The low value then lets a single Minus reach 0 without
    // going below it.
    launcher.desktop.click(ClientToScreen(window(), {51 + 1, 60}));
    EXPECT_EQ(host().GetVolume(), 2);
    press(u"Minus");
    EXPECT_EQ(host().GetVolume(), 0);
}

TEST_F(MiniPlayer, SaysWhyNothingIsHeard) {
    // Each case must give exactly one box and leave the window as if nothing had been played.
    const auto isTold = [&](const std::u16string& path, const std::string& reason) {
        drop({path});
        EXPECT_TRUE(playsToTheEnd());
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr(reason)));
        EXPECT_EQ(title(), "Nothing is playing");
        EXPECT_FALSE(IsWindowVisible(control(u"Pause.btn")));
    };
    isTold(file("a.flac", ""), "left out, such as “a.flac”");
    isTold(file("empty.m3u", ""), "“empty.m3u” cannot be played");
    // The address is told in full, not cut down to a name as a path would be.
    isTold(file("radio.m3u", "http://radio.example/live"), "“http://radio.example/live”");
    isTold(file("damaged.mp3", "no sound"), "“damaged.mp3” cannot be played");
    // No disc has been inserted in this test, so the track cannot be opened.
    isTold(launcher.drivePath() + u"Track01.cda", "“Track 1” cannot be played");
    speaker.pluggedIn = false;
    isTold(song(1, kLong), "no sound device");
    EXPECT_EQ(speaker.count(), 0u);

    speaker.pluggedIn = true;
    drop({song(1, kLong)});
    ASSERT_TRUE(starts());
    // Here the device goes away in the middle of a song, where the player learns of it only while
    // writing samples.
    speaker.pluggedIn = false;
    ASSERT_TRUE(playsToTheEnd());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("no sound device")));
}

TEST_F(MiniPlayer, PlaysOnBehindAGapInADamagedSong) {
    const std::string folder = launcher.folder.host().native();
    song(1, 4 * kSecond);
    const std::string encode =
        "cd '" + folder + "' && ffmpeg -v error -i 'Song 1.wav' -c:a alac a.m4a";
    // Needs ffmpeg on the path of the machine that runs the test.
    ASSERT_EQ(std::system(encode.c_str()), 0);
    std::string bytes = launcher.folder.read("a.m4a");
    // A hundred bytes are replaced by as many others, so the size and all positions in the file
    // stay right and only the sound in the middle is spoiled.
    drop({file("a.m4a", bytes.replace(bytes.size() / 2, 100, 100, 'x'))});
    ASSERT_TRUE(playsToTheEnd());
    EXPECT_THAT(boxes.take(), IsEmpty());
    // The gap keeps its length, so the song still lasts four seconds. More than two stretches show
    // that something other than the counted sound lies between start and end.
    EXPECT_EQ(speaker.count(), 4u * kSecond);
    const auto heard = stretchesOf(speaker);
    EXPECT_EQ(heard.front().from, 0);
    EXPECT_EQ(heard.back().to, 4 * kSecond);
    EXPECT_GT(heard.size(), 2u);
}

TEST_F(MiniPlayer, PlaysTracksOfACdAmongFiles) {
    const std::u16string drive = insertAudioCd();
    drop({drive + u"Track01.cda", song(3, kShort), drive + u"Track02.cda"});
    ASSERT_TRUE(starts());
    // The first track's title comes from CD-Text; the second has none there and is called by its
    // number.
    EXPECT_EQ(title(), "Low tide");
    ASSERT_TRUE(comesTo([&] { return title() == "Track 2" && time() == "0:01"; }));
    press(u"Pause");
    EXPECT_THAT(stretchesOf(speaker),
                ElementsAre(Stretch{1, 0, 4 * kSecond}, Stretch{3, 0, kShort}, FieldsAre(2, 0, _)));
    // Into the middle of a block
    host().SetPosition(10.001);
    launcher.desktop.passTime(1000);
    press(u"Play");
    ASSERT_TRUE(starts());
    // At 44100 samples a second, 10.001 seconds are 441044 whole samples: 44 more than ten
    // seconds.
    EXPECT_THAT(stretchesOf(speaker), ElementsAre(FieldsAre(2, 10 * kSecond + 44, _)));
}

TEST_F(MiniPlayer, SaysWhichTracksOfACdAreNotThere) {
    // The drive is empty, so the track cannot join the list, but the file beside it is still
    // played.
    drop({launcher.drivePath() + u"Track07.cda", song(1, kShort)});
    ASSERT_TRUE(playsToTheEnd());
    launcher.desktop.passTime(1000);
    EXPECT_THAT(stretchesOf(speaker), ElementsAre(Stretch{1, 0, kShort}));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("or gone:\n\nTrack 7")));
}

TEST_F(MiniPlayer, StopsWhenNobodyIsThereToListen) {
    const std::pair<UINT, WPARAM> events[] = {{WM_POWERBROADCAST, PBT_APMSUSPEND},
                                              {WM_WTSSESSION_CHANGE, WTS_CONSOLE_DISCONNECT}};
    for (const auto& [message, event] : events) {
        drop({song(1, kLong)});
        ASSERT_TRUE(starts());
        // The message goes to the full window, though the mini player has started the music.
        SendMessage(launcher.suite().fullFrameWindow(), message, event);
        EXPECT_EQ(host().GetPlayState(), PlayState::ready);
        // An emptied list shows that this is a full stop and not a pause.
        EXPECT_EQ(host().PlaylistCount(), 0);
    }
}

class CdPlayback : public PlayerScene {
  protected:
    // Goes through the play control of the current task, so the session takes it for a quick find
    // and not for the own list.
    void playTrack(const std::u16string& number) {
        launcher.tasks().GetCurrentPlayControl()->SetQuickFindCDTrack(drive + u"Track" + number +
                                                                      u".cda");
    }
    SuiteView& view() const { return launcher.suite().fullFrame()->view(); }
    HWND infoText() const { return *view().FindChildWindow(u"playbackInfo.stxt"); }
    bool taskGetsDrive() const {
        BSTR owner;
        VARIANT_BOOL gets;
        // This is no mere question: when the drive is free, the task has it from then on.
        launcher.tasks().GetCurrentTaskUI()->UsePath(drive, &owner, &gets);
        return gets;
    }

    // Initialised before the body of each test, so the disc is in the drive from the start.
    const std::u16string drive = insertAudioCd();
};

TEST_F(CdPlayback, ShowsCdTextAndHoldsTheDriveUntilTheTrackIsOver) {
    playTrack(u"01");
    ASSERT_TRUE(starts());
    EXPECT_TRUE(IsWindowVisible(infoText()));
    EXPECT_EQ(GetWindowText(infoText()), u"Low tide\nAlbum: Harbour\nArtist: Ida Vale");
    keepPicture(launcher.desktop.picture(launcher.suite().fullFrameWindow()), "player-cd");
    EXPECT_FALSE(taskGetsDrive());

    ASSERT_TRUE(playsToTheEnd());
    EXPECT_THAT(stretchesOf(speaker), ElementsAre(Stretch{1, 0, 4 * kSecond}));
    EXPECT_FALSE(IsWindowVisible(infoText()));
    // The task has now taken the drive itself, which is why the same track is refused below.
    EXPECT_TRUE(taskGetsDrive());

    playTrack(u"01");
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("” is using this drive")));
    EXPECT_FALSE(session().isBusy());
}

TEST_F(CdPlayback, SaysWhatCannotBePlayedToWhoIsAtTheTaskThatHasAsked) {
    const GUID asked = launcher.tasks().GetCurrentTaskElement()->guid;
    launcher.tasks().GetCurrentPlayControl()->SetQuickFindFile(file("damaged.mp3", "no sound"));
    // The task is left before the failure can be told. The box must wait and not appear over
    // another page, while the task calls for attention.
    ASSERT_TRUE(launcher.tasks().CloseActiveTask());
    ASSERT_TRUE(playsToTheEnd());
    launcher.desktop.passTime(1000);
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_TRUE(launcher.tasks().isCalling(asked));

    // Going back to the task that asked brings the waiting message.
    ASSERT_TRUE(view().taskList().SelectTask(asked));
    launcher.desktop.passTime(1000);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("“damaged.mp3” cannot be played")));
}

TEST_F(CdPlayback, MakesWayForATaskThatMayReadFromTheDisc) {
    playTrack(u"02");
    ASSERT_TRUE(starts());
    launcher.tasks().GetCurrentTaskUI()->SetPropertyString(TPST_CurrentPath, u"C:\\Music");
    // The task reads from the hard disk, yet the playback ends and the drive becomes free for it.
    view().StartCurrentTask();
    EXPECT_FALSE(session().isBusy());
    EXPECT_TRUE(taskGetsDrive());
}

TEST_F(CdPlayback, DoesNotTakeThePlaceOfARunsProgress) {
    playTrack(u"02");
    ASSERT_TRUE(starts());
    // The progress of a run uses the place where the track's title would be shown.
    launcher.tasks().GetCurrentTaskUI()->progressPane().Show(true);
    playTrack(u"01");
    EXPECT_FALSE(IsWindowVisible(infoText()));
    EXPECT_TRUE(IsWindowVisible(*view().FindChildWindow(u"progressTimeLeft.stxt")));
}

TEST_F(CdPlayback, EndsWhenItsOwnDiscIsEjected) {
    const recorder::Unit other = launcher.add();
    ASSERT_EQ(qv(library::insertDisc, other, recorder::SimulatedDisc()), recorder::Result::done);
    // The disc has only two tracks, and the last one is heard for a number beyond them.
    playTrack(u"99");
    ASSERT_TRUE(starts());
    EXPECT_THAT(stretchesOf(speaker), ElementsAre(FieldsAre(2, 0, _)));
    // The engine reports each drive that loses its disc, so the session must compare the drive
    // with its own.
    view().EjectDrive(qv(library::letter, other) + std::u16string(u":\\"));
    launcher.desktop.passTime(3000);
    EXPECT_EQ(host().GetPlayState(), PlayState::playing);

    view().EjectDrive(drive);
    EXPECT_FALSE(session().isBusy());
    EXPECT_TRUE(comesTo(
        [&] { return qv(library::trayState, launcher.unit()) == recorder::TrayState::open; }));
    // An eject that the user has asked for is no error to tell of.
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(CdPlayback, EndsWhenTheDiscIsTakenOutAtTheDrive) {
    launcher.desktop.passTime(3000);
    playTrack(u"02");
    ASSERT_TRUE(starts());
    // While paused, nothing is read that could fail, so only the engine's report of the missing
    // disc can end the playback.
    host().pause();
    // The disc is moved at the drive itself, past the launcher's own eject command.
    ASSERT_EQ(qv(library::moveDisc, launcher.unit(), std::uint32_t(recorder::MoveDisc::eject)),
              recorder::Result::done);
    EXPECT_TRUE(playsToTheEnd());
    EXPECT_TRUE(taskGetsDrive());
}

}  // namespace
}  // namespace tovan::launcher
