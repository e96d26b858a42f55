/*
 * Builds the gallery's frame, which lives until the message loop returns its result.
 */
#include "platform/display/program.h"
#include "platform/window/message_loop.h"
#include "tools/gallery/gallery_frame.h"

int main() {
    return tovan::runProgram([] {
        const tovan::gallery::GalleryFrame frame;
        return tovan::MessageLoop::run();
    });
}
