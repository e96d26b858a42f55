#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/tool_tip.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// The box in which the user chooses the drive to read from, and the button for its tray.
class SourceDrive {
  public:
    using Drive = ComPtr<Ostrel::IDriveQv>;

    /// `window` is asked for the button's tool tip, by TTN_GETDISPINFO.
    SourceDrive(const plugin::TaskHost& host, HWND window);
    ~SourceDrive();
    SourceDrive(const SourceDrive&) = delete;
    SourceDrive& operator=(const SourceDrive&) = delete;

    HWND box() const { return box_; }
    HWND trayButton() const { return button_; }

    /// None when there is no drive.
    Drive drive() const { return driveAt(box_.selected()); }
    /// False for a drive that is not listed.
    bool select(const Drive& drive) const;
    /// The first drive that holds an audio CD; without one the choice stays.
    void selectDefault() const;

    /// For the simulated recorder the user chooses an image instead.
    void EjectOrCloseTray() const;
    void labelButton() const;
    std::u16string trayTip() const;

  private:
    Drive driveAt(int row) const;

    const plugin::TaskHost& host_;
    const ComboBox box_;
    const HWND button_;
    const ToolTip tip_;
};

}  // namespace tovan::brantor
