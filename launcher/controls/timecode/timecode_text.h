#pragma once

#include "launcher/controls/static_text.h"
#include "launcher/foundation/seconds.h"
#include "platform/shell/data_object.h"

namespace tovan::launcher {

/// A label that shows a timecode. It can be dragged to where times or texts are taken. With
/// WS_TABSTOP in its style it takes the focus, and the space bar does what a double click does.
class TovanTimecodeStaticText : public TovanStaticText {
  public:
    /// Posted to the parent after a double click: wParam holds the seconds (takeValue() frees
    /// them), lParam is the mode.
    static constexpr UINT kTimeChosen = WM_USER + 123;
    static constexpr int kMode = TC_30;

    void PaintDoubleBuffered(DC& dc, const RECT& area) override;

  protected:
    const MessageMap& messages() const override;

  private:
    std::optional<Seconds> ParseText() const;
    ComPtr<IDataObject> CreateDataObject() const;
    void drag();
    void choose();

    LRESULT OnCreate();
    LRESULT OnNcHitTest() const { return HTCLIENT; }
    void OnLButtonDown(unsigned keys, POINT at);
    void OnMouseMove(unsigned keys, POINT at);
    void OnLButtonUp();
    void OnLButtonDblClk() { choose(); }
    Answer OnFocusChanged();
    Answer OnKeyDown(int key);

    /// While the label holds the mouse: leaving this starts the drag.
    RECT dragRect_;
};

}  // namespace tovan::launcher
