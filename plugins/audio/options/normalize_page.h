#pragma once

#include "plugins/framework/option_pages.h"

namespace tovan::brantor {

class NormalizePage final : public plugin::PluginOptionPage {
  public:
    enum Control { kNormalize = 1112, kPreEmphasis, kLevel, kLevelText };

    void InitPage() override;
    void RestoreDefaults() override;

  private:
    const MessageMap& messages() const override;
    void save() override;
    void show(bool normalizes, LONG level, bool preEmphasis);
    void showLevel();

    /// As the template has it, with a place for the number.
    std::u16string levelText_;
};

}  // namespace tovan::brantor
