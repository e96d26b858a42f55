/*
 * Holds the screen scale and text resolution of the whole process in two independent atomics; the
 * setters clamp, so a resolution of 1000 becomes 768.
 */
#include "platform/drawing/scale.h"

#include <algorithm>
#include <atomic>

namespace tovan {
namespace {

std::atomic<double> currentScale = 1;
std::atomic<int> currentTextResolution = 96;

}  // namespace

double screenScale() {
    return currentScale;
}

void setScreenScale(double scale) {
    currentScale = std::clamp(scale, 0.5, 8.0);
}

int textResolution() {
    return currentTextResolution;
}

void setTextResolution(int dotsPerInch) {
    currentTextResolution = std::clamp(dotsPerInch, 48, 768);
}

}  // namespace tovan
