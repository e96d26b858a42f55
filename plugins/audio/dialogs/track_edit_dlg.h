#pragma once

#include <vector>

#include "plugins/audio/dialogs/cd_properties.h"
#include "plugins/audio/dialogs/edit_page.h"

namespace tovan::brantor {

/// Edits one track, or what several have in common. A field in which they differ is empty and says
/// so. It leaves each its own value until something stands there.
class TrackEditDlg final : public EditPage {
  public:
    enum Control { kName = 1103, kIsrc, kPerformer, kComposer, kPregap, kPregapArrows = 1134 };

    TrackEditDlg(const plugin::TaskHost& host, std::vector<TrackProperties> tracks,
                 bool doubleByteCdText);

    bool mayApply() override;
    /// As they have been edited. A code or a gap that is none leaves the earlier one.
    std::vector<TrackProperties> tracks() const;

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    template <class Value>
    bool agreeOn(Value TrackProperties::*property) const;
    /// Nothing if that is no pause that a track can have.
    std::optional<int> typedPregap() const;
    TrackProperties edited(TrackProperties track) const;

    const std::vector<TrackProperties> tracks_;
};

}  // namespace tovan::brantor
