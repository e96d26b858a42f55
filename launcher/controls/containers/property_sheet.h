#pragma once

#include "launcher/controls/button.h"
#include "launcher/controls/containers/containers.h"

namespace tovan::launcher {

class TovanTabPane;

/// A tab of a property sheet. It stays down, and may be taller, while its pane is shown.
class TovanTabButton : public TovanButton {
  public:
    /// To the parent: wParam points to the button, lParam to its id in the skin.
    static constexpr UINT kSelected = WM_USER + 400;

    void ReadAttributes(const XMLAttributeParser& attributes) override;

    void Select();
    void SetSelected(bool selected);
    void SetPane(HWND pane) { pane_ = pane; }
    /// Null until one has named this button.
    TovanTabPane* pane() const;
    /// Where the element of its pane stands in that of the sheet. Only the first call tells.
    std::u16string takePanePath() { return std::exchange(attachTo_, {}); }

  protected:
    const MessageMap& messages() const override;
    ButtonState state() const override;
    void PostClick() override;
    void PostPopupClick() override { PostClick(); }

  private:
    void OnLButtonDown(unsigned keys, POINT at);
    LRESULT OnGetDlgCode() const { return DLGC_WANTALLKEYS; }
    Answer OnKeyDown(int key);

    HWND pane_;
    std::u16string attachTo_;
    int usualHeight_ = 0;
    int selectedHeight_ = 0;
    bool selected_ = false;
};

/// A page of a property sheet. The sheet gets the notifications of its controls.
class TovanTabPane : public XMLWindowImpl {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// Shows it, next after its button for the Tab key, or hides it.
    virtual void Activate(bool show);
    // Reserved for derived classes.
    virtual bool reservedQuestion(LPARAM, LPARAM) { return true; }
    virtual LRESULT reserved() { return 0; }

  protected:
    const MessageMap& messages() const override;

  private:
    TovanTabButton* button() const;

    LRESULT OnCreate();
    Answer OnNotification(const MSG& message);
    Answer OnCommand(const MSG& message) { return router_.RouteMessage(*this, message); }

    std::u16string attachedTo_;
    CommandMessageRouter router_;
};

/// Tab buttons and their panes, of which one is shown. A pane is made when it is first wanted. The
/// parent hears TCN_SELCHANGING and TCN_SELCHANGE, with the pane's id in the record.
class TovanPropertySheet : public ForwardingContainer {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// By its id in the skin; null when there is none.
    TovanTabButton* FindTabButton(std::u16string_view id) const;
    void SelectTab(TovanTabButton& button);

  protected:
    const MessageMap& messages() const override;

  private:
    std::vector<TovanTabButton*> tabButtons() const;
    void createPane(TovanTabButton& button);
    void notify(int code, HWND pane);

    LRESULT OnCreate();
    void OnTabSelected(WPARAM button);
    Answer OnCommand(const MSG& message);

    HWND currentPane_;
    /// For what the pane that is shown does not answer.
    CommandMessageRouter router_;
};

}  // namespace tovan::launcher
