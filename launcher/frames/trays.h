#pragma once

#include <set>
#include <string>
#include <string_view>

namespace tovan::launcher {

class TaskMgr;

/// The image recorder has none: it finds its blank discs by itself, and what it reads is chosen as
/// a file.
bool hasTray(std::u16string_view drive);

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
