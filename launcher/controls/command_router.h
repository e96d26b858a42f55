#pragma once

#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

/// "Tovan.UPDATE_UI": asks panes to bring their commands up to date.
UINT updateUiMessage();

/// Lets a container pass commands to the pane that has the focus and, if the skin says so, on to
/// its other panes until one of them answers.
class CommandMessageRouter {
  public:
    void ReadRoutingAttributes(const XMLAttributeParser& attributes);
    Answer RouteMessage(const XMLWindow& router, const MSG& message);

    /// What the message map of a skinned window makes of a message for another one.
    static Answer RouteToChild(XMLWindow* child, MSG message);

  private:
    bool enabled_ = false;
    bool untilHandled_ = false;
    /// A pane may hand the command back to its parent.
    bool routing_ = false;
};

}  // namespace tovan::launcher
