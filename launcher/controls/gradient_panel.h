#pragma once

#include "launcher/skin/xml_window_impl.h"

namespace tovan::launcher {

/// A container whose ground goes from one blue to another.
class CXPPanel : public XMLWindowImpl {
  public:
    void PaintBackground(DC& dc) override;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;

  private:
    Answer OnSysColorChange();
};

}  // namespace tovan::launcher
