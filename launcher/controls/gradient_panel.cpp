#include "launcher/controls/gradient_panel.h"

namespace tovan::launcher {

void CXPPanel::PaintBackground(DC& dc) {
    dc.GradientFill(clientArea(), RGB(122, 161, 230), RGB(99, 117, 214));
}

}  // namespace tovan::launcher
