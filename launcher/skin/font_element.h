#pragma once

#include "launcher/skin/skin_element.h"
#include "platform/drawing/font.h"

namespace tovan {

/// A font of the skin, fitted to the screen's resolution and the language of the texts.
class FontElement : public SkinElement {
  public:
    FontElement(std::u16string name, const XMLAttributeParser& attributes);

    /// None without a face or size. Windows that hold it keep it alive when the face changes.
    const Font& font() const { return font_; }
    void SetFaceName(std::u16string_view face);

  private:
    void createFont();

    std::u16string face_;
    int size_ = 0;
    bool bold_ = false;
    bool italic_ = false;
    bool underline_ = false;
    bool ignoreLargeFont_ = false;
    bool antiAlias_ = true;
    Font font_;
};

/// The character set that texts in a language need, by its Windows language id.
BYTE GetCharsetForLanguage(int languageId);

}  // namespace tovan
