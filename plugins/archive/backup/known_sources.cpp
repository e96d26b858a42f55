/*
 * Finds out whether a source already has copies in a destination and under which path new ones go.
 * hadPlaceOf() compares places, findItself() applies it to the list, and takeOwn() adds the
 * caller's verdict on the content before it hands out an entry. A source that gets none is given a
 * free path by apartFrom(). The order of the list matters: for one place, later entries hold the
 * newer content.
 */
#include "plugins/archive/backup/known_sources.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan::ferrow {
namespace {

/// For a source whose own path another one has.
std::u16string pathApart(const BackupEnd& source, int number = 2) {
    if (source.places.empty()) return source.path + format(u" (%d)", number);
    const std::u16string disk = fromUtf8(source.places.front().disk);
    // Beside a disk the number 2 is left out: "A" on disk E becomes "A (E)", and after that "A (E
    // 3)".
    return source.path + u" (" + disk + (number == 2 ? u"" : format(u" %d", number)) + u')';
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

/// What its place has held last.
KnownSources::const_iterator findItself(const KnownSources& known, const BackupEnd& source,
                                        const DiskPlaces& former) {
    // Searched from the end, because what a folder held before it was refilled stands further
    // ahead.
    const auto last = std::find_if(known.rbegin(), known.rend(), [&](const BackupEnd& each) {
        return hadPlaceOf(known, each, source, former);
    });
    // base() of a reverse iterator points one past its element, hence the step back.
    return last == known.rend() ? known.end() : std::prev(last.base());
}

}  // namespace

DiskPlace fixedPlaceOf(const BackupEnd& source) {
    return {.disk = {}, .path = toHostPath(source.path)};
}

bool hadPlaceOf(const KnownSources& all, const BackupEnd& known, const BackupEnd& source,
                const DiskPlaces& former) {
    // Where places are known, the path does not count: a stick mounted elsewhere is still found.
    if (!known.places.empty()) {
        return haveOneInCommon(
            known.places, source.places.empty() ? DiskPlaces{fixedPlaceOf(source)} : source.places);
    }
    if (source.places.empty()) {
        // If a disk already has the path "A", a folder there can only be known as "A (2)".
        return known.path == (isPathOfDisk(all, source.path) ? pathApart(source) : source.path);
    }
    // Earlier versions noted only for the backup on which disk it was.
    return known.path == source.path && haveOneInCommon(former, source.places);
}

std::optional<BackupEnd> takeOwn(
    KnownSources& known, const BackupEnd& source, const DiskPlaces& former, PathProves path,
    const std::function<bool(const BackupEnd& known, SourcePlace place)>& isAlike) {
    // With a path that proves nothing, no entry counts as the source itself, and its content has
    // to decide.
    const bool isUnknown = path == PathProves::nothing;
    auto own = isUnknown ? known.cend() : findItself(known, source, former);
    // The right place is not enough: a folder that was emptied and refilled is refused here, and
    // then has to pass as another one.
    if (own != known.end() && !isAlike(*own, SourcePlace::itself)) own = known.end();
    if (own == known.end()) {
        const SourcePlace place = isUnknown ? SourcePlace::same : SourcePlace::another;
        own = std::ranges::find_if(known, [&](const BackupEnd& each) {
            const bool hadItsPlace = each.path == source.path ||
                                     haveOneInCommon(each.places, former) ||
                                     (isUnknown && each.path.starts_with(source.path + u" ("));
            return hadItsPlace && isAlike(each, place);
        });
    }
    if (own == known.end()) return {};
    // Copied first, as erasing ends the life of the element.
    BackupEnd found = *own;
    known.erase(own);
    return found;
}

bool isNamesake(const BackupEnd& known, const BackupEnd& source) {
    if (known.path == source.path) return true;
    const auto isHere = [&](const DiskPlace& place) {
        return std::ranges::count(source.places, place.disk, &DiskPlace::disk) > 0;
    };
    // For "A" on disk E, "A (F)" on disk F is a namesake, but "A (E)" on disk E is not. Without
    // places nothing tells "A (2)" from a folder of that name.
    return known.path.starts_with(source.path + u" (") && !known.places.empty() &&
           std::ranges::none_of(known.places, isHere);
}

BackupEnd apartFrom(const KnownSources& others, BackupEnd source) {
    if (!isTaken(others, source.path)) return source;
    std::u16string path = pathApart(source);
    // Begins at 3, since the path tried before stands for 2.
    for (int number = 3; isTaken(others, path); ++number) path = pathApart(source, number);
    source.path = std::move(path);
    return source;
}

BackupEnd asKnown(const KnownSources& known, const BackupEnd& source) {
    // The present places also serve as the former ones, so an entry at the same path that notes no
    // disk is taken for this source.
    const auto itself = findItself(known, source, source.places);
    return itself == known.end() ? apartFrom(known, source) : *itself;
}

}  // namespace tovan::ferrow
