#pragma once

#include <functional>

#include "engine/interfaces/ostrel_lib.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/tool_tip.h"
#include "plugins/framework/task_host.h"

/// What stands behind a task's drive boxes and tray buttons.
namespace tovan::plugin {

/// Of one of the launcher's drive boxes; nothing for a row that is no drive.
std::u16string pathInRow(const ComboBox& box, int row);
ComPtr<Ostrel::IDriveQv> driveInRow(Ostrel::IEngineQv& engine, const ComboBox& box, int row);

/// False when no row has that path.
bool selectPath(const ComboBox& box, std::u16string_view path);

/// Opens and closes the tray of a drive.
class TrayButton {
  public:
    using Drive = ComPtr<Ostrel::IDriveQv>;
    /// For a simulated drive that is read from, the button is there to choose an image.
    enum class Role { source, destination };
    struct Words {
        /// No event tells of a tray that moves while it is empty, so it must fit both ways.
        std::u16string label;
        std::u16string tipToOpen;
        std::u16string tipToClose;
    };

    /// The button's parent is asked for its tool tip, by TTN_GETDISPINFO.
    TrayButton(const TaskHost& host, std::u16string_view xmlId, Role role, Words words,
               std::function<Drive()> drive);
    ~TrayButton();
    TrayButton(const TrayButton&) = delete;
    TrayButton& operator=(const TrayButton&) = delete;

    HWND hwnd() const { return button_; }
    /// Moves the tray. An image is chosen by the task itself, whose own it will be.
    void press() const;
    /// Has it say what it would do now.
    void label() const;
    /// False when the request is about another control.
    bool answer(NMTTDISPINFO& request) const;

  private:
    bool choosesImage() const;
    bool isOpen() const;

    const TaskHost& host_;
    const HWND button_;
    const Role role_;
    const Words words_;
    const std::function<Drive()> drive_;
    const ToolTip tip_;
};

}  // namespace tovan::plugin
