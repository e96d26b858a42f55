/*
 * Turns the player's commands into a row of the list, passes over rows without a file, and hands
 * the row's path to the player. The preview row that the list keeps is where the next step begins.
 */
#include "plugins/audio/core/preview.h"

#include "plugins/audio/core/tracks/audio_track_item.h"

namespace tovan::brantor {

Preview::Preview(const plugin::TaskHost& host, TrackList& list)
    : list_(list),
      player_(host.taskService<IHubPlayControl>()),
      isAvailable_(player_ && player_->put_ShowPlayControls(true) == S_OK) {}

void Preview::enableButtons(bool enable) const {
    if (!player_) return;
    player_->put_EnablePlay(enable);
    player_->put_EnablePrevTrack(enable);
    player_->put_EnableNextTrack(enable);
}

int Preview::step(CmdType command, int row) const {
    switch (command) {
        case CT_Play:
            return list_.view().list().nextItem(-1, LVNI_SELECTED);
        case CT_PlayNext:
            // After the last row comes the first: in a list of 5, row 4 leads to row 0.
            return list_.has(row + 1) ? row + 1 : 0;
        case CT_PlayPrevious:
            return row > 0 ? row - 1 : list_.count() - 1;
        case CT_PlayNextEOM:
            // The end of a song does not wrap, so playing ends after the last row.
            return row + 1;
        default:
            return row;
    }
}

bool Preview::execute(CmdType command) {
    int row = step(command, list_.previewRow());
    // At most one step for each row, so a list without any files ends the search.
    for (int left = list_.count(); left > 0 && list_.IsRowWithoutFile(row); --left) {
        row = step(command, row);
    }
    const bool plays =
        player_ && command != CT_PlayStopped && list_.has(row) && !list_.IsRowWithoutFile(row);
    // In this order: the player first reports that what it was playing has stopped.
    if (plays) play(list_.tracks()[row]);
    list_.setPreview(row, plays);
    return plays;
}

void Preview::play(const Track& track) const {
    const StagedTags tags = track.staged ? PickStagedTags(*track.staged) : StagedTags();
    if (tags.title.empty()) {
        player_->PlayFile(track.path);
    } else {
        player_->PlayFile2(track.path, tags.title, tags.album, tags.artist);
    }
}

}  // namespace tovan::brantor
