#include "plugins/framework/drive_controls.h"

#include "engine/interfaces/engine_values.h"
#include "launcher/hubapi/interfaces/drive_box_messages.h"

namespace tovan::plugin {

ComPtr<Ostrel::IDriveQv> driveInRow(Ostrel::IEngineQv& engine, const ComboBox& box, int row) {
    char16_t path[drive_box::kPathBuffer] = {};
    const bool hasPath = SendMessage(box, drive_box::kGetItemPath, static_cast<WPARAM>(row),
                                     reinterpret_cast<LPARAM>(path));
    return hasPath ? findDrive(engine, std::u16string_view(path)) : nullptr;
}

bool isTrayOpen(const ComPtr<Ostrel::IDriveQv>& drive) {
    return valueOf(drive, &Ostrel::IDriveQv::get_TrayState) == TST_Open;
}

void toggleTray(const PluginHost& host, const ComPtr<Ostrel::IDriveQv>& drive) {
    if (isTrayOpen(drive)) {
        drive->Close(false);
    } else if (drive) {
        host.functions().Eject(valueOf(drive, &Ostrel::IDriveQv::get_Path));
    }
}

}  // namespace tovan::plugin
