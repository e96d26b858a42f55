#include "plugins/archive/backup/known_sources.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::ferrow {
namespace {

/// For a source whose own path another one has.
std::u16string pathApart(const BackupEnd& source, int number = 2) {
    const std::u16string disk =
        source.places.empty() ? format(u"%d", number) : fromUtf8(source.places.front().disk);
    return source.path + u" (" + disk + u')';
}

bool isTaken(const KnownSources& known, const std::u16string& path) {
    return std::ranges::count(known, path, &BackupEnd::path) > 0;
}

bool haveOneInCommon(const DiskPlaces& some, const DiskPlaces& others) {
    return std::ranges::find_first_of(some, others) != some.end();
}

/// Else "Photos (2)" is a folder of that name.
bool isPathOfDisk(const KnownSources& all, const std::u16string& path) {
    return std::ranges::any_of(
        all, [&](const BackupEnd& each) { return each.path == path && !each.places.empty(); });
}

bool isItself(const KnownSources& all, const BackupEnd& known, const BackupEnd& source,
              const DiskPlaces& former) {
    if (!known.places.empty()) return haveOneInCommon(known.places, source.places);
    if (source.places.empty()) {
        return known.path == (isPathOfDisk(all, source.path) ? pathApart(source) : source.path);
    }
    // Earlier versions noted only for the backup on which disk it was.
    return known.path == source.path && haveOneInCommon(former, source.places);
}

}  // namespace

std::optional<BackupEnd> takeOwn(KnownSources& known, const BackupEnd& source,
                                 const DiskPlaces& former, PathProves path,
                                 const std::function<bool(const BackupEnd& known)>& isAlike) {
    const bool isUnknown = path == PathProves::nothing;
    auto own = std::ranges::find_if(known, [&](const BackupEnd& each) {
        return !isUnknown && isItself(known, each, source, former);
    });
    if (own == known.end()) {
        own = std::ranges::find_if(known, [&](const BackupEnd& each) {
            const bool hadItsPlace = each.path == source.path ||
                                     haveOneInCommon(each.places, former) ||
                                     (isUnknown && each.path.starts_with(source.path + u" ("));
            return hadItsPlace && isAlike(each);
        });
    }
    if (own == known.end()) return {};
    BackupEnd found = std::move(*own);
    known.erase(own);
    return found;
}

bool isNamesake(const BackupEnd& known, const BackupEnd& source) {
    if (known.path == source.path) return true;
    const auto isHere = [&](const DiskPlace& place) {
        return std::ranges::count(source.places, place.disk, &DiskPlace::disk) > 0;
    };
    return known.path.starts_with(source.path + u" (") && !known.places.empty() &&
           std::ranges::none_of(known.places, isHere);
}

BackupEnd apartFrom(const KnownSources& others, BackupEnd source) {
    if (!isTaken(others, source.path)) return source;
    std::u16string path = pathApart(source);
    for (int number = 3; source.places.empty() && isTaken(others, path); ++number)
        path = pathApart(source, number);
    source.path = std::move(path);
    return source;
}

BackupEnd asKnown(const KnownSources& known, const BackupEnd& source) {
    const auto itself = std::ranges::find_if(
        known, [&](const BackupEnd& each) { return isItself(known, each, source, source.places); });
    return itself == known.end() ? apartFrom(known, source) : *itself;
}

}  // namespace tovan::ferrow
