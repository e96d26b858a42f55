#pragma once

#include "launcher/controls/system_control.h"
#include "platform/controls/toolbar.h"

namespace tovan::launcher {

/// A toolbar of the system whose buttons, pictures and texts stand in a "Toolbar" element of the
/// skin. Several toolbars can show the same one.
class TovanToolbar : public XMLControl {
  public:
    /// Adds the buttons of the "Toolbar" element with that id. Throws a _com_error when the skin
    /// lacks one of its pictures.
    void LoadToolbar(std::u16string_view id);

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;

  private:
    XMLNode definition() const;
    void setImageLists(const XMLNode& definition);
    void addButtons(const XMLNode& definition);

    LRESULT OnCreate();
    Answer OnSysColorChange();
    bool OnCustomize();
    /// What buttons placed on the toolbar tell it is for its parent.
    Answer OnCommand(int id, int code, HWND control);

    std::u16string definitionId_;
};

template <DWORD style>
class CTovanToolbarT : public TovanToolbar {
  protected:
    DWORD defaultStyle() const override {
        return TovanToolbar::defaultStyle() | TBSTYLE_TOOLTIPS | style;
    }
};

using SimpleToolbar = CTovanToolbarT<0>;
/// For a place among other windows: flat, and where the skin puts it.
using SimplePaneToolbar =
    CTovanToolbarT<TBSTYLE_FLAT | CCS_NODIVIDER | CCS_NOPARENTALIGN | CCS_NORESIZE>;

}  // namespace tovan::launcher
