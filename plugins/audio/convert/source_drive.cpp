/*
 * Keeps the choice of the drive to read from in the rows of a combo box. The class stores no
 * drive, so each question looks up the selected row again with the engine. The default is found by
 * looking at the disc in each listed drive that is not simulated, and its row is then selected.
 * The tray button asks for the drive through a callback, so it follows the box.
 */
#include "plugins/audio/convert/source_drive.h"

#include "engine/interfaces/engine_values.h"
#include "plugins/audio/plugin.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::brantor {

// The box has to come first, here and in the class, because the image field is built with it.
SourceDrive::SourceDrive(const plugin::TaskHost& host)
    : box_(host.control(u"convertTask.sourcedrive.combobox")),
      image_(host, u"convertTask.source.image.edit", box_),
      tray_(host, u"convertTask.source.eject.button", plugin::TrayButton::Role::source,
            {host.skinText(u"convertTask.tray.estr"),
             host.skinText(u"convertTask.ejectdrivetray.estr"),
             host.skinText(u"convertTask.closedrivetray.estr")},
            [this] { return GetSourceDrive(); }) {}

SourceDrive::Drive SourceDrive::driveAt(int row) const {
    return plugin::driveInRow(*Plugin::instance().engine(), box_, row);
}

bool SourceDrive::select(const Drive& drive) const {
    return plugin::selectPath(box_, valueOf(drive, &Ostrel::IDriveQv::get_Path));
}

void SourceDrive::selectDefault() const {
    if (const int row = FindDefaultSourceDrive(); row >= 0) box_.select(row);
}

void SourceDrive::showImage(std::u16string_view path) {
    image_.show(plugin::hasOnlyImages(*Plugin::instance().engine()), path);
}

// Paths are compared as text, not rows: with audio discs in E: and D:, the one in D: wins even if
// it is listed later.
int SourceDrive::FindDefaultSourceDrive() const {
    int found = -1;
    std::u16string lowest;
    for (int row = 0; row < box_.count(); ++row) {
        const Drive each = driveAt(row);
        // What is in there is another page's image.
        if (plugin::isSimulated(each.get())) continue;
        const std::u16string path = valueOf(each, &Ostrel::IDriveQv::get_Path).str();
        const MediaLogicalType type = valueOf(discIn(each), &Ostrel::IDiscQv::get_LogicalType);
        if ((type == MLT_Audio || type == MLT_CDExtra) && (lowest.empty() || path < lowest)) {
            lowest = path;
            found = row;
        }
    }
    return found;
}

}  // namespace tovan::brantor
