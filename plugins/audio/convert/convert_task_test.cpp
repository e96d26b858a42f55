/*
 * Works the convert task through its window in a launcher with simulated drives, and judges it by
 * its texts, its boxes and the files it leaves. Test discs are cue sheets over generated tones, so
 * a decoded file can be compared with the very samples of its track. Answers to boxes and dialogs
 * are queued before the step that opens them, and the boxes that have appeared are then taken out
 * and checked. Faults of a drive or disk are set in the same way, ahead of the run or while it is
 * held up. The programs ffmpeg and ffprobe have to be installed.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <fstream>
#include <thread>

#include "engine/interfaces/engine_values.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "outside/recorder/qv_library.h"
#include "outside/recorder/testing/programs.h"
#include "platform/controls/list_view.h"
#include "platform/system/paths.h"
#include "platform/system/volumes.h"
#include "platform/testing/second_disk.h"
#include "platform/window/input.h"
#include "platform/window/scroll_bar.h"
#include "plugins/audio/brantor_lib.h"
#include "plugins/audio/convert/new_folders.h"
#include "plugins/audio/settings/encoder_settings.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan::brantor {
namespace {

namespace fs = std::filesystem;
using recorder::outputOf;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr std::u16string_view kList = u"convertTask.listbox";
constexpr std::u16string_view kTray = u"convertTask.source.eject.button";
// Counts pairs of left and right: 4 s at 44100 Hz are 176400.
constexpr int kSamplesPerTrack = 4 * 44100;

/// Four seconds of a tone, as they stand on a CD.
std::string tone(int track) {
    // Twice 176400 values of 2 bytes make 705600 bytes, which is 300 sectors of 2352 bytes, or 4 s
    // at 75 sectors a second. The cue sheets rely on this length. Even values of i are the left
    // channel and odd ones the right; i / 2 is the same for both, and i % 2 shifts the right one's
    // phase. The track number sets the pitch, so that mixed-up tracks do not compare equal.
    std::string bytes;
    for (int i = 0; i < 2 * kSamplesPerTrack; ++i) {
        const auto sample =
            static_cast<std::int16_t>(9000 * std::sin(i / 2 * 0.03 * track + i % 2));
        bytes.append(reinterpret_cast<const char*>(&sample), sizeof sample);
    }
    return bytes;
}

// The starts are 4 s apart, as long as one tone() each. The slash, the question mark and the final
// dot cannot all stand in names of files and folders, so the tests also see how they are left out.
// Only the first track has a performer of its own.
constexpr std::string_view kAlbum = R"(TITLE "Second summer"
PERFORMER "A.C/D."
FILE "cd.bin" BINARY
  TRACK 01 AUDIO
    TITLE "Open road?"
    PERFORMER "The Lanterns"
    INDEX 01 00:00:00
  TRACK 02 AUDIO
    TITLE "Paper moon"
    INDEX 01 00:04:00
  TRACK 03 AUDIO
    TITLE "Low tide"
    INDEX 01 00:08:00
)";

constexpr std::string_view kDataCd = R"(FILE "cd.bin" BINARY
  TRACK 01 MODE1/2352
    INDEX 01 00:00:00
)";

// The audio begins with track 2, so the position of a track in the list differs from its number on
// the disc.
constexpr std::string_view kMixedMode = R"(FILE "cd.bin" BINARY
  TRACK 01 MODE1/2352
    INDEX 01 00:00:00
  TRACK 02 AUDIO
    INDEX 01 00:04:00
  TRACK 03 AUDIO
    INDEX 01 00:08:00
)";

// Starts with the convert task chosen, no image yet, and a folder for the files inside the
// temporary one. Members below are set up before the constructor's body runs, and album is built
// from music, so their order matters.
class Convert : public plugin::PluginScene {
  protected:
    explicit Convert(std::u16string language = u"ENU")
        : PluginScene({.plugin = kBrantor, .language = std::move(language)}) {
        store(u"LastUsedPath", launcher.folder.path(u"music"));
        select(kConvertTaskClass);
    }

    // Writes the three tones and a sheet over them, then picks the sheet through the dialog of the
    // tray button. The choice has to be queued before the click, since the click opens the dialog.
    // With kAlbum, track n then decodes to tone(n).
    void chooseImage(std::string_view cueSheet = kAlbum) {
        launcher.folder.write("cd.bin", tone(1) + tone(2) + tone(3));
        launcher.folder.write("cd.cue", std::string(cueSheet));
        willChoose(launcher.folder.path(u"cd.cue"));
        click(kTray);
        ASSERT_TRUE(comesTo([&] { return !rows(kList).empty(); }))
            << status() << testing::PrintToString(boxes.take());
        // Drops what appeared on the way, so that a later take() returns only the boxes of the
        // step under test.
        boxes.take();
    }
    /// A real drive with that album.
    recorder::Unit addCd() {
        launcher.folder.write("cd.bin", tone(1) + tone(2) + tone(3));
        launcher.folder.write("cd.cue", std::string(kAlbum));
        // The page must not see it as simulated, or it would look for an image file of its own
        // instead of reading the drive.
        const recorder::Unit real = launcher.add({.passesForReal = true});
        settle();
        qv(recorder::library::insertDisc, real,
           recorder::SimulatedDisc{.image = launcher.folder.path(u"cd.cue")});
        // Nobody chooses the source here. ConvertPage turns to a real drive by itself when a disc
        // with audio tracks goes into it.
        EXPECT_TRUE(comesTo([&] { return rows(kList).size() == 3; }));
        return real;
    }
    // The page loads the encoder settings when it writes its status, so the tests store the kind
    // before they choose an image.
    void use(EncoderKind kind) { store(u"EncoderType", static_cast<LONG>(kind)); }
    // Returns the pane that is left at the end. DLG_None means that there is none, as after a stop
    // or when nothing was started.
    DialogType convert() {
        go();
        return finish();
    }
    std::string status() const { return text(u"actionStatus.stxt"); }

    // Gives bare names from all subfolders, sorted because a directory is read in no fixed order.
    // It is empty when the folder was never made, so tests can ask before any run.
    std::vector<std::string> files() const {
        std::vector<std::string> names;
        if (!fs::exists(music)) return names;
        for (const auto& entry : fs::recursive_directory_iterator(music)) {
            if (entry.is_regular_file()) names.push_back(entry.path().filename());
        }
        std::ranges::sort(names);
        return names;
    }
    // Gives raw 16-bit samples in the layout of tone(). For FLAC and WAV they can therefore be
    // compared byte for byte.
    static std::string decoded(const fs::path& file) {
        return outputOf("ffmpeg -v error -i '" + file.native() + "' -f s16le -");
    }

    const fs::path music = launcher.folder.host() / "music";
    // The performer "A.C/D." loses its slash and its final dot in the name of the folder.
    const fs::path album = music / "A.CD" / "Second summer";
};

// Goes through four runs over the same files: into an empty folder, cancelled at the first
// question, with each file kept, and with only the last one kept.
TEST_F(Convert, MakesBitExactFlacFilesOfAChosenImageAndAsksBeforeItReplacesThem) {
    use(EncoderKind::flac);
    EXPECT_THAT(text(u"convertTask.tooltip.stxt"), HasSubstr("Choose a disc image"));
    keep("convert-empty");
    chooseImage();
    EXPECT_THAT(rows(kList), ElementsAre("01 - Open road? | 0:04", "02 - Paper moon | 0:04",
                                         "03 - Low tide | 0:04"));
    EXPECT_THAT(status(), HasSubstr("3 tracks to FLAC"));
    keep("convert");

    ASSERT_EQ(convert(), DLG_Complete) << paneText();
    keep("convert-complete");
    EXPECT_THAT(paneText(), HasSubstr("music/A.CD/Second summer"));
    EXPECT_THAT(files(),
                ElementsAre("01 - Open road.FLAC", "02 - Paper moon.FLAC", "03 - Low tide.FLAC"));
    // Compared outside of EXPECT_EQ, so a failure does not print 700 KB of samples.
    EXPECT_TRUE(decoded(album / "01 - Open road.FLAC") == tone(1));
    EXPECT_TRUE(decoded(album / "03 - Low tide.FLAC") == tone(3));
    click(u"taskComplete.done.btn");
    EXPECT_EQ(pane(), DLG_None);

    chooseImage();
    // Four bytes stand in for each finished file. A size of 4 later proves that a file was left
    // alone.
    for (const std::string& name : files()) std::ofstream(album / name) << "mine";
    // Cancel gives up the whole run, not just this file: one question is followed by the closing
    // message, and the other two files are never asked about.
    boxes.willPress({IDCANCEL});
    EXPECT_EQ(convert(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("01 - Open road.FLAC"), HasSubstr("no file")));

    // Whoever clicks on "Keep" again and again, in the same place, keeps all of them.
    constexpr int kKeep = 139;
    std::vector<RECT> places;
    for (int i = 0; i < 3; ++i) {
        // Runs while the question is open. The engine's remaining time is fed in at that moment,
        // and the pane must show neither it nor any progress, only that it waits. The press is
        // posted, so the box handles it after this function has returned.
        boxes.will([&](HWND box) {
            places.push_back(GetWindowRect(GetDlgItem(box, kKeep)));
            ui().progressPane().put_SecondsRemaining(16);
            EXPECT_EQ(toUtf8(ui().progressPane().step()), "Waiting for your answer");
            EXPECT_EQ(text(u"progressTimeLeft.stxt"), "");
            PostMessage(box, WM_COMMAND, kKeep);
        });
    }
    ASSERT_EQ(convert(), DLG_Complete);
    keep("convert-all-kept");
    EXPECT_EQ(ui().outcome(), launcher::Outcome::complete);
    EXPECT_THAT(paneText(), HasSubstr("nothing was converted"));
    // Keeping holds for one file at a time, so three files take three questions.
    EXPECT_THAT(boxes.take(), testing::SizeIs(3));
    EXPECT_THAT(places, testing::AllOf(testing::SizeIs(3), testing::Each(places.front())));
    click(u"taskComplete.done.btn");

    // With two of three files gone, only the third still collides. A single question is expected,
    // and the other two tracks are made anew.
    fs::remove(album / "01 - Open road.FLAC");
    fs::remove(album / "02 - Paper moon.FLAC");
    // Enter keeps the file.
    boxes.will(
        [this](HWND) { launcher.desktop.then([this] { launcher.desktop.tap(VK_RETURN); }); });
    ASSERT_EQ(convert(), DLG_Complete) << paneText();
    keep("convert-one-kept");
    EXPECT_EQ(ui().outcome(), launcher::Outcome::complete) << "all went as asked";
    EXPECT_THAT(paneText(),
                AllOf(HasSubstr("music/A.CD/Second summer"), HasSubstr("Files that you kept: 1")));
    EXPECT_TRUE(decoded(album / "02 - Paper moon.FLAC") == tone(2));
    EXPECT_EQ(fs::file_size(album / "03 - Low tide.FLAC"), 4u);
}

// Converts one track in eight formats and has ffprobe name the codec and the tags.
TEST_F(Convert, WritesTaggedFilesInEachFormat) {
    const std::tuple<EncoderKind, std::string, std::string> formats[] = {
        {EncoderKind::mp3, "MP3", "mp3"},    {EncoderKind::mp3Vbr, "MP3", "mp3"},
        {EncoderKind::flac, "FLAC", "flac"}, {EncoderKind::ogg, "OGG", "vorbis"},
        {EncoderKind::wma, "WMA", "wmav2"},  {EncoderKind::wav, "WAV", "pcm_s16le"},
        {EncoderKind::aac, "AAC", "aac"},    {EncoderKind::ac3, "AC3", "ac3"}};
    // Without folders for artist and album the files land in the chosen folder itself, which is
    // where they are looked for below.
    store(u"ArtistAlbum", 0);
    for (const auto& [kind, extension, codec] : formats) {
        SCOPED_TRACE(extension);
        use(kind);
        chooseImage();
        click(u"convertTask.uncheckall.btn");
        ListView(control(kList)).check(0);
        ASSERT_EQ(convert(), DLG_Complete) << paneText();
        send(CT_Complete_Done);

        const std::string name = "01 - Open road." + extension;
        ASSERT_THAT(files(), ElementsAre(name));
        const std::string probed = outputOf("ffprobe '" + (music / name).native() + "'");
        EXPECT_THAT(probed, HasSubstr("Audio: " + codec));
        // The tag keeps the question mark that the file name has lost.
        for (const char* tag : {": Open road?", ": The Lanterns", ": Second summer"}) {
            EXPECT_THAT(probed, HasSubstr(tag));
        }
        // MP3 comes twice in the table. If its file stayed, the second round would stop at a
        // question about replacing it.
        fs::remove(music / name);
    }
}

// The source decides the wording, not only the encoder. A higher sampling rate, deeper samples or
// floating point lose something in CD quality, so FLAC is not called lossless for them. An MP3 at
// 48000 Hz does not count as finer, although its rate is above that of a CD.
TEST_F(Convert, CallsNothingLosslessThatWasBetterThanACd) {
    constexpr const char* kLossless = "1 track to FLAC\r\nLossless";
    constexpr const char* kOfCd = "1 track to FLAC\r\nCD quality, less than the original";
    constexpr std::tuple<const char*, const char*, const char*> kMasters[] = {
        {"cd.flac", "-ar 44100 -sample_fmt s16", kLossless},
        {"rate.wav", "-ar 96000 -c:a pcm_s16le", kOfCd},
        {"depth.flac", "-ar 44100 -sample_fmt s32", kOfCd},
        {"float.wav", "-ar 44100 -c:a pcm_f32le", kOfCd},
        {"lossy.mp3", "-ar 48000", kLossless}};
    use(EncoderKind::flac);
    for (const auto& [name, form, expected] : kMasters) {
        outputOf("ffmpeg -v error -f lavfi -i sine=d=4 -ac 2 " + std::string(form) + " '" +
                 (launcher.folder.host() / name).native() + "'");
        chooseImage("FILE " + std::string(name) + " WAVE\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
        EXPECT_EQ(status(), expected) << name;
        if (name == std::string("float.wav")) keep("convert-finer");
        // This compares addresses. It works because each entry of the table takes its text from
        // one of the two constants.
        if (expected != kOfCd) continue;
        BSTR owner;
        VARIANT_BOOL granted;
        launcher::HubTaskUI& other = *launcher.tasks().GetTaskUI(kAudioCDTaskClass);
        // With the drive taken, the status would normally say what the run waits for. For a finer
        // source the notice about quality goes first, because the run itself will not mention it.
        other.UsePath(launcher.drivePath(), &owner, &granted);
        settle();
        EXPECT_EQ(status(), expected) << "it would begin later";
        other.UnusePaths();
    }
}

TEST_F(Convert, TakesTheCheckedTracksOfAMixedModeDiscByTheirNumbers) {
    use(EncoderKind::wav);
    chooseImage(kMixedMode);
    EXPECT_THAT(rows(kList), ElementsAre("02 - Track 2 | 0:04", "03 - Track 3 | 0:04"));
    // The 8 s are those of the two audio tracks. The folder name below has 12 s, which includes
    // the 4 s of the data track.
    EXPECT_EQ(text(u"convertTask.album.value"), "Unknown album (0:08)");

    // The key presses reach the list by way of NotifyPreTranslateMessage. The first three together
    // leave no track checked; End and Space then check the last one alone.
    SetFocus(control(kList));
    launcher.desktop.tap('A', {VK_CONTROL});
    launcher.desktop.tap('Q', {VK_CONTROL});
    launcher.desktop.tap('W');
    EXPECT_THAT(status(), HasSubstr("Check the tracks"));
    launcher.desktop.tap(VK_END);
    launcher.desktop.tap(VK_SPACE);
    EXPECT_THAT(status(), HasSubstr("1 track to WAV"));

    ASSERT_EQ(convert(), DLG_Complete) << paneText();
    EXPECT_THAT(files(), ElementsAre("03 - Track 3.WAV"));
    const fs::path untitled = music / "Unknown artist/Unknown album (tracks 2, 0 min 12 s)";
    // Track 3 is the second row. Had the row been taken for the number, the file would hold
    // another track.
    EXPECT_TRUE(decoded(untitled / "03 - Track 3.WAV") == tone(3));

    // Another untitled disc is another album.
    send(CT_Complete_Done);
    // This sheet covers the same 12 s of cd.bin with a single track, so the length in the folder
    // name does not tell the two discs apart, but the number of tracks can.
    launcher.folder.write("other.cue",
                          "FILE \"cd.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    willChoose(launcher.folder.path(u"other.cue"));
    click(kTray);
    ASSERT_TRUE(comesTo([&] { return rows(kList).size() == 1; }));
    ASSERT_EQ(convert(), DLG_Complete) << paneText();
    EXPECT_THAT(files(), ElementsAre("01 - Track 1.WAV", "03 - Track 3.WAV"));
    EXPECT_FALSE(fs::exists(untitled / "01 - Track 1.WAV"));
}

// Leaves the task unopened, so that a test can first prepare the drive and the remembered image
// that its page will find.
struct FirstVisit : plugin::PluginScene {
    FirstVisit() : PluginScene({.plugin = kBrantor}) {}
};

TEST_F(FirstVisit, FitsPathAndTracksOfAnImageThatIsOpenToTheirFields) {
    std::string cueSheet = "FILE \"cd.bin\" BINARY\n";
    for (int track = 0; track < 20; ++track)
        cueSheet +=
            toUtf8(format(u"TRACK %02d AUDIO\nINDEX 01 00:%02d:00\n", track + 1, 2 * track));
    // Twenty tracks of 2 s are 40 s, at 75 sectors of 2352 bytes a second.
    launcher.folder.write("cd.bin", std::string(std::size_t{40} * 75 * 2352, '\0'));
    launcher.folder.write("cd.cue", cueSheet);
    launcher.insert({.image = launcher.folder.path(u"cd.cue")});
    settle();
    select(kConvertTaskClass);
    ASSERT_TRUE(comesTo([&] { return rows(kList).size() == 20; }));
    EXPECT_THAT(text(u"convertTask.source.image.edit"), HasSubstr("cd.cue"));
    const SCROLLINFO across = GetScrollInfo(control(kList), SB_HORZ);
    // When the page is at least as wide as the range, there is nothing to scroll sideways.
    EXPECT_LE(across.max, across.page);
    keep("convert-first-visit");
}

// The drive is taken before the page exists. The tracks can still be listed, because discFor()
// reads the page's own image and does not need what is in the simulated drive.
TEST_F(FirstVisit, ListsTheImageFromTheLastTimeAlsoWhileAnotherTaskHasTheDrive) {
    launcher.folder.write("cd.bin", tone(1) + tone(2) + tone(3));
    launcher.folder.write("cd.cue", std::string(kAlbum));
    store(u"ConvertedImage", launcher.folder.path(u"cd.cue"));
    auto& other = *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    BSTR owner;
    VARIANT_BOOL granted;
    other.UsePath(launcher.drivePath(), &owner, &granted);
    select(kConvertTaskClass);
    EXPECT_TRUE(comesTo([&] { return rows(kList).size() == 3; }));
    EXPECT_THAT(text(u"convertTask.source.image.edit"), testing::EndsWith("/cd.cue"));
}

TEST_F(FirstVisit, ListsTheImageFromTheLastTimeOnceItsDiskIsThere) {
    const auto status = [this] { return text(u"actionStatus.stxt"); };
    // Only the path is remembered here; the files behind it are written further down.
    store(u"ConvertedImage", launcher.folder.path(u"cd.cue"));
    store(u"LastUsedPath", launcher.folder.path(u"music"));
    select(kConvertTaskClass);
    EXPECT_TRUE(comesTo([&] { return status() == "Choose another disc image"; })) << status();
    EXPECT_THAT(text(u"convertTask.source.image.edit"), testing::EndsWith("/cd.cue"));
    EXPECT_THAT(text(u"convertTask.tooltip.stxt"), HasSubstr("cd.cue"));
    keep("convert-image-away");
    // A press cannot start anything while the image is away. It brings up one box that names the
    // image, and no pane.
    go();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("cd.cue")));

    launcher.folder.write("cd.bin", tone(1) + tone(2) + tone(3));
    launcher.folder.write("cd.cue", std::string(kAlbum));
    // Nothing is clicked: the page is told that the image is there and lists it by itself.
    EXPECT_TRUE(comesTo([&] { return rows(kList).size() == 3; }));
    ListView(control(kList)).check(1, false);
    const std::string ready = status();

    // What its user has checked there holds when the disk is back.
    fs::rename(launcher.folder.host() / "cd.cue", launcher.folder.host() / "away.cue");
    EXPECT_TRUE(comesTo([&] { return status() == "Choose another disc image"; })) << status();
    // While the file was away, discFor() went on returning the disc that was listed. The one that
    // is read now equals it, so FillTrackList() does not fill the list again and the unchecked
    // track stays unchecked.
    fs::rename(launcher.folder.host() / "away.cue", launcher.folder.host() / "cd.cue");
    EXPECT_TRUE(comesTo([&] { return status() == ready; })) << status();
    EXPECT_THAT(ready, HasSubstr("2 tracks"));
}

// The simulated drive is shared, but the page holds on to its image file. Neither a data disc nor
// a blank one in that drive may change what is listed, checked or converted.
TEST_F(Convert, KeepsTheChosenImageAndItsCheckedTracksWhileOtherTasksUseTheDrive) {
    use(EncoderKind::flac);
    chooseImage();
    click(u"convertTask.uncheckall.btn");
    ListView(control(kList)).check(1);
    // A copy puts its original in, and the new disc out.
    launcher.folder.write("data.cue", std::string(kDataCd));
    launcher.insert({.image = launcher.folder.path(u"data.cue")});
    settle();
    launcher.insert({recorder::Medium::cdR});
    settle();
    EXPECT_THAT(status(), HasSubstr("1 track to FLAC"));
    ASSERT_EQ(convert(), DLG_Complete) << paneText();
    EXPECT_TRUE(decoded(album / "02 - Paper moon.FLAC") == tone(2));
    EXPECT_EQ(files().size(), 1u);

    // The image is deleted while a disc with the very same titles lies in the drive. That disc
    // must not be taken in its place.
    fs::remove(launcher.folder.host() / "cd.cue");
    send(CT_Complete_Done);
    launcher.folder.write("other.cue", std::string(kAlbum));
    launcher.insert({.image = launcher.folder.path(u"other.cue")});
    settle();
    boxes.take();
    // The second attempt shows that the first has not quietly switched to the other disc.
    for (const char* attempt : {"first", "second"}) {
        EXPECT_EQ(convert(), DLG_None) << attempt;
        EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("cd.cue"))) << attempt;
    }
}

TEST_F(Convert, CanBeStoppedWhileTheDiskOfItsImageSleeps) {
    const std::u16string disk = fromHostPath(launcher.folder.host().native());
    chooseImage();
    // The second round has a blank disc in the simulated drive. In both, reading the image hangs
    // until the disk wakes up, and stopping has to work during that wait.
    for (const bool isPutOut : {false, true}) {
        SCOPED_TRACE(isPutOut);
        if (isPutOut) launcher.insert({recorder::Medium::cdR});
        settle();
        setFaults({.sleepingFolder = disk});
        go();
        // The folder for the files comes first, and a busy machine may take its time for that.
        ASSERT_TRUE(comesTo([&] { return paneText().find("cd.cue") != std::string::npos; }));
        EXPECT_THAT(paneText(), testing::StartsWith("Waiting for"));
        click(u"actionCancel.btn");
        EXPECT_EQ(finish(), DLG_None);
        setFaults({});
        settle();
        // Whoever has stopped it gets no message about the image on top, and the list is still
        // there for the last run.
        EXPECT_THAT(boxes.take(), testing::IsEmpty());
        EXPECT_EQ(rows(kList).size(), 3u);
    }
    EXPECT_EQ(convert(), DLG_Complete) << paneText();
}

TEST_F(Convert, GivesNoDiscTheTitlesOfTheOneThatItsImageHeldBefore) {
    use(EncoderKind::flac);
    chooseImage();
    std::string other(kAlbum);
    // Both titles have 13 characters, so the sheet keeps its length, and so does cd.bin. A check
    // by size alone would not notice the change.
    other.replace(other.find("Second summer"), 13, "Third  autumn");
    launcher.folder.write("cd.bin", tone(4) + tone(5) + tone(6));
    launcher.folder.write("cd.cue", other);
    // The page still lists the old titles when the button is pressed. That press converts nothing
    // and brings up the new ones; the next press converts under the new titles.
    EXPECT_EQ(convert(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("no longer the tracks")));
    EXPECT_THAT(text(u"convertTask.album.value"), HasSubstr("Third"));
    ASSERT_EQ(convert(), DLG_Complete) << paneText();
    EXPECT_TRUE(decoded(music / "A.CD" / "Third  autumn" / "02 - Paper moon.FLAC") == tone(5));
}

TEST_F(Convert, TellsWhyItCannotStartAndThenWorks) {
    launcher.folder.write("cd.bin", tone(1));
    launcher.folder.write("data.cue", std::string(kDataCd));
    willChoose(launcher.folder.path(u"data.cue"));
    // With no image chosen, the press itself opens the dialog, and nothing more comes of it. Only
    // the next press complains about the image that was picked.
    EXPECT_EQ(convert(), DLG_None);
    // It has asked for an image, and that is in now.
    EXPECT_THAT(boxes.take(), testing::Not(testing::Contains(HasSubstr("no audio CD"))));
    EXPECT_THAT(text(u"convertTask.tooltip.stxt"),
                HasSubstr("“data.cue” holds no audio CD tracks"));
    EXPECT_EQ(status(), "Choose another disc image");
    EXPECT_EQ(convert(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre("“data.cue” holds no audio CD tracks."));
    EXPECT_EQ(GetActiveWindow(), frame());

    launcher.folder.write("notes.cue", "no image");
    willChoose(launcher.folder.path(u"notes.cue"));
    click(kTray);
    EXPECT_THAT(boxes.take(), testing::Contains(HasSubstr("cannot be used here")));

    // Closes the pane again, so that each reason is tested from the same state.
    const auto failsWith = [&](const std::string& reason) {
        EXPECT_EQ(convert(), DLG_Error);
        EXPECT_THAT(paneText(), HasSubstr(reason));
        send(CT_Error_Cancel);
    };
    chooseImage();
    click(u"convertTask.uncheckall.btn");
    failsWith("No track is checked");
    click(u"convertTask.checkall.btn");

    // A file with the name of the folder keeps any folder from being made there.
    launcher.folder.write("music", "a file in the folder's place");
    failsWith("/music/A.CD/Second summer, so nothing was converted");
    fs::remove(music);

    auto& other = *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    BSTR owner;
    VARIANT_BOOL granted;
    other.UsePath(launcher.drivePath(), &owner, &granted);
    go();
    EXPECT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “"); }));
    EXPECT_EQ(status(), "") << "it has been started";
    // What another task has put in meanwhile is not taken for the disc that is listed.
    launcher.insert({.image = launcher.folder.path(u"data.cue")});
    // Letting go of the drive is what lets the waiting run begin.
    other.UnusePaths();

    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_EQ(files().size(), 3u);
}

// A run that waits for a drive already counts as a reader of its disc, so that others can be
// warned before they erase it. Once the run has ended, the disc has no reader.
TEST_F(Convert, TellsWhoeverMayEraseItsDiscThatItStillWaitsForIt) {
    const std::u16string drive = u"E:\\";
    addCd();
    const auto reader = [&] {
        const auto disc = discIn(findDrive(*launcher.suite().GetEngine(), drive));
        return toUtf8(launcher.tasks().readerOf(disc.get(), drive));
    };
    auto& other = *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    BSTR owner;
    VARIANT_BOOL granted;
    other.UsePath(drive, &owner, &granted);
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Waiting for “"); }));
    // Fits the word with a capital and a small first letter.
    EXPECT_THAT(reader(), HasSubstr("onvert"));
    other.UnusePaths();
    EXPECT_EQ(finish(), DLG_Complete) << paneText();
    EXPECT_EQ(reader(), "");
}

TEST_F(Convert, SaysThatItsCdWasTakenOut) {
    // The argument is worked out before the call, so the disc is already listed when the fault is
    // set on its drive.
    qv(recorder::library::setFaults, addCd(), recorder::SimulatedFaults{.discGoneAfter = 400});
    EXPECT_EQ(convert(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("The disc was taken out before the task had finished. The "
                                      "disc is unchanged. Insert it again"));
}

TEST_F(Convert, SaysBesideTheButtonWhatAPressWouldDoNow) {
    chooseImage();
    std::vector<launcher::HubTaskUI*> others{
        launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid)};
    for (const GUID& task : {kAudioCDTaskClass, kJukeboxCDTaskClass})
        others.push_back(launcher.tasks().GetTaskUI(task));
    BSTR owner;
    VARIANT_BOOL granted;
    others[0]->UsePath(launcher.drivePath(), &owner, &granted);
    // Each round checks the text before it adds a running task, so a start is still offered with
    // none, one and two others at work. With all three it is refused.
    for (auto* const other : others) {
        EXPECT_THAT(status(), HasSubstr("You can start now"));
        other->SetPropertyBool(TPBT_Running, true);
    }
    EXPECT_EQ(status(), "You can start this when another task has finished.");
    keep("convert-refused");
    others[2]->SetPropertyBool(TPBT_Running, false);
    EXPECT_THAT(status(), HasSubstr("You can start now"));
    // Two others are still running, but the drive is free. The line then simply names the plan,
    // here with MP3, as no other format was stored.
    others[0]->UnusePaths();
    EXPECT_THAT(status(), HasSubstr("3 tracks to MP3"));
    for (auto* const other : others) other->SetPropertyBool(TPBT_Running, false);
}

TEST_F(Convert, ListsAnImageThatIsChosenWhileAnotherTaskHasTheDrive) {
    auto& other = *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    BSTR owner;
    VARIANT_BOOL granted;
    launcher.folder.write("cd.bin", tone(1) + tone(2) + tone(3));
    launcher.folder.write("cd.cue", std::string(kAlbum));
    launcher.folder.write("data.cue", std::string(kDataCd));
    // First without an image, then with the one from the first round listed. In both, the drive
    // holds a data disc and belongs to another task while the image is chosen.
    for (const bool isListed : {false, true}) {
        SCOPED_TRACE(isListed);
        launcher.insert({.image = launcher.folder.path(u"data.cue")});
        other.UsePath(launcher.drivePath(), &owner, &granted);
        settle();
        EXPECT_THAT(status(), HasSubstr(isListed ? "” finishes first" : "Choose a disc image"));
        willChoose(launcher.folder.path(u"cd.cue"));
        click(kTray);
        ASSERT_TRUE(comesTo([&] { return rows(kList).size() == 3; }))
            << testing::PrintToString(boxes.take());
        EXPECT_THAT(status(), HasSubstr("” finishes first"));
        keep("convert-listed-early");
        other.UnusePaths();
        ASSERT_TRUE(comesTo([&] { return status().find("3 tracks to MP3") != std::string::npos; }))
            << status();
    }
    EXPECT_EQ(convert(), DLG_Complete) << paneText();
    EXPECT_EQ(files().size(), 3u);
}

TEST_F(Convert, ListsWhatIsChosenWhileAnotherTaskTakesTheDriveOrLetsGoOfIt) {
    auto& other = *launcher.tasks().GetTaskUI(launcher.tasks().GetCategoryTask(u"Home", 0)->guid);
    const auto claim = [&] {
        BSTR owner;
        VARIANT_BOOL granted;
        other.UsePath(launcher.drivePath(), &owner, &granted);
    };
    launcher.folder.write("cd.bin", tone(1) + tone(2) + tone(3));
    for (const bool isTakenBefore : {true, false}) {
        SCOPED_TRACE(isTakenBefore ? "lets go" : "takes");
        const std::u16string name = isTakenBefore ? u"first.cue" : u"second.cue";
        launcher.folder.write(toUtf8(name), std::string(kAlbum));
        if (isTakenBefore) claim();
        // This happens with the file dialog open: the disc and the owner of the drive change under
        // it before the path is typed. The choice must survive the refreshes that this sets off.
        boxes.will([&](HWND) {
            launcher.insert({recorder::Medium::cdR});
            isTakenBefore ? void(other.UnusePaths()) : claim();
            settle();
            launcher.desktop.tap('A', {VK_CONTROL});
            launcher.desktop.type(launcher.folder.path(name));
            launcher.desktop.tap(VK_RETURN);
        });
        click(kTray);
        EXPECT_TRUE(comesTo([&] {
            return text(u"convertTask.source.image.edit").ends_with(toUtf8(name)) &&
                   rows(kList).size() == 3;
        })) << text(u"convertTask.source.image.edit");
        // In the second round the other task still has the drive here, and the run would wait for
        // it.
        other.UnusePaths();
        ASSERT_EQ(convert(), DLG_Complete) << paneText();
        send(CT_Complete_Done);
        fs::remove_all(music);
    }
}

TEST_F(Convert, LeavesNoHalfFileWhenReadingFailsOrIsCancelled) {
    chooseImage();
    // The fault strikes after the first track and within the second. Track 1 is therefore
    // finished, and the message names the two others.
    setFaults({.readErrorAfter = 400});
    EXPECT_EQ(convert(), DLG_Error);
    keep("convert-error");
    EXPECT_THAT(paneText(), HasSubstr("Could not be read: 02 - Paper moon, 03 - Low tide."));
    EXPECT_THAT(files(), ElementsAre("01 - Open road.MP3"));
    send(CT_Error_Cancel);
    // Files left from this run would make the next one ask whether to replace them.
    fs::remove_all(music);

    setFaults({.readStallsAfter = 400});
    chooseImage();
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Converting track 2 of 3"); }));
    EXPECT_THAT(paneText(), HasSubstr("02 - Paper moon to MP3, High (256\u00A0kbit/s)"));
    keep("convert-progress", frame());
    cancel();
    EXPECT_EQ(finish(), DLG_None);
    EXPECT_THAT(boxes.take(), testing::Contains(HasSubstr("1 of 3")));
    EXPECT_THAT(files(), ElementsAre("01 - Open road.MP3"));
    // MP3 does not give back the same samples, and its whole frames may add some at the ends. So
    // only the length is checked, to show that the file is not cut short.
    EXPECT_GE(decoded(album / files()[0]).size(), tone(1).size());
}

TEST_F(Convert, CanBeCancelledInThePaneBehindItsQuestion) {
    store(u"ArtistAlbum", 0);
    launcher.folder.write("music/01 - Open road.MP3", "mine");
    chooseImage();
    // The pane is still usable while the question is open. Stopping there has to close the
    // question too, and must not count as leave to replace the file.
    boxes.will([&](HWND) {
        EXPECT_TRUE(comesTo([&] { return pane() == DLG_Progress; }));
        click(u"actionCancel.btn");
    });
    EXPECT_EQ(convert(), DLG_None);
    EXPECT_THAT(boxes.take(), ElementsAre(HasSubstr("already exists"),
                                          "The task was stopped.\r\nNothing was converted, and no "
                                          "file has changed."));
    EXPECT_THAT(files(), ElementsAre("01 - Open road.MP3"));
    EXPECT_EQ(fs::file_size(music / "01 - Open road.MP3"), 4u);
}

TEST_F(Convert, LeavesItsImageInNoRecorderHoweverItEnds) {
    const auto imageIn = [this] {
        std::u16string image;
        qv(library::imagePath, launcher.unit(), image);
        return image;
    };
    // A run that hangs and is cancelled, one that fails and one that succeeds.
    const std::pair<recorder::SimulatedFaults, DialogType> ends[] = {
        {{.readStallsAfter = 100}, DLG_None},
        {{.readErrorAfter = 100}, DLG_Error},
        {{}, DLG_Complete},
    };
    for (const auto& [faults, end] : ends) {
        SCOPED_TRACE(end);
        chooseImage();
        setFaults(faults);
        go();
        if (end == DLG_None) {
            ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Converting track 1 of 3"); }));
            // Shows that the image really is in the recorder during a run. Otherwise its absence
            // afterwards would prove nothing.
            EXPECT_EQ(imageIn(), launcher.folder.path(u"cd.cue"));
            cancel();
        }
        EXPECT_EQ(finish(), end) << paneText();
        EXPECT_EQ(imageIn(), u"");
        setFaults({});
        boxes.take();
        // Closes whichever pane is up, since ExecCmd treats it like the button of a completed run.
        send(CT_Error_Cancel);
    }
    EXPECT_EQ(rows(kList).size(), 3u);
}

TEST_F(Convert, SaysThatItsImageHasChanged) {
    chooseImage();
    // Holds the run inside the first track, so the change to the file is sure to fall in the
    // middle of it. Clearing the fault lets it go on and find out.
    setFaults({.readStallsAfter = 100});
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Converting track 1 of 3"); }));
    std::ofstream(launcher.folder.host() / "cd.bin", std::ios::app) << "more";
    setFaults({});
    EXPECT_EQ(finish(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("“cd.bin” was changed by another program"));
    EXPECT_LT(files().size(), 3u);
}

TEST_F(Convert, SaysWhatHasGoneMeanwhileAndWhatIsFinished) {
    const std::pair<fs::path, std::string> cases[] = {
        {music, "/music is not there any more. Check whether its disk is connected"},
        {launcher.folder.host() / "cd.cue", "/cd.cue is not there any more."},
    };
    for (const auto& [gone, reason] : cases) {
        SCOPED_TRACE(gone);
        const fs::path away = gone.native() + " away";
        chooseImage();
        setFaults({.readStallsAfter = 400});
        go();
        ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Converting track 2 of 3"); }));
        fs::rename(gone, away);
        setFaults({});
        EXPECT_EQ(finish(), DLG_Error);
        keep("convert-gone");
        EXPECT_THAT(paneText(), HasSubstr(reason));
        // Track 2 was under way when the folder or image went, and may or may not have been
        // finished by then.
        EXPECT_THAT(paneText(), testing::ContainsRegex("Finished tracks: [12] of 3"));
        // Clears whatever may stand at the old path by now, as a folder cannot be renamed over one
        // that is not empty.
        fs::remove_all(gone);
        fs::rename(away, gone);
        send(CT_Error_Cancel);
        fs::remove_all(music);
    }
}

TEST_F(Convert, NamesTheFileOfAnAlbumThatIsDamaged) {
    std::string sheet;
    for (const char number : {'1', '2', '3'}) {
        // Raw material for one FLAC file at a time; the sheet refers only to the three files made
        // from it.
        launcher.folder.write("cd.bin", tone(number - '0'));
        const std::string name = std::string("0") + number + ".flac";
        outputOf("cd " + launcher.folder.host().native() +
                 "; ffmpeg -v error -f s16le -ar 44100 -ac 2 -i cd.bin " + name);
        sheet += "FILE " + name + " WAVE\nTRACK 0" + number + " AUDIO\nINDEX 01 00:00:00\n";
    }
    std::string bytes = launcher.folder.read("02.flac");
    // Overwrites 3000 bytes in the middle and keeps the length, so the damage shows only when the
    // file is decoded. The tracks before and after it are still converted.
    launcher.folder.write("02.flac", bytes.replace(bytes.size() / 2, 3000, 3000, 'x'));
    use(EncoderKind::flac);
    chooseImage(sheet);
    EXPECT_EQ(convert(), DLG_Error);
    EXPECT_THAT(paneText(), HasSubstr("Could not be read: 02 "));
    EXPECT_THAT(paneText(), HasSubstr("“02.flac” is damaged."));
    EXPECT_EQ(files().size(), 2u);
}

TEST_F(Convert, TellsHowMuchRoomTheTracksLackThatAreNotFinished) {
    // Each takes 690 KB, and two of them 1.3 MB.
    const std::string stick = (launcher.folder.host() / "stick").native();
    fs::create_directory(stick);
    // Room for one track: 705600 bytes of sound and a short header fit into 706560, but not a
    // second file.
    const char16_t letter = attachVolume({.folder = stick, .capacity = 690 * 1024});
    use(EncoderKind::wav);
    chooseImage();
    willChoose(std::u16string{letter} + u":\\");
    // The last entry of the box opens the dialog for a folder, to which the queued choice is the
    // answer.
    SetFocus(control(u"mainSel.cmb"));
    launcher.desktop.tap(VK_END);
    EXPECT_EQ(convert(), DLG_Error);
    // Three tracks need 2070 KB and 690 are free, so 1380 KB are lacking, which is 1.3 MB and is
    // rounded up.
    EXPECT_THAT(paneText(), HasSubstr(": 2\u00a0MB more is needed"));
    send(CT_Error_Cancel);

    click(u"convertTask.uncheckall.btn");
    ListView(control(kList)).check(0);
    EXPECT_EQ(convert(), DLG_Complete) << paneText();
    send(CT_Complete_Done);
    click(u"convertTask.checkall.btn");
    boxes.will([](HWND box) { PostMessage(box, WM_COMMAND, IDNO); });
    EXPECT_EQ(convert(), DLG_Error);
    // The stick is full now, but the track on it needs no more room. What is lacking is again two
    // tracks, so the number is the same as before.
    EXPECT_THAT(paneText(), HasSubstr(": 2\u00a0MB more is needed"));
    detachVolume(letter);
}

TEST_F(Convert, TakesBackOnlyItsOwnFoldersWhenItEndsWithoutAFile) {
    // This folder is there before the run, so it has to stay, while those for artist and album
    // inside it are the run's own and have to go.
    fs::create_directories(music);
    chooseImage();
    setFaults({.readErrorAfter = 100});
    EXPECT_EQ(convert(), DLG_Error);
    EXPECT_TRUE(fs::is_empty(music));
    send(CT_Error_Cancel);

    setFaults({.readStallsAfter = 100});
    chooseImage();
    go();
    ASSERT_TRUE(comesTo([&] { return paneText().starts_with("Converting track 1 of 3"); }));
    cancel();
    EXPECT_EQ(finish(), DLG_None);
    // Asks repeatedly, so the folders may also go a moment after the run has ended.
    EXPECT_TRUE(comesTo([&] { return fs::is_empty(music); }));
}

TEST(NewFolders, GoWithWhoeverNeededThemUnlessTheyHoldFiles) {
    const TemporaryFolder folder;
    const fs::path artist = folder.host() / "music/The Lanterns";
    for (const bool isUsed : {false, true}) {
        // Makes the folders at once and takes them back at the end of each round. In the second
        // one a file in the artist's folder keeps that folder, but the empty one inside it still
        // goes.
        const NewFolders made(folder.path(u"music\\The Lanterns\\Low tide"));
        EXPECT_TRUE(fs::is_directory(artist / "Low tide"));
        if (isUsed) folder.write("music/The Lanterns/song.mp3");
    }
    EXPECT_TRUE(fs::exists(artist / "song.mp3"));
    EXPECT_FALSE(fs::exists(artist / "Low tide"));
}

TEST_F(Convert, KeepsTheCheckedTracksAfterARunThatMadeNoFile) {
    store(u"ArtistAlbum", 0);
    launcher.folder.write("music/02 - Paper moon.MP3", "mine");
    chooseImage();
    click(u"convertTask.uncheckall.btn");
    ListView(control(kList)).check(1);
    boxes.will([&](HWND) { launcher.desktop.tap(VK_RETURN); });
    EXPECT_EQ(convert(), DLG_Complete);
    click(u"taskComplete.done.btn");
    EXPECT_EQ(fs::file_size(music / "02 - Paper moon.MP3"), 4u);
    // The engine looks at the disc again, on a thread of its own.
    const auto later = std::chrono::steady_clock::now() + std::chrono::milliseconds(200);
    // An immediate look at the status could come before the engine's news of the disc, and would
    // pass even if that news checked the tracks again.
    ASSERT_TRUE(comesTo([&] { return std::chrono::steady_clock::now() > later; }));
    EXPECT_THAT(status(), HasSubstr("1 track to MP3"));
    // A new project forgets the listed disc, so the same tracks are listed afresh with all of them
    // checked.
    click(u"convertTask.newproject.btn");
    EXPECT_THAT(status(), HasSubstr("3 tracks to MP3"));
}

TEST_F(Convert, GoesToTheFolderThatIsChosenAndRemembersIt) {
    chooseImage();
    fs::create_directory(launcher.folder.host() / "other");
    willChoose(launcher.folder.path(u"other"));
    SetFocus(control(u"mainSel.cmb"));
    launcher.desktop.tap(VK_END);
    const std::u16string chosen = launcher.folder.path(u"other\\A.CD\\Second summer");
    EXPECT_EQ(ui().GetString(TPST_CurrentPath), chosen);

    ASSERT_EQ(convert(), DLG_Complete) << paneText();
    EXPECT_TRUE(fs::exists(toHostPath(chosen + u"\\02 - Paper moon.MP3")));
    // Only the chosen folder is remembered, without artist and album. Otherwise the next run would
    // nest its folders inside those.
    EXPECT_EQ(taskHost(kConvertWindow).get(plugin::PluginSetting<std::u16string>{u"LastUsedPath"}),
              launcher.folder.path(u"other"));
}

TEST_F(Convert, WaitsForTheDiskOfTheChosenFolder) {
    const SecondDisk nas(launcher.folder.host() / "Nas");
    if (!nas.isAnother()) GTEST_SKIP() << "there is no second disk";
    chooseImage();
    willChoose(launcher.folder.path(u"Nas"));
    SetFocus(control(u"mainSel.cmb"));
    launcher.desktop.tap(VK_END);
    // An unplugged disk may leave an empty folder where it was, or nothing at all. In the first
    // case no file may land in that folder, and in the second it must not be created.
    for (const bool leavesFolder : {true, false}) {
        nas.unplug(leavesFolder);
        EXPECT_EQ(convert(), DLG_Error);
        EXPECT_THAT(paneText(), HasSubstr("/Nas is not connected, so nothing was saved"));
        EXPECT_EQ(fs::exists(launcher.folder.host() / "Nas"), leavesFolder);
        EXPECT_TRUE(!leavesFolder || fs::is_empty(launcher.folder.host() / "Nas"));
        nas.plugIn();
        // Retrying starts over from the page as it is, so no folder has to be chosen again.
        send(CT_Error_Retry);
        EXPECT_EQ(finish(), DLG_Complete) << paneText();
        EXPECT_TRUE(fs::exists(nas.content() / "A.CD/Second summer/02 - Paper moon.MP3"));
        // Clears the disk, so that the second round is not asked about replacing files.
        removeTree(nas.content() / "A.CD");
        send(CT_Complete_Done);
    }
}

struct ConvertInGerman : Convert {
    ConvertInGerman() : Convert(u"DEU") {}
};

TEST_F(ConvertInGerman, SpeaksIt) {
    keep("convert-empty-de");
    // While the disk of the image wakes up, a box says so. Who lets it be has chosen the image.
    setFaults({.sleepingFolder = fromHostPath(launcher.folder.host().native())});
    // Wakes the disk from a second thread, because chooseImage() is busy waiting on this one. The
    // jthread joins when the test ends, so it does not outlive the fixture it uses.
    const std::jthread disk([this] {
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
        setFaults({});
    });
    chooseImage();
    EXPECT_THAT(status(), HasSubstr("3 Titel als MP3\r\nHoch (256\u00A0kbit/s)"));
    keep("convert-de");
}

}  // namespace
}  // namespace tovan::brantor
