/*
 * Reaches the engine's drives for the task windows, and ties a button and a callback to them.
 * TrayButton keeps no drive: it calls drive_ anew for each press, label and tool tip, and so
 * follows whatever is selected at that moment. DriveWatch subscribes to four engine events and
 * turns each into the same callback, which has to find out for itself what changed.
 */
#include "plugins/copy/common/controls.h"

#include "platform/controls/text_on_demand.h"
#include "plugins/copy/plugin.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/drive_controls.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

using Events = Ostrel::IEngineQvEvents;

Drive driveAt(std::u16string_view path) {
    return path.empty() ? nullptr : findDrive(*Plugin::instance().GetEngine(), path);
}

Drive selectedDrive(const ComboBox& box) {
    return plugin::driveInRow(*Plugin::instance().GetEngine(), box, box.selected());
}

LONG driveCount() {
    return valueOf(Plugin::instance().GetEngine(), &Ostrel::IEngineQv::get_DriveCount);
}

LONG recorderCount() {
    return valueOf(Plugin::instance().GetEngine(), &Ostrel::IEngineQv::get_RecorderCount);
}

void setVisible(HWND control, bool visible) {
    // Shown without activation, so that a control that appears does not take the user away from
    // another window.
    ShowWindow(control, visible ? Show::noActivate : Show::hide);
}

TrayButton::TrayButton(const TaskHost& host, std::u16string_view xmlId, Role role,
                       std::function<Drive()> drive)
    : host_(host),
      button_(host.control(xmlId)),
      role_(role),
      drive_(std::move(drive)),
      tip_(ToolTip::create(GetParent(button_))) {
    // With LPSTR_TEXTCALLBACK the tip holds no text but asks each time, so answer() can tell of a
    // tray that has moved since.
    tip_.addTool(TOOLINFO::of(button_, LPSTR_TEXTCALLBACK, GetParent(button_)));
}

TrayButton::~TrayButton() {
    DestroyWindow(tip_);
}

bool TrayButton::choosesImage() const {
    // As a destination, a simulated drive has its tray toggled like a real one.
    return role_ == Role::source && plugin::isSimulated(drive_().get());
}

void TrayButton::press() const {
    if (choosesImage()) {
        plugin::chooseDiscImage(host_, drive_().get());
    } else {
        plugin::toggleTray(host_, drive_());
    }
}

std::u16string TrayButton::action() const {
    if (choosesImage()) return host_.hubText(hub_text::kChooseDiscImage);
    return plugin::isTrayOpen(drive_()) ? host_.hubText(hub_text::kTipCloseTray)
                                        : host_.ownText(text::kOpenTray);
}

void TrayButton::label() const {
    // No event tells of a tray that moves while it is empty, so the label fits both ways.
    SetWindowText(button_, choosesImage() ? action() : host_.skinText(u"copy.tray.estr"));
}

bool TrayButton::answer(NMTTDISPINFO& request) const {
    // The request carries the button's window handle as its ID, which tells several tray buttons
    // under one parent apart.
    if (request.idFrom != button_.wparam()) return false;
    request.text = action();
    return true;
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
