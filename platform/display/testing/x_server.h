#pragma once

#include <xcb/xcb.h>

#include <string>

#include "platform/drawing/bitmap.h"

namespace tovan::display {

/// An X display of the test's own, in memory, with a person who uses the mouse and the keyboard.
/// Programs that the test starts show their windows there.
class XServer {
  public:
    /// Places and sizes count units; the screen has `scale` pixels to each.
    XServer(SIZE size, double scale);
    XServer(const XServer&) = delete;
    XServer& operator=(const XServer&) = delete;
    ~XServer();

    /// Runs a command line of xdotool, with places in units: "mousemove 20 30 click 1".
    void use(const std::string& actions) const;
    /// Waits until the screen shows the picture. False when it does not come to that.
    bool comesToShow(const Bitmap& picture) const;
    /// The same for anything but the black of the empty screen at one place.
    bool comesToPaint(POINT at) const;

  private:
    Bitmap picture() const;

    const double scale_;
    const SIZE pixels_;
    pid_t server_ = 0;
    xcb_connection_t* display_ = nullptr;
};

}  // namespace tovan::display
