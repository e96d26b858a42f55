#pragma once

#include "launcher/controls/command_router.h"
#include "launcher/skin/xml_window_impl.h"

namespace tovan::launcher {

/// Sends the notifications of its children back to them, and routes other commands.
class TovanWorkspaceContainer : public XMLWindowImpl {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    const MessageMap& messages() const override;

  private:
    Answer OnCommand(const MSG& message) { return router_.RouteMessage(*this, message); }

    CommandMessageRouter router_;
};

/// Base of containers whose parent hears the private messages of the controls inside, and whose
/// controls the Tab key visits.
class ForwardingContainer : public XMLWindowImpl {
  protected:
    const MessageMap& messages() const override;

    LRESULT OnCreate();
    /// Tells the parent too; the message goes on.
    Answer OnMessageForParent(const MSG& message);

  private:
    void OnNextDlgCtl(const MSG& message) { OnMessageForParent(message); }
};

/// Holds controls that belong to the dialog around it, which gets their commands as well.
class DialogCtrlContainer : public ForwardingContainer {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    const MessageMap& messages() const override;

  private:
    Answer OnNotification(const MSG& message);

    bool reflectNotifications_ = false;
};

}  // namespace tovan::launcher
