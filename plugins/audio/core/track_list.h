#pragma once

#include <algorithm>

#include "plugins/audio/core/track_view.h"

namespace tovan::brantor {

/// The tracks, and the only writer to the list view and to the disc, which it keeps in step.
class TrackList {
  public:
    TrackList(const plugin::TaskHost& host, Disc& disc)
        : disc_(disc), view_(host, disc.kind(), tracks_) {}

    const std::vector<Track>& tracks() const { return tracks_; }
    int count() const { return static_cast<int>(tracks_.size()); }
    bool has(int row) const { return row >= 0 && row < count(); }
    /// Such as a folder.
    bool IsRowWithoutFile(int row) const { return has(row) && !tracks_[row].hasFile(); }
    bool hasStagedTracks() const {
        return std::ranges::any_of(tracks_, [](const Track& each) { return !!each.staged; });
    }
    TrackView& view() { return view_; }
    const TrackView& view() const { return view_; }

    /// False when it has become a problem instead.
    bool insert(int row, Track track, Problems& problems);
    void fill(int row, std::span<const Track::Content> contents, Problems& problems) {
        const auto known = static_cast<std::ptrdiff_t>(problems.size());
        disc_.fill(tracks_[row], contents, problems);
        std::for_each(problems.begin() + known, problems.end(),
                      [&](const Problem& each) { tracks_[row].refused.insert(each.path); });
    }
    void replace(int row, const Track& track);
    void erase(int row);
    /// With its neighbour.
    void SwapRows(int row, int other);
    void clear();

    /// The row that the preview is at, or -1. It follows its track.
    int previewRow() const { return preview_; }
    void setPreview(int row, bool playing);

  private:
    Disc& disc_;
    std::vector<Track> tracks_;
    TrackView view_;
    int preview_ = -1;
    bool playing_ = false;
};

}  // namespace tovan::brantor
