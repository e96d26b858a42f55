#pragma once

#include <memory>
#include <string>

#include "platform/window/message_map.h"
#include "platform/window/window_class.h"

namespace tovan {

/// Base of the system's own controls: a class for each, a short method for each message, painting
/// apart from behaviour.
///
/// A control is made together with a window of its class (CreateWindowEx by the class's name, or a
/// class that extends it) and belongs to that window. It answers what the window's other objects
/// leave. It lives until the last of its handlers has returned, so a handler may tell the parent
/// something and go on, even if the parent has destroyed the window.
class Control : public MessageTarget {
  public:
    explicit Control(HWND window) : window_(window) {}
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    Answer answer(const MSG& message) { return messages().answer(*this, message); }

  protected:
    /// The control's own answers over commonMessages().
    virtual const MessageMap& messages() const = 0;
    /// Font, text, focus, mouse and painting, as all controls treat them.
    static const MessageMap& commonMessages();

    /// Measures that depend on the font are to be taken anew.
    virtual void fontChanged() {}

    /// Paints the whole control. The font is selected, and texts are drawn on what is there.
    virtual void paint(DC& dc) = 0;

    HWND window() const { return window_; }
    HWND parent() const;
    int id() const;
    DWORD style() const;
    bool has(DWORD styles) const { return (style() & styles) == styles; }
    std::u16string text() const;
    const Font& font() const { return font_; }
    RECT client() const;
    void redraw();

    bool enabled() const;
    /// The mouse is over the control.
    bool hot() const { return hot_; }
    /// The keyboard works here, or in a part of the control.
    virtual bool focused() const;
    /// The focus is here, and the user needs to see that: marks appear once the keyboard is used.
    bool showsFocus() const;
    /// The letters that the keyboard takes for the control are underlined.
    bool showsMnemonics() const;

    /// Tells the parent by WM_COMMAND what has happened.
    LRESULT command(int code);
    /// Tells the parent by WM_NOTIFY; who sends is filled in.
    template <class Record>
    LRESULT notify(NotifyCode<Record> code, Record& record) {
        record.code = code;
        return notify(record);
    }
    LRESULT notify(NotifyCode<NMHDR> code);
    /// Asks the parent, or the control itself by reflection, to draw or measure an item, or to let
    /// go of what it keeps for it.
    void askOwner(DRAWITEMSTRUCT& item);
    void askOwner(MEASUREITEMSTRUCT& item);
    void askOwner(DELETEITEMSTRUCT& item);

    /// Asks the parent for colours (one of WM_CTLCOLOR...) and returns the brush that it answers.
    /// The DC keeps the colours; texts of a disabled control are grey.
    Brush askColors(DC& dc, UINT question);
    /// The same, and fills the area with the brush; without one the parent shows through.
    void paintGround(DC& dc, const RECT& area, UINT question);

  private:
    LRESULT notify(NMHDR& record);
    void sendToOwner(UINT message, int id, void* record);

    void paintOn(DC* given);
    bool erase() { return true; }
    LRESULT setText(std::u16string_view text);
    void setFont(const Font& font, bool repaint);
    HFONT fontHandle() const { return font_.handle(); }
    Answer followMouse();
    void mouseLeft();
    Answer stateChanged();

    const HWND window_;
    Font font_;
    bool hot_ = false;
};

/// The procedure of a class of controls.
class ControlProcedure : public WindowProcedure {
  public:
    LRESULT handle(HWND window, UINT message, WPARAM wparam, LPARAM lparam) final;

  protected:
    ~ControlProcedure() = default;
    virtual std::shared_ptr<Control> make(HWND window) const = 0;
};

/// Makes a control known by its class's name. The object stands in the control's source file, so
/// that the class is there from the start:
///
///     const ControlClass<ProgressBarControl> kClass({.className = u"msctls_progress32"});
template <class Kind>
class ControlClass final : public ControlProcedure {
  public:
    explicit ControlClass(WNDCLASSEX description) {
        description.procedure = this;
        if (!description.cursor) description.cursor = Cursor(SystemCursor::arrow);
        RegisterClassEx(description);
    }

  private:
    std::shared_ptr<Control> make(HWND window) const override {
        return std::make_shared<Kind>(window);
    }
};

}  // namespace tovan
