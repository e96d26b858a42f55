#include "plugins/archive/backup/used_folders.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "engine/interfaces/quillet_lib.h"
#include "platform/base/text.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/backup/destination.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {
namespace {

/// "first>second|first>second|": the suite's paths have neither character.
using PairSetting = plugin::Setting<std::u16string>;
using Pairs = std::multimap<std::u16string, std::u16string>;

/// A folder, and the mount point of its disk.
const PairSetting kFolderDisks{u"BackupFolderDisks"};
/// A destination, and a source that goes there.
const PairSetting kDestinationSources{u"BackupDestinationSources"};
/// A backup's id, and the recorder to which it goes.
const PairSetting kBackupRecorders{u"BackupRecorders"};

bool usesAnyway(const plugin::TaskHost& host, std::u16string_view warning) {
    return host.messageBox(
               warning, MB_YESNO | MB_ICONWARNING,
               {host.ownText(text::kVerbUseAnyway), host.hubText(hub_text::kVerbCancel)}) == IDYES;
}

Pairs load(const plugin::TaskHost& host, const PairSetting& setting) {
    Pairs pairs;
    const std::u16string stored = host.get(setting);
    for (const std::u16string_view entry : split(stored, u"|")) {
        if (const auto both = split(entry, u">"); both.size() == 2) pairs.emplace(both[0], both[1]);
    }
    return pairs;
}

void store(const plugin::TaskHost& host, const PairSetting& setting, const Pairs& pairs) {
    std::u16string stored;
    for (const auto& [first, second] : pairs) stored += first + u'>' + second + u'|';
    if (stored != host.get(setting)) host.set(setting, stored);
}

/// The same under whatever letter the disk appears.
std::u16string lastingName(std::string_view hostPath) {
    std::u16string name;
    for (const auto& part : std::filesystem::path(hostPath).relative_path())
        name += u'/' + fromHostName(part.native());
    return name + u'/';
}

std::u16string diskOf(std::u16string_view folder) {
    return lastingName(mountPointOf(findHostPath(folder)));
}

}  // namespace

bool UsedFolders::isConnected(std::u16string_view folder) const {
    return isFolder(folder) && !awaitsMount(findHostPath(folder)) && !hasLeftItsDisk(folder);
}

/// A disk that has been mounted on it since is no loss.
bool UsedFolders::hasLeftItsDisk(std::u16string_view folder) const {
    const Pairs disks = load(host_, kFolderDisks);
    const auto known = disks.find(std::u16string(folder));
    return known != disks.end() && !diskOf(folder).starts_with(known->second);
}

void UsedFolders::noteDisk(std::u16string_view folder) const {
    if (plugin::IsOpticalDrive(folder)) return;
    Pairs disks = load(host_, kFolderDisks);
    disks.erase(std::u16string(folder));
    disks.emplace(folder, diskOf(folder));
    store(host_, kFolderDisks, disks);
}

void UsedFolders::noteRecorder(LONG backup, std::u16string_view destination) const {
    // Saving a schedule again while its recorder is away does not make a folder of that.
    if (lacksRecorder(backup, destination) && !isFolder(destination)) return;
    Pairs recorders = load(host_, kBackupRecorders);
    const std::u16string id = format(u"%d", backup);
    recorders.erase(id);
    if (plugin::IsOpticalDrive(destination)) recorders.emplace(id, destination);
    store(host_, kBackupRecorders, recorders);
}

bool UsedFolders::lacksRecorder(LONG backup, std::u16string_view destination) const {
    const Pairs recorders = load(host_, kBackupRecorders);
    const auto known = recorders.find(format(u"%d", backup));
    return known != recorders.end() && known->second == destination &&
           !plugin::IsOpticalDrive(destination);
}

bool UsedFolders::confirm(const BackupRecord& record) const {
    confirmDisk(record.source);
    confirmDisk(record.destination);
    return confirmSharing(record);
}

void UsedFolders::confirmDisk(std::u16string_view folder) const {
    if (!isFolder(folder) || awaitsMount(findHostPath(folder))) return;
    if (!hasLeftItsDisk(folder) ||
        usesAnyway(host_, host_.ownText(text::kAskOtherDisk, shownPath(folder)))) {
        noteDisk(folder);
    }
}

/// Unless whole paths are kept, the files of all sources land in the same folders.
bool UsedFolders::confirmSharing(const BackupRecord& record) const {
    if (plugin::IsOpticalDrive(record.destination) || !isConnected(record.destination) ||
        DestinationInsideSource(record) ||
        host_.get(setting::kArchiveFileOption) == SFT_KeepPathStructure) {
        return true;
    }
    Pairs sources = load(host_, kDestinationSources);
    const Pairs::value_type wanted{lastingName(resolvedPath(record.destination)), record.source};
    const auto [other, end] = sources.equal_range(wanted.first);
    if (std::find(other, end, wanted) != end) return true;
    if (other != end &&
        !usesAnyway(host_, host_.ownText(text::kAskShareDestination, shownPath(record.destination),
                                         shownPath(other->second)))) {
        return false;
    }
    sources.insert(wanted);
    store(host_, kDestinationSources, sources);
    return true;
}

}  // namespace tovan::ferrow
