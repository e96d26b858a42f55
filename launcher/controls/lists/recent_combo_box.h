#pragma once

#include <vector>

#include "launcher/controls/system_control.h"
#include "platform/system/registry.h"

namespace tovan::launcher {

/// A drop-down list of fixed entries and, below them, those that were chosen last. The parent must
/// reflect notifications.
class CComboBoxMRU : public XMLControl {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;

    void setFixedEntries(std::vector<std::u16string> entries);
    /// Reads the recent entries from the values "1", "2" ... of the key, and keeps them there.
    void keepIn(Hive root, std::u16string key);
    /// Makes it the most recent entry; returns its place in the list, or -1.
    int AddEntry(std::u16string text);
    void Save() const;
    void Refill();

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override;

  private:
    /// Among the recent entries, else among the fixed ones.
    int placeOf(const std::u16string& text) const;

    Answer OnSelChange(int id, int code);

    std::vector<std::u16string> fixed_;
    std::vector<std::u16string> recent_;
    std::size_t mruSize_ = 0;
    Hive root_ = Hive::currentUser;
    std::u16string key_;
};

}  // namespace tovan::launcher
