#pragma once

#include <string>
#include <string_view>

#include "platform/dialogs/dialog.h"
#include "platform/drawing/bitmap.h"
#include "platform/drawing/brush.h"

namespace tovan::launcher {

/// The product's picture above a text about it. A double click with Ctrl shows the credits.
class AboutDlg final : public CDialogImpl {
  public:
    AboutDlg();

    void SetText(std::u16string_view text) { text_ = text; }
    void SetTitle(std::u16string_view title) { title_ = title; }

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnPaint();
    HBRUSH OnCtlColor(DC& dc);
    void OnLButtonDblClk(UINT keys);

    std::u16string text_;
    std::u16string title_;
    Bitmap picture_;
    COLORREF ground_;
    COLORREF ink_;
    Brush background_;
};

}  // namespace tovan::launcher
