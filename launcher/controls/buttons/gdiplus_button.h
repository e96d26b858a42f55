#pragma once

#include "launcher/controls/button.h"

namespace tovan::launcher {

/// A button whose text wraps, and stands in the part below the icon's height.
class TovanGDIPlusButton : public TovanButton {
  protected:
    RECT LayoutText(const DC& dc) const override;
};

}  // namespace tovan::launcher
