#pragma once

#include <vector>

#include "plugins/audio/dialogs/cd_properties.h"
#include "plugins/audio/dialogs/edit_page.h"

namespace tovan::brantor {

/// Edits one track, or what several have in common. A field in which they differ says so, and
/// leaves each its own value unless something is typed there.
class TrackEditDlg final : public EditPage {
  public:
    enum Control { kName = 1103, kIsrc, kPerformer, kComposer, kPregap, kPregapArrows = 1134 };

    TrackEditDlg(const plugin::TaskHost& host, std::vector<TrackProperties> tracks,
                 bool doubleByteCdText);

    bool mayApply() override;
    /// As they have been edited. A code that is none leaves the earlier one.
    std::vector<TrackProperties> tracks() const;

  private:
    /// A click takes the placeholder out of the way. It comes back when nothing is typed, so that
    /// no track loses its value to a look at the field; Delete and Backspace leave that empty.
    class SharedField final : public CWindowImpl {
      public:
        explicit SharedField(std::u16string placeholder) : placeholder_(std::move(placeholder)) {}

        /// Without white space around it. The placeholder, also where that is out of the way.
        std::u16string text() const;

      private:
        const MessageMap& messages() const override;
        Answer OnLButtonDown();
        Answer OnKeyDown(int key);
        Answer OnKillFocus();

        const std::u16string placeholder_;
        bool isClickedEmpty_ = false;
    };

    const MessageMap& messages() const override;
    void OnInitDialog();
    TrackProperties edited(TrackProperties track) const;

    const std::vector<TrackProperties> tracks_;
    const std::u16string multipleValues_;
    SharedField performer_{multipleValues_};
    SharedField composer_{multipleValues_};
    SharedField pregap_{multipleValues_};
};

}  // namespace tovan::brantor
