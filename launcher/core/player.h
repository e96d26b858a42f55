#pragma once

#include <string>

#include "launcher/core/subscription.h"
#include "platform/base/text.h"
#include "platform/window/procedure.h"

/// What the player and the rest of the launcher ask of each other. Playing itself goes through a
/// task's HubPlayControl.
namespace tovan::launcher {

class PlayerListener {
  public:
    /// What is played, how, or what may be done next.
    virtual void OnPlayerChange() = 0;

  protected:
    ~PlayerListener() = default;
};

class Player {
  public:
    /// The root of the drive whose audio CD is being played, "D:\"; empty while there is none.
    virtual std::u16string GetCurrentMedia() const = 0;
    /// Empties the playlist too, and lets go of the drive.
    virtual void stop() = 0;
    /// Playing or paused.
    virtual bool isBusy() const = 0;
    /// Else files are left to other programs, and none of the player's controls is offered.
    virtual bool IsVersion9OrLater() const = 0;
    virtual Subscription addListener(PlayerListener& listener) = 0;

  protected:
    ~Player() = default;
};

/// Null while the launcher has none.
inline Subscriber<Player> thePlayer;

inline bool hasPlayer() {
    return thePlayer && thePlayer->IsVersion9OrLater();
}

/// For whoever needs a drive: the player holds the one whose CD it plays.
inline void stopPlayingFrom(std::u16string_view drive) {
    if (!thePlayer || drive.empty()) return;
    if (equalIgnoringCase(thePlayer->GetCurrentMedia(), drive)) thePlayer->stop();
}

/// The list of the quick-find pane, whose selection the player's buttons play while it has the
/// focus. The pane implements this beside QuickFindPane.
class QuickFindList {
  public:
    virtual bool IsListFocused() const = 0;
    /// The list or its header.
    virtual bool IsListWindow(HWND window) const = 0;
    virtual void PlaySelected() = 0;

  protected:
    ~QuickFindList() = default;
};

}  // namespace tovan::launcher
