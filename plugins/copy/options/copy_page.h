/*
 * Declares the option page: InitPage fills the dialog, the handlers answer clicks, and save stores
 * the result.
 */
#pragma once

#include "plugins/framework/option_pages.h"

namespace tovan::caddeck {

class CopyOptionPage final : public plugin::PluginOptionPage {
  public:
    enum Control {
        // The ids count up from here to 1139 for kRaw and must match the dialog, so inserting one
        // shifts those after it.
        kVerify = 1132,
        kStaged,
        kMainTitleGroup,
        kOneLanguage,
        kSpanMainTitle,
        kLanguageLabel,
        kLanguage,
        kRaw,
    };

    void InitPage() override;
    void RestoreDefaults() override;

  private:
    const MessageMap& messages() const override;
    void save() override;

    bool offersMainTitle() const { return host().product(u"ShowSpanOptions") == u"1"; }
    void showMainTitle(bool spans, std::u16string_view languageCode);
    void OnMainTitleChoice();
    void OnVerify();
};

}  // namespace tovan::caddeck
