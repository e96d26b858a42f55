#pragma once

#include "plugins/audio/core/tracks/track_list.h"

namespace tovan::brantor {

/// What the user changes in rows that are in the list. Not for when something is being added or
/// recorded.
class TrackEditor {
  public:
    /// `changed` hears of each change.
    TrackEditor(const plugin::TaskHost& host, Compilation& disc, TrackList& list,
                std::function<void()> changed)
        : host_(host), disc_(disc), list_(list), changed_(std::move(changed)) {}

    void DeleteSelectedRows();
    void MoveSelectedUp() { moveSelected(-1); }
    void MoveSelectedDown() { moveSelected(+1); }
    void EditTrackProperties();
    void rename(int row, std::u16string_view title);
    /// The rows that are different by what is being typed, in the list or a dialog. The user may
    /// still take it back.
    Compilation::Rows typedRows() const;

  private:
    /// Nothing if that changes none.
    Compilation::Edits renaming(int row, std::u16string_view title) const;
    void moveSelected(int step);
    int askWhatToRemove(const Track& track) const;
    /// Asks where that would lose work.
    bool mayRemove(const std::vector<int>& rows) const;
    Compilation::Rows editedRows(const Compilation::Edits& edits) const;
    void apply(const Compilation::Edits& edits);

    const plugin::TaskHost& host_;
    Compilation& disc_;
    TrackList& list_;
    const std::function<void()> changed_;
};

}  // namespace tovan::brantor
