#pragma once

#include "launcher/controls/system_control.h"
#include "platform/controls/control_styles.h"

namespace tovan::launcher {

/// A track bar of the system that lets the skin around it show through.
/// platform/controls/track_bar.h has its range and position.
class TovanXMLTrackBar : public XMLControl {
  public:
    TovanXMLTrackBar() : XMLControl(u"msctls_trackbar32") {}

  protected:
    DWORD defaultStyle() const override {
        return WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | TBS_NOTICKS;
    }
};

}  // namespace tovan::launcher
