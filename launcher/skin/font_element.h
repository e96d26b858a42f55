#pragma once

#include <string_view>

#include "launcher/skin/skin_element.h"
#include "platform/drawing/font.h"

namespace tovan::launcher {

/// A font of the skin, fitted to the screen's resolution and the language of the texts.
class FontElement : public SkinElement {
  public:
    explicit FontElement(const XMLNode& definition);

    /// None without a face or a size.
    const Font& GetHFont() const { return font_; }
    /// For DC::DrawString(), which needs one: the system's when the element has none.
    Font CreateGdiPlusFont() const { return font_ ? font_ : Font::system(); }
    const LOGFONT& GetLogFont() const { return font_.description(); }
    /// For all who show the element. Those who still draw with the font before keep it.
    void SetFaceName(std::u16string_view face);

  private:
    Font CreateGdiFont(std::u16string_view face) const;

    int size_ = 0;
    bool bold_ = false;
    bool italic_ = false;
    bool underline_ = false;
    bool antiAlias_ = true;
    Font font_;
};

/// The character set that texts in a language need, by its Windows language id.
BYTE GetCharsetForLanguage(int languageId);

}  // namespace tovan::launcher
