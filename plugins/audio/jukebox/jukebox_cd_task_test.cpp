/*
 * Drives the jukebox task as a user would: songs are made in a temporary folder, dropped on the
 * list and recorded, and the disc image is read back with 7z. Many tests rename, empty, replace or
 * hide files between dropping, saving, opening and recording, then compare the status, the list's
 * columns, the boxes and the playlist on the disc. Answers to boxes are queued before the step
 * that raises them. Where a test records the same list again, it first sends CT_Complete_Done.
 */
#include <sys/stat.h>

#include <fstream>

#include "launcher/frames/full/suite_frame.h"
#include "platform/formats/playlist.h"
#include "platform/system/volumes.h"
#include "platform/testing/sleeping_disk.h"
#include "platform/testing/started_threads.h"
#include "plugins/audio/core/tracks/add_list.h"
#include "plugins/audio/settings/encoder_settings.h"
#include "plugins/audio/testing/music_scene.h"

namespace tovan::brantor {
namespace {

using testing::_;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

struct Jukebox : MusicScene {
    Jukebox() : MusicScene(kJukeboxCDTaskClass) {}

    // Two folders called Live and two files called song.mp3 collide, so the second of each has to
    // get a number on the disc. The picture and the playlist in the first folder are recorded too,
    // but are no songs of the disc's own playlist.
    void dropCollection() {
        makeSong(music, "2020/Live/one.mp3", 4, "One", "Band");
        makeSong(music, "2020/Live/Encore/twö.flac");
        music.write("2020/Live/cover.jpg", "picture");
        music.write("2020/Live/all.m3u", "one.mp3");
        makeSong(music, "2021/Live/three.ogg");
        drop({music.path(u"2020\\Live"), makeSong(music, "song.mp3"), music.path(u"2021\\Live"),
              makeSong(music, "2021/song.mp3")});
    }
    // The switch -so sends the unpacked file to standard output, so nothing has to be cleared away
    // afterwards.
    std::string playlistOnDisc() const {
        return outputOf("7z x -so '" + image() + "' playlist.m3u");
    }
    // Fits only what dropCollection has put into the list, with all its files in place.
    void expectRecordedCollection() {
        go();
        // A failed ASSERT leaves just this method; the test that called it goes on.
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        const std::string disc = " '" + image() + "'";
        const std::string listing = outputOf("7z l" + disc);
        // Rows keep the order of the list. Within a folder, subfolders and songs are sorted
        // together by name, which puts Encore before one.mp3.
        const std::string songs[] = {"Live/Encore/twö.flac", "Live/one.mp3", "song.mp3",
                                     "Live (2)/three.ogg", "song (2).mp3"};
        std::string playlist = "#EXTM3U\r\n";
        for (const std::string& song : songs) {
            // The two blanks before the name and the line break after it pin the match to a whole
            // entry. Otherwise song.mp3 could be found at the end of a longer path.
            EXPECT_THAT(listing, HasSubstr("  " + song + "\n"));
            playlist += song + "\r\n";
        }
        EXPECT_EQ(outputOf("7z x -so" + disc + " playlist.m3u"), playlist);
        // Eight files are the five songs, cover.jpg, all.m3u and the new playlist. The three
        // folders are Live, Live/Encore and Live (2).
        EXPECT_THAT(listing, HasSubstr("8 files, 3 folders"));
    }
};

TEST_F(Jukebox, RecordsFoldersAndAPlaylistOfAllSongs) {
    keep("jukebox-empty");
    dropCollection();
    EXPECT_THAT(column(0), ElementsAre("Live", "song.mp3", "Live (2)", "song (2).mp3"));
    EXPECT_GT(ui().GetLong(TPLT_UsedKB), 100);
    keep("jukebox");
    expectRecordedCollection();
}

TEST_F(Jukebox, PlaysAFolderInTheOrderInWhichAnAudioCdTakesIt) {
    // Numbers are compared by value, in folder names as in file names: 2 comes before 10, and CD 2
    // before CD 10. Folders and songs share one order, so da capo.mp3 comes after all the CD
    // folders.
    const std::string inOrder[] = {"1 Aria.mp3",         "2 Variatio.mp3",  "10 Variatio.mp3",
                                   "CD 1/9 Fuga.mp3",    "CD 2/9 Fuga.mp3", "CD 2/10 Fuga.mp3",
                                   "CD 10/1 Canone.mp3", "da capo.mp3"};
    std::string onDisc = "#EXTM3U\r\n";
    std::vector<std::u16string> paths;
    for (const std::string& song : inOrder) {
        paths.push_back(makeSong(music, "Bach/" + song));
        onDisc += "Bach/" + song + "\r\n";
    }
    const std::u16string album = music.path(u"Bach");
    std::vector<std::u16string> onAudioCd;
    // One expected order is held against three results: what gather yields for an audio CD, the
    // playlist saved from the list, and the playlist on the disc. The first two have full paths,
    // the last has paths within the disc.
    for (const Track& track : gather({{.path = album}}, {file_type::kAll}).tracks)
        onAudioCd.push_back(track.path);
    EXPECT_EQ(onAudioCd, paths);

    drop({album});
    willChoose(music.path(u"list"));
    press(u"saveasplaylist");
    finish();
    EXPECT_EQ(readPlaylist(music.path(u"list.m3u")), paths);
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_EQ(playlistOnDisc(), onDisc);
}

TEST_F(Jukebox, TakesTheRoomThatItsBarShows) {
    constexpr int kSeconds = 30;
    // 30 seconds at 44100 samples of 4 bytes are 5,292,000 bytes, or 5167 KB. The tolerance of a
    // quarter, 1291 KB, leaves room for headers and the disc's own structures, but not for a song
    // counted twice.
    constexpr LONG kSongKB = kSeconds * 44100 * 4 / 1024;
    for (const char* song : {"Band/Live/a.wav", "Band/b.wav"}) makeSong(music, song, kSeconds);
    for (const char* playlist : {"one.m3u", "two.m3u"}) music.write(playlist, "Band/b.wav");
    // The choices overlap. Band already holds b.wav and the folder Live, and both playlists name
    // the same song, so the number of songs can be smaller than the number of rows.
    const struct {
        std::vector<std::u16string_view> chosen;
        int songs;
    } lists[] = {{{u"Band", u"Band\\b.wav"}, 2},
                 {{u"Band", u"Band\\Live"}, 2},
                 {{u"Band\\Live", u"Band\\Live", u"Band\\b.wav"}, 2},
                 {{u"one.m3u", u"two.m3u"}, 1}};
    for (const auto& [chosen, songs] : lists) {
        for (const std::u16string_view each : chosen) drop({music.path(each)});
        // Each choice keeps its row even if another one brings the same song; only the room and
        // the disc have it once.
        EXPECT_EQ(list().itemCount(), std::ssize(chosen));
        const LONG used = ui().GetLong(TPLT_UsedKB);
        EXPECT_NEAR(used, songs * kSongKB, kSongKB / 4);
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_NEAR(used, std::filesystem::file_size(image()) / 1024, kSongKB / 4);
        send(CT_Complete_Done);
        // A saved project lets newproject clear the list without a question, which would otherwise
        // have no answer queued here.
        ASSERT_TRUE(save(music.path(u"a.zembo")));
        press(u"newproject");
    }
}

TEST_F(Jukebox, TellsThatNamesHadToChange) {
    // On the host these are three files, so the test needs a file system that tells upper from
    // lower case. On the disc the names count as equal: the first one keeps its name and the
    // others are numbered with their own spelling.
    drop(
        {makeSong(music, "Hello.mp3"), makeSong(music, "hello.mp3"), makeSong(music, "HELLO.mp3")});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("\n“hello.mp3” was recorded as “hello (2).mp3”\n"
                                      "“HELLO.mp3” was recorded as “HELLO (3).mp3”"));
}

TEST_F(Jukebox, RecordsWhatItsFoldersHoldByThen) {
    dropCollection();
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    // Records and returns the disc's playlist. It also insists that no box came up, because songs
    // that were added to a folder are no reason to ask.
    const auto playlist = [&] {
        go();
        EXPECT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_THAT(boxes.take(), IsEmpty());
        return playlistOnDisc();
    };
    // These songs come after the folder was dropped and the project saved, and one of them in a
    // subfolder that did not exist then.
    makeSong(music, "2021/Live/four.mp3");
    makeSong(music, "2021/Live/Encore/five.mp3");
    EXPECT_THAT(playlist(), HasSubstr("Live (2)/Encore/five.mp3\r\n"
                                      "Live (2)/four.mp3\r\n"
                                      "Live (2)/three.ogg\r\n"));
    open(music.path(u"a.zembo"));
    // Made after the project was opened, so it is on the disc only if the folder is looked at
    // again for the recording.
    makeSong(music, "2020/Live/zero.mp3");
    EXPECT_THAT(playlist(), testing::AllOf(HasSubstr("Live/zero.mp3"), HasSubstr("/four.mp3")));
}

TEST_F(Jukebox, HasEachFileOnceAfterItsProjectWasOpened) {
    dropCollection();
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    press(u"newproject");
    EXPECT_EQ(list().itemCount(), 0);
    open(music.path(u"a.zembo"));
    EXPECT_THAT(toldOnOpening(), IsEmpty());
    // Saving an opened project that nobody has changed must reproduce the file byte for byte. A
    // difference would mean that opening had lost or altered something.
    const std::string project = music.read("a.zembo");
    saveByMenu();
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_EQ(music.read("a.zembo"), project);
    expectRecordedCollection();

    std::filesystem::remove(music.host() / "2020/Live/one.mp3");
    open(music.path(u"a.zembo"));
    // The song is missed although it was never a row of its own: the project remembers what the
    // folder held. The folder stays, so there are still four rows.
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("one.mp3")));
    EXPECT_EQ(list().itemCount(), 4);
}

TEST_F(Jukebox, LetsAMissingSongGoWithoutItsFolder) {
    dropCollection();
    makeSong(music, "2020/Live/two.mp3");
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    std::filesystem::resize_file(music.host() / "2020/Live/one.mp3", 0);
    open(music.path(u"a.zembo"));
    list().setItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    // With a lost song in the selected folder, remove asks about that song first. Cancel changes
    // nothing, so the second press asks the same again; Yes then lets go of the song, while the
    // row of the folder stays.
    boxes.willPress({IDCANCEL, IDYES});
    press(u"remove");
    press(u"remove");
    EXPECT_THAT(boxes.take(), testing::Each(HasSubstr("one.mp3")));
    EXPECT_EQ(list().itemCount(), 4);
    const auto isReady = [this] {
        return comesTo(
            [this] { return ui().GetString(TPST_ActionStatus) == u"4 items ready to record"; });
    };
    // The song that was let go has to stay forgotten in the saved file, or opening it would report
    // one.mp3 once more.
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    open(music.path(u"a.zembo"));
    EXPECT_THAT(toldOnOpening(), IsEmpty());
    EXPECT_TRUE(isReady());
    // A renamed folder is followed, and that must not bring the forgotten song back as a missing
    // one.
    std::filesystem::rename(music.host() / "2020/Live", music.host() / "2020/Concert");
    EXPECT_TRUE(comesTo([this] { return column(0).front() == "Concert"; }));
    EXPECT_TRUE(isReady());
}

TEST_F(Jukebox, AsksOnlyAboutAnOrderThatSomebodyHasMade) {
    const std::vector<std::u16string> songs{makeSong(music, "a.mp3"), makeSong(music, "b.mp3")};
    // Selects all with Ctrl+A and presses Delete in the list, then returns the boxes that this
    // raised. The list needs the keyboard first.
    const auto removeAll = [this] {
        SetFocus(list());
        launcher.desktop.tap('A', {VK_CONTROL});
        launcher.desktop.tap(VK_DELETE);
        return boxes.take();
    };
    drop(songs);
    EXPECT_THAT(removeAll(), IsEmpty());
    EXPECT_EQ(list().itemCount(), 0);

    drop(songs);
    // Moving the second song up gives the order b, a, which would be lost with the list. That is
    // what the box has to name, without speaking of titles, which nobody has edited. The answer No
    // keeps both rows.
    launcher.desktop.click(pointOf(1));
    press(u"moveup");
    boxes.willPress({IDNO});
    EXPECT_THAT(removeAll(), ElementsAre(AllOf(HasSubstr("The order"), Not(HasSubstr("Titles")))));
    EXPECT_THAT(column(0), ElementsAre("b.mp3", "a.mp3"));
}

TEST_F(Jukebox, SaysWhichSongsOfItsProjectTheDiscLacks) {
    dropCollection();
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    const TemporaryFolder disk;
    // Takes two rows away at once, the second Live and the second song.mp3. They go to another
    // temporary folder, not beside their old place, where a renamed folder can be followed.
    std::filesystem::rename(music.host() / "2021", disk.host() / ".away");
    open(music.path(u"a.zembo"));
    // One answer for each recording: No ends the first without a disc, Yes lets the second go on
    // with what is there.
    boxes.willPress({IDNO, IDYES});
    go();
    EXPECT_EQ(finish(), DLG_None);
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), testing::Each(HasSubstr("go on without")));
    EXPECT_THAT(paneText(), StartsWith("2 items were left out."));

    // Once the files are back, the same list records everything again without being opened anew;
    // leaving them out was no lasting change.
    std::filesystem::rename(disk.host() / ".away", music.host() / "2021");
    send(CT_Complete_Done);
    expectRecordedCollection();
}

TEST_F(Jukebox, CallsNoFolderReadyOfWhichNothingIsThere) {
    const auto status = [this](std::u16string_view text) {
        return comesTo([=, this] { return ui().GetString(TPST_ActionStatus) == text; });
    };
    for (const char* name : {"Live/a.mp3", "Live/Encore/b.mp3"}) makeSong(music, name);
    drop({music.path(u"Live")});
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    const TemporaryFolder disk;
    const auto live = music.host() / "Live";
    const auto away = disk.host() / ".away";
    std::filesystem::rename(live, away);
    open(music.path(u"a.zembo"));
    // The folder is a single row, so the status counts one item, although two songs are missing.
    EXPECT_TRUE(status(u"0 ready to record, 1 not found"));
    EXPECT_THAT(column(2), ElementsAre(StartsWith("Not found: ")));

    std::filesystem::rename(away, live);
    EXPECT_TRUE(status(u"1 item ready to record"));
    EXPECT_THAT(column(2), ElementsAre(Not(StartsWith("Not found: "))));

    // The folder is exchanged for an empty one while another task is shown, so the list has to
    // notice it when its own task returns.
    select(kConvertTaskClass);
    std::filesystem::rename(live, away);
    // As the empty place of a disk.
    std::filesystem::create_directory(live);
    launcher.desktop.passTime(3000);
    select(kJukeboxCDTaskClass);
    EXPECT_TRUE(status(u"0 ready to record, 1 empty"));
    // Saved while the folder looks empty. The file must still know the songs from before, so that
    // it opens without a complaint when they are back.
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    std::filesystem::remove(live);
    std::filesystem::rename(away, live);
    open(music.path(u"a.zembo"));
    EXPECT_THAT(toldOnOpening(), IsEmpty());
    EXPECT_TRUE(status(u"1 item ready to record"));
}

// Uses no fixture, because each session needs a scene of its own.
TEST(JukeboxProject, KeepsSongsThatAreOutOfReachOverSessions) {
    const TemporaryFolder kept;
    // Ends each scene with WM_ENDSESSION, as when Windows shuts down, and never saves a project.
    // What the next scene finds in its list must have been kept by the program itself.
    const auto session = [](auto work) {
        MusicScene scene(kJukeboxCDTaskClass);
        scene.finish();
        work(scene);
        SendMessage(scene.launcher.suite().fullFrameWindow(), WM_ENDSESSION, true);
    };
    const auto expectInAPlaylist = [&](MusicScene& scene, const char* songs) {
        // Or the next click passes for the second half of one in the session before.
        scene.launcher.desktop.click(scene.pointOf(0));
        scene.willChoose(kept.path(u"list"));
        scene.press(u"saveasplaylist");
        scene.finish();
        // The expression spans several lines, so it checks the order of the songs as well as their
        // presence.
        EXPECT_THAT(kept.read("list.m3u"), testing::ContainsRegex(songs));
        // Without this, a later call could read the list of an earlier one and pass although
        // nothing was saved.
        std::filesystem::remove(kept.host() / "list.m3u");
    };
    session([&](MusicScene& scene) {
        // The pitch is raised before each song, so they get 600, 700 and 800 and differ in more
        // than their names.
        int pitch = 500;
        for (const char* song : {"Live/a.mp3", "Live/b.mp3", "Far/c.mp3"})
            makeSong(kept, song, 4, "", "", "", pitch += 100);
        scene.drop({kept.path(u"Live"), kept.path(u"Far"), makeSong(kept, "song.mp3")});
    });
    const auto away = kept.host() / ".away";
    std::filesystem::create_directory(away);
    // Three kinds of loss: one song out of a folder that stays, a whole folder, and a song with a
    // row of its own. All land side by side in the hidden folder, since only the last part of the
    // path is kept.
    for (const char* gone : {"Live/b.mp3", "Far", "song.mp3"}) {
        std::filesystem::rename(kept.host() / gone, away / std::filesystem::path(gone).filename());
    }
    session([&](MusicScene& scene) {
        scene.drop({makeSong(kept, "new.mp3")});
        // c.mp3 and song.mp3 are listed even while they are away. The expression says nothing
        // about b.mp3, which may or may not be there.
        expectInAPlaylist(scene, "a.mp3.*c.mp3.*song.mp3.*new.mp3");
    });
    std::filesystem::rename(away / "b.mp3", kept.host() / "Live/b.mp3");
    for (const char* back : {"Far", "song.mp3"}) {
        std::filesystem::rename(away / back, kept.host() / back);
    }
    // With everything back in place, the third session must show all four rows without a question,
    // including the song added while the others were gone.
    session([&](MusicScene& scene) {
        EXPECT_THAT(scene.boxes.take(), IsEmpty());
        EXPECT_THAT(scene.column(0), ElementsAre("Live", "Far", "song.mp3", "new.mp3"));
        expectInAPlaylist(scene, "a.mp3.*b.mp3.*c.mp3.*song.mp3.*new.mp3");
    });
}

TEST_F(Jukebox, HasWhatIsHereWhileADiskKeepsSilent) {
    const TemporaryFolder far;
    const std::string listed = (far.host() / "listed.mp3").native();
    int pitch = 500;
    for (const char* song : {"listed.mp3", "linked.mp3", "Live/a.mp3", "song.mp3"})
        makeSong(far, song, 4, "", "", "", pitch += 100);
    makeSong(music, "Music/here.mp3");
    // The same distant song is reached in two ways, through a playlist inside a folder of music
    // and through a folder that holds nothing but a playlist. The link below leads to the distant
    // disk as well.
    music.write("Music/all.m3u", "here.mp3\n" + listed);
    music.write("Lists/far.m3u", listed);
    std::filesystem::create_symlink(far.host() / "linked.mp3", music.host() / "Music/link.mp3");
    drop({music.path(u"Music"), music.path(u"Lists"), far.path(u"Live"), far.path(u"song.mp3")});
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    const std::string project = music.read("a.zembo");
    {
        // The disk keeps silent as long as this object lives. The end of the block wakes it, so
        // the order of the checks inside and after it matters.
        const SleepingDisk nas(far.host());
        open(music.path(u"a.zembo"));
        EXPECT_THAT(toldOnOpening(), testing::SizeIs(1));
        const auto isAwaited = StartsWith("Its disk does not answer: ");
        // The rows on the distant disk itself are known to wait. Of the playlist's row it can only
        // be said where its song may be.
        EXPECT_THAT(column(2), ElementsAre(_, StartsWith("It may be on "), isAwaited, isAwaited));
        // Waiting for a disk is no edit. The project stays unchanged, and saving it now must write
        // the same bytes, or the unreachable songs could get lost from it.
        EXPECT_FALSE(ui().hasUnsavedProject());
        saveByMenu();
        EXPECT_EQ(music.read("a.zembo"), project);

        boxes.willPress({IDYES});
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_THAT(paneText(), StartsWith("4 items were left out."));
        // here.mp3 is the one song that lies on a disk that answers.
        EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nMusic/here.mp3\r\n");
        send(CT_Complete_Done);
    }
    EXPECT_TRUE(comesTo([&] {
        return ui().GetString(TPST_ActionStatus) == u"4 items ready to record";
    })) << testing::PrintToString(column(2));
    boxes.take();
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
    // After the disk has woken up, the same list records everything without a question. listed.mp3
    // is named by two playlists and still is on the disc once, under Lists.
    EXPECT_EQ(playlistOnDisc(),
              "#EXTM3U\r\nMusic/here.mp3\r\nMusic/link.mp3\r\nLists/listed.mp3\r\n"
              "Live/a.mp3\r\nsong.mp3\r\n");
}

TEST_F(Jukebox, HasASongOfAPlaylistAgainThatIsBack) {
    const TemporaryFolder elsewhere;
    const std::filesystem::path song = toHostPath(makeSong(elsewhere, "listed.mp3"));
    // The playlist holds a full path to another temporary folder, so the song can vanish while the
    // dropped folder itself does not change.
    music.write("Lists/all.m3u", song.native());
    drop({music.path(u"Lists")});
    const auto status = [this](std::u16string_view text) {
        return comesTo([=, this] { return ui().GetString(TPST_ActionStatus) == text; });
    };
    std::filesystem::rename(song, elsewhere.host() / ".away");
    // The folder is still there and merely has no song to offer, so it counts as empty and not as
    // missing.
    EXPECT_TRUE(status(u"0 ready to record, 1 empty"));
    std::filesystem::rename(elsewhere.host() / ".away", song);
    EXPECT_TRUE(status(u"1 item ready to record"));
}

TEST_F(Jukebox, FollowsItsFilesAsTheyGrowShrinkAndGo) {
    constexpr std::uintmax_t kGigabyte = 1 << 30;
    const auto resize = [this](const char* song, std::uintmax_t size) {
        // Growing a file this way usually leaves a hole on Linux, so sizes of many gigabytes take
        // hardly any real room.
        std::filesystem::resize_file(music.host() / song, size);
    };
    // Takes bounds in KB, so 1 << 20 stands for one gigabyte.
    const auto usedBetween = [this](LONG least, LONG most) {
        return comesTo([=, this] {
            const LONG used = ui().GetLong(TPLT_UsedKB);
            return used >= least && used <= most;
        });
    };
    for (const char* song : {"Live/a.mp3", "Live/b.mp3", "Live/c.mp3"}) makeSong(music, song);
    music.write("Live/cover.jpg", "picture");
    drop({music.path(u"Live"), makeSong(music, "song.mp3")});
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    resize("song.mp3", kGigabyte);
    EXPECT_TRUE(comesTo([&] { return column(1).back().starts_with("1.0"); })) << column(1).back();
    resize("Live/a.mp3", 3 * kGigabyte);
    // 3 GB for a.mp3 and 1 GB for song.mp3 make 4 GB, and the small files push the sum a little
    // above the lower bound of 4 << 20 KB.
    EXPECT_TRUE(usedBetween(4 << 20, 5 << 20));
    EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"2 items ready to record");
    EXPECT_FALSE(ui().hasUnsavedProject());

    std::filesystem::remove(music.host() / "Live/a.mp3");
    // Without a.mp3, the 1 GB of song.mp3 is left. The folder still counts as ready, but as
    // incomplete.
    EXPECT_TRUE(usedBetween(1 << 20, 2 << 20));
    EXPECT_TRUE(comesTo(
        [&] { return ui().GetString(TPST_ActionStatus) == u"2 ready to record (1 incomplete)"; }));
    makeSong(music, "song.mp3");
    // Nobody has time to notice that.
    resize("Live/cover.jpg", 100 * kGigabyte);
    go();
    EXPECT_EQ(finish(), DLG_None);
    // The picture has grown to 100 GB just before the recording, so the sizes must be measured
    // again at that moment and not taken from the list.
    EXPECT_THAT(boxes.take(), testing::Contains(HasSubstr("needs 100.0")));
    resize("Live/cover.jpg", 1);
    // Answers the question about a.mp3, which is still missing. The earlier attempt ended before a
    // disc was made.
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("/a.mp3 ("));
    EXPECT_THAT(playlistOnDisc(), "#EXTM3U\r\nLive/b.mp3\r\nLive/c.mp3\r\nsong.mp3\r\n");
}

TEST_F(Jukebox, KeepsASongWhateverBecomesOfTheFolderAroundIt) {
    const auto status = [this](std::u16string_view text) {
        return comesTo([=, this] { return ui().GetString(TPST_ActionStatus) == text; });
    };
    const auto rename = [this](const char* from, const char* to) {
        std::filesystem::rename(music.host() / from, music.host() / to);
    };
    // The index -1 addresses all rows, so this first clears the selection; otherwise rows selected
    // earlier would be removed too.
    const auto removeRow = [this](int row) {
        list().setItemState(-1, 0, LVIS_SELECTED);
        list().setItemState(row, LVIS_SELECTED, LVIS_SELECTED);
        press(u"remove");
    };
    // The sixth character sets the pitch: '1' is 49 and gives 5200, '2' gives 5300, 'm' gives
    // 11200 and '.' gives 4900. No two songs sound alike, so each can be told from the others
    // after a move.
    for (const char* song : {"Bass/1.mp3", "Bass/2.mp3", "late.mp3", "other.mp3"})
        makeSong(music, song, 4, "", "", "", 300 + 100 * song[5]);
    for (const char16_t* name : {u"Bass", u"Bass\\1.mp3", u"late.mp3", u"other.mp3"})
        drop({music.path(name)});
    const char* before = "Bass";
    for (const char* now : {"Bass A", "Bass B"}) {
        // exchange returns the earlier name and stores the new one, so Bass becomes Bass A and
        // then Bass A becomes Bass B. The song with a row of its own has to follow both times.
        rename(std::exchange(before, now), now);
        EXPECT_TRUE(comesTo([&] { return column(2)[1].ends_with(now + std::string("/1.mp3")); }))
            << column(2)[1];
        EXPECT_TRUE(status(u"4 items ready to record"));
    }
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    open(music.path(u"a.zembo"));
    EXPECT_TRUE(status(u"4 items ready to record"));
    // late.mp3 moves into the folder that is also in the list. Its row stays, but says that the
    // song is already there, so that the disc does not get it twice.
    rename("late.mp3", "Bass B/3.mp3");
    EXPECT_TRUE(comesTo([&] { return column(2)[2].starts_with("Already in your list"); }));
    // With the folder's row gone, the two single songs stand for themselves again. 2.mp3 came with
    // the folder alone and goes with it.
    removeRow(0);
    EXPECT_TRUE(status(u"3 items ready to record"));
    EXPECT_THAT(column(0), ElementsAre("1.mp3", "3.mp3", "other.mp3"));
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(playlistOnDisc(), "#EXTM3U\r\n1.mp3\r\n3.mp3\r\nother.mp3\r\n");
}

TEST_F(Jukebox, SaysOfEachSongWhatHasBecomeOfIt) {
    const auto status = [this](std::u16string_view text) {
        return comesTo([=, this] { return ui().GetString(TPST_ActionStatus) == text; });
    };
    // Cuts the file to nothing and sets its time back by an hour, so that it does not look like a
    // file that is still being written.
    const auto empty = [this](const char* song) {
        using namespace std::chrono_literals;
        std::filesystem::resize_file(music.host() / song, 0);
        // By a program that has finished.
        last_write_time(music.host() / song, std::filesystem::file_time_type::clock::now() - 1h);
    };
    for (const char* song : {"Live/a.mp3", "Live/b.mp3"}) makeSong(music, song);
    drop({music.path(u"Live"), makeSong(music, "song.mp3")});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    empty("song.mp3");
    empty("Live/a.mp3");
    // The folder can still offer b.mp3 and is ready but incomplete, whereas the single song has
    // nothing left to play.
    EXPECT_TRUE(status(u"1 ready to record (incomplete), 1 not playable"));
    EXPECT_THAT(column(2), ElementsAre(_, StartsWith("Cannot be played: ")));
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("go on without")));
    EXPECT_THAT(paneText(), AllOf(HasSubstr("/song.mp3 ("), HasSubstr("/a.mp3 (")));
    EXPECT_THAT(playlistOnDisc(), "#EXTM3U\r\nLive/b.mp3\r\n");

    send(CT_Complete_Done);
    // makeSong writes the same music as before under the old names, so both are accepted as the
    // songs that were missed. makeOtherSong would not do here.
    makeSong(music, "song.mp3");
    makeSong(music, "Live/a.mp3");
    EXPECT_TRUE(status(u"2 items ready to record"));
}

TEST_F(Jukebox, TakesNoOtherSongForOneThatHadItsName) {
    const auto status = [this](std::u16string_view text) {
        return comesTo([=, this] { return ui().GetString(TPST_ActionStatus) == text; });
    };
    for (const char* song : {"Live/a.mp3", "Live/b.mp3"}) makeSong(music, song);
    drop({music.path(u"Live"), makeSong(music, "song.mp3")});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    // The names stay and the music changes, in the folder and in the single song. Only the single
    // song counts as changed, because a folder stands for whatever is in it.
    makeOtherSong(music, "Live/a.mp3");
    makeOtherSong(music, "song.mp3");
    EXPECT_TRUE(status(u"1 ready to record, 1 changed"));
    open(music.path(u"mix.zembo"));
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("/song.mp3")));
    EXPECT_TRUE(status(u"1 ready to record, 1 changed"));
    // No declines the changed song, not the recording: the disc is made without it.
    boxes.willPress({IDNO});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("has changed since you added it")));
    EXPECT_THAT(paneText(), AllOf(HasSubstr("/song.mp3 ("), Not(HasSubstr("/a.mp3 ("))));
    EXPECT_THAT(playlistOnDisc(), "#EXTM3U\r\nLive/a.mp3\r\nLive/b.mp3\r\n")
        << "a folder has what is in it";
    send(CT_Complete_Done);
    // The key is queued before the click because an open menu runs its own message loop, and the
    // next line of the test would not be reached in time. The chosen entry makes the changed song
    // acceptable again.
    launcher.desktop.then([this] { launcher.desktop.type(u"u"); });
    launcher.desktop.click(pointOf(1), MouseButton::right);
    EXPECT_TRUE(status(u"2 items ready to record"));
}

TEST_F(Jukebox, SaysOfADeletedSongThatAnotherOneHasItsName) {
    const std::u16string project = music.path(u"mix.zembo");
    drop({makeSong(music, "Monday/REC1.mp3"), makeOtherSong(music, "Friday/REC1.mp3")});
    ASSERT_TRUE(save(project));
    press(u"newproject");
    std::filesystem::remove_all(music.host() / "Monday");
    // The path of the first song now leads to the second one. A check that goes by paths would
    // take both rows for present.
    std::filesystem::rename(music.host() / "Friday", music.host() / "Monday");
    open(project);
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("now has its file name")));
    // The first row must not pick up the file at its own path, since that belongs to the second
    // row, which has followed its song to the new folder.
    EXPECT_THAT(column(2), ElementsAre(StartsWith("Not found, another track has its name: "),
                                       StartsWith("~")));
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("go on without")));
    EXPECT_THAT(paneText(), HasSubstr("/Monday/REC1.mp3 (It was not found. Another track of"));
}

TEST_F(Jukebox, KnowsASongOfItsFoldersByAnotherName) {
    const auto live = music.host() / "Live";
    // Each song gets its path as its title, which makes a.mp3 and b.mp3 different songs and lets a
    // renamed one be recognised.
    for (const char* song : {"Live/a.mp3", "Live/b.mp3"}) makeSong(music, song, 4, song);
    drop({music.path(u"Live")});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    const auto expectOnDisc = [&](const std::string& songs) {
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_THAT(boxes.take(), IsEmpty());
        EXPECT_THAT(paneText(), Not(HasSubstr("left out")));
        EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\n" + songs);
        send(CT_Complete_Done);
    };
    std::filesystem::rename(live / "a.mp3", live / "One.mp3");
    // The renamed song is the one that was known, so nothing is missed. The order ignores case: b
    // comes before One.
    expectOnDisc("Live/b.mp3\r\nLive/One.mp3\r\n");
    open(music.path(u"mix.zembo"));
    EXPECT_THAT(toldOnOpening(), IsEmpty());
    expectOnDisc("Live/b.mp3\r\nLive/One.mp3\r\n");

    // The song is now known by its new name, so deleting it there makes the folder incomplete.
    std::filesystem::remove(live / "One.mp3");
    EXPECT_TRUE(comesTo(
        [&] { return ui().GetString(TPST_ActionStatus) == u"1 ready to record (incomplete)"; }));
}

TEST_F(Jukebox, StillMissesASongOfItsFolderOnceItsProjectWasSaved) {
    const std::u16string project = music.path(u"mix.zembo");
    for (const char* song : {"Live/a.mp3", "Live/b.mp3"}) makeSong(music, song, 4, song);
    drop({music.path(u"Live")});
    ASSERT_TRUE(save(project));
    std::filesystem::remove(music.host() / "Live/b.mp3");
    const auto lacksOne = [this] {
        return comesTo([this] {
            return ui().GetString(TPST_ActionStatus) == u"1 ready to record (incomplete)";
        });
    };
    EXPECT_TRUE(lacksOne());
    // The user declines to do without b.mp3, so it has not been given up. Saving afterwards must
    // not take the present content of the folder for the whole of it.
    boxes.willPress({IDNO});
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("go on without")));
    ASSERT_TRUE(save(project));
    EXPECT_TRUE(lacksOne());
    open(project);
    // The song is still named after the save, because the file has kept it as one that the folder
    // should have.
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("/Live/b.mp3")));
}

TEST_F(Jukebox, CallsRenamedSongsAndFoldersByTheirNewNames) {
    for (const char* song : {"Live/a.mp3", "song.mp3", "More/song.mp3"})
        makeSong(music, song, 4, song);
    makeOtherSong(music, "Mix/Old/b.mp3");
    drop({music.path(u"Live"), music.path(u"song.mp3"), music.path(u"More\\song.mp3"),
          music.path(u"Mix")});
    EXPECT_THAT(column(0), ElementsAre("Live", "song.mp3", "song (2).mp3", "Mix"));
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    // Covers a folder in the list, two songs with rows of their own, and a folder inside a listed
    // one, which shows in the paths on the disc and not in a row.
    for (const auto& [name, now] :
         {std::pair("Live", "Concert"), std::pair("song.mp3", "1.mp3"),
          std::pair("More/song.mp3", "More/2.mp3"), std::pair("Mix/Old", "Mix/New")}) {
        std::filesystem::rename(music.host() / name, music.host() / now);
    }
    const auto hasNewNames = [this] {
        return comesTo([this] {
            // song (2).mp3 had its number only because of the other song.mp3. Once renamed, it is
            // called 2.mp3 without one.
            return column(0) == std::vector<std::string>{"Concert", "1.mp3", "2.mp3", "Mix"};
        });
    };
    EXPECT_TRUE(hasNewNames()) << testing::PrintToString(column(0));
    boxes.willPress({IDNO});
    // The file was last saved before the renaming, so the new names have to be found again from
    // the old ones stored in it.
    EXPECT_TRUE(launcher.suite().fullFrame()->projects().OpenFile(music.path(u"mix.zembo"), false));
    finish();
    EXPECT_TRUE(hasNewNames()) << testing::PrintToString(column(0));
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nConcert/a.mp3\r\n1.mp3\r\n2.mp3\r\nMix/New/b.mp3\r\n");
    EXPECT_THAT(outputOf("7z l '" + image() + "'"), Not(HasSubstr("Mix/Old")));
}

/// Of a folder with two songs, beside one song in the list.
TEST_F(Jukebox, HasWhatAFolderHoldsWhateverHasBecomeOfIt) {
    const auto move = [this](const char* from, const char* to) {
        std::filesystem::create_directories((music.host() / to).parent_path());
        std::filesystem::rename(music.host() / from, music.host() / to);
    };
    // One way in which a folder can change, and what must come of it: the name and place of its
    // row, its part of the disc's playlist, and a text that has to be told.
    struct {
        const char* name;
        std::function<void()> change;
        std::string row;
        std::string path;
        std::string onDisc;
        /// In the words of either way.
        std::string told;
        std::string state{};
    } const cases[] = {
        {"renamed, with new songs",
         [&] {
             move("Ball", "Ball 2");
             makeOtherSong(music, "Ball 2/new.mp3");
         },
         "Ball 2", "/Ball 2", "Ball 2/a.mp3\r\nBall 2/b.mp3\r\nBall 2/new.mp3\r\n", ""},
        {"renamed and refilled",
         [&] {
             move("Ball", "Ball 2");
             // The strings built for each call live until the call is over, so the pointers from
             // c_str stay valid for as long as move needs them.
             for (const char* song : {"a", "b"})
                 move(("Ball 2/" + std::string(song) + ".mp3").c_str(),
                      ("Old/" + std::string(song) + ".mp3").c_str());
             makeOtherSong(music, "Ball 2/new.mp3");
         },
         "Ball 2", "/Ball 2", "Ball 2/new.mp3\r\n", "b.mp3"},
        {"refilled under the same names",
         [&] {
             move("Ball/a.mp3", "Old/a.mp3");
             move("Ball/b.mp3", "Old/b.mp3");
             // Both known songs have left, but others have their names. The folder is recorded as
             // it is, and nothing is told.
             makeOtherSong(music, "Ball/a.mp3");
             makeOtherSong(music, "Ball/b.mp3");
         },
         "Ball", "/Ball", "Ball/a.mp3\r\nBall/b.mp3\r\n", ""},
        {"one taken out", [&] { std::filesystem::remove(music.host() / "Ball/b.mp3"); }, "Ball",
         "/Ball", "Ball/a.mp3\r\n", "b.mp3"},
        {"emptied",
         [&] {
             // The songs go to two different folders, so neither of these is the old one under a
             // new name, and the row stays where it was.
             move("Ball/a.mp3", "Old/a.mp3");
             move("Ball/b.mp3", "Older/b.mp3");
         },
         "Ball", "/Ball", "", "Ball", "Empty: "},
        {"taken apart",
         [&] {
             // Old already holds another song before one of the folder's songs arrives, and Older
             // gets the other one. The row must not move to either of them.
             makeOtherSong(music, "Old/other.mp3");
             move("Ball/a.mp3", "Old/a.mp3");
             move("Ball/b.mp3", "Older/b.mp3");
             std::filesystem::remove(music.host() / "Ball");
         },
         "Ball", "/Ball", "", "Ball", "Not found: "},
    };
    const std::u16string project = music.path(u"mix.zembo");
    // Each case runs twice: once with the change made while the project is open, once while it is
    // closed.
    for (const bool isOpen : {true, false}) {
        for (const auto& each : cases) {
            SCOPED_TRACE(std::string(each.name) + (isOpen ? ", while open" : ", before opening"));
            for (const char* folder : {"Ball", "Ball 2", "Old", "Older"})
                std::filesystem::remove_all(music.host() / folder);
            for (const char* song : {"Ball/a.mp3", "Ball/b.mp3"}) makeSong(music, song, 4, song);
            drop({music.path(u"Ball"), makeSong(music, "song.mp3")});
            ASSERT_TRUE(save(project));
            // With the list cleared first, the change happens unobserved, and opening has to work
            // it out from the saved file.
            if (!isOpen) press(u"newproject");
            each.change();
            if (!isOpen) open(project);
            std::string told =
                testing::PrintToString(isOpen ? std::vector<std::string>() : toldOnOpening());
            // An empty row is named each time.
            const bool isAsked = each.onDisc.empty() || (isOpen && !each.told.empty());
            // A question comes up if the row has nothing for the disc. It also comes up if songs
            // are missed while the project is open; otherwise opening has already told of them.
            if (isAsked) boxes.willPress({IDYES});
            go();
            ASSERT_EQ(finish(), DLG_Complete) << paneText();
            told += paneText() + testing::PrintToString(boxes.take());
            // If a case has nothing to tell, no file name with .mp3 may turn up in the opening
            // report, the result or a box.
            const std::string name = each.told.empty() ? ".mp3" : each.told;
            EXPECT_EQ(told.find(name) == told.npos, each.told.empty()) << told;
            EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\n" + each.onDisc + "song.mp3\r\n");
            EXPECT_EQ(column(0).front(), each.row);
            EXPECT_THAT(column(2).front(), testing::EndsWith(each.path));
            EXPECT_THAT(column(2).front(), StartsWith(each.state));
            send(CT_Complete_Done);
            // The user has agreed to do without the missing songs, so recording a second time must
            // not ask about them again.
            if (isAsked && !each.onDisc.empty()) {
                go();
                ASSERT_EQ(finish(), DLG_Complete) << paneText();
                EXPECT_THAT(boxes.take(), IsEmpty()) << "once is enough";
                send(CT_Complete_Done);
            }
            ASSERT_TRUE(save(project));
            press(u"newproject");
        }
    }
}

// Gives each file under to the time of its counterpart under from. Both trees must have the same
// shape already, as a missing counterpart makes last_write_time throw. The folders themselves keep
// their own times.
void keepTimes(const std::filesystem::path& from, const std::filesystem::path& to) {
    if (!std::filesystem::is_directory(from))
        return std::filesystem::last_write_time(to, std::filesystem::last_write_time(from));
    for (const auto& entry : std::filesystem::directory_iterator(from))
        keepTimes(entry.path(), to / entry.path().filename());
}

TEST_F(Jukebox, HasWhatComesIntoAFolderThatWasMovedToAnotherDisk) {
    const std::u16string project = music.path(u"mix.zembo");
    // As file managers do it: copy, then delete.
    const auto move = [this](const char* from, const char* to) {
        std::filesystem::create_directories((music.host() / to).parent_path());
        // The copies are new files to the file system, so the moved folder cannot be recognised as
        // the same one the way a renamed one might be. Names, content and times are what is left
        // to go by.
        std::filesystem::copy(music.host() / from, music.host() / to,
                              std::filesystem::copy_options::recursive);
        keepTimes(music.host() / from, music.host() / to);
        std::filesystem::remove_all(music.host() / from);
    };
    const auto isIn = [this](const char* folder) {
        return comesTo([=, this] { return column(2).front().ends_with(folder); });
    };
    makeSong(music, "Hits/Summer/a.mp3");
    drop({music.path(u"Hits"), makeSong(music, "song.mp3")});
    ASSERT_TRUE(save(project));
    press(u"newproject");
    move("Hits", "Archive/Hits");
    open(project);
    // Opening says that the folder is gone and names the copy, and the row already shows the
    // copy's place.
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("/Hits (copy: ")));
    EXPECT_TRUE(isIn("/Archive/Hits")) << column(2).front();
    makeOtherSong(music, "Archive/Hits/b.mp3");
    // No turns the copy down: the recording still finishes, but a.mp3 then counts as not found.
    boxes.willPress({IDNO});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_EQ(boxes.take().size(), 1u);
    EXPECT_THAT(paneText(), HasSubstr("/Hits/Summer/a.mp3 (It was not found)"));
    send(CT_Complete_Done);
    move("Archive/Hits", "Party/Hits");
    makeSong(music, "Party/Hits/c.mp3", 4, "", "", "", 700);
    // Yes accepts the folder at its third place. The songs that have joined it on the way, b.mp3
    // and c.mp3, are recorded along with the one from the start.
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("/Party/Hits)")));
    EXPECT_EQ(playlistOnDisc(),
              "#EXTM3U\r\nHits/b.mp3\r\nHits/c.mp3\r\nHits/Summer/a.mp3\r\nsong.mp3\r\n");
    send(CT_Complete_Done);

    // What was sorted into others is no folder that anybody has chosen.
    move("Party/Hits/Summer/a.mp3", "More/a.mp3");
    // rename creates no folders; More is there because the move before this line has made it.
    std::filesystem::rename(music.host() / "Party/Hits/b.mp3", music.host() / "More/b.mp3");
    move("Party/Hits/c.mp3", "More/c.mp3");
    std::filesystem::remove_all(music.host() / "Party");
    // The three songs now lie together in a folder that was never chosen, so the row must not move
    // there. It keeps the last place and says that nothing is found.
    EXPECT_TRUE(comesTo([this] {
        return column(2).front().starts_with("Not found: ") &&
               column(2).front().ends_with("/Party/Hits");
    })) << column(2).front();
}

TEST_F(Jukebox, TakesAFolderThatIsBackRatherThanItsCopy) {
    const auto stick = music.host() / "Stick";
    const auto away = music.host() / ".away";
    makeSong(music, "Stick/Hits/a.mp3");
    std::filesystem::create_directory(music.host() / "Backup");
    // Copies what is inside Stick, since the target exists already, so the second folder is
    // Backup/Hits.
    std::filesystem::copy(stick, music.host() / "Backup", std::filesystem::copy_options::recursive);
    keepTimes(stick, music.host() / "Backup");
    drop({music.path(u"Stick\\Hits")});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    const auto comesToShow = [this](const std::string& start, const std::string& end) {
        return comesTo([=, this] {
            const std::string place = column(2).front();
            return place.starts_with(start) && place.ends_with(end);
        });
    };
    std::filesystem::rename(stick, away);
    // While the stick is away, its copy is offered, but the row says that the folder itself was
    // not found.
    EXPECT_TRUE(comesToShow("Not found, copy: ", "/Backup/Hits")) << column(2).front();
    // With a song more.
    makeOtherSong(music, ".away/Hits/b.mp3");
    std::filesystem::rename(away, stick);
    // The folder is back with a song more than its copy has. It still wins over the copy, which
    // matches what was saved exactly.
    EXPECT_TRUE(comesToShow("~", "/Stick/Hits")) << column(2).front();
    // Going over to the copy and back again leaves no change behind that would have to be saved.
    EXPECT_FALSE(ui().hasUnsavedProject());
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nHits/a.mp3\r\nHits/b.mp3\r\n");
}

/// As a folder that was restored, and a stick of the same name, of which the list knows nothing.
TEST_F(Jukebox, AsksAboutAFolderThatHasThePlaceOfAnother) {
    const std::u16string project = music.path(u"mix.zembo");
    const auto dances = music.host() / "Tanz";
    for (const char* song : {"21.mp3", "22.mp3"})
        makeSong(music, std::string("Tanz/Foxtrott/") + song);
    drop({music.path(u"Tanz\\Foxtrott"), makeSong(music, "song.mp3")});
    ASSERT_TRUE(save(project));
    press(u"newproject");
    // The earlier folder gets a hidden name, and another folder comes to its place. That one
    // shares the file name 21.mp3 but none of the music.
    std::filesystem::rename(dances, music.host() / ".before");
    for (const char* song : {"21.mp3", "23.mp3"})
        makeOtherSong(music, std::string("Tanz/Foxtrott/") + song);
    open(project);
    // The line break right after the folder's path makes sure that the folder is named itself, not
    // one of its songs.
    const auto isAboutFolder =
        AllOf(HasSubstr("has changed since you added it"), HasSubstr("/Tanz/Foxtrott\r\n"));
    EXPECT_THAT(toldOnOpening(), ElementsAre(isAboutFolder));
    EXPECT_THAT(column(2).front(), StartsWith("Replaced or edited: "));
    EXPECT_FALSE(ui().hasUnsavedProject());
    // No leaves the folder out and still records the rest. The question is not settled by that, so
    // it returns with the next recording.
    boxes.willPress({IDNO});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(isAboutFolder));
    EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nsong.mp3\r\n") << "nobody gets another one's songs";
    EXPECT_THAT(paneText(), AllOf(HasSubstr("/Tanz/Foxtrott ("), Not(HasSubstr("not found"))));
    send(CT_Complete_Done);
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(isAboutFolder));
    EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nFoxtrott/21.mp3\r\nFoxtrott/23.mp3\r\nsong.mp3\r\n");
    send(CT_Complete_Done);
    // Yes has accepted the folder as it now is. Saving makes its present songs the known ones, so
    // opening raises nothing.
    ASSERT_TRUE(save(project));
    open(project);
    EXPECT_THAT(toldOnOpening(), IsEmpty()) << "once is enough";
}

TEST_F(Jukebox, AsksWhichOfTwoFoldersIsMeantUntilThatIsSettled) {
    const std::u16string project = music.path(u"mix.zembo");
    const TemporaryFolder disk;
    const auto away = disk.host() / ".away";
    for (const char* song : {"Live/a.mp3", "Live/b.mp3"}) makeSong(music, song, 4, song);
    drop({music.path(u"Live")});
    // The known folder goes out of reach, and a folder of the same name with another song comes to
    // its place.
    std::filesystem::rename(music.host() / "Live", away);
    makeOtherSong(music, "Live/c.mp3");
    EXPECT_TRUE(comesTo(
        [this] { return ui().GetString(TPST_ActionStatus) == u"1 ready to record (incomplete)"; }));
    ASSERT_TRUE(save(project));
    open(project);
    EXPECT_THAT(toldOnOpening(), ElementsAre(AllOf(HasSubstr("/a.mp3"), HasSubstr("/b.mp3"))));
    // No answer is queued, so the box ends without consent, and nothing is recorded.
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Another folder has taken the place")));

    ASSERT_TRUE(save(project));
    // Now the known folder lies beside the one that took its place, and the list can offer it by
    // name.
    std::filesystem::rename(away, music.host() / "Live before");
    open(project);
    EXPECT_THAT(toldOnOpening(), IsEmpty());
    // No turns down the folder at the old place. The one with the known songs is recorded instead,
    // and the row takes its name.
    boxes.willPress({IDNO});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("/Live before)")));
    EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nLive before/a.mp3\r\nLive before/b.mp3\r\n");
    EXPECT_THAT(column(0), ElementsAre("Live before"));
}

TEST_F(Jukebox, HasTheFolderThatIsBackBehindTheQuestionWhateverTheAnswer) {
    const auto live = music.host() / "Live";
    const auto before = music.host() / "Live before";
    for (const char* song : {"Live/a.mp3", "Live/b.mp3"}) makeSong(music, song, 4, song);
    drop({music.path(u"Live")});
    const auto rows = column(2);
    for (const int answer : {IDYES, IDNO}) {
        std::filesystem::rename(live, before);
        for (const char* song : {"Live/a.mp3", "Live/b.mp3"}) makeOtherSong(music, song);
        // The handler runs while the question is open. It puts the known folder back in its place
        // before it answers, so the question has lost its point by the time the answer arrives.
        boxes.will([&](HWND box) {
            std::filesystem::remove_all(live);
            std::filesystem::rename(before, live);
            PostMessage(box, WM_COMMAND, answer);
        });
        go();
        // The result is kept for later so that the box is checked even if the recording has
        // failed.
        const LONG end = finish();
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("/Live before)")));
        ASSERT_EQ(end, DLG_Complete) << paneText();
        // Neither Yes nor No may leave a trace: the row has its old place and the disc gets the
        // known songs.
        EXPECT_EQ(column(2), rows);
        EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nLive/a.mp3\r\nLive/b.mp3\r\n");
        send(CT_Complete_Done);
    }
}

/// As they come from the members of a choir.
TEST_F(Jukebox, HasOfTwoSticksOfOneNameTheFolderOfTheOneThatIsThere) {
    const auto stick = music.host() / "Sticks/NO NAME";
    // Puts the present stick away under the first name and brings the one with the second name to
    // its place. With no second name the place stays empty.
    const auto exchange = [&](const char* before, const char* now) {
        std::filesystem::rename(stick, music.host() / before);
        if (*now) std::filesystem::rename(music.host() / now, stick);
    };
    const std::u16string choir = music.path(u"Sticks\\NO NAME\\Choir");
    for (const char* song : {"1.mp3", "2.mp3"})
        makeSong(music, std::string("Sticks/NO NAME/Choir/") + song);
    drop({choir});
    exchange(".anna", "");
    for (const char* song : {"1.mp3", "2.mp3", "3.mp3"})
        makeSong(music, std::string("Sticks/NO NAME/Choir/") + song, 4, "", "", "", 700);
    // The same path is dropped twice, each time with another stick behind it. The list has to keep
    // two rows that differ in nothing but the music they stand for.
    drop({choir});
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    // Expects that the stick in place is recorded and that a song of the other one is reported as
    // missing.
    const auto expectRecorded = [&](const std::string& songs, const std::string& missing) {
        boxes.willPress({IDYES});
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\n" + songs);
        EXPECT_THAT(paneText(), HasSubstr(missing + " (It was not found)"));
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("go on without")));
        send(CT_Complete_Done);
    };
    const std::string bernds = "Choir (2)/1.mp3\r\nChoir (2)/2.mp3\r\nChoir (2)/3.mp3\r\n";
    // The second stick is in place. Its folder has the number (2) because the first row holds the
    // plain name, even while that one is away.
    expectRecorded(bernds, "/Choir/2.mp3");
    EXPECT_THAT(column(2), ElementsAre(StartsWith("Not found: "), StartsWith("~")));
    // With the sticks exchanged, the two rows change parts. The missing song is now 3.mp3, which
    // exists on the second stick alone.
    exchange(".bernd", ".anna");
    expectRecorded("Choir/1.mp3\r\nChoir/2.mp3\r\n", "/Choir/3.mp3");
    EXPECT_THAT(column(2), ElementsAre(StartsWith("~"), StartsWith("Not found: ")));
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    press(u"newproject");
    exchange(".anna", ".bernd");
    open(music.path(u"mix.zembo"));
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("but stay in your project")));
    expectRecorded(bernds, "/Choir/2.mp3");

    // Nothing tells whether such a folder was exchanged or made anew.
    press(u"newproject");
    drop({music.path(u"Sticks\\NO NAME")});
    exchange(".bernd", ".anna");
    // The first round has two boxes to answer, about the exchanged folder and about a missing
    // song. In the second round the folder is known, and the question about it must not return.
    for (const bool isKnown : {false, true}) {
        // Besides, a song has left it.
        if (!isKnown) boxes.willPress({IDOK, IDYES});
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        const std::string asked = testing::PrintToString(boxes.take());
        EXPECT_EQ(asked.find("Another folder has taken") == asked.npos, isKnown) << asked;
        send(CT_Complete_Done);
    }
}

TEST_F(Jukebox, HasTheMusicThatHasComeWithItsProject) {
    makeSong(music, "Fest/Ball/a.mp3");
    drop({music.path(u"Fest\\Ball")});
    ASSERT_TRUE(save(music.path(u"Fest\\mix.zembo")));
    press(u"newproject");
    std::filesystem::create_directory(music.host() / "Stick");
    std::filesystem::copy(music.host() / "Fest", music.host() / "Stick/Fest",
                          std::filesystem::copy_options::recursive);
    // Each of the two folders gets a song that the other lacks, so the playlist shows which of
    // them was recorded.
    makeOtherSong(music, "Fest/Ball/old.mp3");
    makeOtherSong(music, "Stick/Fest/Ball/new.mp3");
    open(music.path(u"Stick\\Fest\\mix.zembo"));
    EXPECT_THAT(toldOnOpening(), IsEmpty());
    // The original folder is still where the project was first saved, yet the one beside the
    // opened project is taken.
    EXPECT_THAT(column(2), ElementsAre(testing::EndsWith("/Stick/Fest/Ball")));
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty());
    EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nBall/a.mp3\r\nBall/new.mp3\r\n");
}

TEST_F(Jukebox, StaysInTheFolderThatWasRenamedWithItsProject) {
    const auto areIn = [this](const std::string& folder) {
        return comesTo([=, this] {
            const auto places = column(2);
            return places.front().ends_with('/' + folder + "/Ball") &&
                   places.back().ends_with('/' + folder + "/b.mp3");
        });
    };
    makeSong(music, "Fest/Ball/a.mp3");
    drop({music.path(u"Fest\\Ball"), makeSong(music, "Fest/b.mp3")});
    ASSERT_TRUE(save(music.path(u"Fest\\mix.zembo")));
    // The project file moves along with its music, so both rows must be found under the new name
    // of the folder around them.
    std::filesystem::rename(music.host() / "Fest", music.host() / "Fest 2026");
    EXPECT_TRUE(areIn("Fest 2026"));
    const std::u16string project = music.path(u"Fest 2026\\mix.zembo");
    ASSERT_TRUE(save(project));
    // A backup comes to the old place.
    makeOtherSong(music, "Fest/Ball/a.mp3");
    makeOtherSong(music, "Fest/b.mp3");
    launcher.desktop.passTime(5000);
    settle();
    EXPECT_TRUE(areIn("Fest 2026")) << testing::PrintToString(column(2));
    press(u"newproject");
    open(project);
    EXPECT_THAT(toldOnOpening(), IsEmpty());
    EXPECT_TRUE(areIn("Fest 2026")) << testing::PrintToString(column(2));
}

TEST_F(Jukebox, AsksOnceWhetherTheMusicInABackupIsMeant) {
    makeSong(music, "Party/Ball/a.mp3");
    drop({music.path(u"Party\\Ball"), makeSong(music, "Party/b.mp3")});
    ASSERT_TRUE(save(music.path(u"Party\\mix.zembo")));
    press(u"newproject");
    std::filesystem::create_directory(music.host() / "Backup");
    std::filesystem::copy(music.host() / "Party", music.host() / "Backup/Party",
                          std::filesystem::copy_options::recursive);
    // The music at the old place is replaced, so it differs from the copy beside the project, and
    // either could be meant.
    for (const char* song : {"Party/Ball/a.mp3", "Party/b.mp3"}) makeOtherSong(music, song);
    const std::u16string project = music.path(u"Backup\\Party\\mix.zembo");
    willChoose(project);
    // Instead of an answer, the handler cancels the opening itself while the question stands. The
    // list then has to stay empty.
    boxes.will([this](HWND) {
        EXPECT_TRUE(comesTo([this] { return pane() == DLG_Progress; }));
        settle();
        click(u"actionCancel.btn");
    });
    SendMessage(frame(), WM_COMMAND, launcher::menu::kOpen);
    finish();
    EXPECT_THAT(column(2), IsEmpty()) << "nobody has answered";
    boxes.take();

    const auto expectFilesIn = [this](const char* folder) {
        // Starts with the name of the temporary folder, because an ending of /Party/Ball alone
        // would also fit /Backup/Party/Ball.
        const std::string top = music.host().filename().native() + folder;
        EXPECT_THAT(column(2), ElementsAre(testing::EndsWith(top + "/Ball"),
                                           testing::EndsWith(top + "/b.mp3")));
    };
    const struct {
        int answer;
        const char* folder;
    } cases[] = {{IDYES, "/Backup/Party"}, {IDNO, "/Party"}};
    for (const auto& [answer, folder] : cases) {
        // The round before leaves an unsaved project, and newproject asks about that. No throws it
        // away, so that the next round starts afresh.
        if (ui().hasUnsavedProject()) boxes.willPress({IDNO});
        press(u"newproject");
        boxes.take();
        willChoose(project);
        boxes.will([this, answer](HWND box) {
            settle();
            keep("jukebox-other-music", box);
            PostMessage(box, WM_COMMAND, answer);
        });
        SendMessage(frame(), WM_COMMAND, launcher::menu::kOpen);
        finish();
        EXPECT_THAT(boxes.take(),
                    ElementsAre(_, AllOf(HasSubstr("project: ~"), HasSubstr("/Backup/Party\r"),
                                         HasSubstr("/Party\r\n\r\n"))));
        expectFilesIn(folder);
        // The answer belongs to the project and is not yet in its file. Once it is saved, opening
        // must not ask again.
        EXPECT_TRUE(ui().hasUnsavedProject());
    }
    ASSERT_TRUE(save(project));
    open(project);
    EXPECT_THAT(toldOnOpening(), IsEmpty());
    expectFilesIn("/Party");
}

TEST_F(Jukebox, HasThisWeeksFolderAndNoSongTwice) {
    const auto move = [this](const char* from, const char* to) {
        std::filesystem::create_directories((music.host() / to).parent_path());
        std::filesystem::rename(music.host() / from, music.host() / to);
    };
    const auto hasRows = [this](const std::string& week, const std::string& more) {
        const auto asExpected = [&] {
            return column(0).front() == week && column(2).back().starts_with(more);
        };
        EXPECT_TRUE(comesTo(asExpected)) << testing::PrintToString(column(2));
    };
    makeSong(music, "Week/old.mp3");
    makeSong(music, "More/b.mp3", 4, "", "", "", 700);
    drop({music.path(u"Week"), music.path(u"More")});
    // The folder is renamed into an archive, and its row follows under the new name 52. The
    // project is saved in that state.
    move("Week", "Archive/52");
    hasRows("52", "~/");
    ASSERT_TRUE(save(music.path(u"mix.zembo")));
    press(u"newproject");
    // A new folder takes the old name while the project is closed. On opening, the row goes back
    // to Week and names the song that is no longer in it.
    makeOtherSong(music, "Week/new.mp3");
    open(music.path(u"mix.zembo"));
    EXPECT_THAT(toldOnOpening(), ElementsAre(HasSubstr("old.mp3")));
    hasRows("Week", "~/");
    ASSERT_TRUE(save(music.path(u"mix.zembo")));

    // The one song of the second row moves into the folder of the first. The second row then has
    // nothing of its own, so the status counts a single item.
    move("More/b.mp3", "Week/b.mp3");
    std::filesystem::remove(music.host() / "More");
    const char* const inWeek = "Already in your list, in ";
    hasRows("Week", inWeek);
    for (const bool isOpenedAnew : {false, true}) {
        if (isOpenedAnew) {
            EXPECT_FALSE(ui().hasUnsavedProject());
            open(music.path(u"mix.zembo"));
            EXPECT_THAT(toldOnOpening(), IsEmpty());
            hasRows("Week", inWeek);
        }
        EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"1 item ready to record");
        // The first recording still has to ask about the archived folder. The second one follows a
        // save and a fresh opening, and by then that is settled.
        if (!isOpenedAnew) boxes.willPress({IDYES});
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_THAT(paneText(), Not(HasSubstr("left out")));
        const std::string asked = testing::PrintToString(boxes.take());
        EXPECT_EQ(asked.find("Archive/52") == asked.npos, isOpenedAnew) << asked;
        ASSERT_TRUE(save(music.path(u"mix.zembo")));
        EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nWeek/b.mp3\r\nWeek/new.mp3\r\n");
        send(CT_Complete_Done);
    }
    // As soon as its own folder exists again, the second row shows its place as before.
    makeSong(music, "More/c.mp3");
    hasRows("Week", "~/");
}

TEST_F(Jukebox, HasWhatComesIntoItsFolders) {
    makeSong(music, "Live/song.mp3");
    drop({music.path(u"Live")});
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    const LONG used = ui().GetLong(TPLT_UsedKB);
    // Differs from the first song in case alone. The host keeps both, and the disc has to as well.
    makeSong(music, "Live/Song.mp3", 30);
    makeSong(music, "Live/Encore/One/last.mp3", 30);
    EXPECT_TRUE(comesTo([&] { return ui().GetLong(TPLT_UsedKB) > used + 700; }));
    EXPECT_FALSE(ui().hasUnsavedProject()) << "it would have them anyway";

    // As a picture that gets its name in the end.
    const LONG before = ui().GetLong(TPLT_UsedKB);
    std::filesystem::resize_file(music.write("Live/new.jpg"), 1 << 30);
    // The picture has 1 << 30 bytes, which is 1 << 20 KB. Half of that is enough to show that the
    // bar has noticed it.
    EXPECT_TRUE(comesTo([&] { return ui().GetLong(TPLT_UsedKB) > before + (1 << 19); }));
    std::filesystem::remove(music.host() / "Live/new.jpg");
    // After the picture has gone, the sum must be exactly the earlier one, or some of its size
    // would have stuck.
    EXPECT_TRUE(comesTo([&] { return ui().GetLong(TPLT_UsedKB) == before; }));
    EXPECT_EQ(ui().GetString(TPST_ActionStatus), u"1 item ready to record");
    // Nobody has time to notice that one.
    makeSong(music, "Live/latest.mp3");
    willChoose(music.path(u"list"));
    press(u"saveasplaylist");
    finish();
    // Saving a playlist reads the folders again too, since latest.mp3 was made just before it.
    EXPECT_THAT(music.read("list.m3u"),
                AllOf(HasSubstr("Live/song.mp3"), HasSubstr("Live/Song.mp3"),
                      HasSubstr("Live/Encore/One/last.mp3"), HasSubstr("Live/latest.mp3")));
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), Not(HasSubstr("left out")));
    // Four songs and the playlist make five files; Live, Encore and One are the three folders.
    EXPECT_THAT(outputOf("7z l '" + image() + "'"), HasSubstr("5 files, 3 folders"));
}

TEST_F(Jukebox, MissesNothingBehindALinkToAFolderThatItHas) {
    makeSong(music, "Live/a.mp3");
    makeSong(music, "Best/b.mp3");
    // The link's target is relative to the folder that holds the link, so it leads to the Best
    // beside Live.
    std::filesystem::create_directory_symlink("../Best", music.host() / "Live/best");
    drop({music.path(u"Live"), music.path(u"Best")});
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("links to another folder")));
    ASSERT_TRUE(save(music.path(u"a.zembo")));
    open(music.path(u"a.zembo"));
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    // Dropping has already warned about the link. The result does not name it, because what lies
    // behind it is in the list as a row of its own.
    EXPECT_THAT(paneText(), Not(HasSubstr("left out")));

    send(CT_Complete_Done);
    list().setItemState(-1, 0, LVIS_SELECTED);
    // Without the row for Best, nothing else brings b.mp3 to the disc, so the link now has to be
    // named in the result.
    list().setItemState(1, LVIS_SELECTED, LVIS_SELECTED);
    press(u"remove");
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("/best (This links to another folder"));
}

TEST_F(Jukebox, SaysWhichDiscImagesOfAFolderStayBehind) {
    makeSong(music, "Live/song.mp3");
    for (const char* file : {"Live/All.bin", "Live/All.cue", "Live/film.iso"})
        music.write(file, "content");
    // Looks at the box while it is open and then closes it. The files it speaks of are not asked
    // about again when the disc is recorded.
    boxes.will([this](HWND box) {
        settle();
        keep("jukebox-images", box);
        PostMessage(box, WM_CLOSE);
    });
    drop({music.path(u"Live")});
    EXPECT_THAT(boxes.take(), ElementsAre("These files were not added."));
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), IsEmpty()) << "once is enough";
    // The song and the playlist are the two files. The blank before the 2 keeps numbers such as 12
    // from matching.
    EXPECT_THAT(outputOf("7z l '" + image() + "'"), HasSubstr(" 2 files, 1 folder"));
}

TEST_F(Jukebox, HasNothingOfAFolderThatIsLeftOut) {
    const auto isReady = [this](std::u16string_view text) {
        return comesTo([=, this] { return ui().GetString(TPST_ActionStatus) == text; });
    };
    makeSong(music, "Party/a.mp3");
    // 3 << 20 bytes are 3072 KB, so the bar has to fall by more than 3000 KB when the folder no
    // longer counts.
    music.write("Party/Beach.jpg", std::string(3 << 20, 'x'));
    music.write("Party/.key", "secret");
    drop({music.path(u"Party"), makeSong(music, "song.mp3")});
    const LONG used = ui().GetLong(TPLT_UsedKB);
    const auto song = music.host() / "Party/a.mp3";
    std::filesystem::rename(song, music.host() / ".a");
    std::filesystem::remove(music.host() / ".a");
    // The picture alone does not make the folder worth recording: without music it counts as
    // empty, and none of it reaches the disc.
    ASSERT_TRUE(isReady(u"1 ready to record, 1 empty"));
    EXPECT_LT(ui().GetLong(TPLT_UsedKB), used - 3000) << "what is left out takes no room";
    boxes.willPress({IDYES});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("/Party (The folder holds no music"));
    const std::string listing = outputOf("7z l '" + image() + "'");
    EXPECT_THAT(listing, AllOf(HasSubstr("song.mp3"), Not(HasSubstr("Party"))));

    send(CT_Complete_Done);
    // One new song is enough to bring the folder back, and the picture with it. The file with a
    // leading dot stays off the disc in any case.
    makeSong(music, "Party/b.mp3");
    ASSERT_TRUE(isReady(u"2 items ready to record"));
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(
        outputOf("7z l '" + image() + "'"),
        AllOf(HasSubstr("Party/b.mp3"), HasSubstr("Party/Beach.jpg"), Not(HasSubstr(".key"))));
}

TEST_F(Jukebox, LosesNothingOfALargeFolderAndFollowsNoLinkInIt) {
    const std::string song = toHostPath(makeSong(music, "All/live/song.mp3"));
    makeSong(music, "All/Live/Song.mp3");
    // Hard links give 600 more names to one and the same file. Each name has to reach the disc, so
    // files must not be dropped just because they share their content.
    for (int number = 0; number < 600; ++number) {
        std::filesystem::create_hard_link(song,
                                          music.host() / "All" / (std::to_string(number) + ".mp3"));
    }
    // The link leads to the folder above All, so following it would go round in circles.
    std::filesystem::create_directory_symlink(music.host(), music.host() / "All/circle");
    drop({music.path(u"All")});
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("circle")));
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    // With the playlist.
    EXPECT_THAT(outputOf("7z l '" + image() + "'"), HasSubstr("603 files"));

    // The user knows of the first link.
    std::filesystem::create_symlink("gone.mp3", music.host() / "All/late.mp3");
    // The new link leads nowhere and came after the folder was added, so the user is asked about
    // it, unlike about the first one.
    boxes.willPress({IDYES});
    send(CT_Complete_Done);
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(paneText(), HasSubstr("/late.mp3 ("));
}

TEST_F(Jukebox, TakesAWholeDiskUnderItsName) {
    makeSong(music, "one.mp3");
    // The label has a colon, which Windows does not allow in file names, so the row gets the name
    // without it.
    const char16_t letter =
        attachVolume({.type = DRIVE_CDROM, .folder = music.host(), .label = u"Road: songs"});
    drop({fromHostPath(music.host().native())});
    EXPECT_THAT(column(0), ElementsAre("Road songs"));
    detachVolume(letter);
}

TEST_F(Jukebox, AsksBeforeItRecordsSongsThatNothingCanPlay) {
    makeSong(music, "Live/whole.mp3");
    const std::string download = toHostPath(makeSong(music, "Live/download.mp3"));
    // Half a file, as after a download that broke off. The next song keeps its length but has 900
    // bytes overwritten in the middle.
    std::filesystem::resize_file(download, std::filesystem::file_size(download) / 2);
    makeSong(music, "Live/scratched.mp3");
    std::string scratched = music.read("Live/scratched.mp3");
    scratched.replace(scratched.size() / 2, 900, 900, 'x');
    music.write("Live/scratched.mp3", scratched);
    music.write("Encore/download.mp3", music.read("Live/download.mp3"));
    music.write("Live/cover.jpg", "picture");
    music.write("Live/empty.mp3");
    const std::string page = music.write("What?.flac", "<html>Not found</html>");
    drop({music.path(u"Live"), music.path(u"Encore"), fromHostPath(page)});
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("empty.mp3")));
    // The same file gets a row of its own although its folder is in the list. The question must
    // still name it once, which the last matcher below checks.
    drop({fromHostPath(download)});
    EXPECT_THAT(column(0), ElementsAre("Live", "Encore", "What?.flac", "download.mp3"));

    // The first attempt has no consent and must not bring forth a new image, so the name of the
    // image is compared before and after.
    const std::string before = image();
    go();
    EXPECT_EQ(finish(), DLG_None);
    // Two have one name, so only their folders tell them apart.
    EXPECT_THAT(boxes.take(),
                ElementsAre(AllOf(HasSubstr("/Live/download.mp3\n"), HasSubstr("/scratched.mp3\n"),
                                  HasSubstr("/Encore/download.mp3\n"), HasSubstr("/What?.flac"),
                                  Not(testing::ContainsRegex("/Live/download.*/Live/download")))));
    EXPECT_EQ(image(), before);

    boxes.will([&](HWND box) {
        settle();
        keep("jukebox-damaged", box);
        PostMessage(box, WM_COMMAND, IDOK);
    });
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    keep("jukebox-damaged-recorded");
    EXPECT_THAT(paneText(), HasSubstr("/Encore/download.mp3\n"));
    EXPECT_THAT(paneText(), HasSubstr("/Live/download.mp3\n"));
    // After consent the file is recorded as it is, even though it is a web page and no music at
    // all.
    EXPECT_EQ(outputOf("7z x -so '" + image() + "' What?.flac"), "<html>Not found</html>");
}

TEST_F(Jukebox, TakesNothingForWholeThatHasChangedBehindAQuestion) {
    for (const char* name : {"1.mp3", "2.mp3", "3.mp3", "4.mp3", "5.mp3"})
        makeSong(music, std::string("Live/") + name);
    const auto cut = [this](const char* song) {
        const auto file = music.host() / "Live" / song;
        std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
    };
    // Queues a handler that changes files while its box is open and then presses the button. The
    // handlers are used up in the order in which they were queued.
    const auto answers = [this](int button, std::function<void()> meanwhile) {
        boxes.will([=](HWND box) {
            meanwhile();
            PostMessage(box, WM_COMMAND, button);
        });
    };
    drop({music.path(u"Live")});
    cut("5.mp3");
    // The first box names 5.mp3, and 2.mp3 breaks behind it. The second names 2.mp3, and 3.mp3
    // vanishes behind it. The third asks about going on without that one, and 4.mp3 breaks behind
    // it. The fourth names 4.mp3 alone, since the others have been answered.
    answers(IDOK, [=] { cut("2.mp3"); });
    answers(IDOK, [this] {
        std::filesystem::remove(music.host() / "Live/3.mp3");
        makeSong(music, "Live/new.mp3");
    });
    answers(IDYES, [=] { cut("4.mp3"); });
    answers(IDOK, [] {});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_THAT(boxes.take(), ElementsAre(AllOf(HasSubstr("/5.mp3"), Not(HasSubstr("/2.mp3"))),
                                          AllOf(HasSubstr("/2.mp3"), Not(HasSubstr("/5.mp3"))),
                                          HasSubstr("go on without"),
                                          AllOf(HasSubstr("/4.mp3"), Not(HasSubstr("/2.mp3")))));
    EXPECT_THAT(paneText(), AllOf(HasSubstr("/2.mp3"), HasSubstr("/3.mp3 (It was not found)"),
                                  HasSubstr("/4.mp3"), HasSubstr("/5.mp3")));
    // 3.mp3 is gone and new.mp3 has taken part, although both happened while a question was open.
    // The damaged songs are recorded because the user agreed.
    EXPECT_EQ(playlistOnDisc(),
              "#EXTM3U\r\nLive/1.mp3\r\nLive/2.mp3\r\nLive/4.mp3\r\nLive/5.mp3\r\n"
              "Live/new.mp3\r\n");
}

TEST_F(Jukebox, LeavesOutAllThatItsDiskDoesNotGiveBeforeThatSpoilsTheDisc) {
    // A song with its own row, a song inside a folder, and a picture beside it: all three have to
    // be tried before the recording, not just the music.
    const char* const lost[] = {"lost.mp3", "Live/lost.wav", "Live/cover.jpg"};
    makeSong(music, "Live/whole.mp3");
    for (const char* name : lost) music.write(name, "whole by now");
    drop({music.path(u"Live"), music.path(u"lost.mp3")});
    for (const char* name : lost) {
        std::filesystem::remove(music.host() / name);
        // Whoever reads it gets an input/output error.
        std::filesystem::create_symlink("/proc/self/mem", music.host() / name);
    }
    EXPECT_THAT(column(0), ElementsAre("Live", "lost.mp3"));
    std::vector<std::string> reasons;
    const auto answer = [&](int button) {
        // The box shows its reasons in the second column of a list. The handler looks through the
        // child windows for that list and collects them before it presses the button.
        boxes.will([&, button](HWND box) {
            reasons.clear();
            for (HWND child = GetFirstChild(box); child; child = GetNextSibling(child)) {
                const ListView files(child);
                if (GetClassName(child) != u"SysListView32") continue;
                for (int row = 0; row < files.itemCount(); ++row)
                    reasons.push_back(toUtf8(files.itemText(row, 1)));
            }
            keep("jukebox-unreadable", box);
            PostMessage(box, WM_COMMAND, button);
        });
        go();
        return finish();
    };
    const auto threeOfABadDisk = testing::AllOf(
        testing::SizeIs(3), testing::Each("It cannot be read to its end: its disk may be failing"));
    // No ends the attempt, and the single song's row then shows that it cannot be read.
    EXPECT_EQ(answer(IDNO), DLG_None);
    EXPECT_THAT(reasons, threeOfABadDisk);
    EXPECT_THAT(column(2), ElementsAre(_, StartsWith("Cannot be read: ")));

    ASSERT_EQ(answer(IDYES), DLG_Complete) << paneText();
    EXPECT_THAT(reasons, threeOfABadDisk);
    EXPECT_THAT(paneText(), HasSubstr("/lost.wav (It cannot be read to its end"));
    EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nLive/whole.mp3\r\n");

    send(CT_Complete_Done);
    list().setItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    // Removing the folder's row asks about its unreadable files. Yes gives these up, so the next
    // recording has one reason left, that of lost.mp3.
    boxes.willPress({IDYES});
    press(u"remove");
    launcher.desktop.passTime(3000);
    ASSERT_EQ(answer(IDYES), DLG_Complete) << paneText();
    EXPECT_THAT(reasons, testing::SizeIs(1)) << "its user does without those of the folder";
}

TEST_F(Jukebox, NamesWhatItCouldNeverReadAfterEachRecording) {
    makeSong(music, "Live/a.mp3");
    // The link leads nowhere from the start, so dropping the folder already tells of it. The
    // recordings below do not ask again but still list it in their results.
    std::filesystem::create_symlink("nowhere", music.host() / "Live/lost.mp3");
    drop({music.path(u"Live")});
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("/lost.mp3")));
    for (int recording = 0; recording < 2; ++recording) {
        go();
        ASSERT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_THAT(paneText(), HasSubstr("/lost.mp3 ("));
        EXPECT_THAT(boxes.take(), IsEmpty()) << "its user knows that already";
        send(CT_Complete_Done);
    }
}

TEST_F(Jukebox, RecordsNothingWhenNoSongMayBeRead) {
    const std::string song = toHostPath(makeSong(music, "a.mp3"));
    drop({fromHostPath(song)});
    chmod(song.c_str(), 0);
    // The superuser can open a file without any permissions, and then there is nothing to test.
    if (std::ifstream(song)) GTEST_SKIP() << "this user may read everything";
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("None of the files")));
}

TEST_F(Jukebox, ListsSongsThatVanishWhileTheyAreRecorded) {
    // A long first song and a stall in writing hold the recording up inside it, which gives the
    // test time to delete songs that are still to come.
    makeSong(music, "Live/1.wav", 300);
    for (const char* name : {"Live/2.mp3", "Live/3.mp3", "Live/4.mp3"}) makeSong(music, name);
    drop({music.path(u"Live")});
    setFaults({.stallsAfter = 100});
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Recording"); })) << paneText();
    // The first is being written, so all have their names on the disc.
    EXPECT_TRUE(comesTo([&] { return paneText().find("1 of 4 files)") != std::string::npos; }))
        << paneText();
    std::filesystem::remove(music.host() / "Live/2.mp3");
    std::filesystem::remove(music.host() / "Live/4.mp3");
    setFaults({});
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    // 1.wav, 3.mp3 and the playlist are left. The two others already had a place on the disc, so
    // the result calls them files without good copies and not items left out.
    EXPECT_THAT(outputOf("7z l '" + image() + "'"), HasSubstr(" 3 files"));
    EXPECT_THAT(paneText(), AllOf(StartsWith("There are no good copies of 2 files."),
                                  HasSubstr("Live/2.mp3 (The file was not found)\n"),
                                  HasSubstr("Live/4.mp3 (The file was not found)\n"),
                                  Not(HasSubstr("left out"))));
    EXPECT_THAT(boxes.take(), IsEmpty());
}

TEST_F(Jukebox, TakesWholeFoldersFromTheJobOfAnOlderProgram) {
    std::string job;
    // Appends four bytes, the lowest first: 2 becomes 02 00 00 00.
    const auto number = [&](std::size_t value) {
        for (int byte = 0; byte < 4; ++byte) job += static_cast<char>(value >> 8 * byte);
    };
    // The length before the text counts its bytes in UTF-8, not its letters: Job becomes 03 00 00
    // 00 and three bytes.
    const auto text = [&](std::u16string_view words) {
        number(toUtf8(words).size());
        job += toUtf8(words);
    };
    // Magic, version and name; then the type, padding, and the count of the items.
    for (const int value : {0x01D9CB06, 299'999'999}) number(value);
    text(u"Job");
    for (const int value : {2, 0, 2}) number(value);
    // The pattern at the end of the path stands for the whole folder; the text after it is the
    // name on the disc. That name may have several parts, so Old\Jazz becomes a folder within a
    // folder.
    text(music.path(u"Rock") + u"\\*.*");
    text(u"Rock");
    text(music.path(u"Jazz") + u"\\*.*");
    text(u"Old\\Jazz");
    number(0x1E1A0B4F);
    music.write("old.qvj", job);
    makeSong(music, "Rock/a.mp3");
    makeSong(music, "Jazz/Live/b.mp3");

    // The first round reads the old job and saves it as a project, and the second reads that
    // project. The names on the disc therefore have to survive both formats.
    for (const char16_t* file : {u"old.qvj", u"new.zembo"}) {
        open(music.path(file));
        EXPECT_THAT(toldOnOpening(), IsEmpty());
        ASSERT_TRUE(save(music.path(u"new.zembo")));
    }
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_EQ(playlistOnDisc(), "#EXTM3U\r\nRock/a.mp3\r\nOld/Jazz/Live/b.mp3\r\n");
}

TEST_F(Jukebox, ConvertsATrackOfACdAnewWhenTheFormatHasChanged) {
    select(kAudioCDTaskClass);
    dropAt(GetWindowRect(control(u"audioCDTask.listbox")).origin() + POINT{100, 100},
           {makeSong(music, "a.flac", 4, "Open road")});
    go();
    ASSERT_EQ(finish(), DLG_Complete) << paneText();
    settle();  // Somebody reads that.
    // The disc recorded by the audio task goes into the drive, so the track dropped below comes
    // from a real recording.
    launcher.insert({.image = fromHostPath(image())});
    select(kJukeboxCDTaskClass);

    store(u"ConvertCDAPromptJukeBox", 1);
    const std::u16string track = launcher.drivePath() + u"Track01.cda";
    drop({track});
    // The same track is dropped again with another encoder set. The file from the first conversion
    // must not be used a second time.
    store(u"EncoderType", static_cast<LONG>(EncoderKind::flac));
    drop({track});
    EXPECT_THAT(column(0), ElementsAre("Open road.mp3", "Open road.flac"));

    // Who closes from elsewhere is led to the task that has to say why it cannot be saved.
    select(kConvertTaskClass);
    boxes.take();
    // One answer for each box: No to saving the audio CD, Yes to saving the jukebox disc, and OK
    // to the message that it cannot be saved.
    boxes.willPress({IDNO, IDYES, IDOK});
    SendMessage(frame(), WM_CLOSE);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("Audio CD"), HasSubstr("Jukebox disc"),
                                          HasSubstr("cannot be saved")));
}

TEST_F(Jukebox, SavesAPlaylistWithTagsAndRefusesFoldersWithoutMusic) {
    makeSong(music, "Live/one.flac", 4, "One", "Band");
    music.write("Scans/a.jpg");
    drop({music.path(u"Scans"), music.path(u"Live")});
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("holds no music")));
    EXPECT_THAT(column(0), ElementsAre("Live"));
    willChoose(music.path(u"list"));
    press(u"saveasplaylist");
    finish();
    // The length of 4 seconds, the title and the performer are those given to makeSong. This
    // playlist has full paths and plain line feeds, unlike the one on the disc.
    EXPECT_EQ(music.read("list.m3u"),
              "#EXTM3U\n#EXTINF:4,One - Band\n" + (music.host() / "Live/one.flac").native() + "\n");
}

TEST_F(Jukebox, AsksNoDiskForEachSong) {
    constexpr int kSongs = 200;
    constexpr int kAskedEachSecond = 5;
    const auto original = std::filesystem::path(toHostPath(makeSong(music, "song.mp3")));
    // Copies one song 200 times into a folder and returns the paths. The original stays outside,
    // so the count for each step is exact.
    const auto addSongs = [&](const std::string& folder) {
        std::filesystem::create_directories(music.host() / folder);
        std::vector<std::u16string> songs;
        for (int number = 0; number < kSongs; ++number) {
            const auto song = music.host() / folder / (std::to_string(number) + ".mp3");
            std::filesystem::copy_file(original, song);
            songs.push_back(fromHostPath(song.native()));
        }
        return songs;
    };
    const std::u16string project = music.path(u"a.zembo");
    const struct {
        const char* what;
        std::function<void()> work;
    } steps[] = {{"a folder", [&] { drop({music.path(u"Live")}); }},
                 {"songs",
                  [&] {
                      drop(addSongs("Best"));
                      EXPECT_TRUE(save(project));
                  }},
                 {"a project", [&] { open(project); }},
                 {"what has come into the folder", [&] {
                      // Waits for the bar to grow, so that the threads started for the new songs
                      // fall within the count of this step.
                      const LONG before = ui().GetLong(TPLT_UsedKB);
                      addSongs("Live/Encore");
                      EXPECT_TRUE(comesTo([&] { return ui().GetLong(TPLT_UsedKB) > before; }));
                  }}};
    addSongs("Live");
    for (const auto& [what, work] : steps) {
        const std::size_t before = startedThreads();
        const DWORD begun = GetTickCount();
        work();
        // The slower the machine, the more of the test's time has passed.
        const std::size_t askedAnyway = (GetTickCount() - begun) / 1000 * kAskedEachSecond;
        // A step that started a thread for each song would need 200 and fail. Time is allowed for
        // in whole seconds: after 2500 ms, 2 times 5 is added, and the limit becomes 210.
        EXPECT_LT(startedThreads() - before, kSongs + askedAnyway) << what;
    }
}

}  // namespace
}  // namespace tovan::brantor
