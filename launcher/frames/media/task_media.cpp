#include "launcher/frames/media/task_media.h"

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_catalog.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/frame_strings.h"
#include "launcher/frames/media/drive_media.h"
#include "launcher/frames/media/folder_space.h"
#include "launcher/frames/media/media_texts.h"
#include "launcher/frames/run_status.h"
#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "platform/system/volumes.h"

namespace tovan::launcher {

namespace {

/// 0 for any other kind of drive.
int hardDiskName(std::u16string_view path) {
    switch (path.empty() ? DRIVE_UNKNOWN : GetDriveType(path)) {
        case DRIVE_FIXED:
            return text::kOnThisComputer;
        case DRIVE_REMOTE:
            return text::kNetworkDrive;
        case DRIVE_REMOVABLE:
            return text::kRemovableDrive;
        default:
            return 0;
    }
}

/// Whole seconds hide whether the last one fits, so a task may tell the size of its sound as well.
std::int64_t usedKilobytes(const HubTaskUI& task) {
    const LONG kilobytes = task.GetLong(TPLT_UsedKB);
    return kilobytes > 0 ? kilobytes
                         : std::int64_t{task.GetLong(TPLT_UsedTime)} * kKilobytesPerSecond;
}

ProjectSize projectSize(const HubTaskUI& task) {
    return {.style = task.GetLong(TPLT_BitbudgetStyle, BBST_Default),
            .kilobytes = usedKilobytes(task),
            .discs = {task.GetLong(TPLT_SpanCountCD), task.GetLong(TPLT_SpanCountDVD),
                      task.GetLong(TPLT_SpanCountDVD9), task.GetLong(TPLT_SpanCountBD),
                      task.GetLong(TPLT_SpanCountHD)}};
}

MediaLines progressLines(const HubProgressPane& pane) {
    if (pane.hasFlag(PSFT_DontShowStatusText) || pane.coversTask()) return {};
    return {.info = activityText(pane)};
}

/// A stick has a folder of this computer, but no place on it.
std::u16string diskName(std::u16string_view path) {
    const std::string folder = toHostPath(path);
    if (isPlaceOfDisks(folder)) {
        const std::string disk = diskOfFolder(folder);
        return FormatMessage(
            LoadResString(text::kRemovableDrive),
            {isPlaceOfDisks(disk) ? shownName(fromHostPath(disk)) : shownPath(path)});
    }
    const std::u16string root = std::u16string(path.substr(0, path.find(u'\\'))) + u'\\';
    return FormatMessage(LoadResString(hardDiskName(path)), {shownPath(root)});
}

MediaLines hardDiskLines(std::u16string_view path, FolderSpace& disk) {
    const auto space = disk.at(path);
    return {diskName(path), space ? hardDiskText(*space) : u""};
}

/// The engine tells nothing of a drive that it cannot open, and may not even list it.
bool isForbidden(std::u16string_view path) {
    return path.empty() ? std::ranges::any_of(volumes(), isDeviceForbidden)
                        : isDriveForbidden(path);
}

/// Another task works with the drive, and its disc is no longer what the engine has told of it.
/// Where a new image will be made, that does not matter.
std::optional<std::u16string> heldText(const HubTaskUI& task, std::u16string_view path,
                                       const DriveMedia& drives) {
    const auto user = task.otherUserOf(path);
    if (!user || newDiscFor(projectSize(task), drives.at(path).facts, drives.usualSizes()))
        return std::nullopt;
    return FormatMessage(LoadResString(text::kDriveHeldBy), {*user});
}

/// What the project takes of the disc there. An image that its last run has failed to make is not
/// there, and takes nothing.
Capacity capacityAt(const HubTaskUI& task, const DriveFacts& drive, const UsualSizes& usual) {
    const ProjectSize project = projectSize(task);
    const Capacity planned = capacityFor(project, drive, usual);
    const bool isMissing = task.outcome() == Outcome::failed && newDiscFor(project, drive, usual);
    return isMissing && !planned.isOverfull() ? Capacity() : planned;
}

}  // namespace

bool isOnHardDisk(std::u16string_view path) {
    return hardDiskName(path) != 0;
}

void RefreshTaskMedia(HubTaskUI& task, const DriveMedia& drives) {
    const UsualSizes usual = drives.usualSizes();
    for (const auto& [path, drive] : drives.drives()) {
        const bool isHeld = heldText(task, path, drives).has_value();
        task.setCapacity(path, isHeld ? Capacity() : capacityAt(task, drive.facts, usual));
    }
}

void RefreshAllTaskMedia(TaskMgr& tasks, const DriveMedia& drives) {
    for (const auto& [id, record] : tasks.catalog().records()) {
        RefreshTaskMedia(*tasks.GetTaskUI(id), drives);
    }
}

MediaLines mediaLines(const HubTaskUI& task, std::u16string_view path, const DriveMedia& drives,
                      FolderSpace& disk) {
    // Also in place of a task's own lines, whose room the progress takes.
    if (task.progressPane().isShown()) return progressLines(task.progressPane());
    if ((projectSize(task).style & BBST_ModeMask) == BBST_Custom) {
        return {task.GetString(TPST_CustomBitbudgetTitle),
                task.GetString(TPST_CustomBitbudgetText)};
    }
    if (isOnHardDisk(path)) return hardDiskLines(path, disk);
    if (unpluggedUnit(path))
        return {LoadResString(hub_text::kDriveUnplugged),
                LoadResString(hub_text::kDriveUnpluggedAdvice)};
    if ((path.empty() || IsCdRomPath(path)) && isForbidden(path)) {
        return {LoadResString(hub_text::kDriveForbidden),
                LoadResString(hub_text::kDriveForbiddenAdvice)};
    }
    if (const auto held = heldText(task, path, drives)) return {.info = *held};
    const DriveMedia::Drive& drive = drives.at(path);
    if (drive.lastEvent == DriveMedia::Event::notAvailable) return {.info = drive.text};
    const auto blank = newDiscFor(projectSize(task), drive.facts, drives.usualSizes());
    // The task's text is that for an empty drive. What is in does not matter to a new image.
    if (!blank && drive.lastEvent == DriveMedia::Event::reading)
        return {LoadResString(text::kReadingDisc)};
    // Below "Your disc is ready", a request for a disc would read as a failure.
    if (!blank && task.completePane().isShown()) {
        const bool ejected = drive.facts.disc.type == MLT_NoMedia;
        return {ejected ? LoadResString(text::kDiscEjected) : drive.text};
    }
    const Capacity capacity = task.capacityAt(path);
    return {blank ? blank->description : drive.text, capacity.text, capacity.isOverfull()};
}

}  // namespace tovan::launcher
