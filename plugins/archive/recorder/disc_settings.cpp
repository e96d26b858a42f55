/*
 * Passes choices on to the engine's tasks through their setters: the texts and mastering date of a
 * disc, the file systems and record modes of its kind, and the cache and speeds for recording. No
 * state is kept between calls, and what is not set here stays as the task has it. The backup
 * formats build on the UDF ones and add the CD.
 */
#include "plugins/archive/recorder/disc_settings.h"

#include "plugins/archive/settings.h"
#include "plugins/framework/file_names.h"

namespace tovan::ferrow {

DiscSettings DiscSettings::read(const plugin::PluginHost& host) {
    return {.publisher = host.get(setting::kPublisher),
            .preparer = host.get(setting::kPreparer),
            .application = host.get(setting::kAppID),
            .usesMasteringDate = host.get(setting::kMasterDate)};
}

void DiscSettings::applyTo(Quillet::DataDiscTaskQv& task) const {
    task.put_Publisher(publisher);
    task.put_DataPreparer(preparer);
    task.put_ApplicationID(application);
    task.put_UseMasteringDate(usesMasteringDate);
}

// A semicolon that the first step leaves in is dropped as well, so "A;B" gives "AB_Files.htm". If
// nothing is left of the label, the name is just "_Files.htm".
std::u16string reportFileName(std::u16string_view volumeLabel) {
    std::u16string name = plugin::RemoveInvalidFileNameChars(volumeLabel);
    std::erase(name, u';');
    return name + u"_Files.htm";
}

void applyUdfFormats(Quillet::DataDiscTaskQv& task, RecordModeType mode) {
    task.put_FileSystemHD(kIsoAndJoliet | FST_UDF250);
    task.put_FileSystemBD(kIsoAndJoliet | FST_UDF260);
    task.put_FileSystemDVD(kIsoAndJoliet | FST_UDF102);
    task.put_RecordModeHD(mode);
    task.put_RecordModeBD(mode);
    task.put_RecordModeDVD(mode);
}

void applyBackupFormats(Quillet::DataDiscTaskQv& task) {
    applyUdfFormats(task, kClosedAtOnce);
    // A CD gets no UDF, and applyUdfFormats leaves it alone, so its file system and mode are set
    // here.
    task.put_FileSystemCD(kIsoAndJoliet);
    task.put_RecordModeCD(kClosedAtOnce | RMT_Mode1);
}

void SetRecordSpeeds(const plugin::PluginHost& host, Quillet::RecordDiscTaskQv& task,
                     std::u16string_view driveId) {
    // Used wherever no speed can be read for this drive, and without asking for BD and HD.
    constexpr auto kDrivesChoice = static_cast<LONG>(0x80000000);
    const auto speed = [&](ConfigItemType item) {
        LONG value = 0;
        return SUCCEEDED(host.config().GetConfigItemHubDriveLong(item, driveId, &value))
                   ? value
                   : kDrivesChoice;
    };
    task.put_Burnproof(true);
    // If the setting cannot be read, the task keeps its own cache size.
    if (LONG cache = 0; SUCCEEDED(host.config().GetConfigItemHubLong(CIT_RecordMemCache, &cache))) {
        task.put_CacheSize(cache);
    }
    task.put_SpeedDVD(speed(CIT_RecordSpeedDVD));
    task.put_SpeedCD(speed(CIT_RecordSpeedCD));
    task.put_SpeedBD(kDrivesChoice);
    task.put_SpeedHD(kDrivesChoice);
}

}  // namespace tovan::ferrow
