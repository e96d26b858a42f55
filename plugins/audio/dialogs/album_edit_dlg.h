#pragma once

#include "plugins/audio/dialogs/cd_properties.h"
#include "plugins/audio/dialogs/edit_page.h"

namespace tovan::brantor {

class AlbumEditDlg final : public EditPage {
  public:
    enum Control { kTitle = 1102, kPerformer, kComposer, kUpc };

    AlbumEditDlg(const plugin::TaskHost& host, AlbumProperties album, bool doubleByteCdText);

    bool mayApply() override;
    /// As it has been edited. A code that is none leaves the earlier one.
    AlbumProperties album() const;

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();

    const AlbumProperties album_;
};

}  // namespace tovan::brantor
