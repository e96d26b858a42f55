#pragma once

#include <optional>

#include "launcher/controls/control.h"
#include "launcher/skin/font_element.h"

namespace tovan::launcher {

/// The skinned label, and the base of all windows that show one text. The mouse goes through it.
class TovanStaticText : public XMLControlImpl {
  public:
    /// Lets dialogs name the class "TovanStaticText".
    static WORD RegisterWindowClass() { return RegisterClassEx(kind()); }

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintBackground(DC& dc) override;

    virtual void SetText(std::u16string_view text);
    const std::u16string& text() const { return text_; }
    /// What a text with several lines takes at the label's present width.
    LONG heightFor(std::u16string_view text) const;
    /// Whether a part of its text has no room. A path may leave out folders.
    bool isCutOff() const;
    /// Colours the text as long as the label is enabled. Without one the skin's colour holds.
    void setTextColor(std::optional<COLORREF> color);
    void SetToolTipText(std::u16string text) override;
    void Reposition(DeferredPositions& positions) override;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override { return kind(); }
    void AdjustCreateStyle(DWORD&) override {}
    void CopyState(const XMLControlImpl& other) override;

    /// What lies under the text, unless the parent shows through.
    void paintGround(DC& dc) const;
    /// The part of the room that the text takes. The DC has the label's font.
    virtual RECT Layout(const DC& dc, const RECT& room) const;
    /// The text, on its shadow if it has one.
    virtual void PaintText(DC& dc, const RECT& place, COLORREF color, COLORREF shadowColor);
    /// One of the two.
    virtual void paintLayer(DC& dc, const RECT& place, COLORREF color) const;
    /// Hides folders of a path in the text, one after the other, until it fits; for good.
    virtual void Abbreviate(const DC& dc, unsigned format);
    /// Whether the room is large enough without an ellipsis.
    virtual bool TextFits(const DC& dc, const RECT& room, std::u16string_view text,
                          unsigned format) const;

    struct Alignment {
        /// DT_LEFT, DT_CENTER or DT_RIGHT.
        unsigned across = DT_CENTER;
        /// DT_TOP, DT_VCENTER or DT_BOTTOM.
        unsigned down = DT_VCENTER;
    };
    const Alignment& alignment() const { return align_; }
    bool endEllipsis() const { return endEllipsis_; }
    Font font() const;

    LRESULT OnCreate();

  private:
    static WNDCLASSEX& kind();

    enum class Fit { no, width, height };

    unsigned textFormat() const;
    void tellWholeText(bool isCut);
    void fitToText();
    COLORREF textColor() const;

    Answer OnSetText(std::u16string_view text);
    Answer OnEnable();
    LRESULT OnNcHitTest() const { return HTTRANSPARENT; }
    LRESULT OnGetDlgCode() const { return DLGC_STATIC; }

    std::u16string text_;
    /// Of which the text may show a part.
    std::u16string wholeText_;
    ref_ptr<FontElement> font_;
    std::optional<COLORREF> color_;
    std::optional<COLORREF> disabledColor_;
    std::optional<COLORREF> shadowColor_;
    std::optional<COLORREF> ground_;
    std::optional<COLORREF> ownColor_;
    Alignment align_;
    bool transparent_ = false;
    bool shadow_ = false;
    int shadowOffset_ = 0;
    bool endEllipsis_ = false;
    /// Before the ellipsis comes as many lines as there is room for.
    bool wrapsToo_ = false;
    bool abbreviatePath_ = false;
    /// For a heading that says what can also be seen elsewhere: without enough room it goes.
    bool onlyWhole_ = false;
    /// In a tip, since it can only be read there.
    bool tellsWhole_ = false;
    /// Which side takes the size of the text when the label is made.
    Fit fit_ = Fit::no;
    /// Of a label that grows with its text; what is bound to it moves.
    std::optional<LONG> leastHeight_;
};

/// The same with text that is placed between whole pixels. It begins at the top.
class GDIPlusStaticText : public TovanStaticText {
  protected:
    RECT Layout(const DC& dc, const RECT& room) const override;
    void paintLayer(DC& dc, const RECT& place, COLORREF color) const override;

  private:
    StringFormat stringFormat() const;
};

}  // namespace tovan::launcher
