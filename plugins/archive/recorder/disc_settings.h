#pragma once

#include "engine/interfaces/quillet_lib.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::ferrow {

/// What the kinds of disc are taken to hold.
inline constexpr LONG kKilobytesOfCD = 716'800;
inline constexpr LONG kKilobytesOfDVD = 4'505'600;
inline constexpr LONG kKilobytesOfDVD9 = 8'499'200;
inline constexpr LONG kKilobytesOfHD = 14'108'672;
inline constexpr LONG kKilobytesOfBD = 24'431'616;

inline constexpr FileSystemTypeQv kIsoAndJoliet = FST_ISO9660L2Relaxed | FST_Joliet;
inline constexpr RecordModeType kClosedAtOnce = RMT_DiscAtOnce | RMT_CloseDisc;

/// What the user has said about every data disc.
struct DiscSettings {
    static DiscSettings read(const plugin::PluginHost& host);
    void applyTo(Quillet::DataDiscTaskQv& task) const;

    std::u16string publisher;
    std::u16string preparer;
    std::u16string application;
    bool usesMasteringDate = false;
};

/// "240306_1405_Files.htm"
std::u16string reportFileName(std::u16string_view volumeLabel);
/// For DVD, HD DVD and Blu-ray: that mode, and the UDF version of each beside ISO 9660 and Joliet.
void applyUdfFormats(Quillet::DataDiscTaskQv& task, RecordModeType mode);
/// Closed discs that every system reads.
void applyBackupFormats(Quillet::DataDiscTaskQv& task);
/// The launcher's cache size, and its speeds for that drive.
void SetRecordSpeeds(const plugin::PluginHost& host, Quillet::RecordDiscTaskQv& task,
                     std::u16string_view driveId);

}  // namespace tovan::ferrow
