/*
 * Runs the data disc task of each engine against a simulated drive whose discs are image files,
 * and reads the results back with xorriso, 7z and diff rather than with the engine's own code. The
 * fixture scans a source folder into the task's file container, starts a run and then waits in a
 * message loop, because runs go on after Start has returned. What the task tells arrives through
 * event sinks, which fill shared lists and call hooks whose answers steer the task. The number
 * given to waitForEnd counts all ended runs of one test, not those since the last call. Tests of
 * disc sets derive from the same fixture and start each further disc from inside an event.
 */
#include <chrono>
#include <fstream>
#include <thread>

#include "engine/interfaces/disc_fate.h"
#include "engine/interfaces/disc_request.h"
#include "engine/interfaces/stop_question.h"
#include "engine/interfaces/task_errors.h"
#include "engine/testing/test_engine.h"
#include "outside/recorder/testing/programs.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/window/message_window.h"

namespace tovan::engine {
namespace {

using recorder::Medium;
using recorder::outputOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// A client that backs up and records files, and writes down what it is told.
template <class Engine>
class DataDiscs : public testing::Test {
  protected:
    using Events = typename Engine::IDataDiscTaskQvEvents;
    using Drive = typename Engine::IDriveQv;
    using File = typename Engine::IFileInfoQv;

    // The volume label decides more than it seems: the first image is called Test.iso after it,
    // and a second disc in the same folder becomes Test 2.iso. Tests open both by name. The sinks
    // are advised here, before any test can start a run, so no event is missed.
    DataDiscs() {
        CheckError(CoCreateInstance(Engine::kDataDiscTaskQv, &data));
        task = data.template query<typename Engine::IDiscTaskQv>();
        task->put_Drive(engine.drive.get());
        data->put_VolumeLabel(u"Test");
        events_.advise(data.get());
        progress_.advise(data.get());
        client = std::make_unique<TaskClient<Engine>>(task.get());
        std::filesystem::create_directories(source());
    }

    std::filesystem::path source() const { return engine.folder.host() / "source"; }
    std::string discs() const { return engine.folder.host() / "discs"; }
    // Overwrites a file that is there already. Tests use this to change a file after it was
    // scanned or while it is being recorded.
    void write(const std::string& name, const std::string& content = "") {
        engine.folder.write("source/" + name, content);
    }

    /// Looks for files with these extensions in the source.
    HRESULT scan(std::vector<std::pair<std::u16string, std::u16string>> categories,
                 ScanFlagType layout = SFT_FoldersByCategory, FILETIME since = 0) {
        // Only the categories are forgotten. Files that earlier scans have found stay in the
        // container, so a second scan adds to them.
        data->ClearScanCategories();
        for (const auto& [name, extension] : categories) {
            data->AddScanCategory(name, SAFEARRAY(std::vector<BSTR>{extension}), {}, {});
        }
        // The time travels as two halves of 32 bits. For 130'000'000'000'000'000 the high one is
        // 30'267'983. With since left at 0 both halves are 0, and files of any age are found.
        return data->Scan(layout, SAFEARRAY(std::vector<BSTR>{engine.folder.path(u"source")}),
                          static_cast<LONG>(since), static_cast<LONG>(since >> 32));
    }
    // The layout without category folders gives the disc the same tree as the source, which
    // difference() needs to compare the two directly.
    HRESULT scanAll() { return scan({{u"All", u".*"}}, SFT_CopyStructureFromSource); }

    /// Onto a blank disc that takes more afterwards.
    void recordOpenDisc() {
        // RMT_OpenDisc lets the disc take another session; LoadDisc needs such a disc. The mode
        // stays set for the later runs of the same test.
        engine.insert({Medium::cdR});
        data->put_RecordModeCD(RMT_Mode1 | RMT_TrackAtOnce | RMT_OpenDisc);
        // A failed ASSERT leaves only this helper. The calling test goes on and fails at its next
        // step.
        ASSERT_EQ(task->Start(SDTT_Write), S_OK);
        client->waitForEnd();
    }

    /// The paths of all that shall be on the disc.
    std::vector<std::string> content(const std::u16string& folder = u"\\") {
        ComPtr<typename Engine::IFileContainerQv> files;
        data->get_FileContainer(&files);
        std::vector<std::string> found;
        ComPtr<File> file;
        LONG search = 0;
        // The first failing result ends the loop, whether the folder is empty, is missing or has
        // been read to its end. All three therefore give an empty list or what was found so far.
        for (HRESULT next = files->FindFirstFile(folder, &file, &search); SUCCEEDED(next);
             next = files->FindNextFile(search, &file)) {
            BSTR path;
            file->get_MediaPath(&path);
            found.push_back(toUtf8(path));
            FileAttributeType attributes{};
            file->get_Attributes(&attributes);
            if (!(attributes & FAT_Directory)) continue;
            // A folder is listed before what is in it, and the outer search stays open while the
            // inner one runs. The expected lists in the tests rely on this order.
            std::ranges::copy(content(path.str()), std::back_inserter(found));
        }
        files->FindClose(search);
        return found;
    }

    std::u16string imageIn() const {
        std::u16string path;
        qv(library::imagePath, engine.unit, path);
        return path;
    }

    /// How a disc differs from the source, for a program that we did not write.
    std::string difference(const std::string& disc) {
        // The copy from an earlier call is removed first, or its files would count as being on
        // this disc. They are made writable after extraction because rights taken from the disc
        // could otherwise keep the next call from removing them.
        const std::string extracted = engine.folder.host() / "extracted";
        outputOf("rm -rf " + extracted + "; xorriso -osirrox on -indev 'stdio:" + discs() + "/" +
                 disc + "' -extract / " + extracted + "; chmod -R u+w " + extracted);
        // diff prints nothing for equal trees, so an empty string means that names and contents
        // agree in both directions. A file missing on either side shows up as "Only in".
        return outputOf("diff -r '" + source().native() + "' " + extracted);
    }

    TestEngine<Engine> engine;
    ComPtr<typename Engine::DataDiscTaskQv> data;
    ComPtr<typename Engine::IDiscTaskQv> task;
    std::unique_ptr<TaskClient<Engine>> client;
    std::vector<std::string> problems;
    std::vector<std::string> heard;
    // The last value told, not the highest. It is kept from one run to the next until new progress
    // arrives.
    LONG percent = 0;
    std::function<void()> onScanEnd = [] {};
    /// Whether to cancel.
    std::function<bool()> onCheckEnd = [] { return false; };
    // By default a request for the next disc is cancelled, so a test that does not expect one ends
    // instead of waiting for a disc that nobody inserts.
    std::function<bool()> onInsertNext = [] { return true; };
    std::function<LONG()> onReplace = [] { return RRT_Cancel; };
    std::function<LONG()> onSaveError = [] { return 2; };

  private:
    // Writes the bare name and the number of the reason, such as "gone 2". Without the folder, two
    // files of the same name look alike in the list. The flag for cancelling is left as it came.
    void problem(FileErrorType reason, File* file, VARIANT_BOOL*) {
        BSTR path;
        file->get_SourcePath(&path);
        const std::u16string name = fileName(path.view());
        problems.push_back(toUtf8(name) + " " + std::to_string(reason));
    }
    void progress(typename Engine::ITaskProgressQv* status) { status->get_Percent(&percent); }
    void scanEnd() { onScanEnd(); }
    // The request is noted before the hook runs, so it is counted even where the hook cancels.
    void insertNext(Drive*, NeedMediaType, VARIANT_BOOL* cancel) {
        heard.push_back("insert next");
        *cancel = onInsertNext();
    }
    void checkEnd(VARIANT_BOOL* cancel) {
        heard.push_back("checked");
        *cancel = onCheckEnd();
    }
    void replace(std::u16string_view, LONG* answer) { *answer = onReplace(); }
    void saveError(LONG, std::u16string_view, LONG* answer) { *answer = onSaveError(); }
    // Both texts end with "saved", so a test can wait for the end of a copy whatever its result.
    void saveEnd(VARIANT_BOOL success) { heard.push_back(success ? "saved" : "not saved"); }

    // The sinks are declared last and so destroyed first. They call into the hooks and lists
    // above, which must outlive them.
    EventSink<typename Engine::IDiscTaskQvEvents> progress_{
        this, onEvent(Engine::IDiscTaskQvEvents::OnProgress, &DataDiscs::progress)};
    // Problems found while files are checked and those found while a set is planned go into the
    // same list, in the order in which they are told.
    EventSink<Events> events_{this,
                              onEvent(Events::OnFileError, &DataDiscs::problem),
                              onEvent(Events::OnCatalogFileError, &DataDiscs::problem),
                              onEvent(Events::OnFileCheckEnd, &DataDiscs::checkEnd),
                              onEvent(Events::OnScanEnd, &DataDiscs::scanEnd),
                              onEvent(Events::OnInsertNextMedia, &DataDiscs::insertNext),
                              onEvent(Events::OnSaveToPathReplace, &DataDiscs::replace),
                              onEvent(Events::OnSaveToPathError, &DataDiscs::saveError),
                              onEvent(Events::OnSaveToPathEnd, &DataDiscs::saveEnd)};
};
// Each typed test runs once per engine. The base class depends on the type parameter, which is why
// its members are reached through "this->" in these tests but not in those for a single engine.
TYPED_TEST_SUITE(DataDiscs, BothEngines);

TYPED_TEST(DataDiscs, HoldEveryByteUnderItsName) {
    // Forty times five letters make a name of 200 characters. The twelve nested folders below make
    // a path that is deep as well as long.
    std::string longName;
    for (int i = 0; i < 40; ++i) longName += "5char";
    std::string deep;
    for (int i = 0; i < 12; ++i) deep += "folder " + std::to_string(i) + "/";
    for (const std::string& name : {std::string("plain.txt"), std::string("Кириллица/файл.txt"),
                                    std::string("日本語/ファイル.txt"), longName, deep + "deep.txt",
                                    std::string(".hidden")}) {
        // The content repeats the name, so two files whose contents were swapped would differ from
        // the source.
        this->write(name, "content of " + name);
    }
    this->write("empty");
    // In blocks of 2048 bytes this fills 1464 and leaves 1729 bytes for a last one that is only
    // partly used. A reader that took whole blocks would return too much.
    this->write("large", std::string(3'000'001, 'x'));
    std::filesystem::create_directory(this->source() / "Empty folder");

    ASSERT_EQ(this->scanAll(), S_OK);
    ASSERT_EQ(this->task->Start(SDTT_Write | SDTT_VerifyDataOnly), S_OK);
    this->client->waitForEnd();
    // The whole sequence is compared, so an event told twice or out of order fails as well.
    EXPECT_THAT(this->client->heard,
                ElementsAre("start", "progress", "before end", "complete", "end"));
    EXPECT_EQ(this->difference("Test.iso"), "");
    EXPECT_THAT(outputOf("7z l " + this->discs() + "/Test.iso"), HasSubstr("日本語/ファイル.txt"));
}

TYPED_TEST(DataDiscs, HoldWhatHasChangedDuringTheTestBefore) {
    this->write("a", std::string(50'000'000, 'a'));
    this->write("b", "before");
    this->scanAll();
    this->engine.insert({Medium::cdR});
    // Of 25,000 blocks; an image tells just how many it has.
    this->engine.setFaults({.stallsAfter = 10'000});
    // The file takes about 24,400 blocks, so the test pass is held at roughly 41 percent. Waiting
    // for 35 is sure to succeed before the stall, and b is sure to change before the real
    // recording starts.
    ASSERT_EQ(this->task->Start(SDTT_Test | SDTT_Write), S_OK);
    MessageLoop::runUntil([&] { return this->percent >= 35; });
    // The new content is one byte longer than the old, 7 instead of 6. What was learned of the
    // file's size for the test pass is wrong for the recording that follows.
    this->write("b", "changed");
    this->engine.setFaults({});
    this->client->waitForEnd();
    EXPECT_EQ(this->client->error, S_OK);
    EXPECT_THAT(this->problems, IsEmpty());
    EXPECT_EQ(this->difference("Test.iso"), "");
}

TYPED_TEST(DataDiscs, TakeFurtherSessions) {
    this->write("kept", "kept");
    this->write("changed", "first");
    this->scanAll();
    this->recordOpenDisc();

    // What the client has put together before goes to the disc as well.
    this->write("new", "new");
    ComPtr<typename TypeParam::IFileContainerQv> files;
    this->data->get_FileContainer(&files);
    // Drops the files of the first recording from the container, so that those listed after
    // LoadDisc can only have come from the disc.
    files->RemoveAllFiles();
    files->AddFile(this->engine.folder.path(u"source\\new"), u"\\new");
    ASSERT_EQ(this->data->LoadDisc(), S_OK);
    // A disc that is loaded and still in the drive is not loaded again; the call fails and leaves
    // the list as it is.
    EXPECT_EQ(this->data->LoadDisc(), makeResult(0xE0002604));
    EXPECT_THAT(this->content(), ElementsAre("\\changed", "\\kept", "\\new"));
    this->data->get_FileContainer(&files);
    this->write("changed", "second");
    // The entry that came from the disc has to go before another file can take its path. Nothing
    // else marks the file as replaced.
    files->RemoveFile(u"\\changed");
    files->AddFile(this->engine.folder.path(u"source\\changed"), u"\\changed");
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    // The first session was run number one, so this waits for the second.
    this->client->waitForEnd(2);
    EXPECT_EQ(this->client->error, S_OK);
    // The source now holds "kept" from the first session, and "new" and the second "changed" from
    // this one. Equality shows that the last session gives access to all of them.
    EXPECT_EQ(this->difference("Test.iso"), "");
    // Starts out as the opposite of what is expected, so a call that left it alone would not pass
    // unnoticed.
    VARIANT_BOOL loaded = true;
    this->data->get_DiscLoaded(&loaded);
    EXPECT_FALSE(loaded);
}

TYPED_TEST(DataDiscs, KeepTheirNewFilesForAnotherTry) {
    this->write("old", "old");
    this->scanAll();
    this->recordOpenDisc();

    ComPtr<typename TypeParam::IFileContainerQv> files;
    this->data->get_FileContainer(&files);
    files->RemoveAllFiles();
    ASSERT_EQ(this->data->LoadDisc(), S_OK);
    this->data->get_FileContainer(&files);
    this->write("new", "new");
    files->AddFile(this->engine.folder.path(u"source\\new"), u"\\new");
    // Fails at the very first block, so the disc stays as it was loaded.
    this->engine.setFaults({.writeErrorAfter = 0});
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd(2);
    EXPECT_EQ(this->client->error, makeResult(0xE0002101));
    // Nothing was written, so the disc is still the one that was loaded.
    EXPECT_THAT(this->content(), ElementsAre("\\new", "\\old"));

    this->engine.setFaults({});
    // Starts again without another LoadDisc. The loaded disc and the changes made to it have
    // survived the failed run.
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd(3);
    EXPECT_EQ(this->difference("Test.iso"), "");

    // Meanwhile others may use the drive, and what was done to the disc is done to no other.
    ASSERT_EQ(this->data->LoadDisc(), S_OK);
    BSTR holder;
    VARIANT_BOOL isFree = false;
    this->engine.drive->IsAvailable(&holder, &isFree);
    EXPECT_TRUE(isFree);
    this->data->get_FileContainer(&files);
    files->RemoveFile(u"\\old");
    files->AddFile(this->engine.folder.path(u"source\\new"), u"\\newest");
    // The drive was free, so the loaded disc could be exchanged. The changes, among them the
    // removal of "old", were meant for the other one and must not reach this one.
    this->engine.insert({Medium::dvdPlusR});
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd(4);
    EXPECT_EQ(this->client->error, task_error::discGone);
    EXPECT_THAT(this->content(), ElementsAre("\\new", "\\newest"));
    this->engine.insert({.image = this->engine.folder.path(u"discs\\Test.iso")});
    // The run that missed its disc has let go of it, so loading works here instead of failing as a
    // second load. The changes are kept: "old" is on the disc but does not come back into the
    // list.
    ASSERT_EQ(this->data->LoadDisc(), S_OK);
    EXPECT_THAT(this->content(), ElementsAre("\\new", "\\newest"));

    // Nor does another that comes in take its place. Discs are told apart by their second.
    std::this_thread::sleep_for(std::chrono::seconds(1));
    this->data->UnloadDisc();
    this->engine.insert({Medium::cdR});
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd(5);
    this->engine.insert({.image = this->engine.folder.path(u"discs\\Test.iso")});
    ASSERT_EQ(this->data->LoadDisc(), S_OK);
    // Whatever its user has done to its files.
    this->data->get_FileContainer(&files);
    for (const char16_t* path : {u"\\new", u"\\newest"}) files->RemoveFile(path);
    // The second disc was recorded from the same task and bears the same label. Only what
    // identifies the recording itself can tell the two apart.
    this->engine.insert({.image = this->engine.folder.path(u"discs\\Test 2.iso")});
    EXPECT_EQ(this->data->LoadDisc(), task_error::discGone);

    // After another program, neither may tell when it was created.
    for (const char* image : {"discs/Test.iso", "discs/Test 2.iso"}) {
        // In ISO 9660 the primary volume descriptor lies in block 16, with the date of creation at
        // byte 813 of it, which makes 33,581. The date is 16 digits and one byte for the time
        // zone. Writing 17 characters of the literal includes its closing zero, and all of it
        // together means that no date is given.
        constexpr int kCreatedAt = 16 * 2048 + 813;
        std::fstream disc(this->engine.folder.host() / image, std::ios::in | std::ios::out);
        disc.seekp(kCreatedAt);
        disc.write("0000000000000000", 17);
    }
    // With both dates gone the discs must still be told apart, and the right one must still be
    // recognised afterwards.
    this->engine.insert({.image = this->engine.folder.path(u"discs\\Test 2.iso")});
    EXPECT_EQ(this->data->LoadDisc(), task_error::discGone);
    this->engine.insert({.image = this->engine.folder.path(u"discs\\Test.iso")});
    EXPECT_EQ(this->data->LoadDisc(), S_OK);
}

TYPED_TEST(DataDiscs, AreLoadedForTheProjectThatAskedAndForNoOther) {
    this->write("old", "old");
    this->write("new", "new");
    this->scanAll();
    this->recordOpenDisc();

    ComPtr<typename TypeParam::IFileContainerQv> files;
    this->data->get_FileContainer(&files);
    // This hook runs while LoadDisc is still busy. It swaps the project as a client would that
    // opens another one in the meantime, and then lets the loading go on.
    this->client->onCheckMedia = [&] {
        files->RemoveAllFiles();
        files->AddFile(this->engine.folder.path(u"source\\new"), u"\\other project");
        return false;
    };
    // The files of the disc must not be mixed into a project that never asked for them, so the
    // load is refused and the new list stays untouched.
    EXPECT_EQ(this->data->LoadDisc(), task_error::discRefused);
    EXPECT_THAT(this->content(), ElementsAre("\\other project"));
    VARIANT_BOOL loaded = true;
    this->data->get_DiscLoaded(&loaded);
    EXPECT_FALSE(loaded);
}

TYPED_TEST(DataDiscs, StayLoadedWhenNobodyCanTellWhetherTheyHaveChanged) {
    this->write("old", "old");
    this->scanAll();
    this->recordOpenDisc();
    ASSERT_EQ(this->data->LoadDisc(), S_OK);

    // Another program has written to it, and keeps no date.
    const std::filesystem::path image = this->engine.folder.host() / "discs/Test.iso";
    {
        constexpr int kCreatedAt = 16 * 2048 + 813;
        std::fstream disc(image, std::ios::in | std::ios::out);
        disc.seekp(kCreatedAt);
        disc.write("0000000000000000", 17);
    }
    this->engine.insert({.image = this->engine.folder.path(u"discs\\Test.iso")});
    // The fault is set from inside the hook because LoadDisc has to get that far on a readable
    // disc. Set earlier, it would hit another step.
    this->client->onCheckMedia = [&] {
        this->engine.setFaults({.readErrorAfter = 0});
        return false;
    };
    // A disc that cannot be read is not reported as gone, since nothing has shown that it is
    // another one.
    EXPECT_EQ(this->data->LoadDisc(), task_error::readFailed);
    MessageWindow user;
    this->client->onCheckMedia = [&] {
        this->engine.setFaults({.readStallsAfter = 0});
        // With a delay of 0 the call is queued and runs as soon as LoadDisc handles messages while
        // it waits for the stalled drive. Called directly, it would come before there was anything
        // to cancel.
        user.later(0, [&] { this->task->Cancel(); });
        return false;
    };
    EXPECT_EQ(this->data->LoadDisc(), task_error::discRefused);
    this->client->onCheckMedia = [] { return false; };
    this->engine.setFaults({});
    EXPECT_EQ(this->data->LoadDisc(), S_OK);
}

TYPED_TEST(DataDiscs, LeaveOutWhatCannotBeReadAndSaySo) {
    this->write("a", "a");
    this->write("gone", "gone");
    // This one only gets its name meanwhile.
    this->write(".unfinished-copy-1-2.MP3", "half a song");
    this->scanAll();
    for (const char* name : {"gone", ".unfinished-copy-1-2.MP3"}) {
        std::filesystem::remove(this->source() / name);
    }
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd();
    // The unfinished copy is missing as well but is not reported, whereas any other missing file
    // is.
    EXPECT_THAT(this->problems, ElementsAre("gone 2"));
    EXPECT_EQ(this->difference("Test.iso"), "");
    // It may be back for the next disc.
    EXPECT_THAT(this->content(), ElementsAre("\\a", "\\gone"));
}

TYPED_TEST(DataDiscs, FindFilesByCategoryAndGiveEachItsPlace) {
    this->write("one/a.jpg", "1");
    this->write("two/A.JPG", "2");
    this->write("two/letter.msg", "3");
    this->write("two/other.txt", "4");
    // Following this link would lead from "two" back into the source without end. In the list
    // below each file appears once per category, so the link was not followed.
    std::filesystem::create_directory_symlink("..", this->source() / "two/back");
    // Two categories share ".msg", so the letter is found under both. The pattern ".jpg" also
    // takes "A.JPG", and "other.txt" fits none and is left out.
    ASSERT_EQ(this->scan({{u"Photos", u".jpg"}, {u"Mail", u".msg"}, {u"Office", u".msg"}}), S_OK);
    EXPECT_THAT(
        this->content(),
        ElementsAre("\\Mail", "\\Mail\\two", "\\Mail\\two\\letter.msg", "\\Office", "\\Office\\two",
                    "\\Office\\two\\letter.msg", "\\Photos", "\\Photos\\one",
                    "\\Photos\\one\\a.jpg", "\\Photos\\two", "\\Photos\\two\\A.JPG"));
    // What is found once more has its place already.
    this->scan({{u"Photos", u".jpg"}});
    EXPECT_EQ(this->content(u"\\Photos").size(), 4u);

    // FILETIME counts steps of 100 nanoseconds, so the two values lie about 89 years apart, one in
    // the past and one in the future. Files just written fall between them: the later limit finds
    // none, the earlier one finds them.
    constexpr FILETIME kLongAgo = 130'000'000'000'000'000;
    constexpr FILETIME kFarAway = 158'000'000'000'000'000;
    this->scan({{u"Old", u".txt"}}, SFT_FoldersByCategory, kFarAway);
    EXPECT_THAT(this->content(u"\\Old"), IsEmpty());
    this->scan({{u"New", u".txt"}}, SFT_FoldersByCategory, kLongAgo);
    EXPECT_THAT(this->content(u"\\New"), ElementsAre("\\New\\two", "\\New\\two\\other.txt"));
}

/// Else the place of a file depends on the others, and the next backup overwrites it with one.
TYPED_TEST(DataDiscs, KeepSeveralSearchedFoldersApart) {
    this->write("2023/notes.txt");
    this->write("2024/notes.txt");
    // Sets the category directly because the helper of the fixture searches just one folder.
    this->data->AddScanCategory(u"All", SAFEARRAY(std::vector<BSTR>{u".*"}), {}, {});
    const SAFEARRAY folders(std::vector<BSTR>{this->engine.folder.path(u"source\\2023"),
                                              this->engine.folder.path(u"source\\2024")});
    ASSERT_EQ(this->data->Scan(SFT_CopyStructureFromSource, folders, 0, 0), S_OK);
    EXPECT_THAT(this->content(),
                ElementsAre("\\2023", "\\2023\\notes.txt", "\\2024", "\\2024\\notes.txt"));
}

TYPED_TEST(DataDiscs, KeepWholePathsWithoutADriveLetter) {
    this->write("a");
    ASSERT_EQ(this->scan({{u"All", u".*"}}, SFT_KeepPathStructure), S_OK);
    std::string path = this->source() / "a";
    std::ranges::replace(path, '/', '\\');
    // The file is the only one in the source and folders are listed before their contents, so the
    // last entry is the file itself.
    EXPECT_EQ(this->content().back(), path);
}

TYPED_TEST(DataDiscs, StartComputersAndListTheirFiles) {
    this->write("a & b?", "a");
    this->engine.folder.write("boot.img", std::string(4096, 'b'));
    this->scanAll();
    // Grows from 1 byte to 5 after the scan. The report must show 5, the size that is recorded,
    // not the one that was found.
    this->write("a & b?", "grown");
    this->data->put_ReportFileName(u"Files.htm");
    this->data->put_BootablePath(this->engine.folder.path(u"boot.img"));
    this->data->put_BootableType(BootImageType(3));
    // The setter has taken the unknown type without a word; Start is where it is refused, before a
    // run begins.
    EXPECT_EQ(this->task->Start(SDTT_Write), makeResult(0xE0002606));
    this->data->put_BootableType(BIT_NoEmulation);
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd();
    const std::string disc = this->discs() + "/Test.iso";
    EXPECT_THAT(outputOf("xorriso -indev stdio:" + disc + " -report_el_torito plain"),
                HasSubstr("El Torito boot img :   1  BIOS"));
    EXPECT_THAT(outputOf("7z x -so " + disc + " Files.htm"), HasSubstr("<td>a &amp; b?<td>5<td>"));
    // Neither the report nor the boot image has been added to the client's own files, or each
    // further run would find them there.
    EXPECT_THAT(this->content(), testing::SizeIs(1));
}

TYPED_TEST(DataDiscs, GiveAPlaceToNamesThatNoDiscTakes) {
    // These names are allowed in the source but hold a separator, a line break, a byte that is not
    // valid UTF-8 and characters reserved on Windows. Each file holds one "x", so "xxxx" shows
    // that all four are there, whatever they are called now.
    for (const char* name : {"back\\slash", "new\nline", "\xFF", "a:b*c?"}) this->write(name, "x");
    ASSERT_EQ(this->scanAll(), S_OK);
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd();
    EXPECT_EQ(this->client->error, S_OK);
    EXPECT_EQ(outputOf("7z x -so " + this->discs() + "/Test.iso"), "xxxx");
}

using Backup = DataDiscs<Quillet>;

TEST_F(Backup, TellsHowMuchRoomFilesNeedThatHaveGrown) {
    write("a", "a");
    scanAll();
    write("a", std::string(20'000'000, 'a'));
    // The disc has 5000 blocks, while the file needs 9766 since it has grown. Start still accepts
    // it by the size from the scan, and only the run finds out.
    engine.insert({Medium::dvdPlusR, 1, 5000});
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client->waitForEnd();
    EXPECT_EQ(client->error, task_error::doesNotFit);
    LONG kilobytes = 0;
    data->get_TaskKBSizeFromTooFullError(&kilobytes);
    // 20,000,000 bytes are 19,531 kilobytes. The number covers what is needed in all, not just
    // what is lacking.
    EXPECT_GT(kilobytes, 19'000);
}

TEST_F(Backup, IsSavedAsAnImage) {
    write("a", "a");
    scan({{u"Notes", u".*"}, {u"Photos", u".jpg"}});
    VARIANT_BOOL notes = false, photos = true;
    data->IsCategoryFileFound(u"Notes", &notes);
    data->IsCategoryFileFound(u"Photos", &photos);
    EXPECT_TRUE(notes);
    EXPECT_FALSE(photos);
    // An empty path and one that names a folder are refused by the call itself, so no run ends for
    // them and the wait below counts only the third call.
    EXPECT_EQ(data->SaveToImage(FIT_ISO, u""), makeResult(0xE0002632));
    EXPECT_EQ(data->SaveToImage(FIT_ISO, engine.folder.path(u"source")), makeResult(0xE0002634));
    ASSERT_EQ(data->SaveToImage(FIT_ISO, engine.folder.path(u"backup.iso")), S_OK);
    client->waitForEnd();
    EXPECT_EQ(outputOf("7z x -so " + (engine.folder.host() / "backup.iso").native() + " Notes/a"),
              "a");
}

TEST_F(Backup, KeepsTheFoldersThatItSearchesApart) {
    for (const char* name : {"2023/notes.txt", "2024/notes.txt", "old/2024/notes.txt"}) write(name);
    data->AddScanCategory(u"Texts", SAFEARRAY(std::vector<BSTR>{u".txt"}), {}, {});
    std::vector<BSTR> folders;
    for (const char16_t* name : {u"source\\2023", u"source\\2024", u"source\\old\\2024"}) {
        folders.push_back(engine.folder.path(name));
    }
    ASSERT_EQ(data->Scan(SFT_FoldersByCategory, SAFEARRAY(folders), 0, 0), S_OK);
    const std::vector<std::string> found = content();
    // The name 2023 is unique among the searched folders and is enough. 2024 occurs twice, so both
    // of these get more of their path.
    EXPECT_THAT(found, testing::Contains("\\Texts\\2023\\notes.txt"));
    EXPECT_THAT(found, testing::Contains(testing::EndsWith("\\source\\2024\\notes.txt")));
    EXPECT_THAT(found, testing::Contains(testing::EndsWith("\\old\\2024\\notes.txt")));
}

TEST_F(Backup, KeepsTheFoldersOfSeparateScansApart) {
    data->AddScanCategory(u"All", SAFEARRAY(std::vector<BSTR>{u".*"}), {}, {});
    for (const char* name : {"2023/notes.txt", "2024/notes.txt", "old/2024/notes.txt"}) write(name);
    // The first folder is searched alone and its file lands at the top. The others must step aside
    // for it, and the last two scans must find the places that their folders got before. Five
    // scans thus leave three files.
    for (const std::u16string name : {u"2023", u"2024", u"old\\2024", u"2024", u"2023"}) {
        const SAFEARRAY one(std::vector<BSTR>{engine.folder.path(u"source\\" + name)});
        ASSERT_EQ(data->Scan(SFT_CopyStructureFromSource, one, 0, 0), S_OK);
    }
    std::vector<std::string> found = content();
    std::erase_if(found, [](const std::string& path) { return !path.ends_with(".txt"); });
    EXPECT_THAT(found, testing::UnorderedElementsAre("\\notes.txt", "\\2024\\notes.txt",
                                                     testing::EndsWith("\\old\\2024\\notes.txt")));
}

TEST_F(Backup, NamesAFileThatHasBecomeSomethingElse) {
    for (const char* name : {"a", "folder", "pipe"}) write(name, "x");
    scanAll();
    // The scan has seen three plain files. Opening a pipe without a writer would block, so the
    // kind of each file has to be looked at before it is opened.
    outputOf("cd " + source().native() + "; rm folder pipe; mkdir folder; mkfifo pipe");
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client->waitForEnd();
    EXPECT_EQ(client->error, S_OK);
    EXPECT_THAT(problems, ElementsAre("folder 1", "pipe 1"));
}

/// Hears when blocks are being written.
struct Watcher {
    Watcher(IUnknown* task, std::function<void()> onWriting) : onWriting(std::move(onWriting)) {
        events.advise(task);
    }
    void progress(Quillet::ITaskProgressQv* told) {
        LONG percent = 0;
        told->get_Percent(&percent);
        // Progress may be told at 0 percent before blocks are written. Above that the callback
        // runs at each report, so it has to stand being called repeatedly.
        if (percent > 0) onWriting();
    }

    std::function<void()> onWriting;
    using Events = Quillet::IDiscTaskQvEvents;
    EventSink<Events> events{this, onEvent(Events::OnProgress, &Watcher::progress)};
};

TEST_F(Backup, NamesAFileThatChangesWhileItIsRecorded) {
    write("a", std::string(40'000'000, 'a'));
    write("b", "before");
    scanAll();
    // Stops at 1000 of about 19,500 blocks, while "a" is still being written and "b" has not had
    // its turn. The callback then changes "b" and lifts the stall.
    engine.setFaults({.stallsAfter = 1000});
    const Watcher watcher(data.get(), [&] {
        write("b", "and after");
        engine.setFaults({});
    });
    ASSERT_EQ(task->Start(SDTT_Write | SDTT_VerifyDataOnly), S_OK);
    client->waitForEnd();
    EXPECT_EQ(client->error, S_OK);
    // The change is named, yet the run itself counts as a success.
    EXPECT_THAT(problems, ElementsAre("b 6"));
}

/// So many that several threads look at them.
TEST_F(Backup, FindsWhatIsGoneAmongManyFiles) {
    for (std::size_t i = 0; i < 600; ++i) {
        // File i lies in folder i modulo 7 and is i bytes long. File 97 is therefore in folder 6,
        // and file 599 has 599 bytes in the report.
        write(std::to_string(i % 7) + "/file " + std::to_string(i), std::string(i, 'x'));
    }
    scanAll();
    ComPtr<Quillet::IFileContainerQv> files;
    data->get_FileContainer(&files);
    // The same source now has two places on the disc. Its loss is told once for each, which is why
    // "file 0 2" is expected twice.
    ASSERT_EQ(files->AddFile(engine.folder.path(u"source\\0\\file 0"), u"\\3\\other name"), S_OK);
    for (const char* name : {"0/file 0", "6/file 97"}) std::filesystem::remove(source() / name);
    data->put_ReportFileName(u"Files.htm");
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client->waitForEnd();
    EXPECT_THAT(problems, ElementsAre("file 0 2", "file 0 2", "file 97 2"));
    // The report exists only on the disc, so it is the one difference allowed.
    EXPECT_THAT(difference("Test.iso"), testing::MatchesRegex("Only in [^\n]*: Files.htm\n"));
    const std::string report = outputOf("7z x -so " + discs() + "/Test.iso Files.htm");
    EXPECT_THAT(report, HasSubstr("<h2>/6/</h2>"));
    EXPECT_THAT(report, HasSubstr("<td>file 599<td>599<td>"));
    EXPECT_THAT(report, testing::Not(HasSubstr("<td>file 97<td>")));
}

TEST_F(Backup, NamesWhatCouldNotBeAdded) {
    write("a", "a");
    write("other/a", "b");
    ComPtr<Quillet::IFileContainerQv> files;
    data->get_FileContainer(&files);
    // Failures to add are returned at once and also remembered. They are told as problems in the
    // next run, where the last expectation finds them.
    const auto add = [&](const std::u16string& name) {
        return files->AddFiles(
            u"\\", SAFEARRAY(std::vector<BSTR>{engine.folder.path(u"source\\" + name)}));
    };
    EXPECT_EQ(add(u"a"), S_OK);
    EXPECT_EQ(add(u"a"), S_OK);
    // Nobody is there to say whether it shall replace the first.
    EXPECT_EQ(add(u"other\\a"), makeResult(0xE0002902));
    EXPECT_EQ(add(u"missing"), makeResult(0xE0002701));
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client->waitForEnd();
    EXPECT_THAT(problems, ElementsAre(testing::StartsWith("a "), "missing 2"));
}

TEST_F(Backup, TellsOfALinkThatHidesFilesFromIt) {
    write("inside/a.jpg");
    engine.folder.write("outside/b.jpg");
    // This link leads to a folder that is searched anyway, so nothing is lost by not following it.
    // The other leads out of the source, and only that one is reported.
    std::filesystem::create_directory_symlink("inside", source() / "near");
    std::filesystem::create_directory_symlink("../outside", source() / "far");
    scan({{u"Photos", u".jpg"}});
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client->waitForEnd();
    EXPECT_THAT(problems, ElementsAre("far 1"));
}

TEST_F(Backup, DoesNotHoldItsEarlierSelf) {
    write("a", "a");
    write("backup/earlier", "earlier");
    // The target lies inside the source but is reached by another name, so comparing paths as text
    // would not reveal it.
    std::filesystem::create_directory_symlink("source/backup", engine.folder.host() / "other name");
    scanAll();
    ASSERT_EQ(data->SaveToPath(engine.folder.path(u"other name")), S_OK);
    MessageLoop::runUntil([&] { return !heard.empty() && heard.back() != "checked"; });
    EXPECT_THAT(heard, ElementsAre("checked", "saved"));
    // "a" was copied and "earlier" stayed. There is no folder "backup" inside the backup, as there
    // would be if the target had been copied into itself.
    EXPECT_EQ(outputOf("ls " + (source() / "backup").native()), "a\nearlier\n");
}

TYPED_TEST(DataDiscs, TellWhatWentWrongAndTheNextRunWorks) {
    this->write("a", std::string(20'000'000, 'a'));
    this->scanAll();
    // Clients show dialogs wherever they hear of something.
    this->client->onEvent = [](const std::string&) { MessageLoop::pump(10'000); };
    this->engine.setFaults({.writeErrorAfter = 5000});
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd();
    EXPECT_EQ(this->client->error, makeResult(0xE0002101));

    this->engine.setFaults({.stallsAfter = 5000});
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->onEvent = [this](const std::string& event) {
        // Cancels at every progress event, so Cancel is called again while the run is already
        // stopping. It must still tell "cancelled" just once.
        if (event == "progress") this->task->Cancel();
    };
    this->client->waitForEnd(2);
    EXPECT_EQ(std::ranges::count(this->client->heard, "cancelled"), 1);
    EXPECT_EQ(outputOf("ls " + this->discs()), "");

    this->engine.setFaults({});
    this->client->onEvent = [](const std::string&) {};
    this->engine.insert({Medium::dvdPlusR, 1, 5000});
    // The size is known from the scan here, so the small disc is refused at Start. No run begins,
    // and the wait below asks for number three, not four.
    EXPECT_EQ(this->task->Start(SDTT_Write), makeResult(0xE0002023));
    this->engine.insert({Medium::dvdPlusR});
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd(3);
    EXPECT_EQ(this->difference("Test.iso"), "");
}

/// What a client does when a rewritable disc cannot be written: all of it inside the events.
TYPED_TEST(DataDiscs, AreRecordedAgainOnceTheirDiscIsErased) {
    this->write("a", std::string(20'000'000, 'a'));
    this->scanAll();
    this->engine.insert({Medium::dvdMinusRw});
    ComPtr<typename TypeParam::IDiscToolTaskQv> tool;
    ASSERT_EQ(CoCreateInstance(TypeParam::kDiscToolTaskQv, &tool), S_OK);
    tool->put_TaskType(TTT_QuickErase);
    const auto erase = tool.template query<typename TypeParam::IDiscTaskQv>();
    // Both tasks use the same drive. The erasing starts inside the error event, so the failed run
    // must have released the drive before it tells of the error.
    erase->put_Drive(this->engine.drive.get());
    TaskClient<TypeParam> eraser(erase.get());

    this->engine.setFaults({.writeErrorAfter = 5000});
    this->client->onEvent = [&](const std::string& event) {
        if (event != "error") return;
        EXPECT_EQ(erase->Start(SDTT_Write), S_OK);
    };
    eraser.onEvent = [&](const std::string& event) {
        if (event != "complete") return;
        this->engine.setFaults({});
        EXPECT_EQ(this->task->Start(SDTT_Write | SDTT_VerifyDataOnly), S_OK);
    };
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    // The second run is started from within the eraser's event, which itself came from the first
    // run's failure. Waiting for the second end covers the whole chain.
    this->client->waitForEnd(2);
    EXPECT_EQ(std::ranges::count(this->client->heard, "complete"), 1);
    EXPECT_EQ(this->difference("Test.iso"), "");
}

TYPED_TEST(DataDiscs, LoseWhatWasOnThemOnlyOnceNothingElseCanStopTheRecording) {
    int runs = 0;
    const auto record = [&] {
        // A refused Start counts as no run, so the counter must not move. The error is reset after
        // each run so that the next result is not mistaken for an old one.
        if (const HRESULT result = this->task->Start(SDTT_Write); FAILED(result)) return result;
        this->client->waitForEnd(++runs);
        return std::exchange(this->client->error, S_OK);
    };
    this->write("first");
    this->scanAll();
    this->engine.insert({Medium::cdRw});
    ASSERT_EQ(record(), S_OK);
    const std::u16string used = this->imageIn();
    // Checksums of all images. Comparing them later shows whether a single byte of the old
    // recording was touched.
    const std::string before = outputOf("md5sum " + this->discs() + "/*");

    this->write("second");
    this->scanAll();
    EXPECT_EQ(this->engine.letErase(), task_error::notPossible) << "nobody asks";
    // Returning true cancels, so a permission that was granted lets the run go on and one that
    // failed ends it.
    this->client->onInsertMedia = [this] { return FAILED(this->engine.letErase()); };
    // Cancels after the user has agreed to the erasing. The check of the files has to come before
    // the erasing for the disc to survive this.
    this->onCheckEnd = [] { return true; };
    EXPECT_EQ(record(), S_OK);
    EXPECT_EQ(this->client->heard.end()[-2], "cancelled");
    EXPECT_EQ(outputOf("md5sum " + this->discs() + "/*"), before);

    // In the place of the one that was asked about.
    this->onCheckEnd = [] { return false; };
    std::vector<DiscObjection> objections;
    this->client->onInsertMedia = [&] {
        objections.push_back(objectionOf(this->engine.drive.get()));
        if (objections.size() > 1) return true;
        EXPECT_EQ(this->engine.letErase(), S_OK);
        // The same disc comes back after another has been in the drive. The permission was for the
        // disc that had stayed in, so the user must be asked again, this time with "swapped" as
        // the reason.
        this->engine.insert({Medium::cdR});
        this->engine.insert({.image = used});
        return false;
    };
    EXPECT_EQ(record(), task_error::noMedia);
    EXPECT_THAT(objections, ElementsAre(DiscObjection::none, DiscObjection::swapped));
    EXPECT_EQ(outputOf("md5sum " + this->discs() + "/*"), before);

    // All its files go while the user is asked.
    const std::filesystem::path away = this->source().native() + " away";
    this->client->onInsertMedia = [&] {
        std::filesystem::rename(this->source(), away);
        return FAILED(this->engine.letErase());
    };
    // Permission was given, but no file is left. Erasing first would have cost the old recording
    // and put nothing in its place.
    EXPECT_EQ(record(), task_error::nothingToWrite);
    std::filesystem::rename(away, this->source());
    EXPECT_EQ(outputOf("md5sum " + this->discs() + "/*"), before);

    this->client->onInsertMedia = [this] { return FAILED(this->engine.letErase()); };
    ASSERT_EQ(record(), S_OK);
    // Asks the drive for the name of the image, since it need not be the same as for the first
    // recording.
    EXPECT_EQ(this->difference(toUtf8(fileName(this->imageIn()))), "");
}

TYPED_TEST(DataDiscs, AreToldToBeLostWhereErasingThemEndsHalfway) {
    this->write("file");
    this->scanAll();
    int runs = 0;
    this->client->onInsertMedia = [this] { return FAILED(this->engine.letErase(true)); };
    for (const auto& [fault, told] :
         {std::pair(recorder::SimulatedFaults{.writeErrorAfter = 1000}, task_error::eraseFailed),
          std::pair(recorder::SimulatedFaults{.discGoneAfter = 1000},
                    task_error::eraseInterrupted)}) {
        this->engine.setFaults({});
        // Each round records a new disc completely first, because only a used one has to be
        // erased.
        this->engine.insert({Medium::cdRw});
        ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
        this->client->waitForEnd(++runs);
        EXPECT_EQ(fateOfDisc(this->task.get()), DiscFate::complete);

        this->engine.setFaults(fault);
        ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
        this->client->waitForEnd(++runs);
        EXPECT_EQ(this->client->error, told);
        EXPECT_EQ(fateOfDisc(this->task.get()), DiscFate::erasing);
    }
}

TYPED_TEST(DataDiscs, AreCalledBlankWhereTheirBrokenRecordingWasWithdrawn) {
    this->write("file");
    this->scanAll();
    int runs = 0;
    this->client->onInsertMedia = [this] { return FAILED(this->engine.letErase()); };
    const struct {
        Medium medium;
        bool isUsed;
        DiscFate fate;
    } cases[] = {
        {Medium::cdR, false, DiscFate::begun},
        {Medium::dvdPlusRw, false, DiscFate::begun},
        {Medium::cdRw, false, DiscFate::blank},
        {Medium::cdRw, true, DiscFate::blank},
    };
    for (const auto& [medium, isUsed, fate] : cases) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(medium) << ' ' << isUsed);
        this->engine.setFaults({});
        this->engine.insert({medium});
        if (isUsed) {
            ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
            this->client->waitForEnd(++runs);
        }
        this->engine.setFaults({.writeErrorAfter = 0});
        ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
        this->client->waitForEnd(++runs);
        EXPECT_EQ(this->client->error, task_error::writeFailed);
        EXPECT_EQ(fateOfDisc(this->task.get()), fate);
    }
}

TYPED_TEST(DataDiscs, AreCalledErasedFromTheMomentWhenNothingStopsThatAnyMore) {
    struct StopQuestion : ComObject<IStopQuestion> {
        HRESULT get_IsOpen(VARIANT_BOOL* isOpen) override {
            *isOpen = isDeciding;
            // Each question from the task updates this. It turns true once the task has been told
            // that the user is no longer deciding, which is the last moment at which it could have
            // been stopped.
            isTooLate = !isDeciding;
            return S_OK;
        }
        bool isDeciding = false;
        bool isTooLate = false;
    };
    const auto question = makeObject<StopQuestion>();
    this->task.template query<IStoppableQv>()->put_StopQuestion(question.get());
    this->write("file");
    this->scanAll();
    this->engine.insert({Medium::cdRw});
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd();
    const std::string before = outputOf("md5sum " + this->discs() + "/*");

    this->client->onInsertMedia = [this] { return FAILED(this->engine.letErase(true)); };
    std::optional<JobPhase> told;
    this->client->onEvent = [&](const std::string& event) {
        // Takes the phase from the first progress event after that moment and only then lifts the
        // stall, so the run cannot get past the phase before it was noted.
        if (event != "progress" || !question->isTooLate || told) return;
        told = this->client->phase;
        this->engine.setFaults({});
    };
    this->engine.setFaults({.stallsAfter = 0});
    // The first run has asked as well and left isTooLate set. Both flags must be put back before
    // the second run.
    question->isDeciding = true;
    question->isTooLate = false;
    MessageWindow clock;
    clock.later(200, [&] {
        // While the user is still deciding, the old recording must be untouched, although the run
        // has started and permission to erase was given.
        EXPECT_EQ(outputOf("md5sum " + this->discs() + "/*"), before);
        question->isDeciding = false;
    });
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    this->client->waitForEnd(2);
    EXPECT_EQ(told, JobPhase::erasing);
}

/// Backs up on discs with room for one and a half of the files.
template <class Engine>
class DiscSets : public DataDiscs<Engine> {
  protected:
    DiscSets() {
        // Each file needs 977 blocks and a disc has 1500, so two never fit together and three
        // discs are needed. The third character of the name is the content, which makes the files
        // differ.
        for (const char* name : {"a/1", "a/2", "b/3"}) {
            this->write(name, std::string(2'000'000, name[2]));
        }
        this->data->put_EnableSpreading(true);
        this->task->put_EjectWhenDone(true);
        this->client->onEvent = [this](const std::string& event) {
            // As clients do: from inside the event.
            if (event != "complete") return;
            // The count includes the disc just finished, and discs are numbered from 0. With three
            // of them, the first event starts disc 1, the second starts disc 2 and the third gives
            // up the set.
            if (++recorded < count) {
                result = this->data->RecordDisc(SDTT_Write, recorded);
            } else {
                this->data->UnsetupCatalog();
            }
        };
        this->onInsertNext = [this] {
            insertSmall();
            return false;
        };
    }

    /// How all discs together differ from the source; a file that is there twice counts as well.
    std::string differenceOfAll() {
        const std::string all = this->engine.folder.host() / "all";
        // "-aou" renames a file whose name is taken instead of overwriting it, so one that is on
        // two discs shows up as extra. The folder must be new, which is why this is called once
        // per test.
        return outputOf(
            "mkdir " + all + "; cd " + this->discs() + "; for disc in *.iso; do 7z x -aou -o" +
            all + " \"$disc\" > /dev/null; done; diff -r '" + this->source().native() + "' " + all);
    }

    void insertSmall() { this->engine.insert({Medium::dvdPlusR, 1, 1500}); }
    void record() {
        // The disc has to be in before the set is planned, as its size decides how the files are
        // spread.
        insertSmall();
        ASSERT_EQ(this->data->SetupCatalog(&size, &count), S_OK);
        ASSERT_EQ(this->data->RecordDisc(SDTT_Write, 0), S_OK);
    }

    LONG size = 0;
    LONG count = 0;
    LONG recorded = 0;
    HRESULT result = S_OK;
};
TYPED_TEST_SUITE(DiscSets, BothEngines);

TYPED_TEST(DiscSets, HoldEachFileOnce) {
    // Needs 1709 blocks and so fits on no disc of 1500. It is reported while the set is planned
    // and takes no part in it.
    this->write("too large", std::string(3'500'000, 'x'));
    this->scanAll();
    // The recording begins while the scan's last event is being told.
    this->record();
    // In kilobytes: 1500 blocks of 2 each.
    EXPECT_EQ(this->size, 3000);
    EXPECT_EQ(this->count, 3);
    EXPECT_THAT(this->problems, ElementsAre("too large 20"));
    this->client->waitForEnd(3);
    EXPECT_EQ(this->result, S_OK);
    // Three discs mean two changes, since the first was inserted by the test itself.
    EXPECT_EQ(std::ranges::count(this->heard, "insert next"), 2);
    // Removed only now, so that the source holds just what the set was able to take.
    std::filesystem::remove(this->source() / "too large");
    EXPECT_EQ(this->differenceOfAll(), "");
}

TYPED_TEST(DiscSets, LoseNoneOfTheirOwnDiscs) {
    this->scanAll();
    const auto insertRewritable = [this] { this->engine.insert({Medium::dvdPlusRw, 1, 1500}); };
    std::vector<DiscObjection> objections;
    // At first offers the disc that was recorded first. It is rewritable, so it would be erased if
    // it were not recognised. After the objection a new one follows. Two changes of disc give two
    // such objections.
    this->onInsertNext = [&] {
        objections.push_back(objectionOf(this->engine.drive.get()));
        if (objections.back() == DiscObjection::ofSameSet)
            insertRewritable();
        else
            this->engine.insert({.image = this->engine.folder.path(u"discs\\Test.iso")});
        return false;
    };
    insertRewritable();
    ASSERT_EQ(this->data->SetupCatalog(&this->size, &this->count), S_OK);
    ASSERT_EQ(this->data->RecordDisc(SDTT_Write, 0), S_OK);
    this->client->waitForEnd(3);
    EXPECT_THAT(objections, testing::Contains(DiscObjection::ofSameSet).Times(2));
    EXPECT_EQ(this->differenceOfAll(), "");
}

TYPED_TEST(DiscSets, DoWithoutAFileThatGoesAfterTheyWerePlanned) {
    this->write("a/0", "is gone soon");
    this->scanAll();
    this->insertSmall();
    ASSERT_EQ(this->data->SetupCatalog(&this->size, &this->count), S_OK);
    // The plan already has a place for this file. The other files must keep theirs, and the number
    // of discs stays three.
    std::filesystem::remove(this->source() / "a/0");
    ASSERT_EQ(this->data->RecordDisc(SDTT_Write, 0), S_OK);
    this->client->waitForEnd(3);
    EXPECT_THAT(this->problems, ElementsAre("0 2"));
    EXPECT_EQ(this->differenceOfAll(), "");
}

TYPED_TEST(DiscSets, GoOnAfterOneWasCancelled) {
    this->scanAll();
    // Keeps the fixture's handler, which starts the next disc, so that it can be called from the
    // new one and put back later.
    const auto goOn = this->client->onEvent;
    this->client->onEvent = [&](const std::string& event) {
        if (event == "progress" && this->recorded == 1) this->task->Cancel();
        goOn(event);
    };
    this->onInsertNext = [this] {
        this->insertSmall();
        // A disc takes 977 blocks here, so the stall at 600 keeps the second from finishing before
        // it is cancelled.
        this->engine.setFaults({.stallsAfter = 600});
        return false;
    };
    this->record();
    this->client->waitForEnd(2);
    EXPECT_EQ(std::ranges::count(this->client->heard, "cancelled"), 1);
    // The cancelled disc leaves no image behind, and the one finished before it is not touched.
    EXPECT_EQ(outputOf("ls " + this->discs()), "Test.iso\n");
    EXPECT_THAT(outputOf("7z t " + this->discs() + "/Test.iso"), HasSubstr("Everything is Ok"));

    this->client->onEvent = goOn;
    this->onInsertNext = [this] {
        this->insertSmall();
        return false;
    };
    this->engine.setFaults({});
    // The cancelled run told no "complete", so the counter still stands at 1 and the handler goes
    // on correctly to the last disc. The runs are the first disc, the cancelled one and these two,
    // four in all.
    ASSERT_EQ(this->data->RecordDisc(SDTT_Write, 1), S_OK);
    this->client->waitForEnd(4);
    EXPECT_EQ(this->differenceOfAll(), "");
}

TYPED_TEST(DiscSets, MayEndBetweenTwoDiscs) {
    this->scanAll();
    this->onInsertNext = [] { return true; };
    this->record();
    this->client->waitForEnd();
    // The refusal comes back from RecordDisc itself, inside the event of the first disc. No second
    // run has begun, so only one end was waited for.
    EXPECT_EQ(this->result, makeResult(0xE0002025));
    EXPECT_THAT(outputOf("7z t " + this->discs() + "/Test.iso"), HasSubstr("Everything is Ok"));
    // The set is still there, and goes on with a disc that is brought later.
    this->insertSmall();
    EXPECT_EQ(this->data->RecordDisc(SDTT_Write, 1), S_OK);
    this->client->waitForEnd(2);
}

TYPED_TEST(DataDiscs, AreSavedToAFolderToo) {
    this->write("a", "new a");
    this->write("b/c", "new c");
    this->engine.folder.write("to/a", "old a");
    this->engine.folder.write("to/own", "own");
    this->scanAll();
    const auto save = [&] {
        this->heard.clear();
        ASSERT_EQ(this->data->SaveToPath(this->engine.folder.path(u"to")), S_OK);
        // Saving ends with its own event and not with the end of a run, so the client's wait
        // cannot be used. Clearing the list before keeps the result of an earlier copy from being
        // taken for this one.
        MessageLoop::runUntil(
            [&] { return !this->heard.empty() && this->heard.back().ends_with("saved"); });
    };
    // By default the question about replacing is answered with cancel, so the old file must
    // survive.
    save();
    EXPECT_THAT(this->heard, ElementsAre("checked", "not saved"));
    EXPECT_EQ(this->engine.folder.read("to/a"), "old a");

    this->onReplace = [] { return RRT_Yes; };
    save();
    EXPECT_THAT(this->heard, ElementsAre("checked", "saved"));
    EXPECT_EQ(this->engine.folder.read("to/a"), "new a");
    EXPECT_EQ(this->engine.folder.read("to/b/c"), "new c");
    // Files in the target that are not part of the backup are left alone.
    EXPECT_EQ(this->engine.folder.read("to/own"), "own");

    // Left out is not the same as saved.
    std::filesystem::remove(this->source() / "a");
    this->onSaveError = [] { return 5; };
    save();
    // The list of problems is not cleared between copies, so this also shows that the first two
    // reported none. The missing file is told here, while the end still counts as a success.
    EXPECT_THAT(this->problems, ElementsAre("a 2"));
    EXPECT_THAT(this->heard, ElementsAre("checked", "saved"));
    // The target is a file and not a folder, so the call fails at once.
    EXPECT_EQ(this->data->SaveToPath(this->engine.folder.path(u"to\\own")), makeResult(0xE0002609));
}

}  // namespace
}  // namespace tovan::engine
