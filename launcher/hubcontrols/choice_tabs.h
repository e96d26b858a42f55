#pragma once

#include "launcher/hubcontrols/icon_combo_box.h"

namespace tovan::launcher {

/// A few views of one place: a combo box whose items stand side by side, each a click away. With
/// too little room for that it is a list like any other.
class ChoiceTabs final : public IconComboBox {
  public:
    void PaintDoubleBuffered(DC& target, const RECT& area) override;

  private:
    const MessageMap& messages() const override;

    /// Where the items stand; empty when they have to be a list.
    std::vector<RECT> places() const;
    Answer OnLButtonDown(unsigned, POINT at);
    Answer OnKeyDown(int key, LPARAM);
};

}  // namespace tovan::launcher
