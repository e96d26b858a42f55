#include "platform/display/program.h"
#include "platform/display/testing/sample_frame.h"
#include "platform/window/message_loop.h"

int main() {
    return tovan::runProgram([] {
        const tovan::display::SampleFrame frame;
        return tovan::MessageLoop::run();
    });
}
