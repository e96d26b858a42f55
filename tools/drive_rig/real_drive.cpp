/*
 * Drives the recording library through whole jobs on /dev/sr0, while the model sets the scene and
 * tells what the drive has seen. A test starts a job with a call or a `begin...` helper, and
 * finish polls it to its end. The helpers share `unit`, `job` and `state`, so a test that puts
 * other values there turns them all to another drive or job. Checks on a disc read it anew through
 * disc() or, by way of the kernel, through expectMountable.
 */
#include "tools/drive_rig/real_drive.h"

#include <random>

#include "outside/recorder/testing/programs.h"
#include "outside/recorder/unit_state.h"
#include "platform/base/text.h"
#include "platform/system/disk_tables.h"
#include "platform/testing/wait_until.h"

namespace tovan::recorder {
namespace {

/// Other tests see neither this machine's drives nor what is mounted from them.
struct KernelsDrives : testing::Environment {
    void SetUp() override { DiskTables::exchange({}); }
};
// The initializer registers the environment before main runs, and GoogleTest then owns the object;
// the pointer serves nothing else.
[[maybe_unused]] const auto* const kernelsDrives =
    testing::AddGlobalTestEnvironment(new KernelsDrives);

}  // namespace

std::string noise(std::size_t size, unsigned seed) {
    std::mt19937 random(seed);
    std::string bytes(size, '\0');
    // Keeps the low byte of each number. The generator's sequence is fixed by the C++ standard, so
    // a longer noise begins with the shorter one of the same seed.
    for (char& each : bytes) each = static_cast<char>(random());
    return bytes;
}

RealDrive::RealDrive() {
    // Root would pass the checks of rights that some tests expect to fail.
    EXPECT_NE(geteuid(), 0u);
    restart();
}

void RealDrive::TearDown() {
    // Inserting a blank disc sets the count back, so this speaks for the time since the last one.
    EXPECT_EQ(model.get("broken_cue_sheets"), 0) << "Fewer or more blocks than were announced.";
}

void RealDrive::restart() {
    // The old library is destroyed before the new one is loaded, hence `unit` and `job` are opened
    // again below.
    library_.emplace();
    call(library::showSimulated, 0);
    EXPECT_EQ(call(library::unitCount), 2);
    call(library::openUnit, 0, unit);
    call(library::openJob, job);
}

Result RealDrive::finish(Result started) {
    // A job that did not start is not polled, and `state` keeps what an earlier one left.
    if (started != Result::done) return started;
    // Polling any faster would take the guest's one slow processor from the job.
    constexpr std::chrono::milliseconds kPollInterval(20);
    Result result{};
    while ((result = call(library::jobState, job, JobRequest::status, state)) == Result::running)
        std::this_thread::sleep_for(kPollInterval);
    return result;
}

Result RealDrive::beginFile(const std::string& name, const WriteOptions& options,
                            std::size_t size) {
    Catalog catalog{};
    call(library::openCatalog, catalog);
    if (disc().state == DiscState::appendable) {
        EXPECT_EQ(call(library::continueSession, catalog, unit, 0), Result::done);
        EXPECT_EQ(call(library::importSession, catalog), Result::done);
    }
    // The name seeds the noise, so a file recorded twice under one name has the same bytes. The
    // source stays in the folder for expectMountable to compare.
    const auto source = folder.write(name, noise(size, std::hash<std::string>()(name)));
    call(library::addFile, catalog, u"\\" + fromUtf8(name), fromHostPath(source.native()));
    return call(library::record, job, unit, catalog, data, options);
}

void RealDrive::beginAndStall() {
    // 1'500'000 bytes fill 733 blocks of 2048, so 400 lies well inside the file.
    model.set("stall_at", 400);
    ASSERT_EQ(beginFile("stalled"), Result::done);
    ASSERT_TRUE(waitUntil([&] { return model.get("stalled"); }, std::chrono::minutes(5)));
}

Result RealDrive::verify() {
    const Result result = finish(call(library::record, job, unit, Catalog::none, DataOptions(),
                                      WriteOptions{.flags = kVerify}));
    // A disc that verifies must not be called incomplete; it is read again only after success.
    EXPECT_FALSE(result == Result::done && disc().incomplete);
    return result;
}

WriteOptions RealDrive::erasing() {
    UnitState now;
    EXPECT_EQ(call(library::lookAtUnit, unit), Result::done);
    EXPECT_EQ(call(library::unitState, unit, now), Result::done);
    // Describes the disc at the time of the call, so this has to come after the insertion.
    return {.erases = UsedDisc{.disc = now.disc.value_or(Disc()), .reading = now.reading}};
}

Result RealDrive::closeDisc() {
    return finish(call(library::record, job, unit, Catalog::none, DataOptions(), WriteOptions()));
}

Result RealDrive::move(MoveDisc move) {
    const Result moved =
        call(library::moveDisc, unit, static_cast<std::uint32_t>(move) | kWaitForTray);
    // The tray being in is not enough: the disc still has to start before the next call.
    if (move == MoveDisc::load) model.awaitDisc();
    return moved;
}

Disc RealDrive::disc() {
    Disc found;
    EXPECT_EQ(call(library::readDisc, unit, found), Result::done);
    return found;
}

bool RealDrive::reloadAndMount() {
    return move(MoveDisc::eject) == Result::done && move(MoveDisc::load) == Result::done &&
           asRoot("mount");
}

void RealDrive::expectMountable(const std::vector<std::string>& names) {
    ASSERT_TRUE(reloadAndMount());
    // cmp prints nothing for equal files.
    for (const std::string& name : names)
        EXPECT_EQ(outputOf("cmp " + (folder.host() / name).native() + " " + kMountPoint + name),
                  "");
    EXPECT_TRUE(asRoot("unmount"));
}

void RealDrive::expectStillWorking() {
    model.insert("DVD+R");
    EXPECT_EQ(recordFile("afterwards"), Result::done);
    EXPECT_EQ(verify(), Result::done);
}

}  // namespace tovan::recorder
