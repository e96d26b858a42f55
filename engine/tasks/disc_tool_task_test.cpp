#include "engine/testing/test_engine.h"

namespace tovan {
namespace {

using recorder::Medium;
using testing::ElementsAre;

/// A client that erases and tests discs.
template <class Engine>
class DiscTools : public testing::Test {
  protected:
    DiscTools() {
        CheckError(CoCreateInstance(Engine::kDiscToolTaskQv, &tool));
        task = tool.template query<typename Engine::IDiscTaskQv>();
        task->put_Drive(engine.drive.get());
        tool->put_TaskType(TTT_QuickErase);
        engine.insert({Medium::dvdMinusRw});
    }

    TestEngine<Engine> engine;
    ComPtr<typename Engine::IDiscToolTaskQv> tool;
    ComPtr<typename Engine::IDiscTaskQv> task;
};
TYPED_TEST_SUITE(DiscTools, BothEngines);

TYPED_TEST(DiscTools, EraseAndTellInOrder) {
    TaskClient<TypeParam> client(this->task.get());
    ASSERT_EQ(this->task->Start(SDTT_Write), S_OK);
    EXPECT_THAT(client.heard, ElementsAre());
    client.waitForEnd();
    EXPECT_THAT(client.heard, ElementsAre("start", "progress", "before end", "complete", "end"));
}

}  // namespace
}  // namespace tovan
