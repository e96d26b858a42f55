/*
 * Declares an option page for hiding short files and choosing where to scan.
 */
#pragma once

#include "plugins/framework/option_pages.h"

namespace tovan::brantor {

class QuickFindPage final : public plugin::PluginOptionPage {
  public:
    // Numbers run on from 1116 to 1123, so a name inserted in between would shift the later ones
    // away from the dialog template.
    enum Control {
        kLength = 1116,
        kHideShort,
        kLengthLabel,
        kLengthArrows,
        kScanDrives,
        kScanFolder,
        kFolder,
        kChooseFolder,
    };

    void InitPage() override;
    void RestoreDefaults() override;

  private:
    const MessageMap& messages() const override;
    void save() override;
    void OnChooseFolder();

    void show(bool hides, LONG length, bool scansDrives, std::u16string folder);
    void showFolder(std::u16string folder);
    void enableControls();

    /// Not when the media library decides that.
    bool choosesPlace_ = false;
    // The full path, as the label may show it shortened.
    std::u16string folder_;
};

}  // namespace tovan::brantor
