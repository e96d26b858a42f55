#pragma once

#include "launcher/controls/system_control.h"
#include "platform/controls/toolbar.h"

namespace tovan::launcher {

/// A toolbar of the system whose buttons, pictures and texts stand in a "Toolbar" element of the
/// skin. Several toolbars can show the same one.
class TovanToolbar : public XMLControl {
  public:
    TovanToolbar() : XMLControl(u"ToolbarWindow32") {}

    bool CreateFromXML(const XMLNode& node, XMLWindow& parent, int id) override;
    /// Adds the buttons of the "Toolbar" element with that id. Throws when the skin lacks one of
    /// its pictures.
    void LoadToolbar(std::u16string_view id);

  protected:
    const MessageMap& messages() const override;

  private:
    void addButtons(const XMLNode& definition);
    /// What buttons placed on the toolbar tell it is for its parent.
    Answer OnCommand(int id, int code, HWND control);
};

template <DWORD style>
class CTovanToolbarT : public TovanToolbar {
  protected:
    DWORD defaultStyle() const override {
        return WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | TBSTYLE_TOOLTIPS | style;
    }
};

using SimpleToolbar = CTovanToolbarT<0>;
/// For a place among other windows: flat, and where the skin puts it.
using SimplePaneToolbar =
    CTovanToolbarT<TBSTYLE_FLAT | CCS_NODIVIDER | CCS_NOPARENTALIGN | CCS_NORESIZE>;

}  // namespace tovan::launcher
