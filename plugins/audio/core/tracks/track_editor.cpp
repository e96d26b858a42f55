/*
 * Carries out what a user does to the rows of the track list: removing, moving, renaming and
 * editing them. Text changes take one path: they become Edits, editedRows() turns these into
 * changed copies of the rows, and apply() puts the copies into the list. Each change to the list
 * ends with one call of changed_().
 */
#include "plugins/audio/core/tracks/track_editor.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "platform/window/input.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/core/tracks/own_work.h"

namespace tovan::brantor {

void TrackEditor::DeleteSelectedRows() {
    const std::vector<int> rows = list_.view().selection();
    if (rows.empty()) return;
    // IDNO stands for removing whole rows, so a selection of several skips this question and goes
    // on to mayRemove().
    switch (rows.size() == 1 ? askWhatToRemove(list_.tracks()[rows.front()]) : IDNO) {
        case IDYES:
            list_.forgetMissing(rows.front());
            return changed_();
        case IDCANCEL:
            return;
    }
    if (!mayRemove(rows)) return;
    list_.view().select(-1);
    // Goes from the last row to the first, because erasing row 2 before row 5 would turn 5 into 4.
    // This needs the selection in ascending order.
    std::for_each(rows.rbegin(), rows.rend(), [this](int row) { list_.erase(row); });
    // When rows 4 and 5 of six are removed, four are left and row 3 is selected. An emptied list
    // gives -1, as in the call above.
    list_.view().select(std::min(rows.front(), list_.count() - 1));
    changed_();
}

/// Songs that are missing in a folder have no rows of their own: IDYES means only them.
int TrackEditor::askWhatToRemove(const Track& track) const {
    if (!track.isReady() || track.missing.empty()) return IDNO;
    std::vector<std::u16string> songs;
    for (const Track::Content& song : track.missing) songs.push_back(song.source);
    return host_.messageBox(host_.skinText(u"jukeboxCDTask.message.removeMissing.estr",
                                           shownName(track.name), namesOf(songs)),
                            MB_YESNOCANCEL | MB_ICONQUESTION,
                            {host_.skinText(u"jukeboxCDTask.button.removeSongs.estr"),
                             host_.skinText(u"jukeboxCDTask.button.removeFolder.estr")});
}

bool TrackEditor::mayRemove(const std::vector<int>& rows) const {
    // Without any work to lose, nobody is asked. Otherwise every answer but IDYES keeps the rows.
    const std::vector<std::u16string> lost = ownWorkIn(host_, disc_, list_, rows);
    return lost.empty() ||
           host_.messageBox(host_.skinText(u"audioTask.message.remove.estr", joined(lost, u"\n")),
                            MB_YESNO | MB_ICONQUESTION,
                            {host_.skinText(u"audioTask.button.remove.estr"),
                             host_.hubText(hub_text::kVerbKeep)}) == IDYES;
}

void TrackEditor::moveSelected(int step) {
    const std::vector<int> rows = list_.view().selection();
    if (rows.size() != 1 || !list_.has(rows.front() + step)) return;
    list_.SwapRows(rows.front(), rows.front() + step);
    // The selection follows the row, so that a repeated step moves the same one.
    list_.view().select(rows.front() + step);
    changed_();
}

void TrackEditor::EditTrackProperties() {
    Compilation::Rows rows;
    for (const int row : list_.view().selection()) rows[row] = list_.tracks()[row];
    if (rows.empty()) return;
    const HWND focus = GetFocus();
    // The callback holds only the pointer to this editor, which must still exist when it is
    // called.
    disc_.editProperties(rows, std::bind_front(&TrackEditor::apply, this));
    SetFocus(focus);
}

void TrackEditor::rename(int row, std::u16string_view title) {
    if (const auto edits = renaming(row, title); !edits.empty()) apply(edits);
}

Compilation::Edits TrackEditor::renaming(int row, std::u16string_view title) const {
    if (!list_.has(row)) return {};
    const Compilation::Edits edits{
        {row, {.texts = {std::u16string(trim(title))}, .typed = kTitleField}}};
    const auto titleOf = [doubleByte = IsDoubleByteCDText(host_)](const Track& track) {
        return track.texts.shown(doubleByte).title;
    };
    // Compares the titles as they are shown, after the edit. If " Intro " is typed over "Intro"
    // and the shown title stays the same, there is no edit, and rename() leaves the row alone.
    const bool isSame = titleOf(editedRows(edits).at(row)) == titleOf(list_.tracks()[row]);
    return isSame ? Compilation::Edits() : edits;
}

Compilation::Rows TrackEditor::typedRows() const {
    Compilation::Edits edits = disc_.typedEdits();
    // A label still being edited has not reached the list, so its text goes through renaming() as
    // rename() would do it. The list itself stays unchanged.
    const NMLVLABELEDIT edit = list_.view().list().labelEdit();
    edits.merge(renaming(edit.item, edit.text.value_or(u"")));
    return editedRows(edits);
}

Compilation::Rows TrackEditor::editedRows(const Compilation::Edits& edits) const {
    Compilation::Rows rows;
    for (const auto& [row, edit] : edits) {
        // Edits of rows that the list does not have are dropped, so apply() never replaces one of
        // those.
        if (list_.has(row))
            rows[row] = edited(list_.tracks()[row], edit, IsDoubleByteCDText(host_));
    }
    return rows;
}

void TrackEditor::apply(const Compilation::Edits& edits) {
    // All new rows are worked out before the first is replaced.
    for (const auto& [row, track] : editedRows(edits)) list_.replace(row, track);
    changed_();
}

}  // namespace tovan::brantor
