#pragma once

#include "platform/controls/combo_box.h"
#include "plugins/copy/common/engine_objects.h"
#include "plugins/framework/drive_controls.h"

/// The drives that the windows of the three tasks show, and their trays.
namespace tovan::caddeck {

/// None for an empty path, and when the engine has no such drive.
Drive driveAt(std::u16string_view path);
/// Of one of the launcher's drive boxes in which an original is chosen.
Drive selectedDrive(const ComboBox& box);
/// The drive that makes the task's disc. Only the launcher knows it for each task: the box on a
/// page follows the launcher's own, and so shows the choice of whichever task is on the screen.
Drive recorderOf(const TaskHost& host);
/// Names the box in which a drive is chosen with one of text, as it suits that drive.
void nameDriveBox(const TaskHost& host, std::u16string_view label, const Drive& drive, int text);
/// Whether images take the place of discs, for want of drives.
bool hasOnlyImages();
LONG driveCount();

using plugin::TrayButton;
TrayButton::Words trayWords(const TaskHost& host);

/// Calls back whenever a drive comes or goes, or what one holds may have changed.
class DriveWatch {
  public:
    explicit DriveWatch(std::function<void()> changed);

  private:
    void OnChange() { changed_(); }

    const std::function<void()> changed_;
    EventSink<Ostrel::IEngineQvEvents> events_;
};

}  // namespace tovan::caddeck
