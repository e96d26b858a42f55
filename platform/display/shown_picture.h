#pragma once

#include <QImage>
#include <mutex>
#include <utility>

#include "platform/drawing/bitmap.h"

namespace tovan::display {

/// What a window shows. The program's thread puts it here and the display takes it, so neither
/// waits longer than the other copies.
class ShownPicture {
  public:
    /// Copies what has changed. True when the display has to be told, false when it has not yet
    /// come for what was there before.
    bool put(const Bitmap& picture, const Region& changed);
    /// What has changed since the last call.
    Region takeChanges();
    bool empty() const;

    /// Calls `show(image, pixels to a unit)`, while nothing changes.
    template <class Show>
    void look(Show show) const {
        std::scoped_lock lock(changing_);
        show(pixels_, scale_);
    }

  private:
    mutable std::mutex changing_;
    QImage pixels_;
    double scale_ = 1;
    Region changed_;
};

}  // namespace tovan::display
