#include "platform/display/testing/x_server.h"

#include <chrono>
#include <cmath>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <sstream>
#include <stdexcept>
#include <thread>

#include <sys/wait.h>
#include <unistd.h>

#include "platform/testing/wait_until.h"

namespace tovan::display {

XServer::XServer(SIZE size, double scale)
    : scale_(scale), pixels_(Bitmap::create(size, scale).pixelSize()) {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("no pipe");
    server_ = fork();
    if (server_ == 0) {
        // The server chooses a free number and tells it.
        const std::string tell = std::to_string(ends[1]);
        const std::string screen =
            std::to_string(pixels_.cx) + "x" + std::to_string(pixels_.cy) + "x24";
        execlp("Xvfb", "Xvfb", "-displayfd", tell.c_str(), "-screen", "0", screen.c_str(), "-br",
               "-nolisten", "tcp", nullptr);
        _exit(1);
    }
    close(ends[1]);
    std::string number;
    for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';) number += digit;
    close(ends[0]);
    setenv("DISPLAY", (":" + number).c_str(), 1);
    setenv("QT_QPA_PLATFORM", "xcb", 1);
    setenv("QT_SCALE_FACTOR", std::to_string(scale).c_str(), 1);
    // With a display but no address, D-Bus forks to launch a session bus of its own. A fork among
    // threads can hang in AddressSanitizer's allocator, and the user's own bus is not for tests.
    setenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere", 1);
    display_ = xcb_connect(nullptr, nullptr);
    if (xcb_connection_has_error(display_)) throw std::runtime_error("no X server");
}

XServer::~XServer() {
    xcb_disconnect(display_);
    kill(server_, SIGTERM);
    waitpid(server_, nullptr, 0);
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
}

void XServer::use(const std::string& actions) const {
    std::string command = "xdotool";
    std::istringstream words(actions);
    for (std::string word; words >> word;) {
        command += ' ' + word;
        if (word != "mousemove") continue;
        int x = 0;
        int y = 0;
        words >> x >> y;
        command += ' ' + std::to_string(std::lround(x * scale_));
        command += ' ' + std::to_string(std::lround(y * scale_));
    }
    if (std::system(command.c_str()) != 0) throw std::runtime_error(command);
}

bool XServer::comesToPaint(POINT at) const {
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(display_)).data->root;
    return waitUntil([&] {
        const auto asked = xcb_get_image(display_, XCB_IMAGE_FORMAT_Z_PIXMAP, root,
                                         static_cast<std::int16_t>(at.x * scale_),
                                         static_cast<std::int16_t>(at.y * scale_), 1, 1, ~0U);
        const std::unique_ptr<xcb_get_image_reply_t, decltype(&std::free)> image(
            xcb_get_image_reply(display_, asked, nullptr), &std::free);
        const std::uint8_t* const pixel = image ? xcb_get_image_data(image.get()) : nullptr;
        return pixel && (pixel[0] || pixel[1] || pixel[2]);
    });
}

Bitmap XServer::picture() const {
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(display_)).data->root;
    const auto asked = xcb_get_image(display_, XCB_IMAGE_FORMAT_Z_PIXMAP, root, 0, 0,
                                     static_cast<std::uint16_t>(pixels_.cx),
                                     static_cast<std::uint16_t>(pixels_.cy), ~0U);
    const std::unique_ptr<xcb_get_image_reply_t, decltype(&std::free)> image(
        xcb_get_image_reply(display_, asked, nullptr), &std::free);
    const Bitmap shown = Bitmap::create(pixels_);
    const auto pixels = std::as_writable_bytes(shown.pixels());
    if (image) std::memcpy(pixels.data(), xcb_get_image_data(image.get()), pixels.size());
    return shown;
}

bool XServer::comesToShow(const Bitmap& picture) const {
    constexpr auto kTimeout = std::chrono::minutes(1);
    constexpr DWORD kColor = 0xFFFFFF;
    const auto same = [](DWORD a, DWORD b) { return (a & kColor) == (b & kColor); };
    const auto deadline = std::chrono::steady_clock::now() + kTimeout;
    while (!std::ranges::equal(this->picture().pixels(), picture.pixels(), same)) {
        if (std::chrono::steady_clock::now() > deadline) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return true;
}

}  // namespace tovan::display
