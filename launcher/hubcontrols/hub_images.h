#pragma once

#include "launcher/controls/static_image.h"

namespace tovan::launcher {

/// A static image under the launcher's own tag.
class HubStaticImage : public TovanStaticImage {};

/// A picture with controls on it, which the keyboard can reach.
class TaskBarImage : public TovanStaticImage {
  protected:
    const MessageMap& messages() const override;

  private:
    LRESULT OnCreate();
};

}  // namespace tovan::launcher
