#include "plugins/audio/convert/source_drive.h"

#include "engine/interfaces/engine_values.h"
#include "platform/controls/text_on_demand.h"
#include "plugins/audio/plugin.h"
#include "plugins/framework/drive_controls.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::brantor {

SourceDrive::SourceDrive(const plugin::TaskHost& host, HWND window)
    : host_(host),
      box_(host.control(u"convertTask.sourcedrive.combobox")),
      button_(host.control(u"convertTask.source.eject.button")),
      tip_(ToolTip::create(window)) {
    tip_.addTool(TOOLINFO::of(button_, LPSTR_TEXTCALLBACK, window));
}

SourceDrive::~SourceDrive() {
    DestroyWindow(tip_);
}

SourceDrive::Drive SourceDrive::driveAt(int row) const {
    return plugin::driveInRow(*Plugin::instance().engine(), box_, row);
}

bool SourceDrive::select(const Drive& drive) const {
    for (int row = 0; row < box_.count(); ++row) {
        if (driveAt(row) == drive) return box_.select(row);
    }
    return false;
}

void SourceDrive::selectDefault() const {
    std::u16string lowest;
    for (int row = 0; row < box_.count(); ++row) {
        const Drive each = driveAt(row);
        const std::u16string path = valueOf(each, &Ostrel::IDriveQv::get_Path).str();
        const MediaLogicalType type = valueOf(discIn(each), &Ostrel::IDiscQv::get_LogicalType);
        if ((type == MLT_Audio || type == MLT_CDExtra) && (lowest.empty() || path < lowest)) {
            lowest = path;
            box_.select(row);
        }
    }
}

void SourceDrive::EjectOrCloseTray() const {
    const Drive chosen = drive();
    if (!plugin::chooseDiscImage(host_, chosen.get())) plugin::toggleTray(host_, chosen);
}

void SourceDrive::labelButton() const {
    SetWindowText(button_, plugin::isSimulated(drive().get())
                               ? host_.hubText(hub_text::kChooseDiscImage)
                               : host_.skinText(u"convertTask.tray.estr"));
    EnableWindow(button_, bool(drive()));
}

std::u16string SourceDrive::trayTip() const {
    if (plugin::isSimulated(drive().get())) return host_.hubText(hub_text::kChooseDiscImage);
    return host_.skinText(plugin::isTrayOpen(drive()) ? u"convertTask.closedrivetray.estr"
                                                      : u"convertTask.ejectdrivetray.estr");
}

}  // namespace tovan::brantor
