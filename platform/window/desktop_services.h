#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/geometry.h"
#include "platform/window/procedure.h"

namespace tovan {

/// In the coordinates of the main screen.
struct Monitor {
    RECT bounds;
    /// What task bars and panels leave free.
    RECT workArea;

    friend bool operator==(const Monitor&, const Monitor&) = default;
};

/// What a real desktop offers beyond what every Desktop has. As it stands here it offers nothing.
class DesktopServices {
  public:
    virtual ~DesktopServices() = default;

    /// None when there is only the main screen.
    virtual std::vector<Monitor> monitors() const { return {}; }
    /// The user cannot make the top-level window smaller than this.
    virtual void setLeastSize(HWND, SIZE) {}
    /// The text that was selected last in any program, which the middle button pastes.
    virtual std::u16string primarySelection() const { return {}; }
    virtual void setPrimarySelection(std::u16string_view) {}
};

DesktopServices& desktopServices();
/// To be called while there are no windows; null for none.
void setDesktopServices(DesktopServices* services);

/// The work area of the monitor that holds the middle of a place, or else of the nearest one.
RECT workAreaAround(const RECT& place);
/// The same for a window; that of the main screen without one.
RECT workAreaOf(HWND window);

}  // namespace tovan
