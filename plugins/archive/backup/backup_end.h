#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/system/disk_places.h"

namespace tovan::ferrow {

using DiskPlaces = std::vector<DiskPlace>;

/// One end of a backup, wherever its disk is mounted.
struct BackupEnd {
    /// Its path today, for which no disk is asked. It stays the chosen one as long as that leads to
    /// one of its disks or to what somebody wants there, and when none of its disks is connected.
    std::u16string today() const;
    /// On one of these it has to be; without any, every disk will do.
    DiskPlaces expected() const;
    /// Disks tell that. Where nobody knows one of them, the path does.
    bool isSameAs(const BackupEnd& other) const;

    /// For the settings: "C:\media\ann\STICK\Photos<0FA1-22D0/Photos/".
    std::u16string text() const;
    static BackupEnd fromText(std::u16string_view text);

    /// As it was chosen. Its copies are known by that for good.
    std::u16string path;
    /// Where it was on disks that can be unplugged. Without a disk, it is a folder of the system of
    /// which the path is not that by which its copies are known.
    DiskPlaces places;
    /// Where its user lets the present run have it, on whatever disk that is.
    std::optional<DiskPlace> agreed{};
    /// Where its user has chosen it since: they mean that disk, whatever others have had its path.
    std::optional<DiskPlace> chosen{};
};

struct BackupEnds {
    BackupEnd source;
    BackupEnd destination;
};

/// Where a folder is at the moment of its choice. Without a disk, whatever has its path is meant.
DiskPlace placeOfChoice(std::u16string_view path);

/// The choices that no schedule has yet. An end without one is on the disks that are remembered for
/// its backup.
struct ChosenPlaces {
    /// For the settings, which are read when another disk may have the path: "|0FA1-22D0/Photos/".
    std::u16string text() const;
    static ChosenPlaces fromText(std::u16string_view text);

    std::optional<DiskPlace> source{};
    std::optional<DiskPlace> destination{};
};

}  // namespace tovan::ferrow
