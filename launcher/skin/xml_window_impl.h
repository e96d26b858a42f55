#pragma once

#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

/// Base of the launcher's window classes: a skinned window that is made from its element and
/// answers the messages that all of them share. A class with handlers of its own puts this map
/// behind them:
///
///     static const MessageMap map({on<WM_TIMER>(&TaskView::OnTimer)}, XMLWindowImpl::messages());
class XMLWindowImpl : public XMLWindow {
  public:
    /// Ends the children while it can still answer them.
    ~XMLWindowImpl() override { endChildren(); }

    /// Makes the window in its parent, as its element says; false when that fails.
    virtual bool CreateFromXML(const XMLNode& node, XMLWindow& parent, int id);
    /// Becomes what the element in the parent describes. The window exists already or is about to.
    virtual void Attach(const XMLNode& node, XMLWindow& parent);

  protected:
    const MessageMap& messages() const override;
    /// Children of a window that is used like a dialog can be reached by the Tab key.
    virtual void AdjustCreateStyle(DWORD& style) { style |= WS_TABSTOP; }
    /// Attaches the element; returns what a window is made from that stands where it says.
    CREATESTRUCT describe(const XMLNode& node, XMLWindow& parent, int id);
    virtual bool startsVisible() const;

    /// Makes the children.
    LRESULT OnCreate();
    LRESULT OnSize();
    Answer OnMove();
    void OnEnable();
    /// WM_PAINT, which may come with a DC.
    void OnPaintHelper(DC* given);
    LRESULT OnPrintClient(DC& dc, LPARAM parts);
    bool OnEraseBkgnd() { return true; }
    /// WM_KEYDOWN and WM_SYSKEYDOWN: offers the key to the application.
    Answer OnKey();
    /// Lets a control say itself on what ground it stands.
    Answer OnControlColor(const MSG& message);
};

}  // namespace tovan::launcher
