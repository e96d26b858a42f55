/*
 * Compares two ways to make, lay out and show 1,000 children in one frame: the platform's own
 * windows and QWidget. Both take their places from placeOf(), so the layouts are the same.
 */
#include <QCoreApplication>
#include <QWidget>
#include <memory>
#include <vector>

#include "bench/comparison.h"
#include "bench/plain_window.h"
#include "platform/window/message_loop.h"

namespace tovan::bench {
namespace {

constexpr int kChildren = 1000;
constexpr SIZE kFrame{1280, 1024};

// Forty to a row, in cells of 32 by 40: child 999 is in column 39 of row 24, at (1248, 960), and
// ends at (1278, 996), still inside the frame.
RECT placeOf(int child) {
    return RECT::at({child % 40 * 32, child / 40 * 40}, {30, 36});
}

void windows(Laps& laps) {
    while (laps.next()) {
        const PlainWindow frame({.cx = kFrame.cx, .cy = kFrame.cy}, WS_POPUP);
        std::vector<std::unique_ptr<PlainWindow>> children;
        DeferredPositions positions;
        for (int i = 0; i < kChildren; ++i) {
            children.push_back(
                std::make_unique<PlainWindow>(CREATESTRUCT{.parent = frame, .id = i + 1}));
            positions.place(*children.back(), {}, placeOf(i), SWP_NOZORDER | SWP_NOACTIVATE);
        }
        positions.apply();
        ShowWindow(frame, Show::show);
        MessageLoop::pump(0);
        // The children go while their parent still exists.
        children.clear();
    }
}

void widgets(Laps& laps) {
    while (laps.next()) {
        QWidget frame;
        frame.resize(kFrame.cx, kFrame.cy);
        for (int i = 0; i < kChildren; ++i) {
            // The frame owns its children and deletes them at the end of the lap.
            auto* child = new QWidget(&frame);
            const RECT place = placeOf(i);
            child->setGeometry(place.left, place.top, place.width(), place.height());
        }
        frame.show();
        QCoreApplication::processEvents();
    }
}

const Row row{"make, lay out and show 1,000 child windows",
              Contest{windows, widgets, "QWidget", 1.0}};

}  // namespace
}  // namespace tovan::bench
