/*
 * Finds where the folder of a backup is now, even if its disk is mounted under another path than
 * at the time of the choice, and turns ends and choices into text for the settings and back. A
 * later choice by the user counts before the remembered places. Wherever no disk can be told, the
 * path has to do.
 */
#include "plugins/archive/backup/backup_end.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan::ferrow {
namespace {

/// None for what no disk tells from others.
DiskPlaces asPlaces(const DiskPlace& place) {
    return place.disk.empty() ? DiskPlaces() : DiskPlaces{place};
}

}  // namespace

std::u16string BackupEnd::today() const {
    using Holder = MountedDisks::Holder;
    const DiskPlaces own = chosen ? asPlaces(*chosen) : places;
    if (own.empty()) return path;
    // Only a remembered system folder gets here, as asPlaces has dropped a choice without a disk.
    if (own.front().disk.empty()) return fromHostPath(own.front().path);
    const MountedDisks now;
    const auto [holder, disk] = now.holderOf(toHostPath(path));
    const bool isOwnDisk = std::ranges::count(own, disk, &DiskPlace::disk) > 0;
    if (isOwnDisk || holder == Holder::owner) return path;
    // The order of the places decides: the first one that is mounted wins.
    for (const DiskPlace& place : own) {
        if (const std::string found = now.pathOf(place); !found.empty()) return fromHostPath(found);
    }
    return path;
}

DiskPlaces BackupEnd::expected() const {
    return places.empty() && chosen ? asPlaces(*chosen) : places;
}

bool BackupEnd::isSameAs(const BackupEnd& other) const {
    if (places.empty() || other.places.empty()) return path == other.path;
    return std::ranges::find_first_of(places, other.places) != places.end();
}

std::u16string BackupEnd::text() const {
    // Only the first place is written, so an end that is read back has one at most.
    return places.empty() ? path : path + u'<' + toText(places.front());
}

BackupEnd BackupEnd::fromText(std::u16string_view text) {
    // No Windows path can contain this sign. Text without it is all path and gives no place.
    const std::size_t end = std::min(text.find(u'<'), text.size());
    BackupEnd known{.path = std::u16string(text.substr(0, end))};
    if (end < text.size()) known.places.push_back(diskPlaceIn(text.substr(end + 1)));
    return known;
}

DiskPlace placeOfChoice(std::u16string_view path) {
    const std::string host = toHostPath(path);
    return host.empty() ? DiskPlace() : MountedDisks().placeOf(host);
}

std::u16string ChosenPlaces::text() const {
    const auto textOf = [](const std::optional<DiskPlace>& place) {
        return place && !place->disk.empty() ? toText(*place) : std::u16string();
    };
    return textOf(source) + u'|' + textOf(destination);
}

ChosenPlaces ChosenPlaces::fromText(std::u16string_view text) {
    const auto placeIn = [](std::u16string_view place) {
        return place.empty() ? std::nullopt : std::optional(diskPlaceIn(place));
    };
    const std::size_t end = std::min(text.find(u'|'), text.size());
    // Without a bar, end + 1 would lie behind the text and substr would throw. The limit makes the
    // second half empty, which means no choice.
    return {placeIn(text.substr(0, end)), placeIn(text.substr(std::min(end + 1, text.size())))};
}

}  // namespace tovan::ferrow
