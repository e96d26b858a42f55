/*
 * Takes a packet-written disc through its life on both engines: formatting, a copy while the
 * owner's window is disabled, and making it compatible. The steps build on one another, so their
 * order matters.
 */
#include "engine/testing/test_engine.h"
#include "outside/recorder/testing/programs.h"
#include "platform/window/testing/test_window.h"
#include "platform/window/window.h"

namespace tovan::engine {
namespace {

template <class Engine>
class PacketDiscs : public testing::Test {
  protected:
    PacketDiscs() { CheckError(CoCreateInstance(Engine::kZelDataTask, &task)); }

    /// Known once the disc has been read, even if its disk falls asleep then.
    MediaLogicalType discType() {
        ComPtr<typename Engine::IDiscQv> disc;
        CheckError(engine.drive->get_Disc(DIT_ReadNow, &disc));
        engine.setFaults({.sleepingFolder = engine.folder.path(u"discs")});
        MediaLogicalType type{};
        disc->get_LogicalType(&type);
        // Else the sleeping folder would still be in force for the steps that follow.
        engine.setFaults({});
        return type;
    }

    // Declared before the task: its constructor registers the servers that the task is created
    // from, and on the way out the task is released before the engine shuts down.
    TestEngine<Engine> engine;
    ComPtr<typename Engine::ZelDataTask> task;
};
TYPED_TEST_SUITE(PacketDiscs, BothEngines);

TYPED_TEST(PacketDiscs, TakeFilesWhileTheirWindowWaits) {
    // The fixture is a base class that depends on the template argument, so its members have to be
    // reached through this.
    BSTR drive;
    this->engine.drive->get_Path(&drive);
    // Refused for the missing backslash. The next refusal has a proper path and is about the kind
    // of disc.
    EXPECT_EQ(this->task->LaunchFormat(u"D:"), E_INVALIDARG);
    this->engine.insert({recorder::Medium::dvdPlusR});
    EXPECT_EQ(this->task->LaunchFormat(drive), E_INVALIDARG);
    this->engine.insert({recorder::Medium::dvdPlusRw});
    ASSERT_EQ(this->task->LaunchFormat(drive), S_OK);
    EXPECT_EQ(this->discType(), MLT_ZelWritable);

    TestWindow owner;
    this->engine.folder.write("a", "content");
    const std::vector<std::u16string> files{this->engine.folder.path(u"a")};
    ASSERT_EQ(this->task->LaunchFileOperation(HWND(owner).number(), SAFEARRAY(files), drive), S_OK);
    // The call has returned, but the copy still holds the window. Pumping messages lets the engine
    // look for the answer, and the window is enabled again once the copy has ended.
    EXPECT_FALSE(IsWindowEnabled(owner));
    while (!IsWindowEnabled(owner)) MessageLoop::pump(10);
    const std::string disc = this->engine.folder.host() / "discs/Files.iso";
    EXPECT_EQ(recorder::outputOf("7z x -so " + disc + " a"), "content");
    // Else clients offer to format it again.
    EXPECT_EQ(this->discType(), MLT_ZelWritable);
    ASSERT_EQ(this->task->LaunchMakeCompatible(drive), S_OK);
    EXPECT_EQ(this->discType(), MLT_DataAppendable);
}

}  // namespace
}  // namespace tovan::engine
