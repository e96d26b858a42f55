/*
 * Pairs files that were known before with newly found ones, so that a list goes on from the
 * earlier history. The lists are added first and must outlive this object, which points to them.
 * Taking over a file uses up one arrival and notes which folders moved where. Changed folders are
 * only collected, and settleFolders applies their changes at the end, when the moves are known.
 */
#include "engine/disclib/arrivals.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/base/time.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

/// Files of one version were written in the same second, as photos are. A saved project knows no
/// more than that.
bool mayBeSameTime(FILETIME one, FILETIME other) {
    // A time without a fraction of a second may have lost it, so it fits any other of the same
    // version. Times of 10.25 and 10.75 seconds are told apart.
    return one == other || one % kFileTimeStepsPerSecond == 0 ||
           other % kFileTimeStepsPerSecond == 0;
}

}  // namespace

void Arrivals::add(FileList& found) {
    lists_.push_back(&found);
    for (FileList::KnownFile& file : found.originals().files) {
        // Read before the file is moved into the arrivals. Identity 0 is not indexed, so such
        // files are found by their version alone.
        const std::uint64_t identity = file.identity;
        std::u16string version = versionOf(file.entry);
        const auto added = files_.emplace(std::move(version), Arrived{&found, std::move(file)});
        if (identity != 0) byIdentity_.emplace(identity, added);
    }
}

Arrivals::Files::const_iterator Arrivals::find(const FileList::KnownFile& file) const {
    if (const auto itself = byIdentity_.find(file.identity); itself != byIdentity_.end())
        return itself->second;
    const auto [first, last] = files_.equal_range(versionOf(file.entry));
    auto found = files_.end();
    for (auto each = first; each != last; ++each) {
        const recorder::CatalogEntry& arrived = each->second.file.entry;
        const std::uint64_t identity = each->second.file.identity;
        const bool isAnother = identity != file.identity && known_.isKept(identity);
        if (isAnother || !mayBeSameTime(arrived.lastWrite, file.entry.lastWrite)) continue;
        if (fileName(arrived.source) == fileName(file.entry.source)) return each;
        // The first fitting file is only a fallback, since a later one may have the right name:
        // looking for b.jpg among a.jpg and b.jpg finds b.jpg.
        if (found == files_.end()) found = each;
    }
    return found;
}

bool Arrivals::takeOver(const FileList::KnownFile& file, const FileHistory& history) {
    const auto found = find(file);
    if (found == files_.end()) return false;
    const auto& [list, arrived] = found->second;
    noteFolders(file.entry.source, arrived.entry.source);
    takenOver_.emplace(list, list->goOnFrom(file, history, arrived.path));
    // This has to come before the next line, which destroys the entry that arrived refers to and
    // that the index points at.
    byIdentity_.erase(arrived.identity);
    files_.erase(found);
    return true;
}

void Arrivals::noteFolders(std::u16string before, std::u16string now) {
    // From C:\a\x\f.jpg to C:\b\x\f.jpg this notes new places for C:\a\x and C:\a, then stops
    // because a and b differ. A renamed file tells nothing about its folders.
    while (before != now && fileName(before) == fileName(now)) {
        before = parentFolder(before);
        now = parentFolder(now);
        folders_.emplace(before, now);
    }
}

void Arrivals::takeOver(const FileList::FollowedFolder& folder) {
    const bool isAsFound =
        folder.takenOut.empty() && fileName(folder.path) == fileName(fromHostPath(folder.source));
    // A folder with its original name and contents has nothing to restore.
    if (!isAsFound) gone_.push_back(folder);
}

void Arrivals::settleFolders() {
    for (const FileList::FollowedFolder& gone : gone_) {
        const auto now = folders_.find(fromHostPath(gone.source));
        if (now == folders_.end()) continue;
        for (FileList* const list : lists_)
            for (const FileList::FollowedFolder& folder : list->choices().followedFolders())
                if (fromHostPath(folder.source) == now->second) settle(*list, folder.path, gone);
    }
}

void Arrivals::settle(FileList& list, const std::u16string& path,
                      const FileList::FollowedFolder& before) const {
    for (const auto& [name, which] : before.takenOut) {
        const std::u16string inside = joinPath(path, name);
        if (!isTakenOver(list, inside)) list.remove(inside);
    }
    const std::u16string name = fileName(before.path);
    // The rename comes last, because the removals and the paths in takenOver_ use the folder's
    // present name.
    if (name != fileName(fromHostPath(before.source))) list.rename(path, name);
}

bool Arrivals::isTakenOver(FileList& list, const std::u16string& path) const {
    return std::ranges::any_of(takenOver_, [&](const auto& each) {
        // The added backslashes make a\b match itself and a\b\c, but not a\bc.
        return each.first == &list && (each.second + u'\\').starts_with(path + u'\\');
    });
}

}  // namespace tovan::engine
