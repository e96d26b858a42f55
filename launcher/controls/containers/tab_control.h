#pragma once

#include <vector>

#include "launcher/controls/system_control.h"

namespace tovan::launcher {

/// Tabs of the system. Each "tab" element names the element of its page, which is made when the
/// tab is first chosen. The parent must reflect notifications.
class TovanTabCtrl : public XMLControl {
  public:
    XMLWindow* CreateChildElement(std::u16string_view tag, const XMLNode& node, int id) override;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override { return XMLControl::defaultStyle() | WS_TABSTOP; }

  private:
    struct Tab {
        std::u16string path;
        HWND page = {};
    };

    LRESULT OnCreate();
    void OnSelChange();

    std::vector<Tab> tabs_;
};

}  // namespace tovan::launcher
