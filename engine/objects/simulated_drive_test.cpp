/*
 * Tests the simulated drive through ISimulatedDriveQv, once for each engine in BothEngines. Each
 * test makes its own TestEngine, writes small images into that engine's temporary folder, and
 * compares the returned code, the UnusableFile or the image path with what is expected. They cover
 * inserting an image, reading one without inserting it, and giving up an insertion that doesn't
 * come to an end.
 */
#include "engine/interfaces/simulated_drive.h"

#include "engine/interfaces/task_errors.h"
#include "engine/testing/test_engine.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/window/message_window.h"

namespace tovan::engine {
namespace {

// Writes 450 raw blocks of 2352 bytes, which is six seconds at 75 blocks a second, and a cue sheet
// that makes them one audio track. The place goes before both names, so it must end with a slash;
// the sheet names its file without it, relative to its own folder.
void writeAudioCd(const TemporaryFolder& folder, const std::string& place = "") {
    folder.write(place + "disc.bin", std::string(450 * 2352, '\x11'));
    folder.write(place + "disc.cue",
                 "FILE \"disc.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
}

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

    writeAudioCd(engine.folder);
    engine.folder.write("notes.txt", "no image");
    // The sheet is there but the file it names is not, so the third case expects other.bin to be
    // reported and not half.cue.
    engine.folder.write("half.cue",
                        "FILE \"other.bin\" BINARY\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n");
    UnusableFile unusable;
    ASSERT_EQ(hand->InsertImage(engine.folder.path(u"disc.cue"), &unusable), S_OK);
    EXPECT_EQ(unusable.why, FileTrouble::none);
    const std::tuple<const char16_t*, const char16_t*, FileTrouble> cases[] = {
        {u"notes.txt", u"notes.txt", FileTrouble::unsupported},
        {u"gone.iso", u"gone.iso", FileTrouble::missing},
        {u"half.cue", u"other.bin", FileTrouble::missing}};
    for (const auto& [name, file, why] : cases) {
        EXPECT_EQ(hand->InsertImage(engine.folder.path(name), &unusable), task_error::badImage);
        EXPECT_EQ(fileName(unusable.path), file);
        EXPECT_EQ(unusable.why, why) << toUtf8(name);
    }
    // Neither the three refused images nor this call may change the path of the image that was
    // inserted first.
    engine.drive->Eject(true);
    EXPECT_EQ(image(), engine.folder.path(u"disc.cue"));
}

TYPED_TEST(SimulatedRecorder, ReadsAnImageAndKeepsWhatIsIn) {
    TestEngine<TypeParam> engine;
    const auto hand = engine.drive.template query<ISimulatedDriveQv>();
    writeAudioCd(engine.folder);
    engine.folder.write("notes.iso", "no image");
    ComPtr<IUnknown> disc;
    UnusableFile unusable;
    const auto read = [&](const char16_t* name) {
        return hand->ReadImage(engine.folder.path(name), {}, &disc, &unusable);
    };
    ASSERT_EQ(read(u"disc.cue"), S_OK);
    MediaLogicalType type{};
    disc.template query<typename TypeParam::IDiscQv>()->get_LogicalType(&type);
    EXPECT_EQ(type, MLT_Audio);
    EXPECT_EQ(read(u"notes.iso"), task_error::badImage);
    EXPECT_EQ(fileName(unusable.path), u"notes.iso");
    // Reading hands out a disc but inserts nothing, so the path stays empty even after the good
    // image.
    BSTR image;
    hand->get_ImagePath(&image);
    EXPECT_EQ(image, u"");
}

TYPED_TEST(SimulatedRecorder, KeepsItsDiscWhenNobodyWaitsForAnother) {
    TestEngine<TypeParam> engine;
    const auto hand = engine.drive.template query<ISimulatedDriveQv>();
    writeAudioCd(engine.folder, "nas/");
    engine.setFaults({.sleepingFolder = engine.folder.path(u"nas")});
    MessageWindow user;
    // Planned before InsertImage, since this test gets no further until that call returns. After
    // 1000 ms the insertion is stopped, and E_ABORT shows that it gave up.
    user.later(1000, [&] { hand->StopInserting(); });
    UnusableFile unusable;
    EXPECT_EQ(hand->InsertImage(engine.folder.path(u"nas\\disc.cue"), &unusable), E_ABORT);
    engine.setFaults({});
    BSTR image;
    hand->get_ImagePath(&image);
    EXPECT_EQ(image, u"");
}

}  // namespace
}  // namespace tovan::engine
