#include "engine/interfaces/simulated_drive.h"

#include "engine/testing/test_engine.h"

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
    ASSERT_EQ(hand->InsertImage(engine.folder.path(u"disc.cue")), S_OK);
    EXPECT_EQ(hand->InsertImage(engine.folder.path(u"notes.txt")), makeResult(0xE0002341));
    engine.drive->Eject(true);
    EXPECT_EQ(image(), engine.folder.path(u"disc.cue"));
}

}  // namespace
}  // namespace tovan::engine
