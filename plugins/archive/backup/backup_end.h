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
    /// Who may mean the disk that has its path now, rather than its own.
    enum class ChosenBy { itsUserNow, schedule };

    /// Its path today, for which no disk is asked. It stays the chosen one as long as that leads to
    /// one of its disks or to what somebody wants there, and when none of its disks is connected.
    std::u16string today(ChosenBy by) const;
    /// Disks tell that. Where nobody knows one of them, the path does.
    bool isSameAs(const BackupEnd& other) const;

    /// For the settings: "C:\media\ann\STICK\Photos<0FA1-22D0/Photos/".
    std::u16string text() const;
    static BackupEnd fromText(std::u16string_view text);

    /// As it was chosen. Its copies are known by that for good.
    std::u16string path;
    /// Where it was on disks that can be unplugged.
    DiskPlaces places;
    /// Where its user lets the present run have it, on whatever disk that is.
    std::optional<DiskPlace> agreed{};
};

struct BackupEnds {
    BackupEnd source;
    BackupEnd destination;
};

/// Who has chosen either.
struct EndsChosenBy {
    BackupEnd::ChosenBy source = BackupEnd::ChosenBy::schedule;
    BackupEnd::ChosenBy destination = BackupEnd::ChosenBy::schedule;
};

}  // namespace tovan::ferrow
