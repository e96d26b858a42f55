#include "plugins/copy/common/drives.h"

#include "plugins/copy/plugin.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

using Events = Ostrel::IEngineQvEvents;

Drive driveAt(std::u16string_view path) {
    return path.empty() ? nullptr : findDrive(*Plugin::instance().GetEngine(), path);
}

Drive selectedDrive(const ComboBox& box) {
    return plugin::driveInRow(*Plugin::instance().GetEngine(), box, box.selected());
}

Drive recorderOf(const TaskHost& host) {
    return driveAt(host.get(TPST_CurrentPath));
}

void nameDriveBox(const TaskHost& host, std::u16string_view label, const Drive& drive, int text) {
    SetWindowText(host.control(label), plugin::aboutDiscIn(host, drive.get()).ownText(text));
}

bool hasOnlyImages() {
    return plugin::hasOnlyImages(*Plugin::instance().GetEngine());
}

LONG driveCount() {
    return valueOf(Plugin::instance().GetEngine(), &Ostrel::IEngineQv::get_DriveCount);
}

TrayButton::Words trayWords(const TaskHost& host) {
    return {host.skinText(u"copy.tray.estr"), host.ownText(text::kOpenTray),
            host.hubText(hub_text::kTipCloseTray)};
}

DriveWatch::DriveWatch(std::function<void()> changed)
    : changed_(std::move(changed)),
      events_(this, onEvent(Events::OnNewMedia, &DriveWatch::OnChange),
              onEvent(Events::OnNoMedia, &DriveWatch::OnChange),
              onEvent(Events::OnDriveNotAvailable, &DriveWatch::OnChange),
              onEvent(Events::OnRescannedForDrives, &DriveWatch::OnChange)) {
    CheckError(events_.advise(Plugin::instance().GetEngine().get()));
}

}  // namespace tovan::caddeck
