#include "plugins/archive/backup/backup_end.h"

#include <algorithm>
#include <filesystem>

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

std::u16string toText(const DiskPlace& place) {
    return fromUtf8(place.disk) + lastingName(place.path);
}

DiskPlace diskPlaceIn(std::u16string_view text) {
    const std::size_t end = std::min(text.find(u'/'), text.size());
    std::string path;
    for (const std::u16string_view name : split(text.substr(end), u"/"))
        path += '/' + toHostName(name);
    return {toUtf8(text.substr(0, end)), path.empty() ? "/" : path};
}

std::u16string lastingName(std::string_view hostPath) {
    std::u16string name;
    for (const auto& part : std::filesystem::path(hostPath).relative_path())
        name += u'/' + fromHostName(part.native());
    return name + u'/';
}

}  // namespace tovan::ferrow
