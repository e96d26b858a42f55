#pragma once

#include "platform/controls/tool_tip.h"
#include "platform/controls/toolbar.h"

namespace tovan::launcher {
class XMLSkin;
}

namespace tovan::launcher::file_view {

/// The buttons beside the address box.
class FolderToolbar : public Toolbar {
  public:
    enum Command { kBack = 100, kDelete = 101, kNewFolder = 102, kUp = 103 };

    FolderToolbar(HWND parent, int id, XMLSkin& skin);

    SIZE wantedSize() const;
    /// False for a tool that is none of its buttons.
    static bool supplyTip(NMTTDISPINFO& tip);
};

}  // namespace tovan::launcher::file_view
