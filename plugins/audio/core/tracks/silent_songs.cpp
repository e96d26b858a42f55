/*
 * Finds out which paths of a list lie on disks that do not answer, so that the rest can be worked
 * on without them. SilentSongs asks the disks once, in its constructor, and answers from that map
 * afterwards; a later change of the disks needs a new object. AnsweringRows uses it to lift the
 * answering rows out of a list for a search, and puts them back in its destructor.
 */
#include "plugins/audio/core/tracks/silent_songs.h"

#include <algorithm>
#include <set>

#include "platform/system/paths.h"
#include "platform/system/silent_disks.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {

SilentSongs::SilentSongs(const std::vector<std::u16string>& paths) {
    std::vector<std::string> places;
    std::ranges::transform(paths, std::back_inserter(places), toHostPath);
    const std::vector<std::string> disks = silentDisksOf(places);
    // silentDisksOf() answers in the order of `places`, so one index serves both lists. A disk
    // that answers gets no entry, which is what empty() and has() rely on.
    for (std::size_t each = 0; each < paths.size(); ++each) {
        if (!disks[each].empty()) disks_.emplace(paths[each], fromHostPath(disks[each]));
    }
}

void SilentSongs::addPaths(const Track& row, std::vector<std::u16string>& paths) {
    const auto add = [&](const std::u16string& path) {
        if (!path.empty()) paths.push_back(path);
    };
    for (const auto& path : {row.path, row.chosenPath, row.followed.path, row.foundAt}) add(path);
    for (const auto* files : {&row.contents, &row.missing}) {
        for (const Track::Content& file : *files) {
            if (!file.isFolder) add(file.source);
        }
    }
}

std::u16string SilentSongs::diskOf(const std::u16string& path) const {
    const auto disk = disks_.find(path);
    return disk == disks_.end() ? u"" : disk->second;
}

bool SilentSongs::hasPlaceOf(const Track& row) const {
    return has(row.path) || has(row.chosenPath) || has(row.followed.path) || has(row.foundAt);
}

bool SilentSongs::note(Track& row) const {
    if (empty() || row.isMissing()) return false;
    const bool isSilent = has(row.path);
    bool isNew = isSilent;
    if (isSilent) {
        row.state = SongState::gone;
        row.silentDisk = diskOf(row.path);
        row.file.stamp = {};
    }
    // With a silent row, all of its files go; otherwise just those on silent disks. `silentDisk`
    // is set even for a file that was not `there` before, though that alone leaves the result
    // false.
    for (Track::Content& file : row.contents) {
        if (!isSilent && !has(file.source)) continue;
        if (!isSilent) row.silentDisk = diskOf(file.source);
        if (file.state != SongState::there) continue;
        file.state = SongState::gone;
        file.stamp = {};
        isNew = true;
    }
    return isNew;
}

void SilentSongs::awaitDisks() const {
    if (empty()) return;
    plugin::lookAt(disks_.begin()->first);
    std::set<std::string> disks;
    for (const auto& [path, disk] : disks_) disks.insert(toHostPath(disk));
    awaitSilentDisks(disks);
}

// The rows are moved out of the list, so `all` must outlive this object, and those rows must not
// be read from it until the destructor has run.
AnsweringRows::AnsweringRows(std::span<Track> all) : all_(all) {
    const SilentSongs silent(all);
    for (std::size_t row = 0; row < all.size(); ++row) {
        if (silent.hasPlaceOf(all[row])) continue;
        std::vector<Track::Content>& contents = all[row].contents;
        const auto rest = std::ranges::stable_partition(
            contents, [&](const Track::Content& file) { return !silent.has(file.source); });
        if (!rest.empty()) {
            // The key is the index that the row is about to get in rows_: if row 0 is silent and
            // row 1 answers, row 1 has key 0 here and numbers_[0] is 1.
            silent_[rows_.size()] = {std::make_move_iterator(rest.begin()),
                                     std::make_move_iterator(rest.end())};
            contents.erase(rest.begin(), rest.end());
        }
        numbers_.push_back(row);
        rows_.push_back(std::move(all[row]));
    }
}

AnsweringRows::~AnsweringRows() {
    for (auto& [row, files] : silent_) {
        std::vector<Track::Content>& contents = rows_[row].contents;
        // It may have woken up meanwhile.
        std::set<std::u16string> known;
        for (const Track::Content& file : contents) known.insert(file.place);
        for (Track::Content& file : files) {
            if (!known.contains(file.place)) contents.push_back(std::move(file));
        }
    }
    // This has to come last, since it moves the rows away that the loop above completes.
    for (std::size_t row = 0; row < rows_.size(); ++row)
        all_[numbers_[row]] = std::move(rows_[row]);
}

}  // namespace tovan::brantor
