#include "engine/disclib/disc_jobs.h"

#include <gmock/gmock.h>

#include "engine/disclib/disc_kinds.h"
#include "engine/disclib/qv_engine.h"
#include "engine/disclib/qv_library.h"
#include "platform/base/text.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"

namespace tovan {
namespace {

using recorder::Medium;

/// The engine's own side of the recorder, without its objects.
class DiscJobs : public testing::Test {
  protected:
    DiscJobs() {
        desktop_.stopClock();
        EXPECT_EQ(engine_.start(), S_OK);
        recorder::SimulatedUnit simulated;
        simulated.folder = folder_.path(u"discs");
        recorder::Unit unit{};
        qv(library::addSimulatedUnit, simulated, unit);
        engine_.scanForDrives({});
        drive = engine_.drives().back();
    }

    void insert(const recorder::SimulatedDisc& disc) {
        qv(library::insertDisc, drive->unit(), disc);
    }

    /// Runs the job to its end; it must never say that it is further than it will be.
    static HRESULT run(Job& job, Operation operation) {
        HRESULT result = job.start(operation);
        if (FAILED(result)) return result;
        int percent = 0;
        while ((result = job.poll()) == kJobRunning) {
            EXPECT_GE(job.status().percent, percent);
            percent = job.status().percent;
            MessageLoop::pump(1000);
        }
        return result;
    }

    std::shared_ptr<FileList> listOf(const std::string& name, const std::string& content) {
        folder_.write(name, content);
        const std::u16string path = u"\\" + fromUtf8(name);
        auto files = std::make_shared<FileList>();
        EXPECT_EQ(files->addFile(path, folder_.path(fromUtf8(name))), recorder::Result::done);
        return files;
    }

    MemoryDesktop desktop_;
    TemporaryFolder folder_;
    QvEngine engine_;
    std::shared_ptr<Drive> drive;
};

TEST_F(DiscJobs, RecordFilesAddToThemVerifyThemAndEndTheDisc) {
    insert({Medium::dvdPlusR});
    FilesToDiscJob first(drive, {.closesDisc = false}, listOf("one", "first"), {});
    ASSERT_EQ(run(first, Operation::write), kJobDone);
    EXPECT_EQ(run(first, Operation::verify), kJobDone);
    EXPECT_EQ(logicalType(*drive->disc()), MLT_DataAppendable);

    const auto files = listOf("two", "second");
    const auto both = std::make_shared<FileList>();
    ASSERT_EQ(both->loadDisc(*drive), recorder::Result::done);
    EXPECT_EQ(both->addFile(u"\\two", files->find(u"\\two")->source), recorder::Result::done);
    FilesToDiscJob second(drive, {.closesDisc = false}, both, {});
    ASSERT_EQ(run(second, Operation::write), kJobDone);
    EXPECT_EQ(second.status().items, 2u);

    FinalizeJob finalize(drive);
    ASSERT_EQ(run(finalize, Operation::write), kJobDone);
    EXPECT_EQ(logicalType(*drive->disc()), MLT_Data);
    FileList recorded;
    recorded.loadDisc(*drive);
    EXPECT_EQ(recorded.counts().files, 2u);
}

TEST_F(DiscJobs, TellWhyTheyFailed) {
    insert({Medium::dvdPlusR});
    qv(library::setFaults, drive->unit(), recorder::SimulatedFaults{.writeErrorAfter = 10});
    FilesToDiscJob job(drive, {}, listOf("large", std::string(1 << 20, 'x')), {});
    EXPECT_EQ(taskErrorOf(run(job, Operation::write)), task_error::writeFailed);
    EXPECT_NE(job.error().sense, recorder::Sense());
    EXPECT_FALSE(drive->isBusy());
}

TEST_F(DiscJobs, TestADiscWithoutChangingIt) {
    insert({Medium::dvdMinusR});
    MediaTestJob good(drive);
    EXPECT_EQ(run(good, Operation::test), kJobDone);
    EXPECT_EQ(good.found(), MTR_Good);
    EXPECT_TRUE(drive->disc()->blank());
    qv(library::setFaults, drive->unit(), recorder::SimulatedFaults{.writeErrorAfter = 1000});
    MediaTestJob bad(drive);
    run(bad, Operation::test);
    EXPECT_EQ(bad.found(), MTR_Bad);
}

}  // namespace
}  // namespace tovan
