#pragma once

#include "platform/controls/combo_box.h"
#include "platform/controls/tool_tip.h"
#include "plugins/copy/common/engine_objects.h"

/// What the windows of the three tasks have in common.
namespace tovan::caddeck {

/// None for an empty path, and when the engine has no such drive.
Drive driveAt(std::u16string_view path);
/// Of one of the launcher's drive boxes.
Drive selectedDrive(const ComboBox& box);
LONG driveCount();
LONG recorderCount();

void setVisible(HWND control, bool visible);

/// Opens and closes the tray of a drive.
class TrayButton {
  public:
    /// For a simulated drive that is read from, the user chooses an image instead.
    enum class Role { source, destination };

    /// The button's parent is asked for its tool tip, by TTN_GETDISPINFO.
    TrayButton(const TaskHost& host, std::u16string_view xmlId, Role role,
               std::function<Drive()> drive);
    ~TrayButton();
    TrayButton(const TrayButton&) = delete;
    TrayButton& operator=(const TrayButton&) = delete;

    HWND hwnd() const { return button_; }
    void press() const;
    /// Has it say what it would do now.
    void label() const;
    /// False when the request is about another control.
    bool answer(NMTTDISPINFO& request) const;

  private:
    bool choosesImage() const;
    std::u16string action() const;

    const TaskHost& host_;
    const HWND button_;
    const Role role_;
    const std::function<Drive()> drive_;
    const ToolTip tip_;
};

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
