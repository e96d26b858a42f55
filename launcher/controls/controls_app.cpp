#include "launcher/controls/controls_app.h"

#include "launcher/controls/button.h"
#include "launcher/controls/static_image.h"
#include "launcher/controls/static_text.h"
#include "launcher/controls/timecode/timecode_edit.h"

namespace tovan::launcher {

void UIControlsApp::PreInit() {
    TovanButton::RegisterWindowClass();
    TovanStaticText::RegisterWindowClass();
    TovanStaticImage::RegisterWindowClass();
    CTimeCodeEditCtrl::RegisterWindowClass();
}

UIControlsApp* GetUIControlsApp() {
    return dynamic_cast<UIControlsApp*>(&GetSkinApp());
}

}  // namespace tovan::launcher
