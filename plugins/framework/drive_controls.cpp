/*
 * Reads paths out of the launcher's drive boxes by window message, finds the engine's drives for
 * them, and runs the button that moves a tray. The button keeps no drive of its own but asks
 * `drive_` whenever it needs one, so a press or a tool tip follows the present choice. The caption
 * and the enabled state change only when the owner calls label().
 */
#include "plugins/framework/drive_controls.h"

#include "engine/interfaces/engine_values.h"
#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "platform/controls/text_on_demand.h"
#include "plugins/framework/controls.h"
#include "plugins/framework/simulated_recorder.h"
#include "plugins/framework/turn.h"

namespace tovan::plugin {

std::u16string pathInRow(const ComboBox& box, int row) {
    // The message carries no size, so the buffer has to have the length that drive_box sets.
    char16_t path[drive_box::kPathBuffer] = {};
    const bool hasPath = SendMessage(box, drive_box::kGetItemPath, static_cast<WPARAM>(row),
                                     reinterpret_cast<LPARAM>(path));
    return hasPath ? path : u"";
}

ComPtr<Ostrel::IDriveQv> driveInRow(Ostrel::IEngineQv& engine, const ComboBox& box, int row) {
    const std::u16string path = pathInRow(box, row);
    return path.empty() ? nullptr : findDrive(engine, std::u16string_view(path));
}

bool selectPath(const ComboBox& box, std::u16string_view path) {
    for (int row = 0; row < box.count(); ++row) {
        // Compares exactly, upper and lower case included, and the first match wins. Rows without
        // a path read as empty, so an empty `path` matches the first of them.
        if (pathInRow(box, row) == path) return box.select(row);
    }
    return false;
}

TrayButton::TrayButton(const TaskHost& host, std::u16string_view xmlId, Role role, Words words,
                       std::function<Drive()> drive)
    : host_(host),
      button_(host.control(xmlId)),
      role_(role),
      words_(std::move(words)),
      drive_(std::move(drive)),
      tip_(ToolTip::create(GetParent(button_))) {
    // With LPSTR_TEXTCALLBACK the tip holds no text: it is asked for when needed, and answer() can
    // go by the state of that moment.
    tip_.addTool(TOOLINFO::of(button_, LPSTR_TEXTCALLBACK, GetParent(button_)));
}

TrayButton::~TrayButton() {
    DestroyWindow(tip_);
}

bool TrayButton::choosesImage() const {
    return role_ == Role::source && isSimulated(drive_().get());
}

bool TrayButton::isOpen() const {
    return valueOf(drive_(), &Ostrel::IDriveQv::get_TrayState) == TST_Open;
}

void TrayButton::press() const {
    // Closes an open one, too. The launcher knows whether another task works with the disc.
    if (const Drive drive = drive_())
        host_.functions().Eject(valueOf(drive, &Ostrel::IDriveQv::get_Path));
}

void TrayButton::label() const {
    SetWindowText(button_,
                  choosesImage() ? host_.hubText(hub_text::kChooseDiscImage) : words_.label);
    EnableWindow(button_, bool(drive_()));
    // The image recorder has no tray, and finds its blank discs by itself.
    if (role_ == Role::destination) setVisible(button_, !isSimulated(drive_().get()));
}

bool TrayButton::answer(NMTTDISPINFO& request) const {
    if (request.idFrom != button_.wparam()) return false;
    const std::u16string user = otherUserOf(host_, drive_().get());
    // The first case that holds decides: a simulated source drive offers the choice of an image
    // even while another task has it, and a held drive names its user whether its tray is open or
    // not.
    request.text = choosesImage()  ? host_.hubText(hub_text::kChooseDiscImage)
                   : !user.empty() ? host_.hubText(hub_text::kDriveHeldBy, user)
                   : isOpen()      ? words_.tipToClose
                                   : words_.tipToOpen;
    return true;
}

}  // namespace tovan::plugin
