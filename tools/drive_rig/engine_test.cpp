/*
 * These tests use the engine through its COM interfaces, with drive D: backed by model 0 and E: by
 * model 1. A test sets a fault or a disc on the model, starts a task or calls the drive, and
 * checks both what the client is told and what the model has seen. Events arrive through the
 * message loop, so a test that waits for one has to run that loop instead of sleeping. Drives that
 * come and go are noticed with the help of Follower, which answers the engine's events.
 */
#include <thread>

#include "engine/interfaces/disc_fate.h"
#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "engine/testing/test_engine.h"
#include "platform/testing/wait_until.h"
#include "platform/window/message_window.h"
#include "tools/drive_rig/model_drive.h"

namespace tovan::engine {
namespace {

using testing::Contains;

/// The engine as a client uses it, with a disc tool task on /dev/sr0.
class EngineOnRealDrive : public testing::Test {
  protected:
    // The tool and the task are two interfaces of one object: the first sets what is done, the
    // second where, and starts it.
    EngineOnRealDrive() {
        CheckError(CoCreateInstance(Ostrel::kDiscToolTaskQv, &tool));
        task = tool.query<Ostrel::IDiscTaskQv>();
        CheckError(suite.engine->get_Drive(u"D:\\", &drive));
        task->put_Drive(drive.get());
    }

    // The result of get_Disc is passed over, and get_Valid alone decides.
    bool hasDisc() const {
        ComPtr<Ostrel::IDiscQv> disc;
        drive->get_Disc(DIT_Normal, &disc);
        return isSet(disc, &Ostrel::IDiscQv::get_Valid);
    }

    // The source is set on the copy task itself, the target through its general task interface.
    // The caller still has to start it.
    ComPtr<Ostrel::IDirectDiscCopyTaskQv> copyToOtherDrive() const {
        ComPtr<Ostrel::IDirectDiscCopyTaskQv> copy;
        CheckError(CoCreateInstance(Ostrel::kDirectDiscCopyTaskQv, &copy));
        copy->put_SourceDrive(drive.get());
        ComPtr<Ostrel::IDriveQv> target;
        CheckError(suite.engine->get_Drive(u"E:\\", &target));
        copy.query<Ostrel::IDiscTaskQv>()->put_Drive(target.get());
        return copy;
    }

    // The order of these members matters: the model must be there when the engine starts, and the
    // interfaces below are released before the engine and the model go.
    const ModelDrive model{0, ModelDrive::Discs::starting};
    TestEngine<Ostrel> suite{TestTime::running};
    ComPtr<Ostrel::IDiscToolTaskQv> tool;
    ComPtr<Ostrel::IDiscTaskQv> task;
    ComPtr<Ostrel::IDriveQv> drive;
};

TEST_F(EngineOnRealDrive, TheDiscCanBeChangedWhileAnotherIsAskedFor) {
    tool->put_TaskType(TTT_QuickErase);
    task->put_UnlockWhenDone(false);
    TaskClient<Ostrel> client(task.get());
    // A CD-R cannot be erased, so the task has to ask for another disc.
    model.insert("CD-R");
    // As the disc before has left it, when a client records several.
    drive->put_LockTray(true);
    // While the task waits, the tray must obey the button and the calls, although it was locked
    // before. Returning false lets the task go on with the CD-RW, as the completion below shows.
    client.onInsertMedia = [&] {
        EXPECT_TRUE(model.pressButton());
        EXPECT_EQ(drive->Close(true), S_OK);
        EXPECT_EQ(drive->Eject(true), S_OK);
        EXPECT_TRUE(model.get("tray_open"));
        model.insert("CD-RW");
        return false;
    };
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    EXPECT_THAT(client.heard, Contains("insert media").Times(1));
    EXPECT_THAT(client.heard, Contains("complete"));
    // The task was told not to unlock when done, so the button must have no effect now.
    EXPECT_FALSE(model.pressButton());
}

TEST_F(EngineOnRealDrive, OneThatFallsSilentHoldsUpNobodyAndKeepsItsDisc) {
    model.insert("CD-R");
    CheckError(suite.engine->put_EnableMediaMonitor(true));
    // The disc must be known before the drive falls silent, since the answers below can then come
    // only from what the engine remembers.
    ASSERT_TRUE(MessageLoop::runUntil([&] { return hasDisc(); }));
    model.set("silent");
    const auto begin = std::chrono::steady_clock::now();
    EXPECT_TRUE(hasDisc());
    EXPECT_EQ(valueOf(drive, &Ostrel::IDriveQv::get_TrayState), TST_Closed);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(100));

    // A silent drive cannot carry this out yet. The lock must not be lost, but reach the drive
    // once it answers again.
    drive->put_LockTray(true);
    model.clearFaults();
    EXPECT_TRUE(waitUntil([&] { return model.get("locked") == 1; }));
    drive->put_LockTray(false);
    EXPECT_EQ(drive->Eject(true), S_OK);
    EXPECT_FALSE(hasDisc());
}

TEST_F(EngineOnRealDrive, WindowsGoOnWhileItIsReserved) {
    MessageWindow window;
    bool goOn = false;
    model.set("silent");
    // Posted before put_Lock, which has to handle window messages while it waits for the silent
    // drive. Only this message ends the silence; if the call just blocked, nothing would wake the
    // drive.
    window.post([&] {
        goOn = true;
        model.clearFaults();
    });
    EXPECT_EQ(drive->put_Lock(true), S_OK);
    EXPECT_TRUE(goOn);
}

/// Follows the drives and discs, as the launcher does.
class Follower {
  public:
    // The sink is connected before the monitor is switched on, so that none of the monitor's first
    // events is missed.
    explicit Follower(Ostrel::IEngineQv& engine) : engine_(engine) {
        CheckError(events_.advise(&engine));
        CheckError(engine.put_EnableMediaMonitor(true));
    }
    // Does nothing by default, because calling an empty std::function would throw.
    std::function<void()> onReading = [] {};

  private:
    using Events = Ostrel::IEngineQvEvents;

    // The engine only announces that a scan is needed and leaves it to the client. Without this a
    // drive that is plugged in or answers late would not turn up in the tests that wait for it.
    void rescan() { engine_.ScanForDrives(); }
    void read() { onReading(); }

    Ostrel::IEngineQv& engine_;
    // Declared last, so it is destroyed first and calls nothing on a half-destroyed Follower.
    EventSink<Events> events_{this, onEvent(Events::OnRescanNeeded, &Follower::rescan),
                              onEvent(Events::OnReading, &Follower::read)};
};

TEST_F(EngineOnRealDrive, OneThatHangsWhileItsDiscIsReadDoesNotHoldUpTheEnd) {
    model.insert("CD-R");
    Follower follower(*suite.engine);
    bool hangs = false;
    // Silencing the drive from within the event makes it hang in the middle of reading, which a
    // fault set beforehand would not.
    follower.onReading = [&] {
        model.set("silent");
        hangs = true;
    };
    ASSERT_TRUE(MessageLoop::runUntil([&] { return hangs; }));
    const auto begin = std::chrono::steady_clock::now();
    suite.engine.query<Ostrel::EngineQv>()->Shutdown();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(10));
    model.clearFaults();
}

// False both for a drive that is missing and for one that does not record. The interface is
// queried only after S_OK, when there is a drive to ask.
bool hasRecorder(Ostrel::IEngineQv& engine, std::u16string_view path) {
    ComPtr<Ostrel::IDriveQv> drive;
    return engine.get_Drive(path, &drive) == S_OK &&
           isSet(drive.query<Ostrel::IDriveQv4>(), &Ostrel::IDriveQv4::get_CDRecorder);
}

TEST(EngineOnRealDrives, OneThatIsSilentAtTheStartComesWhenItAnswers) {
    // This does without the fixture, whose engine would already have started before the drive
    // could be silenced.
    const ModelDrive model(0);
    model.set("silent");
    TestEngine<Ostrel> suite{TestTime::running};
    EXPECT_FALSE(hasRecorder(*suite.engine, u"D:\\"));
    EXPECT_TRUE(hasRecorder(*suite.engine, u"E:\\"));
    const Follower follower(*suite.engine);
    model.clearFaults();
    EXPECT_TRUE(MessageLoop::runUntil([&] { return hasRecorder(*suite.engine, u"D:\\"); }));
}

TEST(EngineOnRealDrives, OneThatIsPluggedInLaterIsKnownForARecorder) {
    TestEngine<Ostrel> suite{TestTime::running};
    const Follower follower(*suite.engine);
    const auto isThere = [&] { return hasRecorder(*suite.engine, u"D:\\"); };
    ASSERT_TRUE(asRoot("unplug"));
    ASSERT_TRUE(MessageLoop::runUntil([&] { return !isThere(); }));
    // Plugging runs on its own thread so that the message loop is free to handle the arrival. The
    // thread is joined before the engine is released.
    const std::jthread plugging([] { EXPECT_TRUE(asRoot("plug")); });
    EXPECT_TRUE(MessageLoop::runUntil(isThere));
}

TEST_F(EngineOnRealDrive, ADiscWithoutTestWritesIsNotCalledBad) {
    ASSERT_EQ(tool->put_TaskType(TTT_MediaTest), S_OK);
    TaskClient<Ostrel> client(task.get());
    model.insert("DVD+R");
    ASSERT_EQ(task->Start(SDTT_Write), S_OK);
    client.waitForEnd();
    // Begins with the wrong answer, so a getter that leaves it alone fails the test too.
    MediaTestResult result = MTR_Bad;
    tool.query<Ostrel::IDiscToolTaskQv2>()->get_MediaTestResult(&result);
    EXPECT_EQ(result, MTR_Unknown);
    EXPECT_EQ(model.get("blocks_written"), 0);
}

/// What was recorded is good, whatever keeps it from being verified, and so is an original.
TEST_F(EngineOnRealDrive, ALooseCableIsNotTakenForABadDisc) {
    constexpr int kBlocks = 40000;
    suite.folder.write("image.iso", std::string(std::size_t{kBlocks} * 2048, 'i'));
    ComPtr<Ostrel::IRecordImageTaskQv> record;
    CheckError(CoCreateInstance(Ostrel::kRecordImageTaskQv, &record));
    record->put_ImageFilePath(suite.folder.path(u"image.iso"));
    const auto writer = record.query<Ostrel::IDiscTaskQv>();
    writer->put_Drive(drive.get());
    model.insert("DVD+R");
    // Reading turns slow at block 20,000 of 40,000, so that verifying is still under way when the
    // cable is pulled.
    model.set("slow_read_at", kBlocks / 2);
    TaskClient<Ostrel> ofWriter(writer.get());
    bool isPlugged = true;
    ofWriter.onEvent = [&](const std::string& event) {
        const bool isVerifying =
            event == "progress" &&
            valueOf(writer, &Ostrel::IDiscTaskQv::get_CurrentPhase) == SDTT_VerifyDataOnly;
        // The exchange is reached only while verifying and yields true once, so the drive is
        // unplugged a single time, at the first progress of that phase.
        if (!isVerifying || !std::exchange(isPlugged, false)) return;
        EXPECT_TRUE(asRoot("unplug"));
    };
    ASSERT_EQ(writer->Start(SDTT_Write | SDTT_VerifyDataOnly), S_OK);
    ofWriter.waitForEnd();
    EXPECT_EQ(ofWriter.error, task_error::driveGone);
    // The error tells of the drive, but all had been written by then, so the disc counts as
    // complete.
    EXPECT_EQ(fateOfDisc(writer.get()), DiscFate::complete);

    const Follower follower(*suite.engine);
    const std::jthread plugging([] { EXPECT_TRUE(asRoot("plug")); });
    ASSERT_TRUE(MessageLoop::runUntil([&] { return hasDisc(); }));
    const ModelDrive recorder{1};
    recorder.insert("DVD+R");
    // Long before all of the original has been read.
    recorder.set("stall_at", 400);
    const auto copy = copyToOtherDrive();
    const auto copier = copy.query<Ostrel::IDiscTaskQv>();
    TaskClient<Ostrel> ofCopier(copier.get());
    isPlugged = true;
    // The stalled recorder holds up the copy while most of the original is unread. Once the source
    // is gone, the recorder may go on, and the copy must run out of data and blame the reader.
    ofCopier.onEvent = [&](const std::string&) {
        if (!isPlugged || !recorder.get("stalled")) return;
        isPlugged = false;
        EXPECT_TRUE(asRoot("unplug"));
        recorder.clearFaults();
    };
    ASSERT_EQ(copier->Start(SDTT_Write), S_OK);
    ofCopier.waitForEnd();
    EXPECT_EQ(ofCopier.error, task_error::driveGone);
    EXPECT_TRUE(isSet(copy, &Ostrel::IDirectDiscCopyTaskQv::get_ReaderError));
}

TEST_F(EngineOnRealDrive, AProtectedFilmIsNotCalledDamaged) {
    model.insertPressedDvd(1000);
    // The first 600 blocks read well, so Start succeeds and the protection shows only during the
    // task.
    model.set("scrambled_at", 600);
    ComPtr<Ostrel::ICreateImageTaskQv> create;
    CheckError(CoCreateInstance(Ostrel::kCreateImageTaskQv, &create));
    create->put_ImageFilePath(suite.folder.path(u"film.gi"));
    const auto reader = create.query<Ostrel::IDiscTaskQv>();
    reader->put_Drive(drive.get());
    TaskClient<Ostrel> client(reader.get());
    ASSERT_EQ(reader->Start(SDTT_Read), S_OK);
    client.waitForEnd();
    EXPECT_EQ(client.error, task_error::protectedDisc);
}

TEST_F(EngineOnRealDrive, AProtectedFilmCostsNoBlankDisc) {
    const ModelDrive recorder{1};
    recorder.insert("DVD-R");
    model.insertProtectedFilm(1000);
    ComPtr<Ostrel::ICreateImageTaskQv> create;
    CheckError(CoCreateInstance(Ostrel::kCreateImageTaskQv, &create));
    create->put_ImageFilePath(suite.folder.path(u"film.gi"));
    const auto reader = create.query<Ostrel::IDiscTaskQv>();
    reader->put_Drive(drive.get());
    // Here the protection is found by Start itself, before a task runs. The copy below must find
    // it just as early, because a DVD-R that has been written to cannot be made blank again.
    EXPECT_EQ(reader->Start(SDTT_Read), task_error::protectedDisc);

    const auto copy = copyToOtherDrive();
    const auto copier = copy.query<Ostrel::IDiscTaskQv>();
    EXPECT_EQ(copier->Start(SDTT_Write), task_error::protectedDisc);
    EXPECT_EQ(recorder.get("blocks_written"), 0);
}

}  // namespace
}  // namespace tovan::engine
