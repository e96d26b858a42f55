/*
 * Judges a search that found nothing by its circumstances. The checks are in order of rank: a
 * future date fails even where older files exist.
 */
#include "plugins/archive/backup/empty_search.h"

#include <algorithm>

namespace tovan::ferrow {

EmptySearch::End EmptySearch::end() const {
    if (isDateInFuture) return End::failure;
    if (!olderKinds.empty()) return End::nothingNew;
    // Older files outrank both flags, which count only without any.
    return hasLeftOut || isUnattended ? End::failure : End::offersHelp;
}

std::vector<std::u16string> EmptySearch::absentKinds() const {
    std::vector<std::u16string> absent = kinds;
    std::erase_if(absent,
                  [&](const auto& kind) { return std::ranges::count(olderKinds, kind) > 0; });
    return absent;
}

}  // namespace tovan::ferrow
