#pragma once

#include "platform/window/window_object.h"

namespace tovan::launcher {

/// One number of a timecode, in a text field: subclass() the field. After two digits the focus
/// moves on.
class CTimeEditImpl final : public CWindowImpl {
  public:
    /// To the parent, when the user leaves the field or presses Enter: wParam is the window that
    /// gets the focus, if any, and lParam says whether the number has changed.
    static constexpr UINT kCommitted = WM_USER + 33;

    explicit CTimeEditImpl(int largest) : maximum(largest) {}

    /// 0 for an empty field.
    int number() const;
    void show(int number);
    /// Whether the user has changed the number since it was shown or committed.
    bool changed() const { return number() != settled_; }

    int maximum;

  private:
    const MessageMap& messages() const override;
    void commit(HWND next);

    Answer OnSetFocus();
    Answer OnKillFocus(HWND next);
    LRESULT OnGetDlgCode() const { return DLGC_WANTARROWS | DLGC_WANTALLKEYS | DLGC_HASSETSEL; }
    Answer OnKeyDown(int key);
    void OnChar(char16_t character);

    int settled_ = 0;
};

}  // namespace tovan::launcher
