#include "plugins/archive/backup/known_sources.h"

#include <algorithm>

#include "platform/base/text.h"

namespace tovan::ferrow {
namespace {

/// For a source whose own path another one has.
std::u16string pathApart(const BackupEnd& source) {
    const std::u16string disk = source.places.empty() ? u"2" : fromUtf8(source.places.front().disk);
    return source.path + u" (" + disk + u')';
}

bool haveOneInCommon(const DiskPlaces& some, const DiskPlaces& others) {
    return std::ranges::find_first_of(some, others) != some.end();
}

bool isItself(const BackupEnd& known, const BackupEnd& source, const DiskPlaces& former) {
    if (!known.places.empty()) return haveOneInCommon(known.places, source.places);
    if (source.places.empty()) return known.path == source.path || known.path == pathApart(source);
    // Earlier versions noted only for the backup on which disk it was.
    return known.path == source.path && haveOneInCommon(former, source.places);
}

}  // namespace

std::optional<BackupEnd> takeOwn(KnownSources& known, const BackupEnd& source,
                                 const DiskPlaces& former,
                                 const std::function<bool(const BackupEnd& known)>& isAlike) {
    auto own = std::ranges::find_if(
        known, [&](const BackupEnd& each) { return isItself(each, source, former); });
    if (own == known.end()) {
        own = std::ranges::find_if(known, [&](const BackupEnd& each) {
            const bool hadItsPlace =
                each.path == source.path || haveOneInCommon(each.places, former);
            return hadItsPlace && isAlike(each);
        });
    }
    if (own == known.end()) return {};
    BackupEnd found = std::move(*own);
    known.erase(own);
    return found;
}

BackupEnd apartFrom(const KnownSources& others, BackupEnd source) {
    if (std::ranges::count(others, source.path, &BackupEnd::path)) source.path = pathApart(source);
    return source;
}

BackupEnd asKnown(const KnownSources& known, const BackupEnd& source) {
    const auto itself = std::ranges::find_if(
        known, [&](const BackupEnd& each) { return isItself(each, source, source.places); });
    return itself == known.end() ? apartFrom(known, source) : *itself;
}

}  // namespace tovan::ferrow
