#pragma once

#include <array>

#include "launcher/controls/lists/item_records.h"
#include "launcher/controls/system_control.h"

namespace tovan::launcher {

struct Swatch {
    COLORREF color = 0;
    /// In per cent.
    BYTE opacity = 100;
};

/// The colour, laid over a chequer board of white and light grey.
void DrawChequerSwatch(DC& dc, const RECT& rect, int cell, const Swatch& swatch);

/// A sorted drop-down list whose items show three colours each. The parent must reflect
/// notifications.
class CComboBoxColorSets : public XMLControl {
  public:
    using ColorSet = std::array<Swatch, 3>;

    /// Returns the item's place.
    int addColorSet(std::u16string_view text, const ColorSet& colors);
    std::optional<Swatch> GetColor(int item, int number) const;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override;

  private:
    void DrawItem(DRAWITEMSTRUCT& item);
    void MeasureItem(MEASUREITEMSTRUCT& item);
    void DeleteItem(DELETEITEMSTRUCT& item) { sets_.remove(item); }

    ItemRecords<ColorSet> sets_;
};

}  // namespace tovan::launcher
