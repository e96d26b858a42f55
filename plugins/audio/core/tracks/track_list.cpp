#include "plugins/audio/core/tracks/track_list.h"

#include "plugins/audio/core/tracks/file_types.h"

namespace tovan::brantor {
namespace {

bool isSong(const Track::Content& entry) {
    return !entry.isFolder && typeOf(entry.place) & file_type::kSound;
}

}  // namespace

std::vector<Track> TrackList::savableTracks(const Compilation::Rows& changed) const {
    std::vector<Track> savable;
    for (int row = 0; row < count(); ++row) {
        const auto other = changed.find(row);
        const Track& track = other == changed.end() ? tracks_[row] : other->second;
        if (!track.staged) savable.push_back(track);
    }
    return savable;
}

std::vector<Track> TrackList::tracksOnDisc() const {
    std::vector<Track> present;
    std::ranges::copy_if(tracks_, std::back_inserter(present),
                         [](const Track& each) { return !each.isMissing; });
    return present;
}

std::vector<std::u16string> TrackList::missingSongs() const {
    std::vector<std::u16string> songs;
    for (const Track& track : tracks_) {
        if (track.isMissing) songs.push_back(track.path);
        for (const Track::Content& song : track.missing) songs.push_back(song.source);
    }
    return songs;
}

Compilation::Rows TrackList::rowsWithFiles() const {
    Compilation::Rows rows;
    for (int row = 0; row < count(); ++row) {
        // A track from a CD has a file of our own, which must not outlive its row.
        if (tracks_[row].staged) continue;
        Track& track = rows[row] = tracks_[row];
        if (track.isFolder) track.contents = disc_.filesIn(track);
    }
    return rows;
}

int TrackList::countReady() const {
    return static_cast<int>(std::ranges::count(tracks_, false, &Track::isNotFound));
}

bool TrackList::follow(const SongNews& news) {
    ++revision_;
    giveUp(news.gone);
    takeBack(news.back);
    return renew(news.changed);
}

void TrackList::takeBack(const Compilation::Rows& found) {
    // What the disc refuses stays missing, as the user knows.
    Problems refused;
    for (auto [row, track] : found) {
        if (tracks_[row].isMissing) {
            track.isMissing = !disc_.insert(rowOnDisc(row), track, refused);
            tracks_[row] = std::move(track);
        } else {
            std::erase_if(tracks_[row].missing, [&](const Track::Content& entry) {
                return std::ranges::count(track.missing, entry.place, &Track::Content::place) > 0;
            });
            fill(row, track.missing, From::project, refused);
        }
    }
}

bool TrackList::renew(const Compilation::Rows& changed) {
    bool hasOtherTexts = false;
    for (const auto& [row, track] : changed) {
        disc_.update(rowOnDisc(row), track);
        if (track.isFolder) continue;
        hasOtherTexts |= track.texts != tracks_[row].texts;
        tracks_[row] = track;
    }
    return hasOtherTexts;
}

void TrackList::giveUp(const Compilation::Rows& gone) {
    for (const auto& [row, lost] : gone) {
        Track& track = tracks_[row];
        if (track.isFolder) {
            disc_.takeOut(track, lost.missing);
            std::ranges::copy(lost.missing, std::back_inserter(track.missing));
            track.hasSongs = std::ranges::any_of(disc_.filesIn(track), isSong);
        } else {
            disc_.erase(rowOnDisc(row));
            track.isMissing = true;
        }
    }
}

bool TrackList::insert(int row, Track track, From from, Problems& problems) {
    ++revision_;
    track.isMissing = track.isMissing || !disc_.insert(rowOnDisc(row), track, problems);
    if (track.isMissing && from == From::user) return false;
    tracks_.insert(tracks_.begin() + row, std::move(track));
    view_.insertRow(row);
    if (preview_ >= row) setPreview(preview_ + 1, playing_);
    return true;
}

void TrackList::fill(int row, std::span<const Track::Content> contents, From from,
                     Problems& problems) {
    ++revision_;
    Track& folder = tracks_[row];
    Problems refused;
    disc_.fill(folder, contents, refused);
    folder.hasSongs =
        folder.hasSongs || std::ranges::any_of(contents, [&](const auto& entry) {
            return isSong(entry) && !std::ranges::count(refused, entry.source, &Problem::path);
        });
    for (const Problem& each : refused) folder.refused.insert(each.path);
    if (from == From::project) {
        std::ranges::copy_if(contents, std::back_inserter(folder.missing), [&](const auto& entry) {
            return std::ranges::count(refused, entry.source, &Problem::path) > 0;
        });
    }
    std::ranges::move(refused, std::back_inserter(problems));
}

void TrackList::forgetMissing(int row) {
    ++revision_;
    tracks_[row].missing.clear();
}

void TrackList::replace(int row, Track track) {
    ++revision_;
    Track& present = tracks_[row];
    track.isMissing = present.isMissing;
    track.file = present.file;
    if (!track.isMissing) disc_.update(rowOnDisc(row), track);
    present = std::move(track);
}

void TrackList::erase(int row) {
    ++revision_;
    if (!tracks_[row].isMissing) disc_.erase(rowOnDisc(row));
    view_.list().deleteItem(row);
    tracks_.erase(tracks_.begin() + row);
    if (preview_ >= row) setPreview(preview_ - 1, playing_ && preview_ != row);
}

void TrackList::SwapRows(int row, int other) {
    ++revision_;
    if (!tracks_[row].isMissing && !tracks_[other].isMissing) {
        disc_.move(rowOnDisc(row), rowOnDisc(other));
    }
    std::swap(tracks_[row], tracks_[other]);
    if (row == 0 || other == 0) {
        // The first track has no pause of its own to bring along.
        Track second = tracks_[1];
        second.pregap = tracks_[0].pregap;
        replace(1, second);
    }
    if (preview_ == row || preview_ == other) setPreview(row + other - preview_, playing_);
}

void TrackList::clear() {
    ++revision_;
    disc_.clear();
    view_.list().deleteAllItems();
    tracks_.clear();
    setPreview(kNoPreview, false);
}

void TrackList::setPreview(int row, bool playing) {
    preview_ = row;
    playing_ = playing;
    view_.markPlaying(playing ? row : -1);
}

}  // namespace tovan::brantor
