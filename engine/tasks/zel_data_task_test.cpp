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

    MediaLogicalType discType() {
        ComPtr<typename Engine::IDiscQv> disc;
        CheckError(engine.drive->get_Disc(DIT_ReadNow, &disc));
        MediaLogicalType type{};
        disc->get_LogicalType(&type);
        return type;
    }
    /// The engine leaves a disc that answers late for an ordinary one until it is asked again.
    bool takesFiles() {
        constexpr int kMostLooks = 50;
        for (int looks = 0; looks < kMostLooks; ++looks) {
            if (discType() == MLT_ZelWritable) return true;
        }
        return false;
    }

    TestEngine<Engine> engine;
    ComPtr<typename Engine::ZelDataTask> task;
};
TYPED_TEST_SUITE(PacketDiscs, BothEngines);

TYPED_TEST(PacketDiscs, TakeFilesWhileTheirWindowWaits) {
    BSTR drive;
    this->engine.drive->get_Path(&drive);
    EXPECT_EQ(this->task->LaunchFormat(u"D:"), E_INVALIDARG);
    this->engine.insert({recorder::Medium::dvdPlusR});
    EXPECT_EQ(this->task->LaunchFormat(drive), E_INVALIDARG);
    this->engine.insert({recorder::Medium::dvdPlusRw});
    ASSERT_EQ(this->task->LaunchFormat(drive), S_OK);
    EXPECT_TRUE(this->takesFiles());

    TestWindow owner;
    this->engine.folder.write("a", "content");
    const std::vector<std::u16string> files{this->engine.folder.path(u"a")};
    ASSERT_EQ(this->task->LaunchFileOperation(HWND(owner).number(), SAFEARRAY(files), drive), S_OK);
    EXPECT_FALSE(IsWindowEnabled(owner));
    while (!IsWindowEnabled(owner)) MessageLoop::pump(10);
    const std::string disc = this->engine.folder.host() / "discs/Files.iso";
    EXPECT_EQ(recorder::outputOf("7z x -so " + disc + " a"), "content");
    // Else clients offer to format it again.
    EXPECT_TRUE(this->takesFiles());
    ASSERT_EQ(this->task->LaunchMakeCompatible(drive), S_OK);
    EXPECT_EQ(this->discType(), MLT_DataAppendable);
}

}  // namespace
}  // namespace tovan::engine
