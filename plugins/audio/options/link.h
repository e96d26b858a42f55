#pragma once

#include "platform/drawing/dc.h"
#include "platform/window/window_object.h"

namespace tovan::brantor {

/// The class "BexoLink": underlined words that send their parent a command when they are clicked,
/// or with the space bar.
class Link final : public CWindowImpl {
  public:
    /// Takes the place, and the number, of a control of a dialog.
    void replace(HWND placeholder, std::u16string_view text);

  private:
    WNDCLASSEX& windowClass() const override;
    const MessageMap& messages() const override;

    void OnPaint();
    void OnLButtonDown();
    void OnLButtonUp();
    Answer OnKeyDown(int key);
    void OnFocusChanged();
    void follow();
};

}  // namespace tovan::brantor
