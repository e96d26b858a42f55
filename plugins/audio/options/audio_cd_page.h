/*
 * Declares an option page with two check boxes, whose control numbers have to match the dialog
 * template.
 */
#pragma once

#include "plugins/framework/option_pages.h"

namespace tovan::brantor {

class AudioCDPage final : public plugin::PluginOptionPage {
  public:
    enum Control { kWarnClosed = 1109, kDoubleByte = 1111 };

    void InitPage() override;
    void RestoreDefaults() override;

  private:
    void save() override;
};

}  // namespace tovan::brantor
