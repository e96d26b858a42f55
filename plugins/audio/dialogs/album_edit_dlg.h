#pragma once

#include "plugins/audio/dialogs/cd_properties.h"
#include "plugins/audio/dialogs/edit_page.h"

namespace tovan::brantor {

class AlbumEditDlg final : public EditPage {
  public:
    enum Control { kTitle = 1102, kPerformer, kComposer, kUpc };

    AlbumEditDlg(const plugin::TaskHost& host, AlbumProperties& album, bool doubleByteCdText);

    bool mayApply() override;
    void apply() override;

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();

    AlbumProperties& album_;
};

}  // namespace tovan::brantor
