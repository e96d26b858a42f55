/*
 * Declares an object that collects dialog settings through its put_ methods and applies them
 * whenever a dialog is opened. Set what is needed first, then browse; get_SaveIndex() is
 * meaningful only after BrowseForFileSave().
 */
#pragma once

#include <string>

#include "launcher/hubapi/interfaces/dialog_interfaces.h"
#include "launcher/hubapi/interfaces/disc_image_dialog.h"
#include "platform/com/object.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

// Only named as a return type here, so users of this header do not need the dialog's own header.
class OpenSaveDialog;

/// The launcher's open, save and folder dialogs for a plug-in, with settings that outlast them.
class HubBrowseForPath final : public ComObject<IHubBrowseForPath, IHubDiscImageDialog> {
  public:
    HRESULT put_ButtonText(std::u16string_view text) override;
    HRESULT put_DefaultFilter(LONG index) override;
    HRESULT put_DefaultFile(std::u16string_view name) override;
    HRESULT put_Title(std::u16string_view title) override;
    HRESULT put_Filter(std::u16string_view filter) override;
    HRESULT put_StartPath(std::u16string_view path) override;
    HRESULT put_Flags(LONG flags) override;
    HRESULT put_Parent(LONG window) override;
    HRESULT get_SaveIndex(LONG* index) override;

    HRESULT BrowseForFile(SAFEARRAY* paths) override;
    HRESULT BrowseForFolder(BSTR* folder) override;
    HRESULT BrowseForFileSave(BSTR* path) override;
    HRESULT ChooseDiscImage(BSTR* path) override;

  private:
    OpenSaveDialog dialog() const;
    HWND owner() const;
    DWORD flags() const;

    std::u16string buttonText_;
    std::u16string defaultFile_;
    std::u16string title_;
    std::u16string filter_;
    std::u16string startPath_;
    LONG defaultFilter_ = 0;
    // Stays 0 until a save dialog has run; the default filter does not change it.
    LONG saveIndex_ = 0;
    // 0 means that flags() falls back to the usual file flags.
    DWORD flags_ = 0;
    HWND parent_;
};

}  // namespace tovan::launcher
