#pragma once

#include "launcher/file_view/entry_icons.h"
#include "platform/controls/combo_box_ex.h"

namespace tovan::launcher::file_view {

/// The way from the disc to the folder that is shown. At the root the user writes the volume label
/// in it.
class AddressBox : public ComboBoxEx {
  public:
    AddressBox(HWND parent, int id, EntryIcons& icons);

    void FillAddressPath(std::u16string_view folder);
    /// "\a\b\" for the second item below the disc.
    std::u16string chosenFolder() const;

    void SetVolumeLabel(std::u16string_view label);
    void resetLabel() { SetVolumeLabel(defaultLabel_); }
    bool hasOwnLabel() const { return typedLabel().value_or(label_) != defaultLabel_; }
    /// With what is being typed. Date and time stand in for the default label.
    std::u16string GetVolumeLabel() const;

    /// True when the box has to show its label again, once it has finished the edit itself.
    bool OnEndEdit(const NMCBEENDEDIT& edit);
    void OnDropDown();
    void showLabel() const;

  private:
    bool isAtRoot() const { return count() == 1; }
    /// Nothing while the field shows the label as it is stored, or a folder.
    std::optional<std::u16string> typedLabel() const;
    void takeTypedLabel();

    EntryIcons& icons_;
    const std::u16string defaultLabel_;
    std::u16string label_;
};

}  // namespace tovan::launcher::file_view
