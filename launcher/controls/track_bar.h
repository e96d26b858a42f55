#pragma once

#include "launcher/controls/system_control.h"

namespace tovan::launcher {

/// A track bar of the system that lets the skin around it show through.
/// platform/controls/track_bar.h has its range and position.
class TovanXMLTrackBar : public XMLControl {
  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override;

  private:
    Answer OnCustomDraw(NMCUSTOMDRAW& draw);
    LRESULT OnItemPrePaint(NMCUSTOMDRAW& draw);
};

}  // namespace tovan::launcher
