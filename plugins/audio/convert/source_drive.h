#pragma once

#include "plugins/framework/drive_controls.h"
#include "plugins/framework/image_field.h"

namespace tovan::brantor {

/// The box in which the user chooses the drive to read from, or the path of the image where there
/// are no drives; and the button for the tray, or for another image.
class SourceDrive {
  public:
    using Drive = ComPtr<Ostrel::IDriveQv>;

    explicit SourceDrive(const plugin::TaskHost& host);

    HWND box() const { return box_; }
    const plugin::TrayButton& tray() const { return tray_; }

    /// None when there is no drive.
    Drive GetSourceDrive() const { return driveAt(box_.selected()); }
    /// False for a drive that is not listed.
    bool select(const Drive& drive) const;
    /// The first drive that holds an audio CD; without one the choice stays.
    void selectDefault() const;

    /// The path of the chosen one, if any.
    void showImage(std::u16string_view path);

  private:
    Drive driveAt(int row) const;
    /// Its row; -1 for none.
    int FindDefaultSourceDrive() const;

    const ComboBox box_;
    plugin::ImageField image_;
    const plugin::TrayButton tray_;
};

}  // namespace tovan::brantor
