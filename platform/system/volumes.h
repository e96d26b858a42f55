#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"
#include "platform/system/disc_units.h"

/// Drive letters and what stands behind them. "C:" is the root of the machine and disc units follow
/// from "D:" on, each with a letter of its own for good. Further letters come from the machine's
/// settings, one key for each below "SOFTWARE\Tovan\Drives": its name is the letter, its values are
/// "Type" (a DriveType), "Folder" (of the host), "Label" and "CapacityMB".
namespace tovan {

enum DriveType : UINT {
    DRIVE_UNKNOWN = 0,
    DRIVE_NO_ROOT_DIR = 1,
    DRIVE_REMOVABLE = 2,
    DRIVE_FIXED = 3,
    DRIVE_REMOTE = 4,
    DRIVE_CDROM = 5,
    DRIVE_RAMDISK = 6,
};

struct Volume {
    char16_t letter = 0;
    DriveType type = DRIVE_FIXED;
    /// The host's folder that holds its files; empty as long as there are none to read, as in a
    /// drive without a disc.
    std::string folder;
    std::u16string label;
    /// In bytes; 0 when the host's disk sets the limit. Else the files in the folder are added up
    /// whenever somebody asks for the space left.
    std::uint64_t capacity = 0;
    /// The host's device file of a disc unit.
    std::string device;
    /// Of a disc unit that keeps its letter.
    std::optional<DiscUnit> unit;
};

/// By their letters. A disc unit is among them as long as it is plugged in.
std::vector<Volume> volumes();
std::optional<Volume> findVolume(char16_t letter);

/// Adds a volume for as long as the program runs, in place of one with its letter. A volume without
/// a letter gets the next free one from "D:" on. Returns the letter, or 0 when none is left.
char16_t attachVolume(Volume volume);
void detachVolume(char16_t letter);

/// Takes over what has changed in the settings since they were first needed.
void readVolumeSettings();

/// What kind of drive a path lies on. The path itself need not exist, nor need a disc unit be
/// plugged in.
DriveType GetDriveType(std::u16string_view path);

struct KnownUnit {
    std::u16string name;
    /// One that was unplugged is connected again once it has answered: nobody can use it before.
    bool isConnected = false;
};
/// The disc unit that a path lies on, whether it is plugged in or not.
std::optional<KnownUnit> unitOf(std::u16string_view path);
/// Its name, if it is not connected.
std::optional<std::u16string> unpluggedUnit(std::u16string_view path);
/// Whether one was unplugged since the program has started, and is not back.
bool isUnitMissing();
/// For who talks to the units.
void noteAnswerOfUnit(char16_t letter);
/// The name with a number, if units with other letters have it too: people see no letters. It stays
/// the same whichever of them are plugged in.
std::u16string numberedUnit(std::u16string name, char16_t letter);

std::u16string volumeLabel(std::u16string_view path);

struct DiskSpace {
    /// What the user may still write.
    std::uint64_t available = 0;
    std::uint64_t total = 0;
    /// Whether it can hold another file at all, if there is room.
    bool takesFiles = true;
};
/// For a folder or a drive.
std::optional<DiskSpace> GetDiskFreeSpaceEx(std::u16string_view path);
/// Whether what is written to one leaves less room for the other. Both exist.
bool isSameDisk(std::u16string_view path, std::u16string_view other);

}  // namespace tovan
