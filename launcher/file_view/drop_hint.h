#pragma once

#include "launcher/hubcontrols/help_tip.h"

namespace tovan::launcher::file_view {

/// The help tip of an empty project, in the look of the suite's other drop zones.
class DropHint final : public CHelpTip {
  public:
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;
};

}  // namespace tovan::launcher::file_view
