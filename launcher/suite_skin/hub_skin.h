#pragma once

#include "launcher/controls/controls_skin.h"

namespace tovan::launcher {

/// What all skins of the launcher share, its own and those of plug-ins: texts out of the language
/// library, and other colours and pictures for people who need strong contrasts.
///
/// A skin names those in its "HighContrast" element. Below "Bitmaps" stand elements named like
/// pictures, with the names of the pictures to show in their place: "bonw" for black on white,
/// "wonb" for white on black. Below "Colors" it is one attribute for both. Such a name may be a
/// colour of the system, as in launcher/foundation/system_colors.h.
class HubSkin : public UIControlsSkin {
  public:
    using UIControlsSkin::UIControlsSkin;

    void Load(std::u16string_view name, std::u16string_view entry = {}) override;

    ref_ptr<ColorElement> GetColor(std::u16string_view name) override;
    ref_ptr<BitmapElement> GetBitmap(std::u16string_view name) override;
    /// A text that this skin leaves empty comes from the main skin.
    std::u16string GetString(std::u16string_view key) override;
    std::u16string GetRequiredString(std::u16string_view key) override;

    /// The picture, fresh from the package, shifted towards a colour. From now on the skin serves
    /// this one under the name.
    ref_ptr<BitmapElement> GetTintedBitmap(const BitmapElement& source, COLORREF color);

  protected:
    /// Reads the names for the contrast scheme that is on now.
    virtual void LoadHighContrast();

  private:
    /// What to use in the place of a name.
    using Names = std::map<std::u16string, std::u16string, std::less<>>;

    Names highContrastBitmaps;
    Names highContrastColors;
};

}  // namespace tovan::launcher
