/*
 * Carries changes of the tracks to the disc first, then brings the rows of the list view and the
 * row of the preview into line.
 */
#include "plugins/audio/core/track_list.h"

namespace tovan::brantor {

bool TrackList::insert(int row, Track track, Problems& problems) {
    // The disc may refuse, so it is asked before anything else has changed.
    if (!disc_.insert(row, track, problems)) return false;
    tracks_.insert(tracks_.begin() + row, std::move(track));
    view_.insertRow(row);
    if (preview_ >= row) setPreview(preview_ + 1, playing_);
    return true;
}

void TrackList::replace(int row, const Track& track) {
    disc_.update(row, track);
    tracks_[row] = track;
}

void TrackList::erase(int row) {
    disc_.erase(row);
    view_.list().deleteItem(row);
    tracks_.erase(tracks_.begin() + row);
    // With the preview at 3, erasing row 1 moves it to 2 and it plays on; erasing row 3 moves it
    // to 2 as well, but stopped.
    if (preview_ >= row) setPreview(preview_ - 1, playing_ && preview_ != row);
}

void TrackList::SwapRows(int row, int other) {
    disc_.move(row, other);
    std::swap(tracks_[row], tracks_[other]);
    // The old first track now sits at 1 and takes over the pause of the new first one. This relies
    // on the rows being neighbours.
    if (row == 0 || other == 0) {
        // The first track has no pause of its own to bring along.
        Track second = tracks_[1];
        second.pregap = tracks_[0].pregap;
        replace(1, second);
    }
    // With rows 2 and 3 and the preview at 2, 2 + 3 - 2 gives 3.
    if (preview_ == row || preview_ == other) setPreview(row + other - preview_, playing_);
}

void TrackList::clear() {
    disc_.clear();
    view_.list().deleteAllItems();
    tracks_.clear();
    setPreview(-1, false);
}

void TrackList::setPreview(int row, bool playing) {
    preview_ = row;
    playing_ = playing;
    view_.markPlaying(playing ? row : -1);
}

}  // namespace tovan::brantor
