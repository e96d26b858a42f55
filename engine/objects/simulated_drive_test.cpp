#include "engine/interfaces/simulated_drive.h"

#include "engine/interfaces/task_errors.h"
#include "engine/testing/test_engine.h"
#include "platform/window/message_window.h"

namespace tovan::engine {
namespace {

template <class Engine>
class SimulatedRecorder : public testing::Test {};
TYPED_TEST_SUITE(SimulatedRecorder, BothEngines);

TYPED_TEST(SimulatedRecorder, TakesAnImageAndTellsWhereItLies) {
    TestEngine<TypeParam> engine;
    const auto hand = engine.drive.template query<ISimulatedDriveQv>();
    const auto image = [&] {
        BSTR path;
        hand->get_ImagePath(&path);
        return path.str();
    };
    VARIANT_BOOL simulated = false;
    hand->get_Simulated(&simulated);
    EXPECT_TRUE(simulated);
    EXPECT_EQ(image(), u"");

    engine.folder.write("disc.bin", std::string(450 * 2352, '\x11'));
    engine.folder.write("disc.cue",
                        "FILE \"disc.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    engine.folder.write("notes.txt", "no image");
    engine.folder.write("half.cue",
                        "FILE \"other.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    RefusedPart refused;
    const auto insert = [&](std::u16string_view name) {
        return hand->InsertImage(engine.folder.path(name), &refused);
    };
    ASSERT_EQ(insert(u"disc.cue"), S_OK);
    EXPECT_EQ(insert(u"notes.txt"), task_error::badImage);
    EXPECT_EQ(insert(u"gone.iso"), task_error::sourceGone);
    EXPECT_EQ(refused.name, u"");
    EXPECT_EQ(insert(u"half.cue"), task_error::badImage);
    EXPECT_EQ(refused.name, u"other.bin");
    EXPECT_FALSE(refused.isThere);
    engine.drive->Eject(true);
    EXPECT_EQ(image(), engine.folder.path(u"disc.cue"));
}

TYPED_TEST(SimulatedRecorder, KeepsItsDiscWhenNobodyWaitsForAnother) {
    TestEngine<TypeParam> engine;
    const auto hand = engine.drive.template query<ISimulatedDriveQv>();
    engine.folder.write("nas/disc.bin", std::string(450 * 2352, '\x11'));
    engine.folder.write("nas/disc.cue",
                        "FILE \"disc.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    engine.setFaults({.sleepingFolder = engine.folder.path(u"nas")});
    MessageWindow user;
    user.later(1000, [&] { hand->StopInserting(); });
    RefusedPart refused;
    EXPECT_EQ(hand->InsertImage(engine.folder.path(u"nas\\disc.cue"), &refused), E_ABORT);
    engine.setFaults({});
    BSTR image;
    hand->get_ImagePath(&image);
    EXPECT_EQ(image, u"");
}

}  // namespace
}  // namespace tovan::engine
