#include "plugins/archive/backup/backup_end.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan::ferrow {

std::u16string BackupEnd::today(ChosenBy by) const {
    using Holder = MountedDisks::Holder;
    if (places.empty()) return path;
    const MountedDisks now;
    const auto [holder, disk] = now.holderOf(toHostPath(path));
    const bool isOwnDisk = std::ranges::count(places, disk, &DiskPlace::disk) > 0;
    const bool isMeant =
        holder == Holder::owner || (holder == Holder::anyDisk && by == ChosenBy::itsUserNow);
    if (isOwnDisk || isMeant) return path;
    for (const DiskPlace& place : places) {
        if (const std::string found = now.pathOf(place); !found.empty()) return fromHostPath(found);
    }
    return path;
}

bool BackupEnd::isSameAs(const BackupEnd& other) const {
    if (places.empty() || other.places.empty()) return path == other.path;
    return std::ranges::find_first_of(places, other.places) != places.end();
}

std::u16string BackupEnd::text() const {
    return places.empty() ? path : path + u'<' + toText(places.front());
}

BackupEnd BackupEnd::fromText(std::u16string_view text) {
    const std::size_t end = std::min(text.find(u'<'), text.size());
    BackupEnd known{.path = std::u16string(text.substr(0, end))};
    if (end < text.size()) known.places.push_back(diskPlaceIn(text.substr(end + 1)));
    return known;
}

}  // namespace tovan::ferrow
