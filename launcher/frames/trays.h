#pragma once

#include <set>
#include <string>
#include <string_view>

namespace tovan::launcher {

class TaskMgr;

/// Whether there is anything to move in or out of the drive at that path. The image recorder finds
/// its blank discs by itself, so only an image can be taken out of it.
bool canMoveTray(std::u16string_view drive);

/// Opens and closes the trays of drives for the user, as far as all tasks agree. What keeps a tray
/// where it is, the user is told.
class Trays {
  public:
    explicit Trays(TaskMgr& tasks) : tasks_(tasks) {}

    /// By the drive's path.
    void move(std::u16string_view drive);

  private:
    bool tasksAgree(const std::u16string& drive);

    TaskMgr& tasks_;
    /// A task may ask the user, who may then press the button again.
    std::set<std::u16string> beingAskedAbout_;
};

}  // namespace tovan::launcher
