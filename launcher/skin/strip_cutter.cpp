/*
 * Keeps one tally of the pixels in image lists for all windows and refuses a strip that would
 * exceed the common limit.
 */
#include "launcher/skin/strip_cutter.h"

#include <algorithm>
#include <vector>

#include "launcher/foundation/log.h"
#include "launcher/skin/skin_limits.h"
#include "platform/window/window.h"

namespace tovan::launcher {
namespace {

/// What an image takes beside its pixels.
constexpr std::int64_t kPixelsToImage = 256;

struct Cut {
    HWND owner;
    std::int64_t pixels;
};

std::vector<Cut> cuts;

}  // namespace

StripCutter::StripCutter(HWND owner) : owner_(owner) {
    // Without this, a window that fills its lists again would be counted twice, and destroyed
    // windows would go on using up the limit.
    std::erase_if(cuts, [&](const Cut& cut) { return cut.owner == owner || !IsWindow(cut.owner); });
}

bool StripCutter::add(ImageList& list, const Bitmap& strip) const {
    const SIZE image = list.imageSize();
    const std::int64_t count = image.cx > 0 ? strip.size().cx / image.cx : 0;
    // The scale counts in both directions: at scale 2, ten images of 16 x 16 cost 10 * (1024 +
    // 256) = 12800.
    const double area = strip.scale() * strip.scale() * image.cx * image.cy;
    const std::int64_t pixels = count * (static_cast<std::int64_t>(area) + kPixelsToImage);
    std::int64_t left = skin_limit::kListedPixels;
    for (const Cut& cut : cuts) left -= cut.pixels;
    if (pixels > left) {
        LogMessage(u"The skin's image lists are too large");
        return false;
    }
    if (list.Add(strip) >= 0) cuts.push_back({owner_, pixels});
    return true;
}

}  // namespace tovan::launcher
