#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "platform/controls/combo_box.h"
#include "plugins/framework/plugin_host.h"

/// What stands behind a task's drive boxes and tray buttons.
namespace tovan::plugin {

/// Of one of the launcher's drive boxes; none for a row that is no drive.
ComPtr<Ostrel::IDriveQv> driveInRow(Ostrel::IEngineQv& engine, const ComboBox& box, int row);

bool isTrayOpen(const ComPtr<Ostrel::IDriveQv>& drive);
void toggleTray(const PluginHost& host, const ComPtr<Ostrel::IDriveQv>& drive);

}  // namespace tovan::plugin
