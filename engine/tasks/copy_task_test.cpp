
/*
 * Runs copies from disc to disc, from disc to image and from image to disc on simulated drives,
 * and compares the results block by block. The fixture makes its originals with xorriso and
 * hand-written cue sheets and adds a second drive as the source; the tests choose what lies in
 * both drives. A TaskClient listens to a task and answers its questions. Many tests change discs,
 * files or faults from inside its handlers, which is how they meet a run at a chosen moment. The
 * typed tests run once for each engine.
 */
#include <filesystem>
#include <fstream>

#include "engine/interfaces/task_errors.h"
#include "engine/testing/test_engine.h"
#include "outside/recorder/testing/programs.h"
#include "platform/system/folders.h"
#include "platform/system/volumes.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/wait_until.h"

namespace tovan::engine {
namespace {

using recorder::Medium;
using recorder::outputOf;
using testing::ElementsAre;
using testing::IsEmpty;

// ElementsAre takes no more and no fewer events than these. A write that also verifies must
// therefore sound like a single run, with one "complete" and one "end".
const auto kWholeRun = ElementsAre("start", "progress", "before end", "complete", "end");

/// A client with a disc in one drive and a blank one in the other.
template <class Engine>
class DiscCopies : public testing::Test {
  protected:
    using Task = ComPtr<typename Engine::IDiscTaskQv>;

    DiscCopies() {
        source = engine.add({.folder = path("originals")}, sourceUnit);
        folder.write("data/letter.txt", "Dear all");
        // 3,000,000 bytes fill about 1,465 blocks of 2048 bytes. The tests rely on that size: the
        // image fits a disc of 4,000 blocks but not one of 1,000, and faults after 200, 500 or 600
        // blocks strike in the middle of it.
        folder.write("data/numbers", noise(3'000'000));
        // The label PAPERS is read back from the copy in AreStagedInOneDrive.
        outputOf("xorriso -as mkisofs -J -V PAPERS -o " + host("data.iso") + ' ' + host("data"));
        // 2352 bytes are one block of sound, and 75 blocks are a second, so this is a little over
        // nine seconds.
        folder.write("sound.bin", noise(700 * 2352));
        // The second track has a gap before it: INDEX 00 at 4 seconds is block 300 and INDEX 01 at
        // 6 seconds is block 450, which leaves 250 of the 700 blocks for the track itself. The
        // catalogue number gives expectCopy a upc to compare.
        folder.write("audio.cue",
                     "CATALOG 1234567890128\nFILE \"sound.bin\" BINARY\n  TRACK 01 AUDIO\n"
                     "    ISRC DEABC2612345\n    INDEX 01 00:00:00\n  TRACK 02 AUDIO\n"
                     "    INDEX 00 00:04:00\n    INDEX 01 00:06:00\n");
        folder.write("mixed.cue",
                     "FILE \"data.iso\" BINARY\n  TRACK 01 MODE1/2048\n    INDEX 01 00:00:00\n"
                     "FILE \"sound.bin\" BINARY\n  TRACK 02 AUDIO\n    INDEX 01 00:00:00\n");
    }

    // The seed is fixed, so every call with the same size gives the same bytes, starting with 0
    // and 23. The top byte of the state is taken because the low bits of such a generator repeat
    // after a few steps. With noise, unlike zeros, a block that lands in the wrong place shows up
    // in a comparison.
    static std::string noise(std::size_t size) {
        std::string bytes(size, '\0');
        std::uint32_t state = 1;
        for (char& byte : bytes) byte = static_cast<char>((state = state * 1664525 + 1) >> 24);
        return bytes;
    }
    // Paths for the standard library and for other programs; path() turns the same names into
    // those that the engine and the recorder library take.
    std::string host(const std::string& name) const { return (folder.host() / name).native(); }
    std::u16string path(const std::string& name) const { return fromHostPath(host(name)); }

    // A failed ASSERT leaves only this helper, and the test goes on. Putting the same image in
    // again counts as a new disc, which KeepAUsedDiscUnlessTheyHaveWhatWasChosen depends on.
    void insertOriginal(const std::string& image, Medium medium = Medium::cdR) {
        const recorder::SimulatedDisc disc{.medium = medium, .image = path(image)};
        ASSERT_EQ(qv(library::insertDisc, sourceUnit, disc), recorder::Result::done);
    }

    // Gives two interfaces of one object: the specific one in *task for paths and types, and the
    // common one as the result, for drives and Start.
    template <class Interface>
    Task make(const GUID& id, ComPtr<Interface>* task) {
        CheckError(CoCreateInstance(id, task));
        return task->template query<typename Engine::IDiscTaskQv>();
    }
    Task makeDirectCopy() {
        ComPtr<typename Engine::IDirectDiscCopyTaskQv> copy;
        const Task task = make(Engine::kDirectDiscCopyTaskQv, &copy);
        // The specific interface is released on return; the returned one keeps the object and its
        // source drive alive.
        copy->put_SourceDrive(source.get());
        task->put_Drive(engine.drive.get());
        return task;
    }

    /// What a disc holds, block by block, as another program reads it.
    std::string content(recorder::Unit unit) {
        recorder::Job job{};
        qv(library::openJob, job);
        // Plain data is compared as an ISO. As soon as there is sound, a cue sheet with its BIN
        // file is needed, and then only the BIN is read back; the layout is left to the comparison
        // of tracks in expectCopy.
        const bool isData = discIn(unit).hasData() && !discIn(unit).hasAudio();
        const std::string image = isData ? "content.iso" : "content.cue";
        qv(library::saveImage, job, unit, path(image),
           isData ? recorder::ImageType::iso : recorder::ImageType::cue);
        recorder::JobState state;
        // Anything but "running" ends the wait, a failure too. The five minutes only keep a job
        // that hangs from blocking the tests for good.
        const auto isOver = [&] {
            return qv(library::jobState, job, recorder::JobRequest::status, state) !=
                   recorder::Result::running;
        };
        EXPECT_TRUE(waitUntil(isOver, std::chrono::minutes(5)));
        qv(library::closeJob, job);
        return folder.read(isData ? "content.iso" : "content.bin");
    }
    static recorder::Disc discIn(recorder::Unit unit) {
        recorder::Disc disc;
        EXPECT_EQ(qv(library::readDisc, unit, disc), recorder::Result::done);
        return disc;
    }
    void expectCopy() {
        const recorder::Disc original = discIn(sourceUnit);
        const recorder::Disc copy = discIn(engine.unit);
        // Compared apart from the content, because the same blocks could be divided into other
        // tracks.
        EXPECT_EQ(copy.tracks, original.tracks);
        EXPECT_EQ(copy.upc, original.upc);
        // EXPECT_TRUE instead of EXPECT_EQ, so that a mismatch doesn't print megabytes of noise.
        // Both calls write to the same file names, which works because each returns its bytes
        // before the next begins.
        EXPECT_TRUE(content(engine.unit) == content(sourceUnit));
    }

    // Declared first because folder refers into it. Members are destroyed in reverse, so the
    // source drive is released while the engine still exists.
    TestEngine<Engine> engine;
    const TemporaryFolder& folder = engine.folder;
    recorder::Unit sourceUnit{};
    ComPtr<typename Engine::IDriveQv> source;
};
TYPED_TEST_SUITE(DiscCopies, BothEngines);

TYPED_TEST(DiscCopies, AreAskedForWithTheRoomThatAnEraseWouldGive) {
    this->engine.insert({.medium = Medium::cdRw, .capacity = 4000});
    this->insertOriginal("data.iso");
    const auto task = this->makeDirectCopy();
    TaskClient<TypeParam> client(task.get());
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();

    // Grows the image to about 4,900 blocks. That is too much for the 4,000 of the CD-RW even
    // after an erase, whereas the first copy fitted.
    std::filesystem::resize_file(this->host("data.iso"), 10'000'000);
    this->insertOriginal("data.iso");
    std::vector<bool> tooSmall;
    client.onInsertMedia = [&] {
        tooSmall.push_back(objectionOf(this->engine.drive.get()) == DiscObjection::tooSmall);
        // True gives the request up, so Start fails and the disc keeps its first copy for the
        // second attempt.
        return true;
    };
    EXPECT_NE(task->Start(SDTT_Write), S_OK);
    this->engine.engine->put_OverburnCD(1000);
    EXPECT_NE(task->Start(SDTT_Write), S_OK);
    // Both attempts meet the same used disc. With overburning allowed it no longer counts as too
    // small, although it still isn't blank and is therefore still asked about.
    EXPECT_THAT(tooSmall, ElementsAre(true, false));
    EXPECT_EQ(objectionOf(this->engine.drive.get()), DiscObjection::none) << "nobody asks";
}

TYPED_TEST(DiscCopies, GoOnlyWhereTheirContentCanBeUsed) {
    // The folder and the identifier at the start of the IFO file are what mark a DVD-Video.
    this->folder.write("film/VIDEO_TS/VIDEO_TS.IFO", "DVDVIDEO-VMG");
    outputOf("xorriso -as mkisofs -o " + this->host("film.iso") + ' ' + this->host("film"));
    const auto copier = this->makeDirectCopy();
    ComPtr<typename TypeParam::IRecordImageTaskQv> record;
    const auto writer = this->make(TypeParam::kRecordImageTaskQv, &record);
    writer->put_Drive(this->engine.drive.get());
    const std::tuple<std::string, Medium, bool> cases[] = {{"data.iso", Medium::cdR, true},
                                                           {"data.iso", Medium::dvdPlusR, true},
                                                           {"film.iso", Medium::cdR, false},
                                                           {"film.iso", Medium::dvdPlusR, true}};
    for (const auto& [image, medium, isTaken] : cases) {
        // The originals all lie on a CD-R, the default of insertOriginal. That the film is taken
        // on a DVD and refused on a CD must therefore come from its content and not from the
        // medium it was on.
        this->insertOriginal(image);
        record->put_ImageFilePath(this->path(image));
        // The copier reads the disc and the writer the file behind it, and both must come to the
        // same verdict.
        for (const auto& task : {copier, writer}) {
            SCOPED_TRACE(image + (task == copier ? ", copied to " : ", recorded on ") +
                         std::to_string(static_cast<int>(medium)));
            this->engine.insert({medium});
            TaskClient<TypeParam> client(task.get());
            bool isRefused = false;
            client.onInsertMedia = [&] { return isRefused = true; };
            ASSERT_EQ(SUCCEEDED(task->Start(SDTT_Write)), isTaken);
            EXPECT_EQ(isRefused, !isTaken);
            // A refused Start begins no run, so there would be no end to wait for.
            if (isTaken) client.waitForEnd();
        }
    }
}

TYPED_TEST(DiscCopies, GoFromDriveToDriveAndThroughImages) {
    struct Case {
        std::string original;
        std::string image;
        FileImageType type;
    };
    // An ISO can hold the plain data only. The originals with sound go through GI images, which
    // also describe the tracks.
    const Case cases[] = {{"data.iso", "copy.iso", FIT_ISO},
                          {"data.iso", "copy.gi", FIT_GI},
                          {"audio.cue", "copy2.gi", FIT_GI},
                          {"mixed.cue", "copy3.gi", FIT_GI}};
    ComPtr<typename TypeParam::ICreateImageTaskQv> create;
    const auto reader = this->make(TypeParam::kCreateImageTaskQv, &create);
    ComPtr<typename TypeParam::IRecordImageTaskQv> record;
    const auto writer = this->make(TypeParam::kRecordImageTaskQv, &record);
    reader->put_Drive(this->source.get());
    writer->put_Drive(this->engine.drive.get());
    for (const Case& each : cases) {
        SCOPED_TRACE(each.image);
        this->insertOriginal(each.original);
        this->engine.insert({Medium::cdR});
        const auto direct = this->makeDirectCopy();
        TaskClient<TypeParam> copier(direct.get());
        ASSERT_EQ(direct->Start(SDTT_Write | SDTT_VerifyDataOnly), S_OK);
        copier.waitForEnd();
        EXPECT_THAT(copier.heard, kWholeRun);
        // Checked before the next steps, because the recorder soon gets a fresh disc for the copy
        // made through the image.
        this->expectCopy();

        TaskClient<TypeParam> client(reader.get());
        create->put_ImageFilePath(this->path(each.image));
        create->put_ImageType(each.type);
        ASSERT_EQ(reader->Start(SDTT_Read), S_OK);
        client.waitForEnd();
        EXPECT_THAT(client.heard, kWholeRun);

        // Data from an ISO may change its medium, so it goes from a CD to a DVD here. The GI
        // images go back to a CD-R, as tracks of sound need one.
        this->engine.insert({each.type == FIT_ISO ? Medium::dvdPlusR : Medium::cdR});
        TaskClient<TypeParam> second(writer.get());
        record->put_ImageFilePath(this->path(each.image));
        int completed = 0;
        second.onEvent = [&](const std::string& event) {
            // Starts the verification from inside the last but one event of the write. The first
            // "complete" raises completed to 1 and goes on to Start; the second raises it to 2 and
            // returns, or the task would verify for ever. Other events return before the counter
            // is touched.
            if (event != "complete" || ++completed > 1) return;
            EXPECT_EQ(writer->Start(SDTT_VerifyDataOnly), S_OK);
        };
        ASSERT_EQ(writer->Start(SDTT_Write), S_OK);
        // Two ends, one from the write and one from the verification that was started within it.
        second.waitForEnd(2);
        EXPECT_EQ(completed, 2);
        this->expectCopy();
    }
}

/// A cable may come loose once all is read.
TYPED_TEST(DiscCopies, AreVerifiedWithoutTheirOriginal) {
    // Looked up while the drive is still there. After detachVolume it couldn't be found, and
    // attachVolume needs it to bring the drive back.
    const Volume reader = *findVolume(qv(library::letter, this->sourceUnit));
    // Calls meanwhile once Start has returned and before the end is awaited, so the change falls
    // into a run that has been accepted.
    const auto expectEnd = [](const auto& task, StartDiscTaskType what, const auto& meanwhile,
                              HRESULT expected) {
        TaskClient<TypeParam> client(task.get());
        ASSERT_EQ(task->Start(what), S_OK);
        meanwhile();
        client.waitForEnd();
        EXPECT_EQ(client.error, expected);
    };
    const auto copier = this->makeDirectCopy();
    const auto expectCopied = [&](HRESULT expected) {
        this->insertOriginal("data.iso");
        this->engine.insert({Medium::cdR});
        const auto unplug = [&] {
            detachVolume(reader.letter);
            // Makes the library look at its drives again, so that it learns of the missing one.
            qv(library::findNewUnits);
        };
        expectEnd(copier, SDTT_Write | SDTT_VerifyDataOnly, unplug, expected);
    };
    expectCopied(S_OK);
    // Works without the source drive because neededMedia doesn't ask for the original when a task
    // only verifies.
    expectEnd(
        copier, SDTT_VerifyDataOnly, [] {}, S_OK);

    // expectCopied puts an original into this drive first, so it has to be back by then.
    attachVolume(reader);
    qv(library::findNewUnits);
    // The fault sits in the recorder and not in the reader, so the failed read is one of the
    // verification.
    this->engine.setFaults({.readErrorAfter = 200});
    expectCopied(task_error::readFailed);
    this->engine.setFaults({});

    ComPtr<typename TypeParam::IRecordImageTaskQv> record;
    const auto writer = this->make(TypeParam::kRecordImageTaskQv, &record);
    writer->put_Drive(this->engine.drive.get());
    record->put_ImageFilePath(this->path("data.iso"));
    this->engine.insert({Medium::cdR});
    expectEnd(
        writer, SDTT_Write, [] {}, S_OK);
    // The writer, too, must be able to verify what it wrote when its image file no longer exists.
    std::filesystem::remove(this->host("data.iso"));
    expectEnd(
        writer, SDTT_VerifyDataOnly, [] {}, S_OK);
}

/// Only one engine records sheets.
using SheetCopies = DiscCopies<Ostrel>;

TEST_F(SheetCopies, KeepDataAndSound) {
    // Data and sound on one disc need both kinds of blocks in the sheet's file, and expectCopy
    // then compares them through a cue sheet as well.
    insertOriginal("mixed.cue");
    engine.insert({Medium::cdR});
    ComPtr<Ostrel::ICreateImageTaskQv> create;
    const auto reader = make(Ostrel::kCreateImageTaskQv, &create);
    reader->put_Drive(source.get());
    create->put_ImageFilePath(path("copy.cue"));
    create->put_ImageType(FIT_BinCue);
    TaskClient<Ostrel> client(reader.get());
    ASSERT_EQ(reader->Start(SDTT_Read), S_OK);
    client.waitForEnd();
    EXPECT_THAT(client.heard, kWholeRun);

    ComPtr<Ostrel::IRecordImageTaskQv> record;
    const auto writer = make(Ostrel::kRecordImageTaskQv, &record);
    writer->put_Drive(engine.drive.get());
    record->put_ImageFilePath(path("copy.cue"));
    // The same result as for a text file in RecordOnlyImages: until the extended formats are
    // enabled, a cue sheet isn't taken for an image at all.
    EXPECT_EQ(writer->Start(SDTT_Write), makeResult(0xE0002341));
    record->put_EnableExtendedImageFormats(true);
    TaskClient<Ostrel> second(writer.get());
    ASSERT_EQ(writer->Start(SDTT_Write | SDTT_VerifyDataOnly), S_OK);
    second.waitForEnd();
    EXPECT_THAT(second.heard, kWholeRun);
    expectCopy();
}

/// With one drive the disc is read first, and the copy follows inside the last event of that.
TYPED_TEST(DiscCopies, AreStagedInOneDrive) {
    // The original goes into the recorder itself, and the fixture's source drive stays out of this
    // test.
    this->engine.insert({.image = this->path("data.iso")});
    ComPtr<typename TypeParam::ICreateImageTaskQv> create;
    const auto reader = this->make(TypeParam::kCreateImageTaskQv, &create);
    ComPtr<typename TypeParam::IRecordImageTaskQv> record;
    const auto writer = this->make(TypeParam::kRecordImageTaskQv, &record);
    reader->put_Drive(this->engine.drive.get());
    writer->put_Drive(this->engine.drive.get());
    create->put_GenerateImagePath(true);

    TaskClient<TypeParam> client(reader.get());
    TaskClient<TypeParam> second(writer.get());
    // Outlives the handler because the test deletes the file at the end.
    BSTR image;
    client.onEvent = [&](const std::string& event) {
        // At "complete" the image is whole and its path final, so the disc can be exchanged and
        // the writer started. The reader's own "end" is still to come at this point.
        if (event != "complete") return;
        create->get_ImageFilePath(&image);
        record->put_ImageFilePath(image);
        this->engine.insert({Medium::cdR});
        EXPECT_EQ(writer->Start(SDTT_Write), S_OK);
    };
    ASSERT_EQ(reader->Start(SDTT_Read), S_OK);
    // Waiting for the writer is enough, since it can't have started before the reader had finished
    // its image.
    second.waitForEnd();
    EXPECT_THAT(second.heard, kWholeRun);
    // expectCopy won't do here, for the source drive holds no original to compare with. The label
    // shows that the content arrived.
    EXPECT_EQ(this->discIn(this->engine.unit).files.label, u"PAPERS");
    // After a success the generated file is the client's to delete; the task removes it only when
    // a run fails.
    EXPECT_TRUE(DeleteFile(image));
}

TYPED_TEST(DiscCopies, TellWhyTheyFailAndWorkTheNextTime) {
    this->insertOriginal("data.iso");
    const auto task = this->makeDirectCopy();
    TaskClient<TypeParam> client(task.get());
    int runs = 0;
    // One client hears all the runs, so waitForEnd gets a growing count: 1 for the first run, 2
    // for the second. The error is reset first, or a run that succeeds would seem to repeat the
    // last failure.
    const auto run = [&] {
        client.error = S_OK;
        EXPECT_EQ(task->Start(SDTT_Write), S_OK);
        client.waitForEnd(++runs);
        return client.error;
    };
    const auto sourceFaults = [&](const recorder::SimulatedFaults& faults) {
        qv(library::setFaults, this->sourceUnit, faults);
    };

    this->engine.insert({.medium = Medium::cdR, .capacity = 1000});
    // 1,000 blocks are too few for about 1,465, and Start itself says so. No run begins, which is
    // why this doesn't go through run() and its count.
    EXPECT_EQ(task->Start(SDTT_Write), makeResult(0xE0002023));
    // A CD-R can't be erased, so every attempt that may have written to one is followed by a fresh
    // disc.
    this->engine.insert({Medium::cdR});
    this->engine.setFaults({.writeErrorAfter = 200});
    EXPECT_EQ(run(), makeResult(0xE0002101));
    this->engine.insert({Medium::cdR});
    this->engine.setFaults({.discGoneAfter = 200});
    EXPECT_EQ(run(), makeResult(0xE0002021));
    this->engine.insert({Medium::cdR});
    this->engine.setFaults({});
    // Now the fault is in the source. The recorder's own faults were cleared just before, so the
    // error can come from one side only, and get_ReaderError must name that side.
    sourceFaults({.readErrorAfter = 200});
    EXPECT_EQ(run(), makeResult(0xE0002201));
    VARIANT_BOOL isReader = false;
    task.template query<typename TypeParam::IDirectDiscCopyTaskQv>()->get_ReaderError(&isReader);
    EXPECT_TRUE(isReader);
    sourceFaults({});

    // Holds the run after 200 blocks, so that it can't finish before Cancel reaches it.
    this->engine.setFaults({.stallsAfter = 200});
    client.onEvent = [&](const std::string& event) {
        if (event == "progress") task->Cancel();
    };
    // Cancelling isn't an error: the result stays S_OK, and "cancelled" takes the place of
    // "complete" just before "end".
    EXPECT_EQ(run(), S_OK);
    EXPECT_EQ(client.heard.end()[-2], "cancelled");
    // Without this the next runs would be cancelled at their first progress too.
    client.onEvent = [](const std::string&) {};
    this->engine.setFaults({});

    // Somebody puts another disc in while the client is thinking.
    client.onCheckMedia = [&] {
        // Start has already accepted the blank disc by now, so the run has to notice the exchange
        // by itself. Returning false lets it go on to that point.
        this->engine.insert({.image = this->path("data.iso")});
        return false;
    };
    this->engine.insert({Medium::cdR});
    EXPECT_EQ(run(), makeResult(0xE0002029));
    client.onCheckMedia = [] { return false; };

    this->engine.insert({Medium::cdR});
    // The same task object has been through all the failures above, and none of them may leave
    // anything behind that spoils this run.
    EXPECT_EQ(run(), S_OK);
    this->expectCopy();
}

TYPED_TEST(DiscCopies, KeepAUsedDiscUnlessTheyHaveWhatWasChosen) {
    this->engine.insert({.medium = Medium::cdRw, .capacity = 4000});
    this->insertOriginal("data.iso");
    const auto copier = this->makeDirectCopy();
    ComPtr<typename TypeParam::IRecordImageTaskQv> record;
    const auto writer = this->make(TypeParam::kRecordImageTaskQv, &record);
    writer->put_Drive(this->engine.drive.get());
    record->put_ImageFilePath(this->path("data.iso"));

    // Allows the erase first and only then changes the source, so the task has its permission when
    // the source is no longer what was chosen. False from the handler lets the task go on; true
    // gives up if the erase wasn't allowed.
    const auto run = [&](const auto& task, const std::function<void()>& meanwhile) {
        TaskClient<TypeParam> client(task.get());
        client.onInsertMedia = [&] {
            const bool isErased = SUCCEEDED(this->engine.letErase());
            meanwhile();
            return !isErased;
        };
        // A failure may come from Start or at the end of the run, and callers get either as the
        // same kind of result.
        if (const HRESULT result = task->Start(SDTT_Write); FAILED(result)) return result;
        client.waitForEnd();
        return client.error;
    };
    // Fills the CD-RW, so that the runs after this one find a used disc and have to ask before
    // they erase it.
    ASSERT_EQ(run(copier, [] {}), S_OK);
    // Compared after the refused runs: if the disc had been erased before the source was checked,
    // it would differ.
    const recorder::Disc used = this->discIn(this->engine.unit);
    const std::string image = this->host("data.iso");
    const std::string away = image + ".away";
    EXPECT_EQ(run(writer, [&] { std::filesystem::rename(image, away); }), task_error::sourceGone);
    // Puts a file of equal content back under the old name for the next run to start with, while
    // the first file waits under the other name.
    std::filesystem::copy_file(away, image);
    const auto replace = [&] {
        // Replaces the chosen file with the one that was away. Bytes and size are the same, and
        // the other time of writing shows that it isn't the file that was chosen.
        std::filesystem::rename(away, image);
        std::filesystem::last_write_time(image, std::filesystem::file_time_type());
    };
    EXPECT_EQ(run(writer, replace), task_error::sourceGone);
    EXPECT_EQ(this->discIn(this->engine.unit), used);
    // An original that looks the same is another all the same.
    for (const char* other : {"", "data.iso"}) {
        // One round opens the source drive, and the other puts in a second disc made from the same
        // image.
        const auto change = [&] {
            *other ? this->insertOriginal(other) : void(this->source->Eject(true));
        };
        EXPECT_EQ(run(copier, change), task_error::sourceGone) << other;
        EXPECT_EQ(this->discIn(this->engine.unit), used) << other;
        // Gives the next round, and the test of the read fault below, an original to start with.
        this->insertOriginal("data.iso");
    }
    // Its first blocks are read before the disc is erased.
    qv(library::setFaults, this->sourceUnit, recorder::SimulatedFaults{.readErrorAfter = 100});
    EXPECT_EQ(run(copier, [] {}), task_error::sourceGone);
    EXPECT_EQ(this->discIn(this->engine.unit), used);
}

TYPED_TEST(DiscCopies, LeaveNoMixtureOfAnImageThatChangesMeanwhile) {
    ComPtr<typename TypeParam::IRecordImageTaskQv> record;
    const auto writer = this->make(TypeParam::kRecordImageTaskQv, &record);
    writer->put_Drive(this->engine.drive.get());
    record->put_ImageFilePath(this->path("data.iso"));
    for (const auto& task : {writer, this->makeDirectCopy()}) {
        this->engine.insert({Medium::cdR});
        // Put in again because the last round changed the file that this disc consists of.
        this->insertOriginal("data.iso");
        const auto setFaults = [&](const recorder::SimulatedFaults& faults) {
            qv(library::setFaults, this->engine.unit, faults);
        };
        // Stops the recorder after 600 of about 1,465 blocks, so the image changes when part of it
        // is already on the disc.
        setFaults({.stallsAfter = 600});
        TaskClient<TypeParam> client(task.get());
        client.onEvent = [&](const std::string&) {
            // Waits until the run has told its size. Setting the total back to zero passes over
            // events that bring no new one.
            if (std::exchange(client.totalKB, 0) == 0) return;
            // A plain fstream doesn't truncate, so only the first 17 bytes are overwritten and the
            // length stays. They lie in the part of an ISO 9660 image that its file system leaves
            // free. In the second round the same bytes are already there, so a comparison of
            // content wouldn't notice the write.
            std::fstream(this->host("data.iso")) << "another program's";
            // Lets the recorder go on, for without that the run would never reach its end and its
            // error.
            setFaults({});
        };
        EXPECT_EQ(task->Start(SDTT_Write), S_OK);
        client.waitForEnd();
        EXPECT_EQ(client.error, task_error::imageChanged);
        EXPECT_FALSE(std::filesystem::exists(this->folder.host() / "discs/PAPERS.iso"));
    }
}

TYPED_TEST(DiscCopies, LeaveNoHalfImage) {
    this->insertOriginal("data.iso");
    // An older file under the chosen name has to survive a failure, so the task can't simply write
    // over it.
    this->folder.write("kept.iso", "an older image");
    ComPtr<typename TypeParam::ICreateImageTaskQv> create;
    const auto task = this->make(TypeParam::kCreateImageTaskQv, &create);
    task->put_Drive(this->source.get());
    create->put_ImageType(FIT_ISO);
    create->put_ImageFilePath(this->path("kept.iso"));
    TaskClient<TypeParam> client(task.get());
    // Counts what lies in the folder, so that an unfinished file under any other name beside the
    // image is noticed as well.
    const auto files = [&] {
        return std::distance(std::filesystem::directory_iterator(this->folder.host()), {});
    };
    const auto before = files();

    // Fails after 500 of about 1,465 blocks, when a good part of the image has been read.
    qv(library::setFaults, this->sourceUnit, recorder::SimulatedFaults{.readErrorAfter = 500});
    task->Start(SDTT_Read);
    client.waitForEnd();
    EXPECT_EQ(client.error, makeResult(0xE0002201));
    EXPECT_TRUE(this->folder.read("kept.iso") == "an older image");
    EXPECT_EQ(files(), before);

    qv(library::setFaults, this->sourceUnit, recorder::SimulatedFaults());
    {
        // 2,000,000 bytes are less than the image of about 3,000,000. The braces end the shortage
        // before the files are checked.
        const FullDisk full(2'000'000);
        task->Start(SDTT_Read);
        client.waitForEnd(2);
    }
    EXPECT_EQ(client.error, makeResult(0xE0002202));
    EXPECT_TRUE(this->folder.read("kept.iso") == "an older image");
    EXPECT_EQ(files(), before);

    this->insertOriginal("audio.cue");
    // makeJob refuses sound in an ISO before it creates a job, so the answer comes from Start.
    EXPECT_EQ(task->Start(SDTT_Read), makeResult(0xE0002321));
}

TYPED_TEST(DiscCopies, RecordOnlyImages) {
    ComPtr<typename TypeParam::IRecordImageTaskQv> record;
    const auto task = this->make(TypeParam::kRecordImageTaskQv, &record);
    task->put_Drive(this->engine.drive.get());
    record->put_ImageFilePath(this->path("data/letter.txt"));
    // The file exists and can be read, but it is no image, and that alone has to be enough for a
    // refusal.
    EXPECT_EQ(task->Start(SDTT_Write), makeResult(0xE0002341));
    record->put_ImageFilePath(this->path("data.iso"));
    LONG size = 0;
    MediaLogicalType type{};
    // Size and type come from the file alone: no run has been started and no disc is in use.
    EXPECT_EQ(record->get_UsedKB(&size), S_OK);
    EXPECT_EQ(record->get_ImageLogicalType(&type), S_OK);
    EXPECT_EQ(size, static_cast<LONG>(std::filesystem::file_size(this->host("data.iso")) / 1024));
    EXPECT_EQ(type, MLT_Data);
}

TEST(OneDriveCopy, IsStagedInTheWorkingDirectoryWhereACrashLeavesNothingForLong) {
    TestEngine<Ostrel> engine;
    // Six seconds of sound, 450 blocks or 1,058,400 bytes. Divided by 1024 and rounded down, that
    // is the 1,033 expected as totalKB.
    engine.folder.write("disc.bin", std::string(450 * 2352, 'x'));
    engine.folder.write("disc.cue",
                        "FILE \"disc.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    engine.insert({.image = engine.folder.path(u"disc.cue")});
    // What a process that crashed would leave behind. Making a new image in the same folder has to
    // clear it away.
    engine.folder.write("work/Staging/mavelin-process-x8Kd2f/QVI1.tmp", "half an image");
    // As when the folder is a link to a larger disk, on which other things are too.
    engine.folder.write("work/Staging/Photos/1.jpg", "somebody's");
    engine.engine.query<Ostrel::EngineQv>()->put_WorkingDirectory(engine.folder.path(u"work"));

    ComPtr<Ostrel::CreateImageTaskQv> image;
    ASSERT_EQ(CoCreateInstance(Ostrel::kCreateImageTaskQv, &image), S_OK);
    // No path is set, so the task has to choose one itself, inside the working directory.
    image->put_GenerateImagePath(true);
    const auto task = image.query<Ostrel::IDiscTaskQv>();
    task->put_Drive(engine.drive.get());
    TaskClient<Ostrel> client(task.get());
    ASSERT_EQ(task->Start(SDTT_Read), S_OK);
    client.waitForEnd();
    EXPECT_EQ(client.totalKB, 450 * 2352 / 1024);
    BSTR path;
    image->get_ImageFilePath(&path);
    // The engine gives its path with backslashes, while the checks of files below use the host's
    // own form.
    EXPECT_TRUE(path.view().starts_with(engine.folder.path(u"work\\Staging\\")));
    EXPECT_FALSE(
        std::filesystem::exists(engine.folder.host() / "work/Staging/mavelin-process-x8Kd2f"));
    // The cleaning may take only folders of the engine's own kind, never everything in the staging
    // folder.
    EXPECT_TRUE(std::filesystem::exists(engine.folder.host() / "work/Staging/Photos/1.jpg"));
}

TYPED_TEST(DiscCopies, OfTwoLayersAreRefusedByARecorderForOne) {
    // The content would fit on one layer. What counts is that the disc it is on has two.
    this->engine.insert({.medium = Medium::dvdPlusR, .layers = 2});
    ComPtr<typename TypeParam::IRecordImageTaskQv> record;
    const auto writer = this->make(TypeParam::kRecordImageTaskQv, &record);
    writer->put_Drive(this->engine.drive.get());
    record->put_ImageFilePath(this->path("data.iso"));
    TaskClient<TypeParam> client(writer.get());
    ASSERT_EQ(writer->Start(SDTT_Write), S_OK);
    client.waitForEnd();

    recorder::Unit unit{};
    const auto older =
        this->engine.add({.folder = this->path("older"),
                          .writes = recorder::kWritesDvdPlusR | recorder::kWritesDvdPlusRw},
                         unit);
    ComPtr<typename TypeParam::IDirectDiscCopyTaskQv> copy;
    const auto copier = this->make(TypeParam::kDirectDiscCopyTaskQv, &copy);
    copy->put_SourceDrive(this->engine.drive.get());
    copier->put_Drive(older.get());
    // The drive is empty, yet the refusal comes at once: checkRecorder runs in neededMedia, before
    // a disc is asked for.
    EXPECT_EQ(copier->Start(SDTT_Write), makeResult(0xE0002306));
}

}  // namespace
}  // namespace tovan::engine
