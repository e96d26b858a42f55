#pragma once

#include "engine/interfaces/quillet_lib.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::ferrow {

/// What the user has said about every data disc.
struct DiscSettings {
    static DiscSettings read(const plugin::PluginHost& host);
    void applyTo(Quillet::DataDiscTaskQv& task) const;

    std::u16string publisher;
    std::u16string preparer;
    std::u16string application;
    bool usesMasteringDate = false;
    StartDiscTaskType startType = SDTT_Write;
};

/// "240306_1405_Files.htm"
std::u16string reportFileName(std::u16string_view volumeLabel);
/// Closed discs that every system reads.
void applyBackupFormats(Quillet::DataDiscTaskQv& task);
/// The launcher's cache size, and its speeds for that drive.
void SetRecordSpeeds(const plugin::PluginHost& host, Quillet::RecordDiscTaskQv& task,
                     std::u16string_view driveId);

}  // namespace tovan::ferrow
