/*
 * Drives the audio CD task through the whole launcher: it makes real song files, drops and edits
 * them, records them to a disc image and compares what the list, the panes, the boxes and cd-info
 * then say. The fixture adds songs, gaps and disc checks to MusicScene, and tests of projects
 * create several of these scenes in turn, as sessions that share a folder. Answers to boxes are
 * scripted before the step that opens them, and boxes.take() hands over what was shown so far and
 * starts anew. After a recording, CT_Complete_Done leads back to the list.
 */
#include <fstream>

#include "codec/audio.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/recovery.h"
#include "launcher/core/tasks/task_properties.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/mini/mini_frame.h"
#include "launcher/frames/mini/mini_view.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "launcher/projects/task_file.h"
#include "launcher/suite_skin/menu_ids.h"
#include "platform/base/locale.h"
#include "platform/base/path_text.h"
#include "platform/system/file_details.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/temporary_files.h"
#include "platform/testing/bad_sector.h"
#include "platform/testing/sleeping_disk.h"
#include "platform/testing/wait_until.h"
#include "platform/window/message_window.h"
#include "plugins/audio/core/tracks/song_news.h"
#include "plugins/audio/project/audio_project_file.h"
#include "plugins/audio/testing/music_scene.h"

namespace tovan::brantor {
namespace {

using testing::_;
using testing::AllOf;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

// Column numbers of the track list, from the left. An entry put in or taken out shifts all behind
// it, and kFile has to stay 6 as long as the list has seven columns in this order.
enum { kTitle, kLength, kArtist, kComposer, kGap, kIsrc, kFile };
// The id of the gap field in the properties dialog. If it differs from the dialog's, findField
// gives null and willSetGap types into whatever field its tabs end on.
constexpr int kPregapField = 1107;

// GetDlgItem sees only direct children, while the fields of a property page are children of the
// page. So this goes down through each child in turn, depth first, and gives null when no window
// below has the id.
HWND findField(HWND window, int id) {
    if (const HWND own = GetDlgItem(window, id)) return own;
    for (HWND child = GetFirstChild(window); child; child = GetNextSibling(child)) {
        if (const HWND found = findField(child, id)) return found;
    }
    return {};
}

// Tests with TEST_F get one scene with an English launcher and no project. Those that need another
// language, a project on the command line or more than one session use TEST and create the scene
// themselves.
struct AudioCd : MusicScene {
    explicit AudioCd(std::u16string_view language = u"ENU", std::u16string_view project = {})
        : MusicScene(kAudioCDTaskClass, language, project) {}

    // Writes the files anew at each call, so a second call also brings back songs that a test has
    // damaged or deleted. They play 4 + 5 + 6 = 15 seconds, which the expected times and positions
    // build on.
    std::vector<std::u16string> album() const {
        return {makeSong(music, "a.flac", 4, "Open road", "The Lanterns"),
                makeSong(music, "b.mp3", 5, "Paper moon", "Ida Vale"),
                makeSong(music, "c.m4a", 6, "Low tide", "Café Atlas")};
    }
    // Puts text in place of the sound and sets the time of writing back by hand. The age matters:
    // a file that was written a second ago may still be in the making, and one that is an hour old
    // is judged.
    void damage(const char* song, int secondsAgo) const {
        const std::u16string file = fromHostPath(music.write(song, "no sound").native());
        ASSERT_TRUE(SetFileTime(file, {},
                                GetSystemTimeAsFileTime() - secondsAgo * kFileTimeStepsPerSecond));
    }
    // The numbers start at 100 so that all names have three digits and sort as they count: with
    // 100 copies they go from 100 to 199. write makes the folder and an empty file first, which is
    // why the copy has to overwrite.
    std::vector<std::u16string> copies(int count, const std::string& folder) const {
        const std::string song = toHostPath(makeSong(music, "song.flac"));
        std::vector<std::u16string> paths;
        for (int number = 100; number < 100 + count; ++number) {
            const auto file = music.write(folder + "/" + std::to_string(number) + ".flac");
            std::filesystem::copy(song, file, std::filesystem::copy_options::overwrite_existing);
            paths.push_back(fromHostPath(file.native()));
        }
        return paths;
    }
    // Has to be called before the step that opens the dialog, because that step does not return
    // until the dialog is closed. The keys are handed to the desktop with then, so that they
    // arrive once the dialog is there to take them.
    void willSetGap(const char16_t* seconds) {
        boxes.will([this, seconds](HWND dialog) {
            launcher.desktop.then([this, dialog, seconds] {
                const HWND field = findField(dialog, kPregapField);
                // The limit ends the loop if the focus never gets to the field, where a test would
                // otherwise hang.
                for (int tabs = 0; tabs < 12 && GetFocus() != field; ++tabs) {
                    launcher.desktop.tap(VK_TAB);
                }
                // Selects the old gap, so that the typed number replaces it and is not added to
                // it.
                launcher.desktop.tap('A', {VK_CONTROL});
                launcher.desktop.type(seconds);
                launcher.desktop.tap(VK_RETURN);
            });
        });
    }
    // Moves only with the Tab key, so it also proves that the control can be reached without a
    // mouse. Forty steps without success fail the check below instead of running on.
    void tabTo(std::u16string_view id) {
        for (int tabs = 0; tabs < 40 && GetFocus() != control(id); ++tabs) {
            launcher.desktop.tap(VK_TAB);
        }
        ASSERT_EQ(GetFocus(), control(id)) << toUtf8(id);
    }

    // Reads the recorded image with a tool that shares no code with the launcher, so an error made
    // alike in writing and reading cannot hide.
    std::string discInfo() const {
        return outputOf("cd-info --no-device-info --cue-file='" + image() + "'");
    }
    /// The album, with its last two tracks exchanged and gaps of 0 and 4 seconds.
    void expectArrangedDisc() {
        // Positions count from 00:02:00, which is frame 0, with 75 frames a second. Track 2 has no
        // gap and follows 4 seconds of track 1: 00:06:00, frame 4 * 75 = 300. Track 3 follows 6
        // seconds more and a gap of 4: 00:16:00, frame 14 * 75 = 1050. Up to three frames more are
        // accepted, as the m4a before it need not end on a whole frame.
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        const std::string info = discInfo();
        EXPECT_THAT(info, ContainsRegex("2: 00:06:00  000300 audio"));
        EXPECT_THAT(info, ContainsRegex("3: 00:16:0[0-3]  00105[0-3] audio"));
        EXPECT_THAT(info,
                    ContainsRegex("Open road.*The Lanterns.*Low tide.*Café Atlas.*Paper moon"));
        EXPECT_THAT(paneText(), HasSubstr(std::filesystem::path(image()).filename().native()));
    }
    /// Of these songs, and leaves a new project.
    void insertAudioCd(const std::vector<std::u16string>& songs) {
        // Records the songs first, because the disc for the drive is made from the image of that
        // recording. CT_New then empties the list, or the songs themselves would still stand in it
        // beside the tracks of the CD.
        drop(songs);
        go();
        EXPECT_EQ(finish(), DLG_Complete);
        launcher.insert({.image = fromHostPath(image())});
        send(CT_New);
    }
    // Takes back all faults that a test has set. It does not leave the pane of an earlier
    // recording, so the caller sends CT_Complete_Done before it where there was one.
    void expectNextRecordingWorks() {
        setFaults({});
        go();
        EXPECT_EQ(finish(), DLG_Complete) << paneText();
    }
};

// One song lies on a disk that stops answering, and the other one must stay usable. The project
// opens with both rows, and the song out of reach is counted as not usable without making the
// project unsaved.
TEST_F(AudioCd, HasWhatIsHereWhileADiskKeepsSilent) {
    const TemporaryFolder far;
    const std::u16string there = makeSong(far, "there.mp3", 5, "There");
    makeSong(music, "Album/here.mp3", 4, "Here");
    // The playlist names one song beside it and one on the far disk, so that dropping its folder
    // has to ask the silent disk too.
    music.write("Album/all.m3u", "here.mp3\n" + toHostPath(there));
    drop({there, music.path(u"Album\\here.mp3")});
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    {
        // Lasts to the end of this block. After it the disk answers again, and the row gets its
        // song back without any action of the user.
        const SleepingDisk nas(far.host());
        open(music.path(u"a.zembo"));
        EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("Its disk does not answer")));
        EXPECT_THAT(column(kTitle), ElementsAre("There", "Here"));
        EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"1 ready to record, 1 not usable");
        EXPECT_FALSE(ui().hasUnsavedProject());

        drop({music.path(u"Album")});
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Its disk does not answer")));
        // The folder adds one row, although here.mp3 is both a file in it and an entry of its
        // playlist. The far song of the playlist is told of and gets no second row.
        EXPECT_THAT(column(kTitle), ElementsAre("There", "Here", "Here"));
    }
    EXPECT_TRUE(comesTo([&] {
        return ui().GetString(TPST_ActionStatus) == u"3 tracks ready to record";
    })) << toUtf8(ui().GetString(TPST_ActionStatus));
}

// Low tide is the third row at first. Moving it up gives the order Open road, Low tide, Paper
// moon, and it stays selected, so the properties button sets the gap of 0 for it. The double click
// then gives the 4 to Paper moon, and Open road keeps the usual 2.
TEST_F(AudioCd, IsMadeWithTheMouse) {
    keep("audio-cd-empty");
    drop(album());
    EXPECT_THAT(column(kTitle), ElementsAre("Open road", "Paper moon", "Low tide"));
    EXPECT_THAT(column(kLength), ElementsAre("0:04", "0:05", "0:06"));
    EXPECT_EQ(text(u"actionStatus.stxt"), "3 tracks ready to record");

    launcher.desktop.click(pointOf(2));
    press(u"moveup");
    willSetGap(u"0");
    press(u"properties");
    willSetGap(u"4");
    launcher.desktop.doubleClick(pointOf(2));
    EXPECT_THAT(column(kGap), ElementsAre("2", "0", "4"));
    keep("audio-cd");

    store(u"WarnAudioCDClosed", 1);
    // Throws away the two property dialogs, so that the list checked after the recording holds
    // only what the recording itself has asked.
    boxes.take();
    go();
    expectArrangedDisc();
    // The setting asks for a warning before a disc is closed, but this recording goes to an image,
    // where the question would make no sense.
    EXPECT_THAT(boxes.take(), ElementsAre()) << "a file is not closed";
    keep("audio-cd-complete");
    EXPECT_TRUE(IsWindowVisible(control(u"taskBarTitle.stxt")));
    click(u"taskComplete.done.btn");
    EXPECT_FALSE(IsWindowVisible(control(u"taskBarTitle.stxt")));
    EXPECT_EQ(pane(), DLG_None);
    EXPECT_EQ(list().itemCount(), 3);
}

// Does the work of the mouse test by keys only, and ends with the same disc. Focus is part of the
// check: after songs were added it has to be back on the browse button, or the next Tab would
// start somewhere else.
TEST_F(AudioCd, IsMadeWithTheKeyboardAlone) {
    MemoryDesktop& keys = launcher.desktop;
    const auto songs = album();
    tabTo(u"audioCDTask.browse.btn");
    willChoose(songs[0]);
    keys.tap(VK_SPACE);
    finish();
    EXPECT_EQ(GetFocus(), control(u"audioCDTask.browse.btn"));
    tabTo(u"audioCDTask.listbox");
    // The first song is copied a second time, so that the list ends with a duplicate. End and
    // Delete then take that one away, and leave Open road, Paper moon, Low tide.
    keys.copyFiles({songs[1], songs[2], songs[0]});
    keys.tap('V', {VK_CONTROL});
    finish();
    keys.tap(VK_END);
    keys.tap(VK_DELETE);
    // This gap is for Low tide, the last row that is left after the deletion.
    willSetGap(u"0");
    keys.tap(VK_F2);
    // Minus moves the row up, plus moves it down again, and the minus of the number pad moves it
    // up once more. The sum is one place up, so each of the three keys has to work for the order
    // below.
    keys.tap(VK_OEM_MINUS);
    keys.tap(VK_OEM_PLUS);
    keys.tap(VK_SUBTRACT);
    keys.tap(VK_DOWN);
    willSetGap(u"4");
    keys.tap(VK_F2);
    EXPECT_THAT(column(kTitle), ElementsAre("Open road", "Low tide", "Paper moon"));
    tabTo(u"action.btn");
    keys.tap(VK_SPACE);
    expectArrangedDisc();
}

// The time used is 4 + 5 + 6 seconds and two gaps of 2 between the tracks, 0:19. The gap before
// the first track is not counted. With the 1:19:38 that are free this makes 1:19:57 for the blank
// disc.
TEST_F(AudioCd, IsMadeInMiniMode) {
    SendMessage(frame(), WM_COMMAND, launcher::menu::kMiniMode);
    launcher.desktop.passTime(1000);
    launcher::MiniFrame& mini = *launcher.suite().miniFrame();
    keep("audio-cd-mini-empty", mini);
    // The point is given in the view's own coordinates and turned into those of the screen, where
    // drops arrive.
    dropAt(ClientToScreen(mini.view(), {150, 38}), album());
    EXPECT_EQ(toUtf8(mini.view().dropAreaText()), "3 tracks / 0:19 used, 1:19:38 free");
    keep("audio-cd-mini", mini);
    click(*mini.view().FindChildWindow(u"miniAction.btn"));
    ASSERT_EQ(finish(), DLG_Complete);
    keep("audio-cd-mini-complete", mini);
    EXPECT_THAT(discInfo(), ContainsRegex("Open road.*Paper moon.*Low tide"));
}

// Ninety minutes fit on no disc of this size, so the recording is refused. In the full window the
// advice is to record less music. In mini mode there is no list to shorten, so the text has to
// lead to the full window instead.
TEST_F(AudioCd, OneThatIsTooLongForADiscIsShortenedWhereItsTracksAre) {
    // Also behind the box that says what was not added, nothing is ready.
    drop({makeSong(music, "a night of waves.flac", 90 * 60),
          fromHostPath(music.write("text.mp3", "no sound").native())});
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("text.mp3")));
    go();
    finish();
    EXPECT_THAT(boxes.take(), ElementsAre(testing::EndsWith("Record less music.")));
    SendMessage(frame(), WM_COMMAND, launcher::menu::kMiniMode);
    launcher.desktop.passTime(1000);
    click(*launcher.suite().miniFrame()->view().FindChildWindow(u"miniAction.btn"));
    finish();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("listed in the full window")));
}

// Adding while a recording runs has to be refused with a box, and the list must still have its
// three tracks after the cancel.
TEST_F(AudioCd, SaysThatNothingCanBeAddedDuringARecording) {
    const auto songs = album();
    drop(songs);
    // The recorder stops in the middle, so the progress pane is certain to be there while the
    // command to add files is sent. Without this the recording could be over first.
    setFaults({.stallsAfter = 600});
    go();
    ASSERT_TRUE(comesTo([&] { return pane() == DLG_Progress; }));
    willChoose(songs[0]);
    send(CT_OpenAddFiles);
    EXPECT_THAT(boxes.take(), testing::Contains(HasSubstr("Nothing can be added")));
    cancel();
    finish();
    EXPECT_EQ(list().itemCount(), 3);
}

// The task can get commands after its windows were destroyed. It must then still bring its status
// text up to date, and not touch the list that is gone.
TEST_F(AudioCd, CanBeToldOfAChangeWhenItsWindowsHaveGone) {
    drop(album());
    DestroyWindow(GetParent(list()));
    send(CT_Complete_Done);
    EXPECT_EQ(text(u"actionStatus.stxt"), "3 tracks ready to record");
}

// A box at the end of adding must not let the launcher close beneath it. The frame gets its
// WM_CLOSE while the box is open and TPBT_Running is still set, and has to outlive it. Only after
// the box is gone does the flag fall.
TEST_F(AudioCd, StaysBehindTheBoxThatEndsItsAdding) {
    const std::u16string song = makeSong(music, "a.flac");
    boxes.will([&](HWND box) {
        EXPECT_TRUE(ui().GetBool(TPBT_Running)) << "the launcher could end under the box";
        // As when the button was clicked right before.
        SendMessage(frame(), WM_CLOSE);
        PostMessage(box, WM_CLOSE);
    });
    drop({song, fromHostPath(music.write("text.mp3", "no sound").native())});
    EXPECT_FALSE(ui().GetBool(TPBT_Running));
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("text.mp3")));
    EXPECT_EQ(list().itemCount(), 1);
}

// Starts adding a song and saves without waiting for it. The save has to be refused and the file
// has to keep its bytes, because a project with half of the songs would look complete. After
// finish() the same command saves both.
TEST_F(AudioCd, IsNotSavedWithAPartOfWhatIsBeingAdded) {
    drop({makeSong(music, "a.flac")});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    const std::string saved = music.read("mix.zembo");
    launcher.tasks().SetString(launcher::prop::kFilesToAdd, makeSong(music, "b.flac"));
    // Begins the adding as another program's request would. There is deliberately no finish()
    // before the save.
    launcher.tasks().NotifyCurrentTask(launcher::prop::kFilesToAdd);
    saveByMenu();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("still being added")));
    EXPECT_EQ(music.read("mix.zembo"), saved);
    finish();
    EXPECT_EQ(list().itemCount(), 2);
    saveByMenu();
    EXPECT_FALSE(ui().hasUnsavedProject());
}

// Uses TEST and a scene of its own, since TEST_F would start the launcher in English.
TEST(AudioCdLook, SpeaksGerman) {
    AudioCd scene(u"DEU");
    scene.keep("audio-cd-empty-DEU");
    scene.drop(scene.album());
    EXPECT_EQ(scene.ui().GetString(TPST_ActionStatus), u"3 Titel bereit zum Brennen");
    scene.keep("audio-cd-DEU");
}

// A CD has at most 99 tracks. A folder with 100 songs for the empty list is refused as a whole,
// while single files fill the list up to the limit: with 4 rows there, 95 of the 100 come in.
TEST_F(AudioCd, TakesDropsInTheirPlaceAndAtMost99Tracks) {
    const auto songs = copies(100, "many");
    drop({music.path(u"many")});
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Choose fewer")));
    EXPECT_EQ(list().itemCount(), 0);

    drop({songs[0], songs[1]});
    // Dropped on the second row, the songs go in before it and keep the order in which they were
    // given, even though 105 comes before 104.
    dropAt(pointOf(1), {songs[5], songs[4]});
    EXPECT_THAT(column(kTitle), ElementsAre("100", "105", "104", "101"));
    drop(songs);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("the last ones were not added")));
    EXPECT_EQ(list().itemCount(), 99);
}

// The names of an untitled album come from the tags that all tracks share. First both album and
// artist are common. A third song with another album leaves only the artist, and a fourth with
// another artist leaves neither, so the disc gets the general names for both.
TEST_F(AudioCd, IsNamedAfterWhatAllItsTracksHaveInCommon) {
    drop({makeSong(music, "a.flac", 4, "One", "Ida Vale", "Harbour"),
          makeSong(music, "b.mp3", 4, "Two", "Ida Vale", "Harbour")});
    go();
    ASSERT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(discInfo(), ContainsRegex("Harbour.*Ida Vale.*One"));
    EXPECT_THAT(discInfo(), Not(HasSubstr("Unknown")));

    send(CT_Complete_Done);
    drop({makeSong(music, "c.mp3", 4, "Three", "Ida Vale", "Inland")});
    expectNextRecordingWorks();
    EXPECT_THAT(discInfo(), ContainsRegex("Unknown album.*Ida Vale.*One"));

    send(CT_Complete_Done);
    drop({makeSong(music, "d.mp3", 4, "Four", "The Lanterns")});
    expectNextRecordingWorks();
    EXPECT_THAT(discInfo(), ContainsRegex("Unknown album.*Various artists.*One"));
}

// The wav file has no tags, so it takes the artist typed for the album, while the other track
// keeps Ida Vale. Neither has a composer, so both show the typed one. On the disc the album's
// artist comes first and then that of each track, which is why The Tides is expected twice.
TEST_F(AudioCd, GivesItsArtistToTheTracksThatHaveNone) {
    struct {
        const char* locale;
        const char* recorded;
    } constexpr kDesktops[] = {
        {"", "Concert.*The Tides.*The Tides.*Ida Vale"},
        {"ja_JP", "Ｃｏｎｃｅｒｔ.*Ｔｉｄｅｓ.*Ｔｉｄｅｓ.*Ｉｄａ　Ｖａｌｅ"}};
    // The second round has a Japanese desktop, where the texts have to be recorded in full-width
    // letters as well.
    for (const auto& [locale, recorded] : kDesktops) {
        setUserLocale(locale);
        drop({makeSong(music, "a.wav"), makeSong(music, "b.flac", 4, "Two", "Ida Vale")});
        launcher.desktop.click(pointOf(0));
        boxes.will([this](HWND) {
            launcher.desktop.then([this] {
                // Goes from the page of the track to that of the album. Each Tab after it leads to
                // the next field: title, artist and composer.
                launcher.desktop.tap(VK_TAB, {VK_CONTROL});
                launcher.desktop.type(u"Concert");
                launcher.desktop.tap(VK_TAB);
                launcher.desktop.type(u"The Tides");
                launcher.desktop.tap(VK_TAB);
                launcher.desktop.type(u"Clara Moor");
                launcher.desktop.tap(VK_RETURN);
            });
        });
        press(u"properties");
        EXPECT_THAT(column(kArtist), ElementsAre("The Tides", "Ida Vale"));
        EXPECT_THAT(column(kComposer), ElementsAre("Clara Moor", "Clara Moor"));
        expectNextRecordingWorks();
        EXPECT_THAT(discInfo(), ContainsRegex(recorded));
        send(CT_Complete_Done);
        send(CT_New);
    }
    // The locale belongs to the whole process, so tests that run later in it would inherit the
    // Japanese one.
    setUserLocale("");
}

// Notes about CD-Text must appear only when something is lost. A question mark of the title's own,
// a typographic apostrophe and accents lose nothing, and neither does a file name with a colon and
// asterisks.
TEST_F(AudioCd, SaysWhenCdTextCannotHoldSomeLetters) {
    drop({makeSong(music, "a.flac", 4, "Who?", "L’été"), makeSong(music, "Why: *2*.mp3")});
    EXPECT_THAT(column(kTitle), ElementsAre("Who?", "Why: *2*"));
    expectNextRecordingWorks();
    EXPECT_THAT(paneText(), Not(HasSubstr("CD-Text")));

    // The later ones stand in front, to be the first that is lost.
    constexpr std::size_t kLongest = 160;
    // A sign that no block can hold, Japanese letters, and a name of 161 characters, one more than
    // the limit checked for. The last gets another sentence, as it is cut and not respelled.
    const std::string artists[] = {"Snow ☃", "坂本", std::string(kLongest + 1, 'a')};
    for (const std::string& artist : artists) {
        send(CT_Complete_Done);
        // The note names the first track that loses something, so each new song goes to the top.
        // At the end it would stay hidden behind the one from the round before.
        dropAt(pointOf(0), {makeSong(music, artist + ".flac", 4, "Song", artist)});
        expectNextRecordingWorks();
        EXPECT_THAT(paneText(),
                    HasSubstr((artist.size() > kLongest
                                   ? "only the beginning of longer ones, such as “"
                                   : "cannot hold every character, such as those in “") +
                              artist));
    }
    keep("audio-cd-complete-letters");
}

// Letters without a place in the CD-Text are respelled, and the pane shows both spellings. In the
// second title only the Ż becomes a Z: ó and ł differ in that the first can be kept and the second
// cannot.
TEST_F(AudioCd, SaysWhenTitlesGetOtherLetters) {
    for (const auto& [title, spelling] : {std::pair("Щука", "Shchuka"), {"Żółw", "Zólw"}}) {
        drop({makeSong(music, "a.flac", 4, title, "Band")});
        expectNextRecordingWorks();
        EXPECT_THAT(discInfo(), HasSubstr(spelling));
        EXPECT_THAT(paneText(), HasSubstr(std::string("“") + title + "” as “" + spelling + "”"));
        send(CT_Complete_Done);
        send(CT_New);
    }
}

/// Whose letters the double-byte block lacks.
TEST_F(AudioCd, OfAKoreanDesktopHasTitlesThatPlayersShow) {
    // The Korean title cannot be written, so the disc gets Track 2 for it, a name that a player
    // can show, and the pane says whose letters were lost. The English title beside it must come
    // through unchanged.
    setUserLocale("ko_KR");
    drop({makeSong(music, "a.flac", 4, "Open road", "Band"),
          makeSong(music, "b.flac", 4, "사랑", "Band")});
    go();
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    setUserLocale("");
    EXPECT_THAT(discInfo(), ContainsRegex("Open road.*Track 2"));
    EXPECT_THAT(paneText(), HasSubstr("in “사랑”"));
}

// Opening the title for editing and leaving it with Return must not count as a change. Only the
// second time, with a new text, does the title go to the disc.
TEST_F(AudioCd, RecordsATitleTypedIntoItsRowAtTheChosenLevel) {
    drop({makeSong(music, "a.flac", 4, "One", "Band")});
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    SetFocus(list());
    ASSERT_TRUE(list().editLabel(0));
    launcher.desktop.tap(VK_RETURN);
    EXPECT_FALSE(ui().project().isChanged());
    ASSERT_TRUE(list().editLabel(0));
    launcher.desktop.type(u"Harbour");
    launcher.desktop.tap(VK_RETURN);
    store(u"NormalizeTracks", 1);
    expectNextRecordingWorks();
    EXPECT_THAT(discInfo(), ContainsRegex("Harbour.*Band"));
    // The bin file is bare sound without a header, so ffmpeg has to be told the format: 16 bits,
    // two channels. A peak of 0.9 of full scale is 20 * log10(0.9) = -0.92 dB, shown as -0.9.
    const std::string sound = std::filesystem::path(image()).replace_extension("bin");
    // 90 percent
    EXPECT_THAT(outputOf("ffmpeg -f s16le -ac 2 -i '" + sound + "' -af volumedetect -f null -"),
                HasSubstr("max_volume: -0.9 dB"));
}

// Four versions of one sound, from 90 dB quieter to 25 dB louder. What is too loud is turned down
// and named in any case. What is too quiet is named only when all tracks are to have the same
// level, and Silence not even then, since the line has to end after Low tide.
TEST_F(AudioCd, NamesTheTracksThatAreNotAsLoudAsTheirFilesOrTheOthers) {
    const auto withVolume = [&](const std::string& name, int decibels) {
        const std::string song = toHostPath(makeSong(music, "loud.flac", 4, name));
        const std::string changed = music.write(name + ".wav");
        // The float format can hold values beyond full scale. With 16 bits the sound raised by 25
        // dB would be cut off in the file already, and there would be nothing left to turn down.
        outputOf("ffmpeg -v error -y -i '" + song + "' -af volume=" + std::to_string(decibels) +
                 "dB -c:a pcm_f32le '" + changed + "'");
        return fromHostPath(changed);
    };
    drop({withVolume("Harbour", 0), withVolume("Low tide", -25), withVolume("Silence", -90),
          withVolume("Foghorn", 25)});
    go();
    ASSERT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(), HasSubstr("Louder than a CD can be, so turned down: Foghorn\n"));
    EXPECT_THAT(paneText(), Not(HasSubstr("Too quiet")));
    send(CT_Complete_Done);
    store(u"NormalizeTracks", 1);
    expectNextRecordingWorks();
    EXPECT_THAT(paneText(), HasSubstr("Too quiet to be brought to the same level: Low tide\n"));
    send(CT_Complete_Done);
    EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"4 tracks ready to record at the same level");
}

// A track on a CD has at least 4 seconds. Welcome has 2, so it is filled up with the first 2 of
// Harbour: track 2 begins at 00:06:00, frame 300, and the whole still plays 2 + 7 = 9 seconds,
// with the leadout at frame 9 * 75 = 675.
TEST_F(AudioCd, PlaysThroughATrackThatIsTooShortForACd) {
    drop({makeSong(music, "a.flac", 2, "Welcome"), makeSong(music, "b.flac", 7, "Harbour")});
    launcher.desktop.click(pointOf(1));
    willSetGap(u"0");
    press(u"properties");
    EXPECT_EQ(ui().GetLong(TPLT_UsedTime), 9);
    go();
    ASSERT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(discInfo(), AllOf(ContainsRegex("2: 00:06:00  000300 audio"),
                                  HasSubstr("00:11:00  000675 leadout")));
    EXPECT_THAT(paneText(), HasSubstr("filled up with the beginning of the next track: Welcome\n"));

    // Nothing of a track that is shorter still can be played as part of the one before.
    send(CT_Complete_Done);
    // Bell and Farewell have a second each. Together they make 2 of the 4 seconds needed, so the
    // next track cannot fill up Bell, and silence has to.
    drop({makeSong(music, "c.flac", 1, "Bell"), makeSong(music, "d.flac", 1, "Farewell")});
    for (const int row : {2, 3}) {
        launcher.desktop.click(pointOf(row));
        willSetGap(u"0");
        press(u"properties");
    }
    expectNextRecordingWorks();
    EXPECT_THAT(paneText(), HasSubstr("Too short for a CD, so silence follows: Bell\n"));
}

// The second name has a dot in it. The ending must be added to the whole name, as Vol. 2.m3u, and
// must not replace what follows the dot.
TEST_F(AudioCd, SavesAPlaylistForOtherPlayers) {
    drop({makeSong(music, "a.flac", 5, "Song", "Band")});
    for (const char* name : {"list", "Vol. 2"}) {
        willChoose(music.path(fromUtf8(name)));
        press(u"saveasplaylist");
        finish();
        EXPECT_EQ(music.read(std::string(name) + ".m3u"),
                  "#EXTM3U\n#EXTINF:5,Song - Band\n" + (music.host() / "a.flac").native() + "\n");
    }
}

// A song that goes keeps its row, title and length in the list, but no longer counts for the time
// used. When it comes back, everything has to be as before, and the project must not have become
// unsaved in between. The second half checks the same in the small window.
TEST_F(AudioCd, NoticesThatSongsGoAndComeBack) {
    const auto status = [this](std::u16string_view text) {
        return comesTo([=, this] { return ui().GetString(TPST_ActionStatus) == text; });
    };
    drop({makeSong(music, "Disk/a.mp3", 4, "One"), makeSong(music, "b.mp3")});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    const auto rows = std::pair(column(kTitle), column(kLength));
    const LONG used = ui().GetLong(TPLT_UsedTime);
    // Songs have to be looked at again when the user returns to this task, so the first change
    // happens while another one is selected.
    select(kConvertTaskClass);
    // Songs in a folder whose name begins with a dot are not found as moved ones, so here the song
    // counts as gone. Other tests put files out of reach in the same way.
    std::filesystem::rename(music.host() / "Disk", music.host() / ".away");
    launcher.desktop.passTime(3000);
    select(kAudioCDTaskClass);
    EXPECT_TRUE(status(u"1 ready to record, 1 not found"));
    EXPECT_THAT(column(kFile).front(), testing::StartsWith("Not found: "));
    EXPECT_LT(ui().GetLong(TPLT_UsedTime), used);

    std::filesystem::rename(music.host() / ".away", music.host() / "Disk");
    EXPECT_TRUE(status(u"2 tracks ready to record"));
    EXPECT_EQ(std::pair(column(kTitle), column(kLength)), rows);
    EXPECT_EQ(ui().GetLong(TPLT_UsedTime), used);
    EXPECT_FALSE(ui().hasUnsavedProject());

    SendMessage(frame(), WM_COMMAND, launcher::menu::kMiniMode);
    const auto smallWindowSays = [this](std::u16string_view text) {
        return comesTo([=, this] {
            return launcher.suite().miniFrame()->view().dropAreaText().starts_with(text);
        });
    };
    std::filesystem::rename(music.host() / "Disk", music.host() / ".away");
    EXPECT_TRUE(smallWindowSays(u"1 of 2 ready / "));
    std::filesystem::rename(music.host() / ".away", music.host() / "Disk");
    EXPECT_TRUE(smallWindowSays(u"2 tracks / "));
}

// A song that was moved and renamed is found again, and its row stays as it was. The project
// becomes unsaved, because its file still has the old path. No question comes up before the
// recording.
TEST_F(AudioCd, FollowsSongsThatAreTidiedAway) {
    const std::u16string song = makeSong(music, "Downloads/a.mp3", 4, "One");
    drop({song, makeSong(music, "Downloads/b.mp3", 5)});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    const auto rows = std::pair(column(kTitle), column(kLength));
    std::filesystem::create_directories(music.host() / "Music/Pop");
    std::filesystem::rename(toHostPath(song), music.host() / "Music/Pop/01 One.mp3");
    const auto follows = [this] {
        return comesTo([this] { return column(kFile).front().ends_with("01 One.mp3"); });
    };
    EXPECT_TRUE(follows());
    EXPECT_EQ(std::pair(column(kTitle), column(kLength)), rows);
    EXPECT_TRUE(ui().hasUnsavedProject()) << "its file names the old place";
    go();
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
    send(CT_Complete_Done);

    // It may be a new version of it.
    makeOtherSong(music, "Downloads/a.mp3");
    EXPECT_TRUE(
        comesTo([this] { return column(kFile).front().starts_with("Replaced or edited"); }));
    // With No the row stays with the song that was added, so the path in Music/Pop is expected
    // again. The box waits for settle() so that its picture shows it complete.
    boxes.will([this](HWND box) {
        settle();
        keep("audio-cd-displaced", box);
        PostMessage(box, WM_COMMAND, IDNO);
    });
    go();
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(AllOf(HasSubstr("/Downloads/a.mp3 (the one you added"),
                                                HasSubstr("/Music/Pop/01 One.mp3)"))));
    EXPECT_TRUE(follows());
    EXPECT_EQ(std::pair(column(kTitle), column(kLength)), rows);
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    // The choice has been saved with the project, so opening it must not bring the question back.
    open(music.path(u"mix.zembo"));
    EXPECT_THAT(toldOnOpening(), IsEmpty()) << "once is enough";
}

// The song was renamed before its disk went away, so the row must show the new name as missing and
// not the old one. Neither the loss nor the return makes the project unsaved, and a save in
// between must not lose the new name.
TEST_F(AudioCd, KnowsWhereARenamedSongIsWhileItsDiskIsAway) {
    const auto stick = music.host() / "Stick";
    const auto away = music.host() / ".away";
    const std::u16string project = music.path(u"mix.zembo");
    const auto comesToShow = [this](const std::string& start) {
        return comesTo([=, this] {
            const std::string file = column(kFile).front();
            return file.starts_with(start) && file.ends_with("/Stick/Vienna.mp3");
        });
    };
    drop({makeSong(music, "Stick/04.mp3", 4, "Waltz")});
    std::filesystem::rename(stick / "04.mp3", stick / "Vienna.mp3");
    EXPECT_TRUE(comesToShow("~"));
    ASSERT_TRUE(save(project));

    std::filesystem::rename(stick, away);
    EXPECT_TRUE(comesToShow("Not found: "));
    EXPECT_FALSE(ui().hasUnsavedProject());
    ASSERT_TRUE(save(project));
    std::filesystem::rename(away, stick);
    EXPECT_TRUE(comesToShow("~"));
    EXPECT_FALSE(ui().hasUnsavedProject());

    press(u"newproject");
    // Another file takes the name Vienna.mp3, with the same length and pitch and only another
    // title. Its sound is the same, so it passes for the song without a question, and the row
    // shows the new title.
    makeSong(music, "Stick/new.mp3", 4, "For Grandma");
    std::filesystem::rename(stick / "new.mp3", stick / "Vienna.mp3");
    open(project);
    EXPECT_THAT(toldOnOpening(), IsEmpty());
    EXPECT_TRUE(comesToShow("~"));
    EXPECT_THAT(column(kTitle), ElementsAre("For Grandma"));
}

// The box that tells of missing songs closes by itself once they are there again, because what it
// says is no longer true. The wait inside its handler checks this. The first entry of take() is
// the dialog that chose the project.
TEST_F(AudioCd, SaysNoLongerWhatItsProjectLacksOnceThatIsThere) {
    const std::u16string project = music.path(u"mix.zembo");
    const auto stick = music.host() / "Stick";
    const auto away = music.host() / ".away";
    drop({makeSong(music, "Stick/a.mp3"), makeSong(music, "Stick/b.mp3")});
    ASSERT_TRUE(save(project));
    press(u"newproject");
    std::filesystem::rename(stick, away);
    willChoose(project);
    boxes.will([&](HWND box) {
        launcher.desktop.then([&, box] {
            std::filesystem::rename(away, stick);
            EXPECT_TRUE(comesTo([box] { return !IsWindow(box); }));
        });
    });
    SendMessage(frame(), WM_COMMAND, launcher::menu::kOpen);
    finish();
    EXPECT_THAT(boxes.take(), ElementsAre(_, HasSubstr("cannot be recorded now")));
    EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"2 tracks ready to record");
}

/// Also if that has happened on another computer.
TEST_F(AudioCd, FindsTheSongsOfAFolderThatWasRenamed) {
    // The folder is renamed twice: once while the launcher can watch, and once while the stick is
    // out of sight, as it would be on another computer. In both cases songs at two depths have to
    // be found below the new name.
    const auto stick = music.host() / "Stick";
    const auto away = music.host() / ".away";
    const auto comesToShow = [this](const std::string& text) {
        return comesTo(
            [=, this] { return testing::Value(column(kFile), testing::Each(HasSubstr(text))); });
    };
    // One song lies a level deeper than the other, so a search that only exchanges the last folder
    // of a path would find just one.
    drop({makeSong(music, "Stick/Shellac/Band/a.mp3"), makeSong(music, "Stick/Shellac/b.mp3")});
    std::filesystem::rename(stick / "Shellac", stick / "Dad");
    EXPECT_TRUE(comesToShow("/Stick/Dad/"));
    std::filesystem::rename(stick, away);
    EXPECT_TRUE(comesToShow("Not found: "));
    std::filesystem::rename(away / "Dad", away / "Grandpa");
    std::filesystem::rename(away, stick);
    EXPECT_TRUE(comesToShow("/Stick/Grandpa/"));
}

// A copy elsewhere is offered but not used by itself. With No the track is left out of the
// recording, and with Yes the row changes to the copy for good, which makes the project unsaved.
// After that not even the return of the old file changes the row back.
TEST_F(AudioCd, TakesACopyOnlyIfItsUserAgrees) {
    const auto comesToShow = [this](const std::string& start, const std::string& end) {
        return comesTo([=, this] {
            const auto files = column(kFile);
            return !files.empty() && files.front().starts_with(start) &&
                   files.front().ends_with(end);
        });
    };
    const std::string hasCopy = "Not found, copy: ";
    const auto stick = music.host() / "Stick";
    const auto away = music.host() / ".away";
    const std::u16string project = music.path(u"mix.zembo");
    drop({makeSong(music, "Stick/a.mp3", 4, "One"), makeOtherSong(music, "b.mp3")});
    music.write("Backup/a.mp3", music.read("Stick/a.mp3"));
    // Gives the copy the time of its original, as backup programs do.
    std::filesystem::last_write_time(music.host() / "Backup/a.mp3",
                                     std::filesystem::last_write_time(stick / "a.mp3"));
    ASSERT_TRUE(save(project));
    std::filesystem::rename(stick, away);
    EXPECT_TRUE(comesToShow(hasCopy, "/Backup/a.mp3"));
    EXPECT_FALSE(ui().hasUnsavedProject());
    boxes.will([this](HWND box) {
        settle();
        keep("audio-cd-copied", box);
        PostMessage(box, WM_COMMAND, IDNO);
    });
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("/Stick/a.mp3 (copy: ")));
    EXPECT_THAT(paneText(), HasSubstr("/Stick/a.mp3 (It was not found)"));
    send(CT_Complete_Done);
    // On another computer.
    makeSong(music, ".away/a.mp3", 4, "Another title", "And its artist");
    std::filesystem::rename(away, stick);
    EXPECT_TRUE(comesTo([this] { return column(kTitle).front() == "Another title"; }));
    EXPECT_TRUE(comesToShow("~", "/Stick/a.mp3"));
    EXPECT_FALSE(ui().hasUnsavedProject());

    std::filesystem::rename(stick, away);
    open(project);
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("/Stick/a.mp3 (copy: ")));
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_TRUE(comesToShow("~", "/Backup/a.mp3"));
    EXPECT_TRUE(ui().hasUnsavedProject());
    ASSERT_TRUE(save(project));
    // The original is back at its old path, so a project that had only kept that path would now go
    // back to it.
    std::filesystem::rename(away, stick);
    open(project);
    EXPECT_TRUE(comesToShow("~", "/Backup/a.mp3")) << "its user has chosen that";
}

/// With the names that recorders give.
TEST_F(AudioCd, KnowsTheSongsOfTwoSticksOfOneName) {
    // Two sticks have the same folder and file names, but different sound. Rows 1 and 2 belong to
    // the first, 3 and 4 to the second, and each pair must wait for its own stick while the other
    // one is in.
    const auto stick = music.host() / "Sticks/NO NAME";
    // Takes out the stick that is in and puts in the one called now. With an empty second name the
    // place stays empty.
    const auto exchange = [&](const char* before, const char* now) {
        std::filesystem::rename(stick, music.host() / before);
        if (*now) std::filesystem::rename(music.host() / now, stick);
    };
    // Lengths and pitches differ for each of the four songs, so that any mix-up would show in the
    // column of lengths. The folder is filled elsewhere and moved in as a whole.
    const auto addSongs = [&](int seconds, int pitch) {
        makeSong(music, ".new/1.wav", seconds, "", "", "", pitch);
        makeSong(music, ".new/2.wav", seconds + 1, "", "", "", pitch + 100);
        // With all that it has, as a stick comes.
        std::filesystem::create_directory(stick.parent_path());
        std::filesystem::rename(music.host() / ".new", stick);
        drop({music.path(u"Sticks\\NO NAME\\1.wav"), music.path(u"Sticks\\NO NAME\\2.wav")});
    };
    const std::string missing = "Not found, another track has its name: ";
    addSongs(4, 440);
    exchange(".horst", "");
    addSongs(6, 700);
    const auto lengths = column(kLength);
    EXPECT_TRUE(comesTo([&] { return column(kFile).front().starts_with(missing); }));
    // Now the first stick is in and the second is away, so the missing rows change from the first
    // pair to the second.
    exchange(".ilse", ".horst");
    EXPECT_TRUE(comesTo([&] { return column(kFile).back().starts_with(missing); }));
    EXPECT_THAT(column(kFile), ElementsAre(StartsWith("~"), StartsWith("~"), StartsWith(missing),
                                           StartsWith(missing)));
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("go on without")));
    EXPECT_THAT(paneText(), HasSubstr("/NO NAME/2.wav (It was not found. Another track of"));
    send(CT_Complete_Done);
    ASSERT_TRUE(save(music.path(u"mix.zembo")));

    // Both sticks are gone, and each has a copy below Concert. The box names the two folders, and
    // after one Yes each row has to end up in the copy of its own stick, which the lengths
    // confirm.
    exchange(".horst", "");
    for (const char* member : {"horst", "ilse"}) {
        std::filesystem::create_directory(music.host() / "Concert");
        std::filesystem::copy(music.host() / ('.' + std::string(member)),
                              music.host() / "Concert" / member);
    }
    open(music.path(u"mix.zembo"));
    EXPECT_THAT(toldOnOpening(),
                ElementsAre(AllOf(HasSubstr("/Concert/horst)"), HasSubstr("/Concert/ilse)"))));
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_EQ(column(kLength), lengths);
    EXPECT_THAT(column(kFile), ElementsAre(EndsWith("/horst/1.wav"), EndsWith("/horst/2.wav"),
                                           EndsWith("/ilse/1.wav"), EndsWith("/ilse/2.wav")));
}

// A backup folder holds the project, an unchanged a.wav and an earlier b.wav. Opened from there,
// the project takes a.wav without a question. It shows b.wav only as a copy, because that is not
// the version that was added.
TEST_F(AudioCd, OpensABackupWithItsOlderSongsOnlyIfItsUserAgrees) {
    const auto stick = music.host() / "Stick";
    const std::u16string project = music.path(u"Backup\\mix.zembo");
    drop({makeSong(music, "Stick/a.wav"), makeSong(music, "Stick/b.wav", 9)});
    ASSERT_TRUE(save(music.path(u"Stick\\mix.zembo")));
    press(u"newproject");
    std::filesystem::copy(stick, music.host() / "Backup");
    // The older version differs in length and pitch, 7 seconds in place of 9, so the length tells
    // which of the two was recorded.
    makeSong(music, "Backup/b.wav", 7, "", "", "", 500);
    std::filesystem::rename(stick, music.host() / ".away");
    const std::string before = music.host().filename().native() + "/Stick/b.wav";
    const std::string older = music.host().filename().native() + "/Backup/b.wav";

    open(project);
    EXPECT_THAT(toldOnOpening(), ElementsAre(AllOf(HasSubstr(before + " (copy: "), HasSubstr(older),
                                                   Not(HasSubstr("a.wav")))));
    EXPECT_THAT(column(kFile),
                ElementsAre(EndsWith("/Backup/a.wav"),
                            AllOf(StartsWith("Not found, copy: "), EndsWith(older))));
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    // There was just the question before the recording. The answer is then kept, so after a save
    // the project opens without any.
    EXPECT_EQ(boxes.take().size(), 1u) << "they have agreed to what it is now";
    EXPECT_EQ(column(kLength).back(), "0:07");
    ASSERT_TRUE(save(project));
    open(project);
    EXPECT_THAT(toldOnOpening(), IsEmpty());
    EXPECT_THAT(column(kFile).back(), AllOf(StartsWith("~"), EndsWith(older)));
}

// A new version of a song changes what the project knows about it, so the project becomes unsaved,
// both while it is open and when the song changed between sessions.
TEST_F(AudioCd, ItsProjectKnowsTheLatestVersionOfASong) {
    const std::u16string project = music.path(u"mix.zembo");
    const std::u16string song = makeSong(music, "a.wav", 9);
    drop({song});
    ASSERT_TRUE(save(project));
    // As most programs that edit sound.
    const auto shorten = [&](int seconds) {
        // Writes a new file and moves it over the old one, so the song changes at one stroke and
        // the path then leads to another file.
        std::filesystem::rename(toHostPath(makeSong(music, ".new.wav", seconds)), toHostPath(song));
    };
    shorten(8);
    EXPECT_TRUE(comesTo([this] { return column(kLength).front() == "0:08"; }));
    EXPECT_TRUE(ui().hasUnsavedProject());
    ASSERT_TRUE(save(project));
    press(u"newproject");
    shorten(7);
    // The first opening meets a version of 7 seconds that the file does not know yet, and must end
    // up unsaved. After the save the second one knows it, so there is nothing to save. That is why
    // the two flags always have to differ.
    for (const bool isKnown : {false, true}) {
        open(project);
        EXPECT_THAT(column(kLength), ElementsAre("0:07"));
        EXPECT_NE(ui().hasUnsavedProject(), isKnown);
        ASSERT_TRUE(save(project));
    }
}

// Another program writes new tags while the songs are in the list. Length, artist and title
// follow, except for the title that was typed. None of it makes the project unsaved.
TEST_F(AudioCd, FollowsSongsThatAnotherProgramRetags) {
    const auto comeTo = [this](int cells, auto matches) {
        return comesTo([=, this] { return testing::Value(column(cells), matches); });
    };
    drop({makeSong(music, "a.mp3", 4, "One", "Ida"), makeSong(music, "b.mp3", 4, "Two", "Ida")});
    SetFocus(list());
    ASSERT_TRUE(list().editLabel(0));
    launcher.desktop.type(u"My own");
    launcher.desktop.tap(VK_RETURN);
    ASSERT_THAT(column(kTitle), ElementsAre("My own", "Two"));
    ASSERT_TRUE(save(music.path(u"mix.zembo")));

    makeSong(music, "a.mp3", 9, "First", "Eva");
    EXPECT_TRUE(comeTo(kLength, ElementsAre("0:09", "0:04")));
    EXPECT_TRUE(comeTo(kArtist, ElementsAre("Eva", "Ida")));
    EXPECT_THAT(column(kTitle), ElementsAre("My own", "Two"));
    EXPECT_FALSE(ui().hasUnsavedProject()) << "the next opening reads the tags, too";
    // As a program that cuts it and writes no tags.
    makeSong(music, "b.mp3", 7);
    EXPECT_TRUE(comeTo(kLength, ElementsAre("0:09", "0:07")));
    EXPECT_THAT(column(kTitle), ElementsAre("My own", "Two"));
    EXPECT_THAT(column(kArtist), ElementsAre("Eva", "Ida"));
    EXPECT_FALSE(ui().hasUnsavedProject());
    makeSong(music, "b.mp3", 7, "Second");
    EXPECT_TRUE(comeTo(kTitle, ElementsAre("My own", "Second")));
    EXPECT_THAT(column(kArtist), ElementsAre("Eva", "Ida"));
}

// The same rule between sessions: what was typed stays and all else follows the tags. The loop
// does not save, so the second round still compares with the texts of the first save.
TEST_F(AudioCd, KeepsOnlyWhatWasTypedWhenItsSongsAreRetaggedBetweenSessions) {
    const std::u16string project = music.path(u"mix.zembo");
    const auto tag = [&](const std::string& title, const std::string& artist) {
        makeSong(music, "a.mp3", 4, title, artist);
        makeSong(music, "b.mp3", 4, title + " 2", artist);
    };
    const auto rename = [this](std::u16string_view title) {
        SetFocus(list());
        ASSERT_TRUE(list().editLabel(0));
        // Selects and deletes the old title first, since an empty new one types nothing that would
        // replace it.
        launcher.desktop.tap('A', {VK_CONTROL});
        launcher.desktop.tap(VK_DELETE);
        launcher.desktop.type(title);
        launcher.desktop.tap(VK_RETURN);
    };
    tag("One", "Ida");
    drop({music.path(u"a.mp3"), music.path(u"b.mp3")});
    rename(u"My own");
    ASSERT_TRUE(save(project));
    for (const char* artist : {"Eva", "Ada"}) {
        press(u"newproject");
        tag("First", artist);
        open(project);
        EXPECT_THAT(column(kTitle), ElementsAre("My own", "First 2"));
        EXPECT_THAT(column(kArtist), ElementsAre(artist, artist));
        EXPECT_FALSE(ui().hasUnsavedProject());
    }
    // As a program that writes no tags.
    press(u"newproject");
    tag("", "");
    // tag would give the second song the title " 2", so it is written once more without any tags.
    // Its row then shows what the project has kept.
    makeSong(music, "b.mp3", 4);
    open(project);
    EXPECT_THAT(column(kTitle), ElementsAre("My own", "One 2"));
    tag("Last", "Eva");
    EXPECT_TRUE(comesTo([this] { return column(kTitle).back() == "Last 2"; }));
    // Emptying a typed title gives it up, and the row shows the title of the tags again.
    rename(u"");
    EXPECT_THAT(column(kTitle), ElementsAre("Last", "Last 2"));
}

// The song is retagged while its dialog is open. Only the title was typed there, so the artist
// that the dialog still shows from before must not be written back over Eva. Afterwards the title
// counts as typed and the artist goes on following the tags.
TEST_F(AudioCd, ADialogChangesOnlyWhatIsTypedThere) {
    drop({makeSong(music, "a.mp3", 4, "One", "Ida"), makeSong(music, "b.mp3", 4, "Two", "Ida")});
    launcher.desktop.click(pointOf(1));
    boxes.will([this](HWND) {
        launcher.desktop.then([this] {
            launcher.desktop.type(u"My own");
            makeSong(music, "b.mp3", 4, "Second", "Eva");
            EXPECT_TRUE(comesTo([this] { return column(kArtist).back() == "Eva"; }));
            launcher.desktop.tap(VK_RETURN);
        });
    });
    press(u"properties");
    EXPECT_THAT(column(kTitle), ElementsAre("One", "My own"));
    EXPECT_THAT(column(kArtist), ElementsAre("Ida", "Eva"));
    makeSong(music, "b.mp3", 4, "Third", "Ada");
    EXPECT_TRUE(comesTo([this] { return column(kArtist).back() == "Ada"; }));
    EXPECT_THAT(column(kTitle), ElementsAre("One", "My own"));
}

// The tags end with a space, which a dialog might trim. Leaving it with Return must not turn such
// a difference into a change, neither for one track nor for two with different artists.
TEST_F(AudioCd, ADialogThatIsOnlyLookedAtChangesNothing) {
    drop({makeSong(music, "a.mp3", 4, "One ", "Ida "), makeSong(music, "b.mp3", 4, "Two", "Eva")});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    for (const bool areAll : {false, true}) {
        launcher.desktop.click(pointOf(0));
        if (areAll) launcher.desktop.tap('A', {VK_CONTROL});
        boxes.will(
            [this](HWND) { launcher.desktop.then([this] { launcher.desktop.tap(VK_RETURN); }); });
        press(u"properties");
        EXPECT_FALSE(ui().hasUnsavedProject()) << (areAll ? "both" : "one");
    }
}

// One and Two have the same number of letters, so the file keeps its size, and its time is set
// back to what it was. The change has to be noticed although neither of the two shows it.
TEST_F(AudioCd, FollowsATagEditorThatKeepsTheTimeOfItsFiles) {
    const std::filesystem::path song = toHostPath(makeSong(music, "a.flac", 4, "One"));
    drop({fromHostPath(song.native())});
    const auto time = std::filesystem::last_write_time(song);
    const auto size = std::filesystem::file_size(song);
    makeSong(music, "a.flac", 4, "Two");
    std::filesystem::last_write_time(song, time);
    ASSERT_EQ(std::filesystem::file_size(song), size);
    EXPECT_TRUE(comesTo([this] { return column(kTitle).front() == "Two"; }));
}

// A file that cannot be played and was written a second ago may still be in work, so there is no
// news about it. After an hour it counts as unplayable. Passing that result in again brings
// nothing new, as the file is not opened a second time.
TEST_F(AudioCd, GivesOtherProgramsTimeToWriteASong) {
    Track song{.path = makeSong(music, "a.flac", 4, "One")};
    lookAtSong(AudioCodecs(), song);
    EXPECT_FALSE(song.isMissing());
    damage("a.flac", 1);
    EXPECT_TRUE(newsOf({{0, song}}, true).empty());
    damage("a.flac", 3600);
    const Compilation::Rows songs = newsOf({{0, song}}, true).songs;
    ASSERT_EQ(songs.size(), 1u);
    EXPECT_EQ(songs.at(0).state, SongState::unplayable);
    EXPECT_TRUE(newsOf(songs, true).empty()) << "it is opened once";
}

// Reading a bad sector can take a disk long. The state unreadable is kept, and the later look must
// not read there again: the count of reads stays at 1.
TEST_F(AudioCd, OpensASongOnceThatItsDiskDoesNotGive) {
    Track song{.path = makeSong(music, "a.flac", 4, "One")};
    const BadSector sector(toHostPath(song.path), 1000);
    lookAtSong(AudioCodecs(), song);
    EXPECT_EQ(song.state, SongState::unreadable);
    EXPECT_TRUE(newsOf({{0, song}}, true).empty());
    EXPECT_EQ(sector.reads(), 1);
}

// ffmpeg cuts 10 seconds to 8 and writes a title of 6000 letters without encoding the sound anew.
// Size, length and the place of the sound in the file all change, yet it is still the same song.
// Only other sound makes it a replaced one.
TEST(SongFile, IsKnownByItsSoundWhateverElseItHas) {
    const TemporaryFolder music;
    const std::string longText(6000, 'x');
    for (const std::string type : {"mp3", "flac", "m4a", "wav"}) {
        const std::u16string song = makeSong(music, "song." + type, 10);
        SongMark mark;
        // The mark starts empty. This first look fills it, and the later ones compare with it.
        EXPECT_EQ(stateOf(song, mark), SongState::there);
        const std::string file = toHostPath(song);
        const std::string edited = toHostPath(music.path(u"edited.")) + type;
        EXPECT_EQ(outputOf("ffmpeg -v error -y -i '" + file + "' -t 8 -c copy -metadata title='" +
                           longText + "' '" + edited + "'"),
                  "");
        std::filesystem::rename(edited, file);
        EXPECT_EQ(stateOf(song, mark), SongState::there) << type;
        EXPECT_TRUE(isFileOf(mark, song)) << type;
        makeOtherSong(music, "song." + type);
        EXPECT_EQ(stateOf(song, mark), SongState::replaced) << type;
    }
}

// The song was edited where it is, and a copy of its old version lies in another folder. The copy
// must not be offered in its place: the user has edited it on purpose. Only when the edited file
// is gone does the copy come into question.
TEST_F(AudioCd, KeepsASongThatWasEditedBesideACopyOfItsOldSelf) {
    const std::u16string song = makeSong(music, "song.mp3", 4, "One", "Ida");
    const SongMark mark = markOf(song);
    std::filesystem::create_directory(music.host() / "Copies");
    std::filesystem::copy(music.host() / "song.mp3", music.host() / "Copies/song.mp3");
    std::filesystem::last_write_time(music.host() / "Copies/song.mp3",
                                     std::filesystem::last_write_time(music.host() / "song.mp3"));
    // The row knows just the path and the mark of the old version, so no title can help to
    // recognise the song.
    Track row{.path = song, .file = {.mark = mark}};
    makeSong(music, "song.mp3", 3, "One", "Ida", "", 1000);
    EXPECT_THAT(findMovedFiles({&row, 1}, {}), IsEmpty());
    EXPECT_EQ(row.state, SongState::replaced);
    // Nor does it matter what its tags say.
    makeSong(music, "song.mp3", 3, "Another", "Eva", "", 1000);
    EXPECT_THAT(findMovedFiles({&row, 1}, {}), IsEmpty());
    EXPECT_EQ(row.state, SongState::replaced);
    std::filesystem::remove(music.host() / "song.mp3");
    EXPECT_EQ(findMovedFiles({&row, 1}, {}).size(), 1u);
    EXPECT_TRUE(row.hasCopy());
    EXPECT_EQ(row.foundAt, music.path(u"Copies\\song.mp3"));
}

// The same with a song that has no tags, through the opening of a project. The box asks about the
// changed file and must not mention the backup.
TEST_F(AudioCd, AsksAboutAnEditedSongWithoutATitleWhereverItsBackupLies) {
    const std::u16string song = makeSong(music, "Oma.wav", 4);
    std::filesystem::create_directory(music.host() / "Backup");
    std::filesystem::copy(music.host() / "Oma.wav", music.host() / "Backup/Oma.wav");
    drop({song});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    makeOtherSong(music, "Oma.wav");
    open(music.path(u"mix.zembo"));
    EXPECT_THAT(toldOnOpening(), ElementsAre(AllOf(HasSubstr("has changed since you added it"),
                                                   Not(HasSubstr("Backup")))));
    EXPECT_THAT(column(kFile), ElementsAre(testing::StartsWith("Replaced or edited: ")));
}

// Three songs lose their places to others, and each is told of in a box of its own kind. The song
// c still exists under another name, a has an older file in its place, and b a newer one.
TEST_F(AudioCd, SaysOnceThatWhatHasThePlaceOfASongIsOlder) {
    drop({makeSong(music, "a.mp3"), makeSong(music, "b.mp3"), makeSong(music, "c.mp3")});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    // c has an older file in its place too, but the song itself can be found, and that has to
    // weigh more than the age.
    std::filesystem::rename(music.host() / "c.mp3", music.host() / "final.mp3");
    for (const char* song : {"a.mp3", "b.mp3", "c.mp3"}) makeOtherSong(music, song);
    // As a backup that was restored.
    const auto yesterday = std::filesystem::file_time_type::clock::now() - std::chrono::hours(24);
    for (const char* song : {"a.mp3", "c.mp3"})
        std::filesystem::last_write_time(music.host() / song, yesterday);
    open(music.path(u"mix.zembo"));
    const auto isAboutOnly = [](const char* song) {
        // Collects the letters of all songs that a box names and compares them with the one
        // expected, so a song in the wrong box fails as well as one that is missing. final.mp3
        // does not count.
        return testing::ResultOf(
            [](const std::string& text) {
                std::string songs;
                for (const char* each : {"a", "b", "c"}) {
                    if (text.find('/' + std::string(each) + ".mp3") != text.npos) songs += each;
                }
                return songs;
            },
            testing::Eq(song));
    };
    EXPECT_THAT(toldOnOpening(),
                ElementsAre(AllOf(HasSubstr("Other files have taken"), isAboutOnly("c")),
                            AllOf(HasSubstr("Older files have taken"), isAboutOnly("a")),
                            AllOf(HasSubstr("has changed since"), isAboutOnly("b"))));
}

// Follows two rows whose songs were moved out of reach while other songs got their names. The rows
// keep their texts and wait. Neither a recording nor an opening takes the others without asking,
// and the project stays saved.
TEST_F(AudioCd, TakesNoOtherSongForOneThatHadItsName) {
    const auto status = [this](std::u16string_view text) {
        return comesTo([=, this] { return ui().GetString(TPST_ActionStatus) == text; });
    };
    const auto expectReplaced = [&] {
        EXPECT_TRUE(status(u"0 ready to record, 2 changed"));
        EXPECT_THAT(column(kTitle), ElementsAre("My one", "Two"));
        EXPECT_THAT(column(kFile), testing::Each(testing::StartsWith("Replaced or edited: ")));
    };
    const std::u16string project = music.path(u"mix.zembo");
    drop({makeSong(music, "Album/1.mp3", 4, "One"), makeSong(music, "Album/2.mp3", 5, "Two")});
    list().editLabel(0);
    launcher.desktop.tap('A', {VK_CONTROL});
    launcher.desktop.type(u"My one");
    launcher.desktop.tap(VK_RETURN);
    ASSERT_TRUE(save(project));
    const TemporaryFolder disk;
    std::filesystem::create_directory(disk.host() / ".away");
    for (const char* song : {"1.mp3", "2.mp3"})
        std::filesystem::rename(music.host() / "Album" / song, disk.host() / ".away" / song);
    const std::u16string other = makeSong(music, "Album/1.mp3", 6, "Other one", "", "", 1000);
    makeOtherSong(music, "Album/2.mp3", "Other two");
    expectReplaced();
    go();
    // The box got no answer prepared, and without a clear Yes or No nothing is recorded.
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("has changed since you added it")));
    open(project);
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("has changed since you added it")));
    expectReplaced();
    EXPECT_FALSE(ui().hasUnsavedProject());

    // The other song comes in for itself, and the row still waits for its own.
    drop({other});
    EXPECT_TRUE(status(u"1 ready to record, 2 changed"));
    EXPECT_THAT(column(kTitle), ElementsAre("My one", "Two", "Other one"));
    ASSERT_TRUE(save(project));
    open(project);
    EXPECT_TRUE(status(u"1 ready to record, 2 changed"));
    // Queued before the click, because the menu that the click opens waits for this key. It
    // accepts the other song for the first row, which then gives up the typed title, as that was
    // meant for another recording.
    launcher.desktop.then([this] { launcher.desktop.type(u"u"); });
    launcher.desktop.click(pointOf(0), MouseButton::right);
    EXPECT_TRUE(status(u"2 ready to record, 1 changed"));
    EXPECT_TRUE(ui().hasUnsavedProject());
    EXPECT_THAT(column(kTitle), ElementsAre("Other one", "Two", "Other one"));

    ASSERT_TRUE(save(project));
    std::filesystem::rename(disk.host() / ".away", music.host() / "First album");
    open(project);
    // The old songs are back in a folder of a new name. The first row has already taken its new
    // song, so only the second is asked about, and with No it gets its own one back, 5 seconds
    // long.
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("/First album/2.mp3")));
    boxes.willPress({IDNO});
    go();
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_TRUE(status(u"3 tracks ready to record"));
    EXPECT_THAT(column(kLength), ElementsAre("0:06", "0:05", "0:06"));
}

// A title can be typed after the file was replaced, and then it belongs to the new recording.
// Before that the box announces that the title will be that of the tags. After it the typed title
// stays, also through a save and an opening.
TEST_F(AudioCd, KeepsATitleThatWasTypedForWhatHasThePlaceOfASongByThen) {
    const std::u16string project = music.path(u"mix.zembo");
    drop({makeSong(music, "Polka.mp3", 4, "Polka", "Ida")});
    makeSong(music, "Polka.mp3", 7, "Track 3", "", "", 900);
    ASSERT_TRUE(comesTo(
        [this] { return ui().GetString(TPST_ActionStatus) == u"0 ready to record, 1 changed"; }));
    go();
    EXPECT_EQ(finish(), DLG_None);
    // This question comes before anything was typed, so it has to say which title the answer would
    // bring.
    EXPECT_THAT(
        boxes.take(),
        ElementsAre(HasSubstr("/Polka.mp3, now another recording. Its title will be “Track 3”.")));
    SetFocus(list());
    ASSERT_TRUE(list().editLabel(0));
    launcher.desktop.tap('A', {VK_CONTROL});
    launcher.desktop.type(u"Our last dance");
    launcher.desktop.tap(VK_RETURN);
    ASSERT_TRUE(save(project));
    press(u"newproject");
    open(project);
    // The box calls the song by its typed title now, and the one before the recording no longer
    // announces another.
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("Our last dance (~/")));
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("/Polka.mp3)\r\n")));
    EXPECT_THAT(column(kTitle), ElementsAre("Our last dance"));
    EXPECT_THAT(column(kArtist), ElementsAre("Ida"));
    EXPECT_THAT(column(kLength), ElementsAre("0:07"));
}

// Runs through ways in which another file can come to the path of a song with a typed title. No
// means the song that was added, wherever it is now. Yes means the file at the path, and then the
// typed title stays only if the two are versions of one song.
TEST_F(AudioCd, ATypedTitleBelongsToItsSongWhateverHasItsName) {
    const std::u16string project = music.path(u"mix.zembo");
    const auto folder = music.host() / "Rumba";
    const auto changePlaces = [&] {
        // Exchanges two names by way of a third, since renaming straight onto 2.mp3 would
        // overwrite that song.
        std::filesystem::rename(folder / "1.mp3", folder / "new.mp3");
        std::filesystem::rename(folder / "2.mp3", folder / "1.mp3");
        std::filesystem::rename(folder / "new.mp3", folder / "2.mp3");
    };
    // The sound is always the same, 7 seconds of another pitch. Only the title tag differs between
    // the cases, so it alone decides whether the typed title goes on: it does for One and One
    // (live), and does not for Nine.
    const auto put = [&](const char* title) {
        return [=, this] { makeSong(music, "Rumba/1.mp3", 7, title, "", "", 900); };
    };
    const struct {
        const char* name;
        std::function<void()> change;
        std::string question;
        int answer;
        std::vector<std::string> titles;
        std::vector<std::string> lengths;
    } cases[] = {
        {"exchanged, and what was added is meant",
         changePlaces,
         "/Rumba/1.mp3 (the one you added is now ",
         IDNO,
         {"Slow one", "Two"},
         {"0:04", "0:05"}},
        {"exchanged on purpose",
         changePlaces,
         "/Rumba/1.mp3 (the one you added is now ",
         IDYES,
         {"Two", "Slow one"},
         {"0:05", "0:04"}},
        {"another song in the place of one that was renamed",
         [&] {
             std::filesystem::rename(folder / "1.mp3", folder / "before.mp3");
             put("Nine")();
         },
         "/Rumba/1.mp3 (the one you added is now ",
         IDYES,
         {"Nine", "Two"},
         {"0:07", "0:05"}},
        {"another song",
         put("Nine"),
         "/Rumba/1.mp3), now another recording. Its title will be “Nine”.",
         IDYES,
         {"Nine", "Two"},
         {"0:07", "0:05"}},
        {"a better take with tags of its own",
         put("One (live)"),
         "/Rumba/1.mp3)\r\n",
         IDYES,
         {"Slow one", "Two"},
         {"0:07", "0:05"}},
        {"edited", put("One"), "/Rumba/1.mp3)\r\n", IDYES, {"Slow one", "Two"}, {"0:07", "0:05"}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        drop({makeSong(music, "Rumba/1.mp3", 4, "One", "", "", 440),
              makeSong(music, "Rumba/2.mp3", 5, "Two", "", "", 600)});
        list().editLabel(0);
        launcher.desktop.tap('A', {VK_CONTROL});
        launcher.desktop.type(u"Slow one");
        launcher.desktop.tap(VK_RETURN);
        ASSERT_TRUE(save(project));
        press(u"newproject");
        each.change();
        // From a copy, whose files have other inodes.
        std::filesystem::rename(folder, music.host() / ".before");
        // Copying gives the files a new identity on the disk, so they cannot be recognised by
        // that. Their times are carried over below, which a plain copy would not do.
        std::filesystem::create_directory(folder);
        for (const auto& song : std::filesystem::directory_iterator(music.host() / ".before")) {
            const auto copy = folder / song.path().filename();
            std::filesystem::copy(song, copy);
            std::filesystem::last_write_time(copy, song.last_write_time());
        }
        std::filesystem::remove_all(music.host() / ".before");
        open(project);
        EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr(each.question)));
        boxes.willPress({each.answer});
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        // The question before the recording has to be the same as the one on opening, and has to
        // come just once.
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr(each.question)));
        EXPECT_EQ(column(kTitle), each.titles);
        EXPECT_EQ(column(kLength), each.lengths);
        send(CT_Complete_Done);
        // Saved over the same project each time. The next round drops its songs into an empty list
        // and starts from there.
        ASSERT_TRUE(save(project));
        press(u"newproject");
    }
}

/// Recorders write no tags, and their users number the files anew to put in another song.
TEST_F(AudioCd, KnowsItsSongsWithoutTagsFromOthersThatHaveTheirNames) {
    // Without tags the title is the file's name, so only the sound tells the songs apart. With Yes
    // the rows take the files at their paths and a typed title goes along with its song: One moves
    // to the second row, where its song now is. With No each row follows its own song to the next
    // number.
    const std::u16string project = music.path(u"mix.zembo");
    const auto put = [&](int seconds) {
        return [=, this] { makeSong(music, "Track01.mp3", seconds, "", "", "", 900); };
    };
    const auto putInAnother = [&] {
        // Goes from the highest number down, as 1 to 2 first would overwrite the second song. Then
        // the new one takes the first place.
        for (const char* song : {"3", "2", "1"}) {
            const std::string next(1, static_cast<char>(*song + 1));
            std::filesystem::rename(music.host() / ("Track0" + std::string(song) + ".mp3"),
                                    music.host() / ("Track0" + next + ".mp3"));
        }
        put(4)();
    };
    const std::string renamed = "/Track01.mp3 (the one you added is now ";
    const struct {
        const char* name;
        std::vector<std::u16string> typed;
        std::function<void()> change;
        std::string question;
        int answer;
        std::vector<std::string> titles;
    } cases[] = {
        {"put in, and meant",
         {u"One", u"Two"},
         putInAnother,
         renamed,
         IDYES,
         {"Track01", "One", "Two"}},
        {"put in, but not meant",
         {u"One", u"Two"},
         putInAnother,
         renamed,
         IDNO,
         {"One", "Two", "Track04"}},
        {"put in, and the one before was tagged since",
         {u"One"},
         [&] {
             putInAnother();
             // Gives the song that is now Track02 a title tag but the sound it had. It is still
             // the song of the first row, and One, which was typed for it, wins over Moon.
             makeSong(music, "Track02.mp3", 4, "Moon");
         },
         renamed,
         IDNO,
         {"One", "Track03", "Track04"}},
        {"put in, where nobody has typed",
         {},
         putInAnother,
         renamed,
         IDYES,
         {"Track01", "Track02", "Track03"}},
        {"another in place of one that is gone",
         {u"One"},
         put(7),
         "/Track01.mp3), now another recording. Its title will be “Track01”.",
         IDYES,
         {"Track01", "Track02", "Track03"}},
        {"encoded anew",
         {u"One"},
         put(4),
         "/Track01.mp3)\r\n",
         IDYES,
         {"One", "Track02", "Track03"}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        drop({makeSong(music, "Track01.mp3", 4), makeSong(music, "Track02.mp3", 5, "", "", "", 600),
              makeSong(music, "Track03.mp3", 6, "", "", "", 700)});
        // Titles are typed from the first row on, and rows without an entry in typed keep the
        // title from their file name.
        for (int row = 0; row < std::ssize(each.typed); ++row) {
            SetFocus(list());
            ASSERT_TRUE(list().editLabel(row));
            launcher.desktop.tap('A', {VK_CONTROL});
            launcher.desktop.type(each.typed[row]);
            launcher.desktop.tap(VK_RETURN);
        }
        ASSERT_TRUE(save(project));
        press(u"newproject");
        each.change();
        open(project);
        EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr(each.question)));
        boxes.willPress({each.answer});
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr(each.question)));
        EXPECT_EQ(column(kTitle), each.titles);
        send(CT_Complete_Done);
        ASSERT_TRUE(save(project));
        press(u"newproject");
        // Opened once more after the save, to see that the titles chosen by the answer were saved
        // and are not worked out differently the second time.
        open(project);
        EXPECT_EQ(column(kTitle), each.titles);
        press(u"newproject");
        // Only this name is not written anew in the next round. Left there, it would be a fourth
        // song that could be found for one of the rows.
        std::filesystem::remove(music.host() / "Track04.mp3");
    }
}

// The first song has no title tag, so its row shows the file's name, and has to show the new one
// after a renaming, both in a session and between two. The second has the tag Moon and keeps that
// title whatever its file is called.
TEST_F(AudioCd, ATitleFromTheNameOfAFileFollowsThat) {
    const auto rename = [this](const char* from, const char* to) {
        std::filesystem::rename(music.host() / from, music.host() / to);
    };
    drop({makeSong(music, "Track01.mp3", 4),
          makeSong(music, "Track02.mp3", 5, "Moon", "", "", 600)});
    rename("Track01.mp3", "Summer anthem.mp3");
    rename("Track02.mp3", "Winter.mp3");
    EXPECT_TRUE(comesTo([this] { return column(kTitle).front() == "Summer anthem"; }));
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    press(u"newproject");
    rename("Summer anthem.mp3", "Autumn.mp3");
    open(music.path(u"mix.zembo"));
    EXPECT_THAT(column(kTitle), ElementsAre("Autumn", "Moon"));
}

// The question about a replaced song has to wait while another task is selected. In the meantime
// the project is saved under another name, and that must neither ask nor drop the question: it
// comes up when the user returns to the task.
TEST_F(AudioCd, AsksAboutItsSongsWhateverItsProjectIsCalledByThen) {
    const std::u16string project = music.path(u"mix.zembo");
    const auto& list = launcher.tasks().shell().taskList;
    drop({makeSong(music, "a.mp3")});
    ASSERT_TRUE(save(project));
    press(u"newproject");
    makeOtherSong(music, "a.mp3");
    // Kept before the selection changes, since the loading is watched while another task is in
    // front.
    const launcher::HubTaskUI& task = ui();
    ASSERT_TRUE(launcher.suite().fullFrame()->projects().OpenFile(project, false));
    ASSERT_TRUE(list->SelectTask(kJukeboxCDTaskClass));
    ASSERT_TRUE(comesTo([&] { return !task.GetBool(kIsOpeningProject); }));
    settle();
    EXPECT_EQ(launcher.tasks().saveProject(kAudioCDTaskClass, music.path(u"other.zembo")),
              launcher::SaveResult::saved);
    EXPECT_THAT(boxes.take(), IsEmpty());
    ASSERT_TRUE(list->SelectTask(kAudioCDTaskClass));
    EXPECT_TRUE(comesTo([&] { return !boxes.take().empty(); })) << "they have come to be asked";
}

/// Recorders use their names again.
TEST_F(AudioCd, AsksAboutEachOfTheSongsThatHadOneName) {
    // Both rows have the path REC.mp3, from two recordings made one after the other, and a third
    // now lies there. One box has to ask about both rows by their titles, as the path would not
    // tell them apart.
    const auto status = [this](std::u16string_view text) {
        return comesTo([=, this] { return ui().GetString(TPST_ActionStatus) == text; });
    };
    drop({makeSong(music, "REC.mp3", 4, "One")});
    drop({makeOtherSong(music, "REC.mp3", "Two")});
    makeSong(music, "REC.mp3", 5, "Three", "", "", 700);
    EXPECT_TRUE(status(u"0 ready to record, 2 changed"));
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(AllOf(HasSubstr("\nOne (~/"), HasSubstr("\nTwo (~/"))));
    // Accepts the third recording for the first row only. The other one goes on waiting for its
    // own sound and shows no length.
    launcher.desktop.then([this] { launcher.desktop.type(u"u"); });
    launcher.desktop.click(pointOf(0), MouseButton::right);
    EXPECT_TRUE(status(u"1 ready to record, 1 changed"));
    EXPECT_THAT(column(kLength), ElementsAre("0:05", ""));
}

/// Their names come from recorders, and the titles from their user.
TEST_F(AudioCd, SaysOfADeletedSongThatAnotherOneHasItsName) {
    // A song is deleted and a later one gets its name. The row of the deleted song must be called
    // missing, not replaced, because what lies at its path belongs to another row. The rows of the
    // renamed songs follow them.
    const std::u16string project = music.path(u"mix.zembo");
    const auto rename = [this](const char* from, const char* to) {
        std::filesystem::rename(music.host() / from, music.host() / to);
    };
    const struct {
        const char* name;
        std::vector<const char*> songs;
        std::function<void()> change;
        /// In the order of the list.
        std::size_t lost;
        std::vector<std::string> lengths;
    } cases[] = {
        {"numbered anew",
         {"REC1.mp3", "REC2.mp3", "REC3.mp3"},
         [&] {
             std::filesystem::remove(music.host() / "REC1.mp3");
             rename("REC2.mp3", "REC1.mp3");
             rename("REC3.mp3", "REC2.mp3");
         },
         1,
         {"", "0:05", "0:06"}},
        {"in a folder whose name another one has",
         {"Monday/REC1.mp3", "Monday/REC2.mp3", "Friday/REC1.mp3", "Friday/REC2.mp3"},
         [&] {
             std::filesystem::remove_all(music.host() / "Monday");
             rename("Friday", "Monday");
         },
         2,
         {"", "", "0:06", "0:07"}},
    };
    const std::string taken = "Not found, another track has its name: ";
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        std::vector<std::string> titles;
        for (const char* song : each.songs) {
            const int row = static_cast<int>(titles.size());
            // Row by row the length grows by a second and the pitch by 150, so each song can be
            // told from the others by its sound alone, and by its length in the list.
            drop({makeSong(music, song, 4 + row, "", "", "", 400 + 150 * row)});
            titles.push_back("Song " + std::to_string(row + 1));
            SetFocus(list());
            ASSERT_TRUE(list().editLabel(row));
            launcher.desktop.tap('A', {VK_CONTROL});
            launcher.desktop.type(fromUtf8(titles.back()));
            launcher.desktop.tap(VK_RETURN);
        }
        ASSERT_TRUE(save(project));
        press(u"newproject");
        each.change();
        // The first round reads the project from before the change, the second the one saved after
        // it with the new places. Both must lead to the same list and the same questions.
        for (const char* opened : {"as it was saved before", "as it was saved since"}) {
            SCOPED_TRACE(opened);
            open(project);
            EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("cannot be recorded now")));
            boxes.willPress({IDYES});
            go();
            ASSERT_EQ(finish(), DLG_Complete) << paneText();
            EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("go on without")));
            EXPECT_THAT(paneText(), HasSubstr("Song 1 (It was not found. Another track of "));
            send(CT_Complete_Done);
            EXPECT_EQ(column(kTitle), titles);
            EXPECT_EQ(column(kLength), each.lengths);
            const auto files = column(kFile);
            // Rows before lost have had their songs deleted and must say so. Those behind must
            // not.
            for (std::size_t row = 0; row < files.size(); ++row)
                EXPECT_EQ(files[row].starts_with(taken), row < each.lost) << files[row];
            willChoose(music.path(u"list"));
            press(u"saveasplaylist");
            finish();
            boxes.take();
            // A playlist must leave out the deleted song. Its path would make other players play a
            // different one under that title.
            EXPECT_THAT(music.read("list.m3u"),
                        AllOf(HasSubstr("Song 3"), Not(HasSubstr("Song 1"))));
            std::filesystem::remove(music.host() / "list.m3u");
            ASSERT_TRUE(save(project));
            press(u"newproject");
        }
        // These names would still be there in the next round, where they do not belong to its
        // songs.
        std::filesystem::remove(music.host() / "REC1.mp3");
        std::filesystem::remove(music.host() / "REC2.mp3");
    }
}

// An album that was read from its CD a second time has the same names and tags but another
// encoding. That counts as replaced, also for the second song, which has no tags. A Yes takes both
// new files, as their lengths of 5 seconds show.
TEST_F(AudioCd, KnowsAnAlbumThatWasReadFromItsCdAgain) {
    drop({makeSong(music, "Album/1.mp3", 4, "One", "Band"), makeSong(music, "Album/2.mp3", 4)});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    std::filesystem::rename(music.host() / "Album", music.host() / ".thrown away");
    makeSong(music, "Album/1.mp3", 5, "One", "Band", "", 1000);
    makeSong(music, "Album/2.mp3", 5, "", "", "", 1000);
    const std::string replaced = "Replaced or edited: ";
    const auto files = ElementsAre(StartsWith(replaced), StartsWith(replaced));
    EXPECT_TRUE(comesTo([&] { return column(kFile).back().starts_with(replaced); }));
    EXPECT_THAT(column(kFile), files);
    open(music.path(u"mix.zembo"));
    EXPECT_THAT(toldOnOpening(), testing::Contains(HasSubstr("\nOne (~/")));
    EXPECT_THAT(column(kFile), files);
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(column(kLength), ElementsAre("0:05", "0:05"));
}

// Goes through the answers about an edited song: Return alone records nothing, No records without
// the song, and Yes takes it as it is now. Each question must name only the songs it is about.
TEST_F(AudioCd, RecordsSongsThatWereEditedIfTheirUserAgrees) {
    drop({makeSong(music, "a.mp3", 4, "One"), makeSong(music, "b.mp3", 5, "Two")});
    const auto isAboutEdits = AllOf(HasSubstr("has changed since you added it"),
                                    HasSubstr("/a.mp3"), Not(HasSubstr("/b.mp3")));
    makeOtherSong(music, "a.mp3");
    boxes.will([this](HWND box) {
        settle();
        keep("audio-cd-edited", box);
        // Return presses the button that is chosen when the box opens, and that must be one that
        // does no harm.
        launcher.desktop.tap(VK_RETURN);
    });
    go();
    EXPECT_EQ(finish(), DLG_None) << "a hasty answer";
    EXPECT_THAT(boxes.take(), ElementsAre(isAboutEdits));

    boxes.willPress({IDNO});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(isAboutEdits)) << "once is enough";
    EXPECT_THAT(paneText(), HasSubstr("/a.mp3 (The file was replaced or edited)"));
    send(CT_Complete_Done);

    // The other one is really gone.
    std::filesystem::remove(music.host() / "b.mp3");
    // The first Yes is for the edited a.mp3, the second for going on without the deleted b.mp3.
    // Only the latter may be named in the pane as left out.
    boxes.willPress({IDYES, IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(isAboutEdits, HasSubstr("go on without")));
    EXPECT_THAT(paneText(), AllOf(HasSubstr("/b.mp3 ("), Not(HasSubstr("/a.mp3"))));
    EXPECT_THAT(column(kTitle), ElementsAre("One", "Two"));
}

// One song after another becomes unusable, for different reasons, and the status has to change its
// wording: a single reason is named, while mixed ones are summed up as not usable. The titles stay
// all the time.
TEST_F(AudioCd, SaysOfEachSongWhatHasBecomeOfIt) {
    const auto status = [this](std::u16string_view text) {
        return comesTo([=, this] { return ui().GetString(TPST_ActionStatus) == text; });
    };
    drop(album());
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    // An hour old, so that the file is judged at once and not given time as one still being
    // written.
    damage("b.mp3", 3600);
    EXPECT_TRUE(status(u"2 ready to record, 1 not playable"));
    EXPECT_THAT(column(kFile), ElementsAre(Not(HasSubstr(": ")), HasSubstr("Cannot be played: "),
                                           Not(HasSubstr(": "))));
    std::filesystem::remove(music.host() / "c.m4a");
    EXPECT_TRUE(status(u"1 ready to record, 2 not usable"));
    EXPECT_THAT(column(kFile).back(), HasSubstr("Not found: "));
    damage("a.flac", 3600);
    EXPECT_TRUE(status(u"0 ready to record, 3 not usable"));
    EXPECT_THAT(column(kTitle), ElementsAre("Open road", "Paper moon", "Low tide"));

    open(music.path(u"mix.zembo"));
    EXPECT_TRUE(status(u"0 ready to record, 3 not usable"));
    // Writes all three files anew, which has to bring all rows back.
    album();
    EXPECT_TRUE(status(u"3 tracks ready to record"));
}

// Sixty rows share one file, which grows after it was added. The recording has to use the length
// of now: 60 * 90 seconds and 59 gaps of 2 make 5518 seconds, the 1:31:58 in the box. With the old
// length the tracks would have seemed to fit.
TEST_F(AudioCd, IsMeasuredAnewBeforeItIsRecorded) {
    const std::vector tracks(60, makeSong(music, "song.flac", 4));
    drop(tracks);
    makeSong(music, "song.flac", 90);
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("1:31:58")));
    makeSong(music, "song.flac", 5);
    go();
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_THAT(column(kLength), testing::Each("0:05"));
}

// A track from a CD is first copied to a file in the temporary folder. Two rows of the same track
// share one such file, which lives as long as any of them does. It cannot go into a project, so
// the save is refused.
TEST_F(AudioCd, TakesTracksOfACdThroughFilesThatGoWithTheirRows) {
    insertAudioCd(album());
    const std::u16string second = launcher.drivePath() + u"Track02.cda";
    drop({second});
    drop({second});
    EXPECT_THAT(column(kArtist), ElementsAre("Ida Vale", "Ida Vale")) << paneText();
    EXPECT_THAT(column(kFile), ElementsAre("From a CD", "From a CD"));
    const auto staged = [] {
        const std::filesystem::directory_iterator files(toHostPath(GetTempPath()));
        return std::ranges::count_if(
            files, [](auto& file) { return file.path().filename().native().starts_with("QVW"); });
    };
    EXPECT_EQ(staged(), 1);
    EXPECT_FALSE(save(music.path(u"a.zembo")));
    boxes.take();
    // The question leads there.
    select(kConvertTaskClass);
    // Yes asks to save, which is not possible with these rows. The window then has to stay open,
    // or the tracks would be lost in spite of the answer.
    boxes.willPress({IDYES});
    SendMessage(frame(), WM_CLOSE);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("save your changes"),
                                          HasSubstr("cannot be saved in a project")));
    ASSERT_TRUE(IsWindowVisible(frame()));

    launcher.desktop.click(pointOf(0));
    press(u"remove");
    // The second row still uses the file, so the first removal must not delete it.
    EXPECT_EQ(staged(), 1);
    press(u"remove");
    EXPECT_EQ(staged(), 0);
}

// The session ends without a chance to ask. The song from the file can be kept for the next start,
// the track from the disc cannot, and the user has to be told so when the rest is recovered.
TEST_F(AudioCd, TheNextSessionHearsOfTracksOfACdThatCouldNotBeKept) {
    const std::vector<std::u16string> songs = album();
    insertAudioCd(songs);
    drop({songs[0], launcher.drivePath() + u"Track02.cda"});
    ASSERT_EQ(list().itemCount(), 2) << paneText();
    SendMessage(frame(), WM_ENDSESSION, true);
    boxes.take();
    launcher::recoverProjects(launcher.tasks());
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("without what it had from a disc")));
}

// The session ends while a kept copy is being opened. The list is still incomplete then, and must
// neither be reported as a loss nor replace the copy, which has to be there afterwards.
TEST_F(AudioCd, NothingIsMissedOfACopyThatIsStillBeingOpenedAtTheEnd) {
    const std::u16string copy = joinPath(launcher::folderOfKeptCopies(), u"Mix.zembo");
    drop({makeSong(music, "a.mp3")});
    ASSERT_TRUE(save(copy));
    press(u"newproject");
    ASSERT_TRUE(launcher.suite().fullFrame()->projects().OpenFile(copy, false));
    // Proves that the opening has not ended yet. If it had, the test would show nothing.
    ASSERT_TRUE(ui().GetBool(kIsOpeningProject));
    SendMessage(frame(), WM_ENDSESSION, true);
    boxes.take();
    launcher::recoverProjects(launcher.tasks());
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_TRUE(GetFileAttributes(copy));
}

// Holds two songs and a track from a CD, which cannot be saved. No answer short of a final one may
// cost the project anything, and the others can still be saved without that track.
TEST_F(AudioCd, ATrackOfACdCostsTheProjectNothing) {
    const std::vector<std::u16string> songs = album();
    insertAudioCd(songs);
    drop({songs[0], songs[2], launcher.drivePath() + u"Track02.cda"});
    ASSERT_EQ(list().itemCount(), 3) << paneText();

    // Somebody leaves, and thinks better of it at the next task's question.
    launcher::HubTaskUI& jukebox = *launcher.tasks().GetTaskUI(kJukeboxCDTaskClass);
    // Makes a second task look unsaved, so that leaving asks two questions. The No for the audio
    // CD must not take effect when the question after it is cancelled.
    jukebox.SetPropertyBool(TPBT_EnableSaveMenu, true);
    jukebox.SetPropertyBool(TPBT_Modified, true);
    boxes.willPress({IDNO, IDCANCEL});
    SendMessage(frame(), WM_CLOSE);
    EXPECT_TRUE(ui().hasUnsavedProject());
    ASSERT_TRUE(launcher.tasks().shell().taskList->SelectTask(kAudioCDTaskClass));
    boxes.willPress({IDCANCEL});
    press(u"newproject");
    EXPECT_EQ(list().itemCount(), 3);
    EXPECT_THAT(boxes.take(), testing::SizeIs(3));

    // The others can be saved without it, which is still to be lost.
    boxes.willPress({IDOK});
    willChoose(music.path(u"mix.zembo"));
    // After the OK the two songs are saved, but the project still counts as unsaved because of the
    // third track, so the next opening asks once more.
    saveByMenu();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("save the other tracks"), _));
    EXPECT_TRUE(exists(music.host() / "mix.zembo"));
    EXPECT_TRUE(ui().hasUnsavedProject());
    boxes.willPress({IDNO});
    EXPECT_TRUE(launcher.suite().fullFrame()->projects().OpenFile(music.path(u"mix.zembo"), false))
        << testing::PrintToString(boxes.take());
    finish();
    EXPECT_THAT(column(kTitle), ElementsAre("Open road", "Low tide"));
}

// Saving has to end the editing first and take in the typed title. The second half does the same
// for closing the window: a title that is still being typed is a change worth a question.
TEST_F(AudioCd, SavesATitleThatIsStillBeingTyped) {
    drop(album());
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    const auto willHaveTyped = [&](std::u16string_view title) {
        SetFocus(list());
        ASSERT_TRUE(list().editLabel(0));
        launcher.desktop.type(title);
    };
    willHaveTyped(u"Harbour");
    launcher.desktop.tap('S', {VK_CONTROL});
    EXPECT_FALSE(ui().hasUnsavedProject());
    EXPECT_EQ(column(kTitle).front(), "Harbour");

    willHaveTyped(u"Inland");
    boxes.willPress({IDCANCEL});
    SendMessage(frame(), WM_CLOSE);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("save your changes")));
    EXPECT_TRUE(IsWindowVisible(frame()));
}

// Removing tracks asks only if something goes that dropping the songs again would not restore:
// typed texts, gaps or the order. The untouched album goes without a word.
TEST_F(AudioCd, AsksBeforeWorkGoesThatItsSongsWouldNotBringBack) {
    MemoryDesktop& keys = launcher.desktop;
    drop(album());
    SetFocus(list());
    keys.tap('A', {VK_CONTROL});
    keys.tap(VK_DELETE);
    EXPECT_EQ(list().itemCount(), 0) << "the songs are all that there was";

    drop(album());
    launcher.desktop.click(pointOf(2));
    press(u"moveup");
    ASSERT_TRUE(list().editLabel(1));
    keys.type(u"Harbour");
    keys.tap(VK_RETURN);
    willSetGap(u"5");
    press(u"properties");
    boxes.take();

    // Its place says nothing without the others, and the last one has nothing of its own.
    boxes.willPress({IDNO});
    keys.tap(VK_DELETE);
    EXPECT_THAT(boxes.take(), ElementsAre(AllOf(HasSubstr("Titles and artists (1)"),
                                                HasSubstr("Gaps (1)"), Not(HasSubstr("order")))));
    launcher.desktop.click(pointOf(2));
    keys.tap(VK_DELETE);
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_THAT(column(kTitle), ElementsAre("Open road", "Harbour"));

    // In haste nothing goes. The keys of the list work from the buttons beside it as well.
    tabTo(u"audioCDTask.browse.btn");
    keys.tap('A', {VK_CONTROL});
    // The first box is answered by Return in haste, which must keep both rows. The second gets a
    // Yes. Now that all rows go, the order is lost as well and has to be named.
    boxes.will([&](HWND) { launcher.desktop.then([&] { keys.tap(VK_RETURN); }); });
    boxes.willPress({IDYES});
    keys.tap(VK_DELETE);
    EXPECT_EQ(list().itemCount(), 2);
    keep("audio-cd-remove");
    press(u"remove");
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("order"), HasSubstr("order")));
    EXPECT_EQ(list().itemCount(), 0);
    EXPECT_FALSE(ui().hasUnsavedProject());
}

// Emptying the list ends the work on a project, not the project itself. It must not count as an
// unsaved change, or saving it would overwrite the file with nothing.
TEST_F(AudioCd, AnEmptiedListTakesNothingFromItsFile) {
    drop(album());
    const std::u16string file = music.path(u"mix.zembo");
    ASSERT_TRUE(save(file));
    const auto saved = readFile(file);
    SetFocus(list());
    launcher.desktop.tap('A', {VK_CONTROL});
    launcher.desktop.tap(VK_DELETE);
    EXPECT_EQ(list().itemCount(), 0);
    EXPECT_FALSE(ui().hasUnsavedProject());

    // Neither the button nor the key saves nothing.
    EXPECT_FALSE(IsWindowEnabled(control(u"audioCDTask.save.btn")));
    launcher.desktop.tap('S', {VK_CONTROL});
    EXPECT_THAT(boxes.take(), IsEmpty());

    // What comes next is another project.
    drop({makeSong(music, "d.flac")});
    willChoose(music.path(u"next.zembo"));
    launcher.desktop.tap('S', {VK_CONTROL});
    EXPECT_TRUE(exists(music.host() / "next.zembo"));
    EXPECT_EQ(readFile(file), saved);
}

// While the first song plays, the end of a track leads on to the next one. After CT_New this must
// stop, even though the same songs are in the list again.
TEST_F(AudioCd, ANewProjectDoesNotGoOnWithTheMusicOfTheOld) {
    drop(album());
    launcher.desktop.click(pointOf(0));
    send(CT_Play);
    ASSERT_TRUE(send(CT_PlayNextEOM));
    send(CT_New);
    drop(album());
    EXPECT_FALSE(send(CT_PlayNextEOM));
}

// Both discs have one track of the same length and no texts, so only their sound differs. Each row
// must bring the sound of the disc that was in the drive when it was added.
TEST_F(AudioCd, TakesEachTrackFromTheDiscThatWasInHoweverMuchTheyLookAlike) {
    // A frame has 2352 bytes of sound and a second has 75 frames, so 300 of them are the 4 seconds
    // that a track needs at least.
    constexpr std::size_t kFourSeconds = 300 * 2352;
    const auto insert = [&](const std::string& name) {
        // Fills the disc with the first letter of its name, f or s, which can then be looked for
        // in the recording.
        launcher.folder.write(name + ".bin", std::string(kFourSeconds, name.front()));
        launcher.folder.write(name + ".cue", "FILE \"" + name +
                                                 ".bin\" BINARY\nTRACK 01 AUDIO\n"
                                                 "INDEX 01 00:00:00\n");
        launcher.insert({.image = launcher.folder.path(fromUtf8(name + ".cue"))});
    };
    for (const char* name : {"first", "second"}) {
        insert(name);
        drop({launcher.drivePath() + u"Track01.cda"});
    }
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    std::ifstream sound(std::filesystem::path(image()).replace_extension("bin"));
    const std::string recorded{std::istreambuf_iterator(sound), {}};
    // An unbroken run of the full length has to be there for each letter, so a track taken twice
    // from one disc would fail.
    for (const char each : {'f', 's'})
        EXPECT_NE(recorded.find(std::string(kFourSeconds, each)), std::string::npos) << each;
}

// Another task has the drive when the track is dropped, and while this one waits, a different disc
// comes in. The row still has to be the track of the disc that was in at the time of the drop.
TEST_F(AudioCd, WaitsForTheCdOfATrackWhileAnotherTaskHasTheDrive) {
    launcher.folder.write("cd.bin", std::string(300 * 2352, '\x11'));
    for (const std::string title : {"Chosen", "Other"})
        launcher.folder.write(title + ".cue", "FILE \"cd.bin\" BINARY\nTRACK 01 AUDIO\nTITLE \"" +
                                                  title + "\"\nINDEX 01 00:00:00\n");
    launcher.insert({.image = launcher.folder.path(u"Chosen.cue")});
    launcher::HubTaskUI& other =
        *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    BSTR owner;
    VARIANT_BOOL granted = false;
    other.UsePath(launcher.drivePath(), &owner, &granted);
    std::string told;
    MessageWindow otherTask;
    // Looks every 100 milliseconds until the pane says that it waits, and only then changes the
    // disc and frees the drive. It is a std::function so that it can name itself for the next
    // look.
    const std::function<void()> look = [&] {
        told = paneText();
        if (!told.starts_with("Waiting for “")) return otherTask.later(100, look);
        launcher.insert({.image = launcher.folder.path(u"Other.cue")});
        other.UnusePaths();
    };
    otherTask.later(100, look);
    // Does not return before the track is added, so the change of disc has to be arranged before
    // it.
    drop({launcher.drivePath() + u"Track01.cda"});
    EXPECT_THAT(column(kTitle), ElementsAre("Chosen")) << paneText();
}

// The track has a title but no performer, so the one of the disc has to stand in for it in the
// list.
TEST_F(AudioCd, ATrackOfACdBringsThePerformerOfTheWholeDisc) {
    launcher.folder.write("cd.bin", std::string(300 * 2352, '\0'));
    launcher.folder.write("cd.cue",
                          "TITLE \"Harbour\"\nPERFORMER \"The Tides\"\nFILE \"cd.bin\" BINARY\n"
                          "TRACK 01 AUDIO\nTITLE \"Low Water\"\nINDEX 01 00:00:00\n");
    launcher.insert({.image = launcher.folder.path(u"cd.cue")});
    drop({launcher.drivePath() + u"Track01.cda"});
    EXPECT_THAT(column(kArtist), ElementsAre("The Tides")) << paneText();
}

// When something goes wrong

TEST_F(AudioCd, ATrackThatCannotBeReadCostsNoneOfTheOthers) {
    // The first track has 300 frames, and the second goes on from there to the end of the image at
    // 900. An error after 450 leaves the first whole and breaks the second. The first stays in the
    // list, the box names the second, and later it can be added alone.
    constexpr std::size_t kFourSeconds = 300 * 2352;
    launcher.folder.write("cd.bin", std::string(3 * kFourSeconds, '\x11'));
    launcher.folder.write("cd.cue",
                          "FILE \"cd.bin\" BINARY\nTRACK 01 AUDIO\nTITLE \"One\"\n"
                          "INDEX 01 00:00:00\nTRACK 02 AUDIO\nTITLE \"Two\"\nINDEX 01 00:04:00\n");
    launcher.insert({.image = launcher.folder.path(u"cd.cue")});
    setFaults({.readErrorAfter = 450});
    drop({launcher.drivePath() + u"Track01.cda", launcher.drivePath() + u"Track02.cda"});
    EXPECT_THAT(column(kTitle), ElementsAre("One")) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(AllOf(HasSubstr("“cd.cue” could not be read"),
                                                HasSubstr("Two"), Not(HasSubstr("lean")))));
    setFaults({});
    drop({launcher.drivePath() + u"Track02.cda"});
    EXPECT_THAT(column(kTitle), ElementsAre("One", "Two"));
}

// The error pane can offer to try again, which would start a recording. After a failed reading
// that would be wrong, so its flags must hold the cancel button and nothing else.
TEST_F(AudioCd, OffersNoRetryThatWouldRecordWhenACdCannotBeRead) {
    drop(album());
    go();
    ASSERT_EQ(finish(), DLG_Complete);
    launcher.insert({.image = fromHostPath(image())});
    send(CT_Complete_Done);
    // The disc is held by another program, so reading it fails before any track comes in.
    setFaults({.heldByOther = true});
    drop({launcher.drivePath() + u"Track02.cda"});
    ASSERT_EQ(pane(), DLG_Error);
    EXPECT_EQ(ui().errorPane().GetLong(launcher::error_prop::kFlags), LONG{EFT_ShowCancel});
    EXPECT_EQ(list().itemCount(), 3);
}

// Uses a simulated drive that passes for a real one, since an image gets no warning about closing.
// The first answer is No and nothing is recorded, the second is Yes and the recording goes
// through.
TEST_F(AudioCd, AsksBeforeItClosesADisc) {
    const recorder::Unit unit = launcher.add({.passesForReal = true});
    const recorder::SimulatedDisc blank{.medium = recorder::Medium::cdR};
    qv(library::insertDisc, unit, blank);
    settle();
    ui().SetString(TPST_CurrentPath, qv(library::letter, unit) + std::u16string(u":\\"));
    store(u"WarnAudioCDClosed", 1);
    drop(album());
    boxes.will([](HWND question) {
        EXPECT_EQ(GetDlgItemText(question, IDYES), u"&Record");
        EXPECT_EQ(GetDlgItemText(question, IDNO), u"Cancel");
        PostMessage(question, WM_COMMAND, IDNO);
    });
    boxes.willPress({IDYES});
    go();
    EXPECT_EQ(finish(), DLG_None);
    launcher.desktop.passTime(1000);
    go();
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_EQ(boxes.take().size(), 2u);

    // Nobody is asked whether to record what cannot be.
    qv(library::insertDisc, unit, blank);
    send(CT_Complete_Done);
    // Ninety minutes are too long, and that has to be said first. Asking about closing the disc
    // would be idle when there is nothing to record.
    drop(std::vector(90, makeSong(music, "minute.flac", 60)));
    go();
    finish();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("play for"))) << paneText();
}

// 90 tracks of 60 seconds and 89 gaps of 2 make 5400 + 178 = 5578 seconds, which is 1:32:58. The
// rows from the second to the last are then removed together, and the single one that is left can
// be recorded.
TEST_F(AudioCd, TellsOfTooMuchAudio) {
    drop(std::vector(90, makeSong(music, "minute.flac", 60)));
    go();
    finish();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("1:32:58"))) << paneText();
    launcher.desktop.click(pointOf(1));
    launcher.desktop.tap(VK_END, {VK_SHIFT});
    press(u"remove");
    expectNextRecordingWorks();
}

// The damaged song is in the list twice, so four rows have two that cannot be played. No stops the
// recording, and Yes records the other two, marks the result as incomplete and names the file. The
// rows themselves stay.
TEST_F(AudioCd, LeavesADamagedFileOutOnlyWhenAllowedAndSaysSo) {
    drop(album());
    drop({music.path(u"a.flac")});
    // Cuts the file off in the middle of its sound while its beginning stays readable.
    std::filesystem::resize_file(music.host() / "a.flac", 12000);
    // One answer for each of the two recordings started below.
    boxes.willPress({IDNO, IDYES});
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"2 ready to record, 2 not playable");
    go();
    ASSERT_EQ(finish(), DLG_Complete);
    EXPECT_THAT(paneText(), HasSubstr("/a.flac (The file is damaged"));
    EXPECT_TRUE(ui().completePane().GetLong(launcher::complete_prop::kFlags) & CFT_Incomplete);
    EXPECT_THAT(discInfo(), Not(HasSubstr("Open road")));
    EXPECT_EQ(list().itemCount(), 4);
}

struct BreakingSongs : AudioCd {
    /// Behind the question about the first.
    void recordWhileAnotherSongBreaks() {
        // The second song breaks while the box about the first one is open, after the check that
        // led to it. The Yes prepared below is for the question that has to follow about b.mp3.
        boxes.will([this](HWND box) {
            music.write("b.mp3", "no sound");
            PostMessage(box, WM_COMMAND, IDYES);
        });
        boxes.willPress({IDYES});
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
    }
};

// Two boxes are expected, since an answer about one file says nothing about the other. A second
// check that was left out would let the broken song get into the recording.
TEST_F(BreakingSongs, AreCheckedAgainWhenOneWasDamagedBehindAQuestion) {
    drop(album());
    std::filesystem::resize_file(music.host() / "a.flac", 12000);
    recordWhileAnotherSongBreaks();
    EXPECT_THAT(boxes.take(), testing::SizeIs(2));
    EXPECT_THAT(paneText(), AllOf(HasSubstr("/a.flac ("), HasSubstr("/b.mp3 (")));
    EXPECT_THAT(discInfo(), AllOf(Not(HasSubstr("Paper moon")), HasSubstr("Low tide")));
}

// Here the second song is not damaged but replaced by a playable one. It must not be recorded in
// the old one's place without a clear answer, so it is left out and named like the damaged one.
TEST_F(BreakingSongs, AreNotExchangedForOthersThatComeToTheirPlacesBehindAQuestion) {
    drop(album());
    std::filesystem::resize_file(music.host() / "a.flac", 12000);
    boxes.will([this](HWND box) {
        makeOtherSong(music, "b.mp3", "Another one");
        PostMessage(box, WM_COMMAND, IDYES);
    });
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), testing::SizeIs(2));
    EXPECT_THAT(paneText(), AllOf(HasSubstr("/a.flac ("), HasSubstr("/b.mp3 (")));
    EXPECT_THAT(discInfo(), AllOf(Not(HasSubstr("Paper moon")), HasSubstr("Low tide")));
}

// The bad sector holds the last byte, so the file can be opened and fails only when it is read to
// its end. The files are checked a second time because of b.mp3, but the disk must be asked for
// this place just once.
TEST_F(BreakingSongs, AskTheirDiskOnceForABadSectorHoweverOftenTheyAreChecked) {
    drop(album());
    const std::filesystem::path song = music.host() / "a.flac";
    const BadSector sector(song, static_cast<off_t>(std::filesystem::file_size(song)) - 1);
    recordWhileAnotherSongBreaks();
    EXPECT_THAT(paneText(), AllOf(HasSubstr("/a.flac (It cannot be read"), HasSubstr("/b.mp3 (")));
    EXPECT_EQ(sector.reads(), 1);
}

// The recording waits for the drive, and a song is deleted meanwhile. The files have to be checked
// after the wait, so that the recording does without it and both status texts count it as not
// found.
TEST_F(AudioCd, NoLongerCountsASongThatWentWhileItWaitedForTheDrive) {
    drop(album());
    launcher::HubTaskUI& other =
        *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    BSTR owner;
    VARIANT_BOOL granted = false;
    // Gives the drive to another task, so the recording has to wait until UnusePaths.
    other.UsePath(launcher.drivePath(), &owner, &granted);
    boxes.willPress({IDYES});
    launcher.tasks().beginCommand(CT_Go);
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “"); }));
    std::filesystem::remove(music.host() / "a.flac");
    other.UnusePaths();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("/a.flac ("));
    EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"2 ready to record, 1 not found");
    EXPECT_EQ(ui().GetString(TPST_MiniFileDropAreaText), u"2 of 3 ready");
}

// A list whose files have all gone is not an empty list. The box names the first one and counts
// the other, and the rows stay, as their files may come back. text.mp3 was refused on adding and
// must not be counted.
TEST_F(AudioCd, RecordsNothingWhenAllFilesHaveGone) {
    music.write("text.mp3", "no sound");
    drop({music.path(u"text.mp3"), makeSong(music, "a.flac"), makeSong(music, "b.flac")});
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("text.mp3")));
    for (const char* song : {"a.flac", "b.flac"}) std::filesystem::remove(music.host() / song);
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(),
                ElementsAre(ContainsRegex("None of the files.*\nNot found: .*a.flac\nand 1 more")));
    // An empty one would be filled again.
    EXPECT_EQ(ui().GetString(TPST_MiniFileDropAreaText), u"0 of 2 ready");
}

// First fills a rewritable disc, then puts it in again, so that the next recording asks whether to
// erase it. All songs go while that question is open. In spite of the Yes the disc must not be
// erased, since there is nothing left to put on it.
TEST_F(AudioCd, LeavesTheDiscAloneWhenAllFilesGoBehindTheQuestionWhetherToEraseIt) {
    const recorder::Unit unit = launcher.add({.passesForReal = true});
    qv(library::insertDisc, unit, recorder::SimulatedDisc{.medium = recorder::Medium::cdRw});
    settle();
    store(u"WarnAudioCDClosed", 0);
    ui().SetString(TPST_CurrentPath, qv(library::letter, unit) + std::u16string(u":\\"));
    drop(album());
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    std::u16string used;
    qv(library::imagePath, unit, used);
    // Read before the second attempt, for the comparison byte by byte at the end.
    const auto before = readFile(used);
    ASSERT_TRUE(before);

    qv(library::insertDisc, unit, recorder::SimulatedDisc{.image = used});
    boxes.will([&](HWND question) {
        for (const char* song : {"a.flac", "b.mp3", "c.m4a"})
            std::filesystem::remove(music.host() / song);
        PostMessage(question, WM_COMMAND, IDYES);
    });
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(),
                ElementsAre(HasSubstr("want to erase it"),
                            ContainsRegex("None of the files.*The disc is unchanged")));
    EXPECT_EQ(readFile(used), before);
}

// After a write error the retry has to work with a new blank disc and without dropping the songs
// again. The fault is taken back first, or the second attempt would fail like the first.
TEST_F(AudioCd, TellsOfAWriteErrorAndTriesAgain) {
    drop(album());
    setFaults({.writeErrorAfter = 400});
    go();
    ASSERT_EQ(finish(), DLG_Error);
    keep("audio-cd-error");
    setFaults({});
    launcher.insert({});
    send(CT_Error_Retry);
    EXPECT_EQ(finish(), DLG_Complete);
}

// The folder for images is replaced by a file of the same name, so no image can be written there.
// The error has to name the folder, since another disc would not help.
TEST_F(AudioCd, BlamesNoDiscWhenTheImageCannotBeSaved) {
    drop(album());
    // One recording goes first, because only its result tells where the images are kept.
    expectNextRecordingWorks();
    send(CT_Complete_Done);
    const auto folder = std::filesystem::path(image()).parent_path();
    launcher.insert({});
    std::filesystem::remove_all(folder);
    std::ofstream{folder} << "in the way";
    go();
    ASSERT_EQ(finish(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("You cannot save files in ~/Disc Images"));
}

// Cancels twice, at different times. The empty text is found in whatever the pane says, so the
// first round stops as soon as there is progress, and the second waits until the second track is
// named. The songs stay, and a full recording works afterwards.
TEST_F(AudioCd, CanBeCancelledAtAnyMoment) {
    drop(album());
    for (const char* moment : {"", "Paper moon"}) {
        setFaults({.stallsAfter = 600});
        go();
        ASSERT_TRUE(comesTo([&] {
            return pane() == DLG_Progress && paneText().find(moment) != std::string::npos;
        })) << paneText();
        keep("audio-cd-progress");
        boxes.willPress({IDYES});
        click(u"actionCancel.btn");
        EXPECT_EQ(finish(), DLG_None);
        EXPECT_EQ(list().itemCount(), 3);
        // Each attempt gets a new blank, as the stopped one before may have been begun.
        launcher.insert({});
        launcher.desktop.passTime(1000);
    }
    expectNextRecordingWorks();
}

// The stop comes before anything was written, so the message has to say that no image was made and
// must not speak of a spoilt disc.
TEST_F(AudioCd, CallsNoDiscSpoiltWhenStoppedWhileTheFilesAreChecked) {
    drop(album());
    // The question about this file holds the check until the stop has been asked for.
    std::filesystem::resize_file(music.host() / "a.flac", 12000);
    boxes.will([&](HWND question) {
        // Sets the flag directly, as the cancel button cannot be clicked while the box is open.
        ui().progressPane().change(launcher::progress_prop::kAborted, true);
        PostMessage(question, WM_COMMAND, IDNO);
    });
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), testing::Contains(HasSubstr("no disc image was made")));
}

// Projects

TEST(AudioCdProject, ComesBackFromTheCommandLineOrTellsWhyNot) {
    // The songs lie in a folder of their own, because the one of a scene belongs to that scene and
    // three sessions in turn need them. The bar in the first title must come through the project
    // file unharmed.
    const TemporaryFolder kept;
    const std::u16string project = kept.path(u"Summer drive.zembo");
    {
        AudioCd first;
        first.drop({makeSong(kept, "a.flac", 4, "One|Two", "Band"), makeSong(kept, "b.mp3")});
        first.willSetGap(u"4");
        first.launcher.desktop.doubleClick(first.pointOf(1));
        ASSERT_TRUE(first.save(project));
        EXPECT_FALSE(first.ui().project().isChanged());
    }
    {
        AudioCd second(u"ENU", project);
        second.finish();
        EXPECT_THAT(second.column(kTitle), ElementsAre("One|Two", "b"));
        EXPECT_THAT(second.column(kArtist), ElementsAre("Band", ""));
        EXPECT_THAT(second.column(kGap), ElementsAre("2", "4"));
        EXPECT_FALSE(second.ui().project().isChanged());
        EXPECT_THAT(second.boxes.take(), IsEmpty());

        const std::string whole = kept.read("Summer drive.zembo");
        // Cuts off the last 20 bytes. The damaged file has to be refused as a whole, and the
        // project that was open before has to stay with its two rows and its file name.
        kept.write("cut.zembo", whole.substr(0, whole.size() - 20));
        second.open(kept.path(u"cut.zembo"));
        EXPECT_THAT(second.toldOnOpening(), ElementsAre(HasSubstr("“cut.zembo” is damaged")));
        EXPECT_EQ(second.list().itemCount(), 2);
        EXPECT_EQ(second.ui().project().file(), project);
    }
    std::filesystem::remove(kept.host() / "a.flac");
    AudioCd third(u"ENU", project);
    third.finish();
    EXPECT_THAT(third.boxes.take(), ElementsAre(HasSubstr("a.flac")));

    // Its songs may only be out of reach. They keep their places, texts and gaps.
    const std::string before = kept.read("Summer drive.zembo");
    // Whatever is missing, opening and saving must give back the same bytes. If the save wrote
    // what it sees now, the texts and gaps of songs out of reach would be lost.
    const auto isWhole = [&] {
        EXPECT_THAT(third.column(kTitle), ElementsAre("One|Two", "b"));
        EXPECT_THAT(third.column(kGap), ElementsAre("2", "4"));
        EXPECT_THAT(third.column(kFile).front(), testing::StartsWith("Not found: "));
        EXPECT_FALSE(third.ui().hasUnsavedProject());
        third.saveByMenu();
        EXPECT_EQ(kept.read("Summer drive.zembo"), before);
        EXPECT_THAT(third.boxes.take(), IsEmpty());
    };
    isWhole();
    std::filesystem::remove(kept.host() / "b.mp3");
    third.open(project);
    EXPECT_EQ(third.toldOnOpening().size(), 1u);
    isWhole();
    third.keep("audio-cd-missing");
    third.go();
    third.finish();
    EXPECT_THAT(third.boxes.take(), ElementsAre(HasSubstr("can be recorded")));
    third.willChoose(kept.path(u"list"));
    third.press(u"saveasplaylist");
    third.finish();
    EXPECT_EQ(kept.read("list.m3u"), "#EXTM3U\n#EXTINF:4,One|Two - Band\n" +
                                         (kept.host() / "a.flac").native() + "\n#EXTINF:4,b\n" +
                                         (kept.host() / "b.mp3").native() + "\n");

    // Something is at the path again, but it is no song. The row still has to keep its title and
    // gap.
    kept.write("b.mp3", "<html>Not found</html>");
    third.open(project);
    isWhole();
    // They move and go like others.
    third.launcher.desktop.click(third.pointOf(1));
    third.press(u"moveup");
    EXPECT_THAT(third.column(kTitle), ElementsAre("b", "One|Two"));
    third.press(u"remove");
    EXPECT_THAT(third.column(kTitle), ElementsAre("One|Two"));
}

// What is being typed is kept in a copy of its own, so that it survives a crash. The first session
// ends with the editor open, and the second starts with the title in the list and an unsaved
// project. Taking the typing back must also remove the copy.
TEST(AudioCdProject, OutlivesACrashWithWhatWasBeingTyped) {
    const TemporaryFolder kept;
    const std::u16string project = kept.path(u"mix.zembo");
    const auto comesToKeep = [](AudioCd& scene, std::u16string_view text) {
        // The copy holds the text with two bytes for each unit, so the bytes are compared and not
        // a converted text.
        const std::string bytes(reinterpret_cast<const char*>(text.data()), 2 * text.size());
        return waitUntil([&] {
            scene.launcher.desktop.passTime(250);
            const auto copy = readFile(launcher::typedCopyOf(kAudioCDTaskClass));
            // An empty text stands for no copy at all: this is true only if none was asked for and
            // none exists. If a text was asked for and the file is not there yet, the wait goes
            // on.
            if (!copy || text.empty()) return !copy && text.empty();
            return std::string_view(reinterpret_cast<const char*>(copy->data()), copy->size())
                       .find(bytes) != std::string_view::npos;
        });
    };
    const auto type = [](AudioCd& scene, std::u16string_view title) {
        SetFocus(scene.list());
        ASSERT_TRUE(scene.list().editLabel(0));
        scene.launcher.desktop.type(title);
    };
    {
        AudioCd first;
        first.drop({makeSong(kept, "a.mp3", 4, "One")});
        ASSERT_TRUE(first.save(project));
        type(first, u"Harbour");
        EXPECT_TRUE(comesToKeep(first, u"Harbour"));
        EXPECT_FALSE(first.ui().hasUnsavedProject()) << "It may still be taken back.";
    }
    {
        AudioCd second;
        second.finish();
        EXPECT_THAT(second.column(kTitle), ElementsAre("Harbour"));
        EXPECT_TRUE(second.ui().hasUnsavedProject());
        second.saveByMenu();

        type(second, u"Inland");
        EXPECT_TRUE(comesToKeep(second, u"Inland"));
        second.launcher.desktop.tap(VK_ESCAPE);
        EXPECT_TRUE(comesToKeep(second, u""));
        // The same for a title typed in the dialog and not in the list. The check runs while the
        // dialog is open, and Escape at its end must take the text back.
        second.boxes.will([&](HWND) {
            second.launcher.desktop.then([&] {
                second.launcher.desktop.type(u"Low tide");
                EXPECT_TRUE(comesToKeep(second, u"Low tide"));
                // Nor does it matter that the session was about to end.
                constexpr LPARAM kInsistentLogOff = INT32_MIN | 0x40000000;
                second.ui().SetPropertyBool(TPBT_Running, true);
                EXPECT_FALSE(SendMessage(second.launcher.suite().fullFrameWindow(),
                                         WM_QUERYENDSESSION, 0, kInsistentLogOff));
                second.ui().SetPropertyBool(TPBT_Running, false);
                EXPECT_TRUE(comesToKeep(second, u"Low tide"));
                second.launcher.desktop.tap(VK_ESCAPE);
            });
        });
        second.launcher.desktop.tap(VK_F2);
        EXPECT_TRUE(comesToKeep(second, u""));
        EXPECT_THAT(second.column(kTitle), ElementsAre("Harbour"));
    }
    // The second session saved its project and took back all later typing, so the third has
    // nothing to recover.
    AudioCd third;
    third.finish();
    EXPECT_THAT(third.column(kTitle), IsEmpty());
}

// The songs come back between the opening and the recording, and the recording must notice this
// itself. There is no question and nothing is left out, and the lengths return without making the
// project unsaved.
TEST(AudioCdProject, IsRecordedWithTheSongsThatAreBack) {
    const TemporaryFolder kept;
    const TemporaryFolder away;
    const std::u16string project = kept.path(u"mix.zembo");
    AudioCd scene;
    scene.drop(
        {makeSong(kept, "Music/a.mp3"), makeSong(kept, "b.mp3"), makeSong(kept, "Music/c.mp3")});
    ASSERT_TRUE(scene.save(project));
    const auto lengths = scene.column(kLength);
    // The dot in the new name keeps the folder from being found as a moved one.
    std::filesystem::rename(kept.host() / "Music", away.host() / ".other");
    scene.open(project);
    EXPECT_THAT(scene.toldOnOpening(), ElementsAre(HasSubstr("stay in your project")));
    EXPECT_EQ(scene.ui().GetString(TPST_ActionStatus), u"1 ready to record, 2 not found");

    std::filesystem::rename(away.host() / ".other", kept.host() / "Music");
    scene.go();
    EXPECT_EQ(scene.finish(), DLG_Complete) << scene.paneText();
    EXPECT_THAT(scene.boxes.take(), IsEmpty());
    EXPECT_THAT(scene.paneText(), testing::Not(HasSubstr("left out")));
    EXPECT_EQ(scene.column(kLength), lengths);
    EXPECT_FALSE(scene.ui().hasUnsavedProject());
}

/// As versions before the marks of songs and texts have written it.
void makeOlder(const std::u16string& project) {
    // The path of the unpacked project, which Load fills in. The changed entries are saved there
    // and packed into the project again, so the file can be deleted only at the end.
    std::u16string data;
    GUID task;
    ASSERT_EQ(launcher::TaskFile::Load(project, data, task), S_OK);
    auto file = AudioProjectFile::Load(data, AudioProjectFile::Signature::audioCd);
    ASSERT_TRUE(file);
    for (auto& entry : file->entries) {
        entry.mark = {};
        // Without a value here, reading the project takes the track for one of an older version
        // and does not know which texts were typed.
        entry.typed = {};
    }
    file->places = {};
    EXPECT_TRUE(file->Save(data));
    EXPECT_EQ(launcher::TaskFile::Save(task, data, project), S_OK);
    DeleteFile(data);
}

// The folder was renamed together with the project in it. With marks the song is found beside the
// project, without a question and without a change to save. An older project knows only tags,
// which do not prove that it is the same song.
TEST(AudioCdProject, FindsItsOwnSongsAndNoOthersOnceItsFolderWasRenamed) {
    const TemporaryFolder kept;
    AudioCd scene;
    scene.drop({makeSong(kept, "Anna/Track 01.mp3", 4, "Annas Lied", "Anna")});
    ASSERT_TRUE(scene.save(kept.path(u"Anna\\anna.zembo")));
    const auto length = scene.column(kLength);
    scene.press(u"newproject");
    std::filesystem::rename(kept.host() / "Anna", kept.host() / "Anna 2026");
    const std::u16string project = kept.path(u"Anna 2026\\anna.zembo");
    const std::string saved = kept.read("Anna 2026/anna.zembo");
    for (const bool isOlder : {true, false}) {
        // Restores the file as it was saved, since a round with makeOlder has changed it.
        kept.write("Anna 2026/anna.zembo", saved);
        if (isOlder) makeOlder(project);
        scene.open(project);
        if (isOlder) {
            // It knows only tags, which another version of the song may have, too.
            EXPECT_EQ(scene.toldOnOpening().size(), 1u);
            EXPECT_THAT(scene.column(kFile), ElementsAre(testing::StartsWith("Not found: ")));
        } else {
            EXPECT_THAT(scene.toldOnOpening(), IsEmpty());
            EXPECT_EQ(scene.column(kLength), length);
            EXPECT_THAT(scene.column(kFile), ElementsAre(Not(HasSubstr("Not found"))));
            EXPECT_FALSE(scene.ui().hasUnsavedProject()) << "they have come along with its file";
        }
        scene.press(u"newproject");
        scene.boxes.take();
    }
    // Now another song has the name in the renamed folder. The mark shows the difference, so the
    // row keeps its title and asks.
    makeSong(kept, "Anna 2026/Track 01.mp3", 6, "Another", "Berta", "", 1000);
    scene.open(project);
    EXPECT_THAT(scene.toldOnOpening(), ElementsAre(HasSubstr("has changed since you added it")));
    EXPECT_THAT(scene.column(kTitle), ElementsAre("Annas Lied"));
    EXPECT_THAT(scene.column(kFile), ElementsAre(testing::StartsWith("Replaced or edited: ")));
}

// An older project has titles but not where they came from. New tags make it unsaved, because its
// file would bring back the old title. Once it is saved in the form of today, it follows tags that
// change between sessions.
TEST(AudioCdProject, OfAnOlderVersionHasTheTagsOfTodayFromNowOn) {
    const TemporaryFolder kept;
    const std::u16string project = kept.path(u"mix.zembo");
    AudioCd scene;
    scene.drop({makeSong(kept, "a.mp3", 4, "One", "Ida")});
    ASSERT_TRUE(scene.save(project));
    scene.press(u"newproject");
    makeOlder(project);
    scene.open(project);
    for (const std::string title : {"First", "Last"}) {
        makeSong(kept, "a.mp3", 4, title, "Ida");
        EXPECT_TRUE(scene.comesTo([&] { return scene.column(kTitle).front() == title; }));
        EXPECT_TRUE(scene.ui().hasUnsavedProject()) << "its file would bring back the old title";
        scene.saveByMenu();
        scene.press(u"newproject");
        makeSong(kept, "a.mp3", 4, title + " again", "Ida");
        scene.open(project);
        EXPECT_THAT(scene.column(kTitle), ElementsAre(title + " again"));
        scene.press(u"newproject");
        // Makes the project old again and gives the song back the title of this round, so the next
        // round starts like the first.
        makeOlder(project);
        makeSong(kept, "a.mp3", 4, title, "Ida");
        scene.open(project);
    }
}

// Typing a title and saving brings the whole project up to date, also the rows that were not
// touched. So the new tag of the first song is no change to be saved.
TEST(AudioCdProject, OfAnOlderVersionIsOneOfTodayOnceItWasSaved) {
    const TemporaryFolder kept;
    const std::u16string project = kept.path(u"mix.zembo");
    AudioCd scene;
    scene.drop({makeSong(kept, "a.mp3", 4, "One", "Ida"), makeSong(kept, "b.mp3", 4, "Two")});
    ASSERT_TRUE(scene.save(project));
    scene.press(u"newproject");
    makeOlder(project);
    scene.open(project);
    SetFocus(scene.list());
    ASSERT_TRUE(scene.list().editLabel(1));
    scene.launcher.desktop.type(u"My own");
    scene.launcher.desktop.tap(VK_RETURN);
    ASSERT_TRUE(scene.save(project));
    makeSong(kept, "a.mp3", 4, "First", "Ida");
    EXPECT_TRUE(scene.comesTo([&] { return scene.column(kTitle).front() == "First"; }));
    EXPECT_FALSE(scene.ui().hasUnsavedProject()) << "the next opening reads the tags, too";
}

// Projects without a file are kept from session to session. The missing song must stay in them
// both when nothing else happens and when another song is added, so that all three are there once
// the file is back.
TEST(AudioCdProject, ThatOutlivedASessionLosesNoSongsThatAreOutOfReachLater) {
    const TemporaryFolder kept;
    const auto endSession = [](const AudioCd& scene) {
        SendMessage(scene.launcher.suite().fullFrameWindow(), WM_ENDSESSION, true);
    };
    {
        AudioCd first;
        first.drop({makeSong(kept, "a.mp3"), makeSong(kept, "b.mp3")});
        endSession(first);
    }
    std::filesystem::rename(kept.host() / "a.mp3", kept.host() / "away");
    for (const bool isChanged : {false, true}) {
        AudioCd next;
        next.finish();
        EXPECT_THAT(next.column(kTitle), ElementsAre("a", "b"));
        // Only the second round changes the list, so both ways of keeping it again are tried: as
        // it came, and written anew.
        if (isChanged) next.drop({makeSong(kept, "c.mp3")});
        endSession(next);
    }
    std::filesystem::rename(kept.host() / "away", kept.host() / "a.mp3");
    AudioCd third;
    third.finish();
    EXPECT_THAT(third.boxes.take(), IsEmpty());
    EXPECT_THAT(third.column(kTitle), ElementsAre("a", "b", "c"));
}

// A project with a file lacks a song when the session ends with a change. The next session must
// bring back the rows and also the file they belong to, since the save by the menu has to go there
// without asking for a name.
TEST(AudioCdProject, ThatLackedSongsComesBackWithItsFileAndKeepsThemThere) {
    const TemporaryFolder kept;
    const std::u16string project = kept.path(u"mix.zembo");
    {
        AudioCd first;
        first.drop({makeSong(kept, "a.mp3"), makeSong(kept, "b.mp3")});
        ASSERT_TRUE(first.save(project));
    }
    std::filesystem::rename(kept.host() / "a.mp3", kept.host() / "away");
    {
        AudioCd second(u"ENU", project);
        second.finish();
        second.drop({makeSong(kept, "c.mp3")});
        SendMessage(second.launcher.suite().fullFrameWindow(), WM_ENDSESSION, true);
    }
    AudioCd third;
    third.finish();
    EXPECT_THAT(third.column(kTitle), ElementsAre("a", "b", "c"));
    third.boxes.willPress({IDYES, IDYES});
    third.go();
    EXPECT_EQ(third.finish(), DLG_Complete);
    EXPECT_THAT(third.paneText(), HasSubstr("/a.mp3 (It was not found)"));
    // Saved while a.mp3 is away and after it was left out of a recording. Its entry must still be
    // written, as the opening below expects it.
    third.saveByMenu();
    std::filesystem::rename(kept.host() / "away", kept.host() / "a.mp3");
    third.open(project);
    EXPECT_THAT(third.column(kTitle), ElementsAre("a", "b", "c"));
}

// The system asks to end the session while a song is being added. The launcher says no, but the
// system may go on all the same, so what was in the list before has to be kept by then. The song
// that was on its way is not expected.
TEST(AudioCdProject, IsKeptWhenTheSystemDoesNotWaitForMoreSongs) {
    // The log-off bit of WM_QUERYENDSESSION, which is the sign bit of a 32-bit number, hence
    // INT32_MIN.
    constexpr LPARAM kLogOff = INT32_MIN;
    const TemporaryFolder kept;
    const std::u16string next = makeSong(kept, "b.mp3");
    {
        AudioCd first;
        first.drop({makeSong(kept, "a.mp3")});
        launcher::TaskMgr& tasks = first.launcher.tasks();
        tasks.SetString(launcher::prop::kFilesToAdd, next);
        tasks.NotifyCurrentTask(launcher::prop::kFilesToAdd);
        ASSERT_TRUE(first.ui().GetBool(TPBT_Running));
        EXPECT_FALSE(
            SendMessage(first.launcher.suite().fullFrameWindow(), WM_QUERYENDSESSION, 0, kLogOff));
    }
    AudioCd second;
    second.finish();
    EXPECT_THAT(second.column(kTitle), ElementsAre("a"));
}

}  // namespace
}  // namespace tovan::brantor
