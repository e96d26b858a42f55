#pragma once

#include "launcher/controls/lists/item_records.h"
#include "launcher/controls/system_control.h"

namespace tovan::launcher {

/// A list box of pictures with a caption under each. Its style must ask for LBS_OWNERDRAWFIXED, and
/// the parent must reflect notifications.
class TovanListBox : public XMLControl {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// Returns the item's place.
    int addItem(Bitmap picture, std::u16string_view caption);

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;

  private:
    void DrawItem(DRAWITEMSTRUCT& item);
    void MeasureItem(MEASUREITEMSTRUCT& item);
    void DeleteItem(DELETEITEMSTRUCT& item) { pictures_.remove(item); }

    ItemRecords<Bitmap> pictures_;
    SIZE itemSize_;
};

}  // namespace tovan::launcher
