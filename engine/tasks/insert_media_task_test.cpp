/*
 * Runs InsertMedia on a drive whose disc the test can change, and starts a raw copy that has to be
 * refused. The calls of the first test build on each other: client.heard is not cleared in
 * between, so its counts run on from call to call.
 */
#include "engine/testing/test_engine.h"

namespace tovan::engine {
namespace {

using recorder::Medium;
using testing::ElementsAre;

template <class Engine>
class MediaRequests : public testing::Test {
  protected:
    TestEngine<Engine> engine;
};
TYPED_TEST_SUITE(MediaRequests, BothEngines);

TYPED_TEST(MediaRequests, AskUntilTheDiscFits) {
    // 300 audio sectors of 2352 bytes, at 75 a second, make four seconds of sound.
    this->engine.folder.write("sound.bin", std::string(300 * 2352, 'x'));
    this->engine.folder.write(
        "sound.cue", "FILE \"sound.bin\" BINARY\n  TRACK 01 AUDIO\n    INDEX 01 00:00:00\n");
    this->engine.insert({Medium::cdR});
    ComPtr<typename TypeParam::IInsertMediaTaskQv> task;
    CheckError(CoCreateInstance(TypeParam::kInsertMediaTaskQv, &task));
    TaskClient<TypeParam> client(task.get());
    EXPECT_EQ(task->InsertMedia(this->engine.drive.get(), NMT_AUDIO), makeResult(0xE0002025));
    client.onInsertMedia = [&] {
        // The failed call left one entry, so the requests of this call bring the count to 2 and 3.
        // The disc changes only at 3: false has to lead to another request while the blank disc is
        // still in.
        const bool isSecond = client.heard.size() == 3;
        if (isSecond) this->engine.insert({.image = this->engine.folder.path(u"sound.cue")});
        return false;
    };
    EXPECT_EQ(task->InsertMedia(this->engine.drive.get(), NMT_AUDIO), S_OK);
    EXPECT_THAT(client.heard, ElementsAre("insert media", "insert media", "insert media"));
    // The audio disc is in by now, so nothing more is asked and the count stays at 3.
    EXPECT_EQ(task->InsertMedia(this->engine.drive.get(), NMT_AUDIO), S_OK);
    EXPECT_EQ(client.heard.size(), 3u);
    EXPECT_EQ(task->InsertMedia(nullptr, NMT_AUDIO), makeResult(0xE0002022));
}

/// Its clients make an ordinary copy then.
TEST(RawCopies, AreRefusedBeforeAnythingIsTouched) {
    TestEngine<Ostrel> engine;
    ComPtr<Ostrel::IMorvidDiscCopyTask> copy;
    CheckError(CoCreateInstance(Ostrel::kMorvidDiscCopyTask, &copy));
    // Starts as true, so that the check below shows that the call has written it.
    VARIANT_BOOL can = true;
    EXPECT_EQ(copy->get_DestCanWriteRAW(&can), S_OK);
    EXPECT_FALSE(can);
    const auto task = copy.query<Ostrel::IDiscTaskQv>();
    task->put_Drive(engine.drive.get());
    EXPECT_EQ(task->Start(SDTT_Write), makeResult(0xE0002103));
}

}  // namespace
}  // namespace tovan::engine
