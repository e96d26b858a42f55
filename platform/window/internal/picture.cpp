/*
 * Gives each top-level window a bitmap to paint in and brings what was painted to the desktop.
 * pictureOf creates the bitmap or fits it to the window, pictureChanged collects the painted
 * areas, and handOverPictures passes both on. The thread's picturesPending links the last two:
 * without it, the windows are not even looked at.
 */
#include "platform/window/internal/picture.h"

#include <algorithm>

#include "platform/drawing/scale.h"
#include "platform/window/desktop.h"
#include "platform/window/internal/window_thread.h"

namespace tovan {

namespace {

/// Beyond this many, one rectangle around all of them is cheaper.
constexpr std::size_t kManyChanges = 32;

void copyPixels(const Bitmap& from, const Bitmap& to) {
    const auto [width, height] = from.pixelSize();
    const auto count = static_cast<std::size_t>(std::min(width, to.pixelSize().cx));
    for (LONG y = 0; y < std::min(height, to.pixelSize().cy); ++y) {
        std::ranges::copy(from.row(y).first(count), to.row(y).begin());
    }
}

}  // namespace

const Bitmap& pictureOf(WindowData& topLevel) {
    if (!topLevel.picture) topLevel.picture = std::make_unique<Picture>();
    Bitmap& bitmap = topLevel.picture->bitmap;
    const SIZE size = topLevel.place.size();
    if (!bitmap || bitmap.size() != size || bitmap.scale() != screenScale()) {
        // Only what fits both bitmaps is copied: from 300 by 200 pixels to 400 by 100, that is 300
        // by 100.
        const Bitmap before = std::exchange(bitmap, Bitmap::createForScreen(size));
        if (before && bitmap) copyPixels(before, bitmap);
        pictureChanged(topLevel, RECT::at({}, size));
    }
    return bitmap;
}

void pictureChanged(WindowData& topLevel, const RECT& area) {
    if (!topLevel.picture || area.empty()) return;
    auto& changed = topLevel.picture->changed;
    // With 32 areas in the list, the next one first melts them into one, so the list goes on with
    // two.
    if (changed.size() == kManyChanges) {
        RECT around;
        for (const RECT& each : changed) around = around.united(each);
        changed = {around};
    }
    changed.push_back(area);
    topLevel.thread->picturesPending = true;
}

void handOverPictures(WindowThread& thread) {
    if (!std::exchange(thread.picturesPending, false)) return;
    for (WindowData& window : thread.topLevels) {
        // A hidden window keeps its areas for a later call.
        if (!window.picture || window.picture->changed.empty() || !window.visible()) continue;
        const Region changed(std::exchange(window.picture->changed, {}));
        desktop().paint(window.handle, window.picture->bitmap, changed);
    }
}

}  // namespace tovan
