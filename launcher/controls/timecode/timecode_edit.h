#pragma once

#include <array>

#include "launcher/controls/control.h"
#include "launcher/controls/timecode/time_field.h"
#include "launcher/foundation/seconds.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/font_element.h"
#include "platform/controls/up_down.h"

namespace tovan::launcher {

/// Edits a time as hours, minutes, seconds and frames. It may take times that are dropped on it.
class CTimeCodeEditCtrl : public XMLControlImpl {
  public:
    /// Sent to the parent when the user leaves the control or presses Enter after a change, and
    /// after a drop: wParam points to this object, lParam is its id.
    static constexpr UINT kValueChanged = CTimeEditImpl::kCommitted;
    /// The style that adds arrows, which count in the field that has the focus.
    static constexpr DWORD kWithSpin = 0x10;
    static constexpr int kSameMode = -1;

    using Fields = std::array<int, 4>;

    /// Lets dialogs name the class "TimeCodeEditCtrl".
    static WORD RegisterWindowClass() { return RegisterClassEx(kind()); }

    ~CTimeCodeEditCtrl() override;

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    bool AddToolTip() override;
    void PaintBackground(DC& dc) override;

    /// Throws a BR_X when the numbers mean no time in the mode.
    Seconds GetValue() const;
    /// The fields stay empty for a time that the mode cannot write.
    void SetValue(const Seconds& value, int mode = kSameMode);
    /// Shows the same time in another way.
    void SetMode(int mode);
    Fields GetFields() const;
    void SetFields(const Fields& numbers);

  protected:
    void CopyState(const XMLControlImpl& other) override;
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override { return kind(); }

  private:
    class DropTarget;

    static WNDCLASSEX& kind();

    void UpdateFrameRate(int mode);
    Font font() const;
    void layOut();
    void bindSpin(const CTimeEditImpl& field);

    LRESULT OnCreate();
    Answer OnDestroy();
    Answer OnSize();
    void OnSetFocus();
    Answer OnEnable(bool enabled);
    Answer OnFieldSetFocus(int id, int code, HWND field);
    void OnVScroll();
    void OnFieldChanged(WPARAM next, LPARAM changed);

    std::array<CTimeEditImpl, 4> fields_{CTimeEditImpl(99), CTimeEditImpl(59), CTimeEditImpl(59),
                                         CTimeEditImpl(29)};
    UpDown spin_;
    int mode_ = TC_2997_NONDROP;
    /// The parent has not heard of a change yet.
    bool pendingChange_ = false;

    ref_ptr<FontElement> font_;
    ref_ptr<BitmapElement> image_;
    std::optional<COLORREF> fontColor_;
    bool allowDragDrop_ = false;
};

}  // namespace tovan::launcher
