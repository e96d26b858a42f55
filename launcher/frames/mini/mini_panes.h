#pragma once

#include "platform/window/procedure.h"

/// What the mini view shows in the place of the progress pane and the complete pane. Each finds its
/// own among the view's children, and does without those that the skin lacks.
namespace tovan::launcher {

class HubCompletePane;
class HubProgressPane;
class TovanStaticText;
struct OutcomeText;
class XMLWindow;

class MiniProgress {
  public:
    explicit MiniProgress(const XMLWindow& view);

    /// Null hides it.
    void show(const HubProgressPane* progress) const;

  private:
    const HWND cancelButton_;
    const HWND bar_;
    const HWND title_;
    const HWND timeLeft_;
};

class MiniCompletion {
  public:
    explicit MiniCompletion(const XMLWindow& view);

    /// Null hides it. The view has to lay its children out afterwards.
    void show(const HubCompletePane* complete) const;

  private:
    void showText(const OutcomeText& outcome) const;

    const HWND doneButton_;
    TovanStaticText* const headline_;
    TovanStaticText* const details_;
    /// That the headline may take, from that of the details.
    const LONG headlineRoom_;
    const HWND icon_;
    const HWND warningIcon_;
    XMLWindow* const labelerButton_;
    XMLWindow* const makeAnotherButton_;
};

}  // namespace tovan::launcher
