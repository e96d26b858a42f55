#pragma once

#include "launcher/skin/skin_app.h"

namespace tovan::launcher {

/// The application of a program that uses the skinned controls.
class UIControlsApp : public TovanSkinApp {
  public:
    using TovanSkinApp::TovanSkinApp;

    /// Whether the click that activates a window does nothing else.
    bool eatActivationClick = false;

  protected:
    void PreInit() override;
};

/// Null when the program has another kind of application.
UIControlsApp* GetUIControlsApp();

}  // namespace tovan::launcher
