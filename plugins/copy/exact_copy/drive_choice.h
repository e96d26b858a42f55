#pragma once

#include "plugins/copy/common/disc_summary.h"
#include "plugins/copy/common/drives.h"
#include "plugins/framework/image_field.h"

namespace tovan::caddeck {

/// The controls in which the user chooses the two drives, in the full window and in the mini one.
class DriveChoice {
  public:
    explicit DriveChoice(const TaskHost& host);

    Drive source() const { return selectedDrive(shown().source); }
    Drive recorder() const { return recorderOf(host_); }
    /// Whether the drive of the original makes the copy, too. It may be unplugged.
    bool isOneDrive() const;
    const TrayButton& sourceTray() const { return sourceTray_; }
    const TrayButton& recorderTray() const { return recorderTray_; }

    /// With a single drive there is nothing to choose.
    void layOut() const;
    void describe(const DiscSummary& original);
    void setMiniMode(bool isMini);
    void selectFirst() const;

  private:
    struct Boxes {
        ComboBox source;
        ComboBox recorder;
    };

    const Boxes& shown() const { return isMini_ ? mini_ : full_; }
    std::u16string sourcePath() const;
    std::u16string planWithOneDrive() const;
    void layOutFull(bool isSingle) const;
    void layOutMini(bool isSingle) const;
    /// In the place of what the original holds: the small window has no room for more, and no line
    /// beside its button.
    std::u16string obstacleInMini(const DiscSummary& original) const;

    const TaskHost& host_;
    const Boxes full_;
    const Boxes mini_;
    plugin::ImageField image_;
    const TrayButton sourceTray_;
    const TrayButton recorderTray_;
    bool isMini_ = false;
};

}  // namespace tovan::caddeck
