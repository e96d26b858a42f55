/*
 * Each test puts a model disc into a model drive, has the recorder library record, erase, copy or
 * close it, and then compares two views of the outcome: what the library reports through disc()
 * and verify(), and what the model has counted, read with model.get(). The steps share the model,
 * the open unit and the job, so their order matters: a disc goes in first, and a recording must
 * have ended before the disc is looked at.
 */
#include "outside/recorder/go_ahead.h"
#include "platform/testing/wait_until.h"
#include "tools/drive_rig/real_drive.h"

namespace tovan::recorder {
namespace {

using testing::ElementsAre;

struct EveryMedium : RealDrive, testing::WithParamInterface<const char*> {};
// With the prefix left empty and no name generator, the tests are merely numbered, which is why
// each traces its medium.
INSTANTIATE_TEST_SUITE_P(, EveryMedium,
                         testing::Values("CD-R", "DVD-R", "DVD-RW", "DVD-RW-formatted", "DVD-RAM",
                                         "DVD+R", "DVD+RW", "BD-R", "BD-RE"));

TEST_P(EveryMedium, TakesTwoSessionsThatTheKernelMounts) {
    SCOPED_TRACE(GetParam());
    model.insert(GetParam());
    // The first recording has to leave the disc open, or there would be no room for the second.
    // Both names must be visible at the end, so the second session has to take over the files of
    // the first.
    for (const char* name : {"first", "second"}) {
        ASSERT_EQ(recordFile(name, kLeftOpen), Result::done);
        ASSERT_EQ(verify(), Result::done);
        EXPECT_FALSE(model.get("formats_in_background"));
    }
    // None at all, unless the machine stands still for seconds between two calls.
    EXPECT_LE(model.get("spindle_stops"), 3);
    expectMountable({"first", "second"});
}

using DataDiscs = RealDrive;

TEST_F(DataDiscs, ACdWithOneTinyFileGetsAWholeTrack) {
    model.insert("CD-R");
    // Six bytes fill a single block, while a CD track must have at least 300 (four seconds), so
    // the rest has to be padded.
    ASSERT_EQ(recordFile("tiny", {}, 6), Result::done);
    EXPECT_EQ(verify(), Result::done);
    EXPECT_EQ(disc().state, DiscState::closed);
    expectMountable({"tiny"});
}

TEST_F(DataDiscs, NewOnesGetTheFormatThatWasPromised) {
    for (const auto& [kind, blocks] : {std::pair("BD-RE", 11'826'176), {"DVD-RAM", 2'236'704}}) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        // Asked while the disc is still unformatted, so this is the promise. The recording then
        // formats it, and the size the model ends up with must be the same number of blocks.
        EXPECT_EQ(disc().capacity, blocks);
        ASSERT_EQ(recordFile("file"), Result::done);
        EXPECT_EQ(model.get("size"), blocks);
        EXPECT_FALSE(model.get("certified"));
    }
}

TEST_F(DataDiscs, WriteTypeAndSpeedAreThoseAskedFor) {
    model.insert("CD-R");
    std::vector<int> speeds;
    call(library::writeSpeeds, unit, speeds);
    EXPECT_THAT(speeds, ElementsAre(4800, 3200, 2400, 1600, 800));
    // Speeds count hundredths of single speed: 1600 is 16x, and 16 times 176.4 kB/s is 2822.4,
    // which the drive shows as 2823. Writing track at once sends no cue sheet.
    ASSERT_EQ(recordFile("file", {.flags = kCloseDisc | kTrackAtOnce, .speed = 1600}),
              Result::done);
    EXPECT_EQ(model.get("cue_sheets"), 0);
    EXPECT_EQ(model.get("speed"), 2823);
    EXPECT_EQ(verify(), Result::done);

    model.insert("CD-R");
    // Without a speed the fastest is taken: 48 times 176.4 kB/s gives 8467. Disc at once is what
    // needs the cue sheet.
    ASSERT_EQ(recordFile("file", {.flags = kCloseDisc | kDiscAtOnce}), Result::done);
    EXPECT_EQ(model.get("cue_sheets"), 1);
    EXPECT_EQ(model.get("speed"), 8467);
}

TEST_F(DataDiscs, ATestWriteChangesNoDisc) {
    // DVD+R and BD-RE know no test writing, so they must be refused rather than written in
    // earnest. The refusal has to come before a BD-RE is formatted, hence the look at the formats.
    const std::pair<const char*, Result> cases[] = {
        {"CD-R", Result::done}, {"DVD+R", Result::notPossible}, {"BD-RE", Result::notPossible}};
    for (const auto& [kind, result] : cases) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        EXPECT_EQ(recordFile("file", {.flags = kTestOnly | kCloseDisc, .overburn = 10}), result);
        EXPECT_EQ(model.get("blocks_written"), 0);
        EXPECT_EQ(model.get("formats"), 0);
        EXPECT_TRUE(disc().blank());
    }
}

TEST_F(DataDiscs, ADvdMinusRWithTwoLayersTakesOneRecording) {
    model.insert("DVD-R-DL");
    EXPECT_EQ(disc().layers, 2);
    // Left open is asked for, yet the disc is expected closed: the wish gives way without an
    // error.
    ASSERT_EQ(recordFile("file", kLeftOpen), Result::done);
    EXPECT_EQ(verify(), Result::done);
    EXPECT_EQ(disc().state, DiscState::closed);
    expectMountable({"file"});
}

TEST_F(DataDiscs, ErasedOnesAreRecordedAndLeftOpenWhereThatIsPossible) {
    const std::tuple<const char*, bool, DiscState> cases[] = {
        {"CD-RW", true, DiscState::appendable},
        {"DVD+RW", true, DiscState::appendable},
        {"DVD-RW", false, DiscState::appendable},
        // It takes one recording at once, and is closed with that.
        {"DVD-RW", true, DiscState::closed},
    };
    for (const auto& [kind, quick, state] : cases) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        // The quick erases run on a drive that hides its progress, the full one on a drive that
        // shows it. Both must be seen to end.
        model.set("hides_progress", quick);
        ASSERT_EQ(recordFile("old"), Result::done);
        ASSERT_EQ(erase(quick), Result::done);
        EXPECT_TRUE(disc().blank());
        EXPECT_EQ(recordFile("new", kLeftOpen), Result::done);
        EXPECT_EQ(disc().state, state);
    }
}

TEST_F(DataDiscs, AUsedOneTellsHowMuchItHoldsOnceItIsErased) {
    constexpr std::uint32_t kSmall = 90'000;
    for (const char* kind : {"CD-RW", "DVD+RW"}) {
        SCOPED_TRACE(kind);
        // A size unlike the usual one shows that the capacity is read from the disc and not
        // assumed from its kind.
        model.insert(kind, kSmall);
        ASSERT_EQ(recordFile("file"), Result::done);
        EXPECT_EQ(disc().capacity, kSmall);
    }
}

TEST_F(DataDiscs, OnlyTheOneThatWasMeantIsErased) {
    for (const char* kind : {"CD-RW", "DVD+RW"}) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        ASSERT_EQ(recordFile("file"), Result::done);
        const Disc meant = disc();
        model.insert(kind);
        ASSERT_EQ(recordFile("file"), Result::done);
        // Nothing else tells them apart.
        Disc other = disc();
        // With the fingerprint made equal the two compare equal, so it alone can tell the library
        // that the disc in the drive is not the one passed to erase.
        other.fingerprint = meant.fingerprint;
        EXPECT_EQ(other, meant);
        EXPECT_EQ(finish(call(library::erase, job, unit, meant, true)), Result::discGone);
        expectMountable({"file"});
    }
}

TEST_F(DataDiscs, AreErasedOnlyIfTheyAreStillInOnceTheirUserHasDecided) {
    model.insert("CD-RW");
    ASSERT_EQ(recordFile("other"), Result::done);
    model.keep();
    model.insert("CD-RW");
    ASSERT_EQ(recordFile("meant"), Result::done);
    // This has to precede the erase, which then starts but waits for goAhead. Polling with a
    // refusal until it returns later shows that the job has reached its question. Only then are
    // the discs swapped, so the check must come after the consent to end in discGone.
    ASSERT_EQ(call(library::askFirst, job), Result::done);
    ASSERT_EQ(call(library::erase, job, unit, disc(), true), Result::done);
    const auto answer = [&](bool may) { return call(library::goAhead, job, [=] { return may; }); };
    ASSERT_TRUE(waitUntil([&] { return answer(false) == Result::later; }, std::chrono::minutes(2)));
    model.becomeKept();
    EXPECT_EQ(answer(true), Result::done);
    EXPECT_EQ(finish(), Result::discGone);
    expectMountable({"other"});
}

TEST_F(DataDiscs, AUsedOneIsErasedForItsRecording) {
    const std::u16string image = folder.path(u"new.iso");
    folder.write("new.iso", noise(1500 * kDataBlock, 1));
    for (const char* kind : {"CD-RW", "DVD-RW", "DVD+RW"}) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        ASSERT_EQ(recordFile("old"), Result::done);
        EXPECT_EQ(finish(call(library::recordPlainImage, job, image, unit, erasing())),
                  Result::done);
        EXPECT_EQ(verify(), Result::done);
    }
}

TEST_F(DataDiscs, WhatLiesBehindZerosIsOverwrittenOnlyOnceItIsErased) {
    const std::u16string image = folder.path(u"partition.img");
    // The first 1000 blocks are zeros and data follows only in the next 200. Whoever judged by the
    // beginning would take the disc for blank and overwrite it.
    folder.write("partition.img",
                 std::string(1000 * kDataBlock, '\0') + noise(200 * kDataBlock, 1));
    for (const char* kind : {"DVD-RW-formatted", "DVD-RAM", "DVD+RW", "BD-RE"}) {
        SCOPED_TRACE(kind);
        model.insert(kind);
        ASSERT_EQ(finish(call(library::recordPlainImage, job, image, unit, WriteOptions())),
                  Result::done);
        EXPECT_EQ(disc().state, DiscState::closed);
        EXPECT_EQ(recordFile("new"), Result::notBlank);
        ASSERT_EQ(erase(), Result::done);
        EXPECT_EQ(recordFile("new"), Result::done);
    }
}

TEST_F(DataDiscs, AFullEraseWritesAllOfADvdPlusRw) {
    constexpr int kSmall = 5000;
    model.insert("DVD+RW", kSmall);
    ASSERT_EQ(recordFile("old"), Result::done);
    // The recording has already been counted, so only the difference belongs to the erase.
    const int before = model.get("blocks_written");
    EXPECT_EQ(erase(false), Result::done);
    EXPECT_GE(model.get("blocks_written") - before, kSmall);
    EXPECT_TRUE(disc().blank());
}

TEST_F(DataDiscs, OneThatTakesFilesOneByOneIsFinishedInPlace) {
    model.insert("DVD+RW");
    data.takesFiles = true;
    for (const char* name : {"first", "second"})
        ASSERT_EQ(recordFile(name, kLeftOpen), Result::done);
    const Disc before = disc();
    ASSERT_TRUE(before.takesFiles());
    ASSERT_EQ(closeDisc(), Result::done);
    EXPECT_FALSE(disc().takesFiles());
    // Unchanged free space shows that closing has added no further session.
    EXPECT_EQ(disc().free, before.free);
    expectMountable({"first", "second"});
}

TEST_F(DataDiscs, ANewDvdPlusRwIsErasedAlready) {
    model.insert("DVD+RW");
    EXPECT_EQ(erase(), Result::done);
    EXPECT_EQ(recordFile("file"), Result::done);
}

TEST_F(DataDiscs, ATrackWithoutASizeIsStillThere) {
    model.insert("DVD+R");
    ASSERT_EQ(recordFile("file"), Result::done);
    // Noted while the drive still tells the track size. After the restart the same list must come
    // out without it.
    const std::vector<Track> tracks = disc().tracks;
    model.set("hides_track_size");
    restart();
    EXPECT_EQ(disc().tracks, tracks);
}

TEST_F(DataDiscs, ACopyFromDriveToDriveReadsInRuns) {
    model.insert("DVD+R");
    ASSERT_EQ(recordFile("file"), Result::done);
    const int blocks = static_cast<int>(disc().used());
    const int readsBefore = model.get("reads");
    ModelDrive(1).insert("DVD-R");
    // Kept before openUnit overwrites the member, which from then on means the target, also for
    // verify().
    const Unit source = unit;
    call(library::openUnit, 1, unit);
    ASSERT_EQ(finish(call(library::copyDisc, job, source, unit, WriteOptions())), Result::done);
    // On average a read must fetch more than eight blocks.
    EXPECT_LT(model.get("reads") - readsBefore, blocks / 8);
    EXPECT_EQ(verify(), Result::done);
}

TEST_F(DataDiscs, TheFifoIsFullBeforeTheLaserStarts) {
    const ModelDrive target(1);
    model.insert("DVD+R");
    ASSERT_EQ(recordFile("file", {}, 3'000'000), Result::done);
    model.set("read_error_at", 1300);
    const Unit source = unit;
    call(library::openUnit, 1, unit);
    // The bad block lies in the third megabyte.
    for (const std::uint32_t megabytes : {1, 4}) {
        target.insert("DVD+R");
        const WriteOptions options{.fifoBytes = megabytes << 20};
        EXPECT_EQ(finish(call(library::copyDisc, job, source, unit, options)), Result::readFailed);
        EXPECT_EQ(target.get("blocks_written") > 0, megabytes == 1);
        EXPECT_LT(target.get("blocks_written"), 1300);
    }
}

TEST_F(DataDiscs, ThoseLargerThanUsualAreKnownAsSuch) {
    // A single layer can hold this many blocks; the 4,000,000 below, about 8.2 GB, need a second
    // one.
    model.insertPressedDvd(2'298'496);
    EXPECT_EQ(disc().layers, 1);
    model.insertPressedDvd(4'000'000);
    EXPECT_EQ(disc().layers, 2);

    model.insert("BD-R", 24'438'784);
    ASSERT_EQ(recordFile("file", kLeftOpen), Result::done);
    EXPECT_EQ(disc().capacity, 24'438'784u);
}

}  // namespace
}  // namespace tovan::recorder
