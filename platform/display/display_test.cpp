#include <gmock/gmock.h>

#include "platform/base/path_text.h"
#include "platform/display/testing/sample_frame.h"
#include "platform/display/testing/x_server.h"
#include "platform/drawing/color.h"
#include "platform/system/modules.h"
#include "platform/system/processes.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"

namespace tovan::display {
namespace {

/// What a person does, on the desktop in memory and on a real display.
struct Step {
    const char* name;
    std::function<void(MemoryDesktop&)> inMemory;
    const char* onDisplay;
};

const Step kSteps[] = {
    {"click and type",
     [](MemoryDesktop& screen) {
         screen.click({300, 200});
         screen.type(u"Hi!");
     },
     "mousemove 300 200 click 1 type Hi!"},
    {"open the menu",
     [](MemoryDesktop& screen) {
         screen.click({330, 180}, MouseButton::right);
     },
     "mousemove 330 180 click 3"},
    {"close it by a click beside the program",
     [](MemoryDesktop& screen) {
         screen.click({500, 350});
     },
     "mousemove 500 350 click 1"},
    {"drag the frame",
     [](MemoryDesktop& screen) {
         screen.moveMouse({200, 92});
         screen.then([&] {
             screen.moveMouse({160, 60});
             screen.release();
         });
         screen.press();
     },
     "mousemove 200 92 mousedown 1 mousemove 160 60 mouseup 1"},
};

struct Display : testing::TestWithParam<double> {};

TEST_P(Display, ShowsAndAnswersLikeTheDesktopInMemory) {
    constexpr SIZE kSize{600, 400};
    // As the X server has it.
    setSysColor(SysColor::background, RGB(0, 0, 0));
    std::vector<Bitmap> expected;
    {
        MemoryDesktop screen(kSize, GetParam());
        const SampleFrame frame;
        MessageLoop::pump(0);
        expected.push_back(screen.picture());
        for (const Step& step : kSteps) {
            step.inMemory(screen);
            expected.push_back(screen.picture());
        }
    }

    const XServer server(kSize, GetParam());
    std::u16string program = GetModuleFileName();
    program = joinPath(parentFolder(program), u"");
    const Process sample = CreateProcess(program + u"display-sample", {});
    ASSERT_TRUE(server.comesToShow(expected[0]));
    for (std::size_t i = 0; i < std::size(kSteps); ++i) {
        server.use(kSteps[i].onDisplay);
        ASSERT_TRUE(server.comesToShow(expected[i + 1])) << kSteps[i].name;
    }
    server.use("key Escape");
    sample.wait();
    EXPECT_EQ(sample.exitCode(), 7);
}

INSTANTIATE_TEST_SUITE_P(AtScale, Display, testing::Values(1, 1.25),
                         [](const auto& scale) { return scale.param == 1 ? "Plain" : "Fraction"; });

}  // namespace
}  // namespace tovan::display
