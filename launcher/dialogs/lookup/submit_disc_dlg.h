#pragma once

#include <string>
#include <vector>

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/dialogs/lookup/edit_list_view_ctrl.h"
#include "platform/dialogs/dialog.h"

namespace tovan::launcher {

/// Takes the names of a disc that is not known online, and sends them in. IDOK once they are sent.
class SubmitDiscDlg final : public CDialogImpl {
  public:
    explicit SubmitDiscDlg(ComPtr<Ostrel::ISubmitDiscQv> submission);

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnArtistDone();
    void OnOK();
    /// Would be reflected to its button otherwise.
    void OnCancel() { EndDialog(hwnd(), IDCANCEL); }

    void fillGenres();
    void fillTracks();
    void submit();

    ComPtr<Ostrel::ISubmitDiscQv> submission_;
    /// As the list has them.
    std::vector<std::u16string> genreIds_;
    EditListViewCtrl tracks_;
    SubmitArtistEditCtrl artist_;
    /// Tracks that still have this artist follow the disc's.
    std::u16string lastArtist_;
};

}  // namespace tovan::launcher
