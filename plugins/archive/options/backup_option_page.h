/*
 * Declares an option page that keeps its list of extensions in a vector of its own, next to the
 * list control that the handlers work with. The framework reaches it through the overrides, while
 * the private handlers answer its buttons, its keys and the list.
 */
#pragma once

#include "platform/controls/list_view.h"
#include "plugins/framework/option_pages.h"

namespace tovan::ferrow {

class BackupOptionPage final : public plugin::PluginOptionPage {
  public:
    static constexpr int kDialog = 23;
    // Each value is written out, since the numbers have gaps; implicit numbering would shift the
    // later ones.
    enum Control {
        kByCategory = 1146,
        kWholePath = 1147,
        kAsInSource = 1148,
        kRemember = 1149,
        kExtensions = 1168,
        kNewExtension = 1169,
        kAdd = 1170,
        kDelete = 1171,
        kAutorun = 1177,
        kVerify = 1187,
    };

    void InitPage() override;
    void RestoreDefaults() override;

  private:
    const MessageMap& messages() const override;
    void save() override;

    void showLayout(LONG layout) const;
    void showExtensions() const;
    /// Those that have something to do.
    void enableButtons() const;
    void AddExtension();
    void takeTypedExtensions();
    void DeleteSelectedExtensions();
    void OnListKeyDown(const NMLVKEYDOWN& key);
    void OnVerifyClicked();

    /// With their dots, in the order in which they were added.
    std::vector<std::u16string> extensions_;
};

}  // namespace tovan::ferrow
