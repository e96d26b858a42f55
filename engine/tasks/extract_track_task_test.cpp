/*
 * Runs whole extractions on a test engine whose drive holds a disc image, and judges the files
 * mostly by what ffprobe says of them. The fixture inserts a disc of two tracks, sets the output
 * folder and listens to the task's events. A test queues tracks, starts the task, waits for its
 * end with a TaskClient and then looks at files, errors and questions. Through the hooks onBegin
 * and onQuestion it can step in while a run is under way or being prepared. ChosenFiles gives
 * encoder and quality, TypedFiles one of the fixed types.
 */
#include <fstream>

#include "codec/testing/installed_codecs.h"
#include "engine/interfaces/failure_report.h"
#include "engine/interfaces/refused_image.h"
#include "engine/interfaces/task_errors.h"
#include "engine/testing/test_engine.h"
#include "outside/recorder/testing/programs.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/volumes.h"

namespace tovan::engine {
namespace {

using namespace std::string_literals;
using recorder::outputOf;
using testing::ElementsAre;
using testing::HasSubstr;

/// A client that saves the tracks of a disc.
template <class Engine>
class TrackFiles : public testing::Test {
  protected:
    // Listens before a drive is set, so no event of a run can be missed. Tests start with an empty
    // queue and an output folder that exists.
    TrackFiles() {
        CheckError(CoCreateInstance(Engine::kExtractTrackTaskQv, &extract));
        CheckError(events_.advise(extract.get()));
        task = extract.template query<typename Engine::IDiscTaskQv>();
        task->put_Drive(engine.drive.get());
        // Four seconds and two seconds.
        folder.write("disc.bin", std::string(450 * 2352, '\x11'));
        // At 75 blocks a second, the 450 blocks split at 00:04:00 into 300 and 150. Only the disc
        // names a performer, so an artist found in a file without tags from the client must have
        // come from there.
        folder.write("disc.cue",
                     "TITLE \"Best\"\nPERFORMER \"Anna\"\nFILE \"disc.bin\" BINARY\n"
                     "  TRACK 01 AUDIO\n    TITLE \"One\"\n    INDEX 01 00:00:00\n"
                     "  TRACK 02 AUDIO\n    TITLE \"Two\"\n    INDEX 01 00:04:00\n");
        engine.insert({.image = folder.path(u"disc.cue")});
        // Makes the folder exist. The file also serves as the one thing in it that
        // AreWholeOrNotThere expects to find, and as a file where NeedAFolderThatTakesThem wants a
        // folder.
        folder.write("music/keep", "");
        extract->put_OutputDirectory(folder.path(u"music"));
    }

    /// The lines that ffprobe has for a file.
    std::string probe(const std::string& file) const {
        // Asks for the tags of the format and of the streams, as some formats, such as Ogg, keep
        // them with the stream.
        return outputOf(
            "ffprobe -v error -show_entries format=format_name,duration:format_tags:stream_tags " +
            ("'" + (folder.host() / "music" / file).native() + "'"));
    }

    // Members are destroyed in reverse order, so the codecs outlast the engine, and the event sink
    // at the end goes before the hooks that its handlers call.
    const InstalledCodecs codecs;
    TestEngine<Engine> engine;
    const TemporaryFolder& folder = engine.folder;
    ComPtr<typename Engine::ExtractTrackTaskQv> extract;
    ComPtr<typename Engine::IDiscTaskQv> task;
    // The ids from OnExtractTrackStart, which are indexes in the queue and not positions on the
    // disc.
    std::vector<LONG> begun;
    // Called at the start of each track, after its id has been noted. It does nothing by default,
    // so the handlers need no check.
    std::function<void()> onBegin = [] {};
    std::function<void()> onQuestion = [] {};
    LONG questions = 0;
    // What the client says to each question. With 0 the handler leaves the task's value untouched,
    // like a client that does not answer.
    LONG answer = 0;

  private:
    using Events = typename Engine::IExtractTrackTaskQvEvents;
    void begin(LONG index) {
        begun.push_back(index);
        onBegin();
    }
    // Counts first, then calls the hook and reads the answer last. So a hook can go by the number
    // of the question, starting at 1, and set the answer for that same question.
    void replace(std::u16string_view, LONG, LONG* given) {
        ++questions;
        onQuestion();
        if (answer) *given = answer;
    }
    EventSink<Events> events_{this, onEvent(Events::OnExtractTrackStart, &TrackFiles::begin),
                              onEvent(Events::OnFileReplace, &TrackFiles::replace)};
};

using ChosenFiles = TrackFiles<Ostrel>;
using TypedFiles = TrackFiles<Quillet>;

// Saves the same track in seven formats in one run, which also shows that a tag reaches every
// entry of a position.
TEST_F(ChosenFiles, HaveTheRightLengthAndTheirTitlesInEveryFormat) {
    struct Case {
        std::string file;
        EncoderType encoder;
        std::string format;
    };
    const Case cases[] = {{"a.mp3", ENCODER_MP3, "mp3"},   {"a.wav", ENCODER_WAV, "wav"},
                          {"a.wma", ENCODER_WMA, "asf"},   {"a.ogg", ENCODER_OGG, "ogg"},
                          {"a.m4a", ENCODER_ACC, "mp4"},   {"a.ac3", ENCODER_AC3, "ac3"},
                          {"a.flac", ENCODER_FLAC, "flac"}};
    for (const Case& each : cases) {
        VARIANT_BOOL available = false;
        extract->IsEncoderAvailable(each.encoder, &available);
        EXPECT_TRUE(available) << each.file;
        ASSERT_EQ(extract->AddTrack(fromUtf8(each.file), 0, each.encoder, QUALITY_BETTER), S_OK);
    }
    extract->SetTrackTag(0, TTG_Title, u"Müsli");
    extract->SetTrackTag(0, TTG_Artist, u"Anna");
    // The disc has no such track, but what counts is that none is queued for this position.
    EXPECT_EQ(extract->SetTrackTag(5, TTG_Title, u"x"), E_INVALIDARG);
    TaskClient<Ostrel> client(task.get());
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_EQ(client.error, S_OK);
    // Seven different ids for one and the same track, since they count entries.
    EXPECT_THAT(begun, ElementsAre(0, 1, 2, 3, 4, 5, 6));
    for (const Case& each : cases) {
        const std::string told = probe(each.file);
        EXPECT_THAT(told, HasSubstr(each.format)) << each.file;
        // Some encoders work in frames that do not fit four seconds exactly, so a little less is
        // accepted too.
        EXPECT_THAT(told, testing::ContainsRegex("duration=(4\\.0|3\\.9)")) << each.file;
        // Nothing can be said in such a file.
        EXPECT_TRUE(each.encoder == ENCODER_AC3 || told.find("Müsli") != told.npos) << each.file;
    }
}

TEST_F(ChosenFiles, AreAsLongAsTheirTracksAreShown) {
    // The second begins with a second of applause, the third with one of silence.
    folder.write("live.bin", std::string(600 * 2352, '\x11') + std::string(75 * 2352, '\0') +
                                 std::string(300 * 2352, '\x11'));
    folder.write("live.cue",
                 "FILE \"live.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n"
                 "TRACK 02 AUDIO\nINDEX 00 00:04:00\nINDEX 01 00:05:00\n"
                 "TRACK 03 AUDIO\nINDEX 00 00:08:00\nINDEX 01 00:09:00\n");
    engine.insert({.image = folder.path(u"live.cue")});
    ComPtr<Ostrel::IDiscQv> disc;
    engine.drive->get_Disc(DIT_ReadNow, &disc);
    // Sound in a gap belongs to the track before it, and silence to none. The first track has 300
    // blocks and the 75 of applause, the second runs from block 375 to 600, and the silent blocks
    // 600 to 675 are dropped. The third has the 300 blocks that remain.
    constexpr LONG kLengths[] = {375, 225, 300};
    for (LONG i = 0; i < 3; ++i)
        extract->AddTrack(fromUtf8(std::to_string(i) + ".wav"), i, ENCODER_WAV, QUALITY_BEST);
    TaskClient<Ostrel> client(task.get());
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    for (LONG i = 0; i < 3; ++i) {
        ComPtr<Ostrel::ITrackQv> track;
        // The disc counts its tracks from 1, the task its entries from 0.
        ASSERT_EQ(disc->get_Track(i + 1, &track), S_OK);
        LONG shown = 0;
        track->get_Length(&shown);
        EXPECT_EQ(shown, kLengths[i]);
        BSTR path;
        LONG position = 0;
        LONG kilobytes = 0;
        EncoderType encoder{};
        EncoderQuality quality{};
        VARIANT_BOOL extracted;
        extract->GetTrack(i, &path, &position, &encoder, &quality, &kilobytes, &extracted);
        // For a WAV file the estimate is exact but for rounding: 375 blocks are 882000 bytes, or
        // 861 KB.
        EXPECT_EQ(kilobytes, kLengths[i] * 2352 / 1024);
        const auto size = std::filesystem::file_size(toHostPath(path));
        // The header is shorter than a block, so the division drops it and leaves the number of
        // blocks.
        EXPECT_EQ(size / 2352, static_cast<std::uintmax_t>(kLengths[i]));
    }
}

TEST_F(ChosenFiles, AreNeverMadeOfWhatIsLeftOfAnImage) {
    extract->AddTrack(u"one.wav", 0, ENCODER_WAV, QUALITY_BEST);
    extract->AddTrack(u"two.wav", 1, ENCODER_WAV, QUALITY_BEST);
    // Cuts the image when the first track begins. Its 300 blocks are still there, but the second
    // needs those from 300 to 450 and would lack the last 50.
    onBegin = [this] { std::filesystem::resize_file(folder.host() / "disc.bin", 400 * 2352); };
    TaskClient<Ostrel> client(task.get());
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_EQ(client.error, task_error::imageChanged);
    EXPECT_FALSE(std::filesystem::exists(folder.host() / "music/two.wav"));
}

// Goes through the answers a client can give for one file, no answer included.
TEST_F(ChosenFiles, ReplaceNothingUnlessTold) {
    struct Case {
        LONG answer;
        HRESULT result;
        std::string saved;
    };
    // The only case that overwrites the file comes last, as each run expects to find it untouched.
    const Case cases[] = {{RRT_Cancel, makeResult(0xE0002807), ""},
                          {RRT_No, task_error::allKept, ""},
                          {0, S_OK, "song (2).wav"},
                          {RRT_Yes, S_OK, "song.wav"}};
    folder.write("music/song.wav", "mine");
    TaskClient<Ostrel> client(task.get());
    int runs = 0;
    for (const Case& each : cases) {
        EXPECT_EQ(folder.read("music/song.wav"), "mine");
        extract->ClearTracks();
        extract->AddTrack(u"song.wav", 1, ENCODER_WAV, QUALITY_BEST);
        answer = each.answer;
        EXPECT_EQ(task->Start(SDTT_Write), each.result);
        // A run that fails in Start() has no end to wait for and must not be counted, or the
        // client would wait for one end too many.
        if (FAILED(each.result)) continue;
        client.waitForEnd(++runs);
        EXPECT_THAT(probe(each.saved), HasSubstr("duration=2.0"));
    }
    // One for each run: no answer is remembered from one run to the next.
    EXPECT_EQ(questions, 4);

    // Two tracks of one title each get a file.
    extract->ClearTracks();
    // No such file exists yet, so nothing is asked. The second name is found to be taken by the
    // first within the run itself.
    extract->AddTrack(u"same.wav", 0, ENCODER_WAV, QUALITY_BEST);
    extract->AddTrack(u"same.wav", 1, ENCODER_WAV, QUALITY_BEST);
    task->Start(SDTT_Write);
    client.waitForEnd(++runs);
    EXPECT_THAT(probe("same.wav"), HasSubstr("duration=4.0"));
    EXPECT_THAT(probe("same (2).wav"), HasSubstr("duration=2.0"));
}

TEST_F(ChosenFiles, LeaveReadOnlyFilesProtectedUnlessTheyReplaceThem) {
    const std::u16string names[] = {u"one.wav", u"two.wav"};
    // A file that is missing counts as unprotected, so this also notices when one has been lost.
    const auto areProtected = [&] {
        return std::ranges::all_of(names, [&](const std::u16string& name) {
            return GetFileAttributes(folder.path(u"music\\" + name)).value_or(0) &
                   FILE_ATTRIBUTE_READONLY;
        });
    };
    for (LONG position = 0; const std::u16string& name : names) {
        folder.write("music/" + toUtf8(name), "mine");
        SetFileAttributes(folder.path(u"music\\" + name), FILE_ATTRIBUTE_READONLY);
        extract->AddTrack(name, position++, ENCODER_WAV, QUALITY_BEST);
    }
    TaskClient<Ostrel> client(task.get());
    answer = RRT_Yes;
    // Agrees to the first file and cancels at the second. By then the first has already been tried
    // for replacement, and that must leave no trace.
    onQuestion = [&] { answer = questions == 2 ? RRT_Cancel : RRT_Yes; };
    EXPECT_EQ(task->Start(SDTT_Write), makeResult(0xE0002807));
    EXPECT_TRUE(areProtected());

    // Reading stops within the 300 blocks of the first track, so neither file has a whole one to
    // take its place, though the client has agreed to both.
    engine.setFaults({.readErrorAfter = 100});
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_TRUE(areProtected());

    engine.setFaults({});
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    // The second end, not the third, as the cancelled run never began.
    client.waitForEnd(2);
    EXPECT_THAT(probe("two.wav"), HasSubstr("duration=2.0"));
}

TEST_F(ChosenFiles, ReplaceAllButThoseThatAreProtected) {
    for (LONG position = 0; const char* name : {"one.wav", "two.wav"}) {
        folder.write("music/"s + name, "mine");
        extract->AddTrack(fromUtf8(name), position++, ENCODER_WAV, QUALITY_BEST);
    }
    SetFileAttributes(folder.path(u"music\\two.wav"), FILE_ATTRIBUTE_READONLY);
    TaskClient<Ostrel> client(task.get());
    // The second question must come although the first was answered for all, because two.wav is
    // read-only. If it did not come, the file would be replaced and its text lost.
    onQuestion = [&] { answer = questions == 1 ? RRT_YesToAll : RRT_No; };
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_THAT(probe("one.wav"), HasSubstr("duration=4.0"));
    EXPECT_EQ(folder.read("music/two.wav"), "mine");
}

// When the paths are chosen, both names are free and nobody is asked. So the job has no leave to
// replace what turns up later and must give way to it.
TEST_F(ChosenFiles, LeaveAloneWhatAppearsUnderTheirNamesMeanwhile) {
    extract->AddTrack(u"one.wav", 0, ENCODER_WAV, QUALITY_BEST);
    extract->AddTrack(u"two.wav", 1, ENCODER_WAV, QUALITY_BEST);
    // One is being saved, the other waits.
    onBegin = [&] {
        // Writes the files once only, at the first track.
        if (begun.size() > 1) return;
        for (const char* name : {"music/one.wav", "music/two.wav"}) folder.write(name, "mine");
    };
    TaskClient<Ostrel> client(task.get());
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_EQ(client.error, S_OK);
    EXPECT_EQ(folder.read("music/one.wav"), "mine");
    EXPECT_EQ(folder.read("music/two.wav"), "mine");
    EXPECT_THAT(probe("one (2).wav"), HasSubstr("duration=4.0"));
    EXPECT_THAT(probe("two (2).wav"), HasSubstr("duration=2.0"));
}

TEST_F(ChosenFiles, NeedOnlyTheRoomThatTheyAreSureToTake) {
    // As WAV files, one takes 690 KB and the other 345 KB.
    const char16_t letter = attachVolume(
        {.folder = (folder.host() / "music").native(), .capacity = (690 + 345) * 1024});
    // The trailing backslash is wanted here, as a client names the root of a volume like this.
    extract->put_OutputDirectory(std::u16string{letter} + u":\\");
    const auto choose = [&](std::initializer_list<std::u16string_view> names, EncoderType encoder) {
        extract->ClearTracks();
        for (LONG position = 0; const std::u16string_view name : names)
            extract->AddTrack(name, position++, encoder, QUALITY_BEST);
    };
    TaskClient<Ostrel> client(task.get());
    int runs = 0;
    // Hands back what Start() says and waits only for runs that have begun, which keeps the count
    // right.
    const auto run = [&] {
        const HRESULT begun = task->Start(SDTT_Write);
        if (SUCCEEDED(begun)) client.waitForEnd(++runs);
        return begun;
    };
    // Leaves 690 of the 1035 KB taken and 345 free for the next runs.
    choose({u"one.wav"}, ENCODER_WAV);
    EXPECT_EQ(run(), S_OK);

    // What is finished needs no more.
    choose({u"one.wav", u"two.wav"}, ENCODER_WAV);
    answer = RRT_YesToAll;
    // The old one.wav stays until the new one is whole, so 690 + 345 KB would be needed where 345
    // are free.
    EXPECT_EQ(run(), task_error::outputFull);
    answer = RRT_No;
    // Now one.wav is left out before room is counted, and two.wav fits into the 345 KB exactly.
    EXPECT_EQ(run(), S_OK);

    // Only one of those that are replaced is there twice at a time.
    attachVolume({.letter = letter,
                  .folder = (folder.host() / "music").native(),
                  .capacity = (690 + 345 + 690) * 1024});
    answer = RRT_YesToAll;
    // Both files exist and take 1035 of 1725 KB. The 690 that are free hold the larger of the new
    // files, and each old one makes way before the next is written.
    EXPECT_EQ(run(), S_OK);
    choose({u"three.wav", u"four.wav"}, ENCODER_WAV);
    // The same 690 KB are free, but two new files stay side by side and need 1035.
    EXPECT_EQ(run(), task_error::outputFull);
    // Quiet music takes nearly nothing.
    choose({u"three.flac", u"four.flac"}, ENCODER_FLAC);
    // No room is demanded for FLAC beforehand, as its size depends on the music. These tracks hold
    // one repeated byte and shrink to very little.
    EXPECT_EQ(run(), S_OK);
    EXPECT_EQ(client.error, S_OK);
    detachVolume(letter);
}

TEST_F(ChosenFiles, AreWholeOrNotThere) {
    extract->AddTrack(u"song.flac", 0, ENCODER_FLAC, QUALITY_BEST);
    TaskClient<Ostrel> client(task.get());
    // Fails after 100 of the 300 blocks, when part of the file may have been written.
    engine.setFaults({.readErrorAfter = 100});
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_EQ(client.error, makeResult(0xE0002201));
    // The one file is "keep" from the fixture. Counting the whole folder also catches a piece left
    // under a temporary name, which a look for song.flac would miss.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.host() / "music"), {}), 1);
}

TEST_F(ChosenFiles, AreNotMadeOfAnImageThatChangesMeanwhile) {
    // Eight seconds of a tone, which the sheet below splits into two tracks of four. The sound is
    // compressed, unlike that of disc.bin, so both kinds of image are covered.
    outputOf("ffmpeg -f lavfi -i sine=d=8 " + (folder.host() / "song.flac").native());
    folder.write("songs.cue",
                 "FILE \"song.flac\" WAVE\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n"
                 "TRACK 02 AUDIO\nINDEX 01 00:04:00\n");
    extract->AddTrack(u"one.wav", 0, ENCODER_WAV, QUALITY_BEST);
    extract->AddTrack(u"two.wav", 1, ENCODER_WAV, QUALITY_BEST);
    TaskClient<Ostrel> client(task.get());
    const std::pair<const char16_t*, const char*> images[] = {{u"disc.cue", "disc.bin"},
                                                              {u"songs.cue", "song.flac"}};
    for (int runs = 0; const auto& [image, file] : images) {
        engine.insert({.image = folder.path(image)});
        // The first may have been read to its end by then.
        onBegin = [&, name = file] {
            // Appending leaves the sound of both tracks as it was. The run must fail all the same,
            // as the image is no longer the one it started with.
            std::ofstream(folder.host() / name, std::ios::app) << "more";
        };
        ASSERT_EQ(task->Start(SDTT_Write), S_OK);
        client.waitForEnd(++runs);
        EXPECT_EQ(client.error, task_error::imageChanged) << file;
        EXPECT_FALSE(std::filesystem::exists(folder.host() / "music/two.wav"));
    }
}

TEST_F(ChosenFiles, AreSavedAlsoBehindATrackThatCannotBeRead) {
    // The last track starts at 5 * 75 + 70 = 445 and has 5 of the 450 blocks. The first has 150
    // and the second, which will fail, the 295 between them.
    folder.write("disc.cue",
                 "FILE \"disc.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n"
                 "TRACK 02 AUDIO\nINDEX 01 00:02:00\nTRACK 03 AUDIO\nINDEX 01 00:05:70\n");
    engine.insert({.image = folder.path(u"disc.cue")});
    for (LONG position = 0; const char16_t* name : {u"one.wav", u"two.wav", u"three.wav"})
        extract->AddTrack(name, position++, ENCODER_WAV, QUALITY_BEST);
    // Enough for the first and the last, which has 5 blocks, but for no long read in between.
    engine.setFaults({.readErrorAfter = 150 + 5});
    TaskClient<Ostrel> client(task.get());
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    // The task reports the failure although it went on and saved the third track.
    EXPECT_EQ(client.error, task_error::readFailed);
    EXPECT_THAT(probe("one.wav"), HasSubstr("duration=2.0"));
    EXPECT_FALSE(std::filesystem::exists(folder.host() / "music/two.wav"));
    // Five blocks last 5 / 75 seconds, about 0.07.
    EXPECT_THAT(probe("three.wav"), HasSubstr("duration=0.0"));
}

// Takes away the folder, its disk or the image in the middle of a run and checks what the task
// names as the cause.
TEST_F(ChosenFiles, BlameWhatHasGoneMeanwhileAndNothingElse) {
    namespace fs = std::filesystem;
    // Another disk than that of the test.
    const fs::path stick = fs::path("/dev/shm") / folder.host().filename();
    // Renames instead of deleting. For the output folder, which is a link here, this moves the
    // link and leaves the files on the other disk.
    const auto moveAway = [](const fs::path& path) { fs::rename(path, path.native() + " away"); };
    const auto music = folder.host() / "music";
    // In the second case a plain folder takes the place of the link, as when a mount point stays
    // behind: the path exists, but it is another folder. The image comes last, since its sheet is
    // not put back.
    const struct {
        const char* what;
        std::function<void()> vanish;
        std::u16string blamed;
        FileTrouble why;
        FailureReport::Step step;
    } cases[] = {
        {"folder", [&] { moveAway(music); }, folder.path(u"music"), FileTrouble::folderGone,
         FailureReport::Step::writing},
        {"disk that leaves a folder behind",
         [&] {
             fs::remove(music);
             fs::create_directory(music);
         },
         folder.path(u"music"), FileTrouble::folderGone, FailureReport::Step::writing},
        {"image", [&] { moveAway(folder.host() / "disc.cue"); }, folder.path(u"disc.cue"),
         FileTrouble::missing, FailureReport::Step::preparing},
    };
    TaskClient<Ostrel> client(task.get());
    for (int runs = 0; const auto& each : cases) {
        SCOPED_TRACE(each.what);
        // Removes the link of the run before, not what it leads to. The folder behind it is
        // removed at the end of each round, so each starts with an empty one.
        fs::remove_all(music);
        fs::create_directory(stick);
        fs::create_directory_symlink(stick, music);
        extract->ClearTracks();
        extract->AddTrack(u"one.wav", 0, ENCODER_WAV, QUALITY_BEST);
        extract->AddTrack(u"two.wav", 1, ENCODER_WAV, QUALITY_BEST);
        // In the middle of the first.
        engine.setFaults({.readStallsAfter = 200});
        // Looks at each event whether the first file has begun to fill, and only then takes
        // something away, once. Clearing the faults afterwards lets the stalled read go on, so
        // that the run can end.
        client.onEvent = [&, isThere = true](const std::string&) mutable {
            const fs::directory_iterator file(stick);
            if (!isThere || file == fs::directory_iterator() || file->file_size() == 0) return;
            each.vanish();
            isThere = false;
            engine.setFaults({});
        };
        ASSERT_EQ(task->Start(SDTT_Write), S_OK);
        client.waitForEnd(++runs);
        EXPECT_TRUE(FAILED(client.error));
        const UnusableFile unusable = unusableFileOf(task.get());
        EXPECT_EQ(unusable.path, each.blamed);
        EXPECT_EQ(unusable.why, each.why);
        FailureReport report;
        task.query<IFailureReportQv>()->GetReport(&report);
        EXPECT_EQ(report.step, each.step);
        // Technical details are absent exactly when the reason concerns a folder.
        EXPECT_EQ(report.technical.empty(), isOfFolder(each.why)) << "the reason says it all";
        EXPECT_FALSE(fs::exists(music / "two.wav"));
        fs::remove_all(stick);
    }
}

// No tag is set by the client, so title, album and artist all come from the disc.
TEST_F(TypedFiles, TakeTheirTitlesFromTheDisc) {
    ASSERT_EQ(extract->AddTrack(u"two.mp3", 1, ET_Mp3_128), S_OK);
    // Without a name the task picks one itself, and GetTrack() is how the client learns it.
    ASSERT_EQ(extract->AddTrack(u"", 0, ET_Wav), S_OK);
    TaskClient<Quillet> client(task.get());
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    const std::string told = probe("two.mp3");
    EXPECT_THAT(told, HasSubstr("title=Two"));
    // Album and artist stand only at the head of the sheet, so this shows the step from the
    // track's text to that of the whole disc.
    EXPECT_THAT(told, HasSubstr("album=Best"));
    EXPECT_THAT(told, HasSubstr("artist=Anna"));
    BSTR path;
    LONG position = -1;
    ExtractType type{};
    LONG size = 0;
    VARIANT_BOOL saved = false;
    ASSERT_EQ(extract->GetTrack(1, &path, &position, &type, &size, &saved), S_OK);
    EXPECT_TRUE(saved);
    // The type is not stored but found again from encoder and quality.
    EXPECT_EQ(type, ET_Wav);
    EXPECT_THAT(outputOf("ffprobe " + toHostPath(path)), HasSubstr("Duration: 00:00:04.00"));
}

// The folder is missing, is a file, or lies below a file. Adding a track succeeds in each case,
// since add() asks only whether a folder is set; the refusal comes with the start, before any file
// is made.
TEST_F(ChosenFiles, NeedAFolderThatTakesThem) {
    for (const char16_t* output : {u"missing", u"music\\keep", u"music\\keep\\below"}) {
        extract->ClearTracks();
        extract->put_OutputDirectory(folder.path(output));
        extract->AddTrack(u"song.wav", 0, ENCODER_WAV, QUALITY_BEST);
        EXPECT_EQ(task->Start(SDTT_Write), makeResult(0xE0002806)) << toUtf8(output);
    }
}

}  // namespace
}  // namespace tovan::engine
