#pragma once

#include "platform/drawing/image_list.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

/// Cuts a skin's pictures into the image lists of a window, while those of all windows together
/// stay within skin_limit::kListedPixels.
class StripCutter {
  public:
    /// The window is taken to give up the lists that it has had.
    explicit StripCutter(HWND owner);

    /// False when the strip is left out.
    bool add(ImageList& list, const Bitmap& strip) const;

  private:
    const HWND owner_;
};

}  // namespace tovan::launcher
