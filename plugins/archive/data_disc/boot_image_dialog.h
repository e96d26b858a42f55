#pragma once

#include "platform/dialogs/dialog.h"
#include "plugins/archive/data_disc/boot_image.h"
#include "plugins/archive/host_api/older_host.h"

namespace tovan::ferrow {

/// Asks what a disc shall start: a floppy, which it reads, or an image file.
class BootImageDialog final : public CDialogImpl, private BootImageReader {
  public:
    explicit BootImageDialog(const OlderHost& host);

    /// Nothing when the user cancels; else an image that can be recorded.
    std::optional<BootImage> ask();

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnBrowse();
    void OnOk();
    void OnCancel();

    void updateControls();
    void showStatus(std::u16string_view text);
    std::u16string floppy() const;
    void readFloppy();
    /// Ends the dialog, or says why that image will not do.
    void accept(std::u16string_view path);
    /// Nothing, and the reason in the dialog, when it will not.
    std::optional<BootImage> examine(std::u16string_view path);

    void readStarted() override;
    void readEnded(Result result) override;
    bool progress(int sector, int total) override;

    const OlderHost& host_;
    std::u16string imagePath_;
    std::optional<BootImage> chosen_;
    bool reading_ = false;
    bool cancelRequested_ = false;
};

}  // namespace tovan::ferrow
