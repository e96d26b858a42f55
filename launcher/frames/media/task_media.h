#pragma once

#include <string>

namespace tovan::launcher {

class DriveMedia;
class FolderSpace;
class HubTaskUI;
class TaskMgr;

/// On a fixed, removable or remote drive.
bool isOnHardDisk(std::u16string_view path);

/// Stores a text and a percentage in the task for every drive, so that they are ready whichever it
/// records to.
void RefreshTaskMedia(HubTaskUI& task, const DriveMedia& drives);
void RefreshAllTaskMedia(TaskMgr& tasks, const DriveMedia& drives);

/// The two texts of the media area.
struct MediaLines {
    std::u16string status;
    std::u16string info;
    /// The info tells by how much the project is too large.
    bool isOverfull = false;
};
/// For a task whose destination is that path; it may be empty.
MediaLines mediaLines(const HubTaskUI& task, std::u16string_view path, const DriveMedia& drives,
                      FolderSpace& disk);

}  // namespace tovan::launcher
