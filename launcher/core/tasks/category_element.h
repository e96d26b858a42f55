#pragma once

#include <string>

#include "launcher/foundation/ref_ptr.h"
#include "platform/drawing/color.h"

namespace tovan::launcher {

class BitmapElement;
class ButtonElement;
class SkinBitmap;
class XMLAttributeParser;
class XMLSkin;
class XMLWindow;

/// A group of tasks. What its definition leaves open comes from its type in the main skin. Where
/// neither has an answer, it is empty, null or 0.
class CategoryElement {
  public:
    /// One that is nothing but its type.
    explicit CategoryElement(std::u16string type = {}) : type_(std::move(type)) {}

    /// Throws when a text is missing.
    void Load(XMLSkin* owner, const XMLAttributeParser& attributes);

    /// Its type, such as "Audio". Plug-ins that name the same one share the category.
    const std::u16string& GetName() const { return type_; }
    std::u16string GetDisplayString() const;
    std::u16string GetMenuString() const;
    std::u16string GetToolTip() const;
    ref_ptr<BitmapElement> GetIcon() const;
    ref_ptr<ButtonElement> GetButton() const;
    COLORREF GetColor() const;

    // Pictures for `owner.setImage(image->zorder(), image)`; `id` becomes part of their own.
    /// In the lower right corner.
    ref_ptr<SkinBitmap> CreateBackgroundImage(XMLWindow& owner, std::u16string_view id) const;
    /// Along the top.
    ref_ptr<SkinBitmap> CreateBannerImage(XMLWindow& owner, std::u16string_view id) const;

  private:
    /// Something that a skin has under a name.
    struct Named {
        XMLSkin* skin = nullptr;
        std::u16string name;

        explicit operator bool() const { return skin && !name.empty(); }
    };

    Named resolve(const std::u16string& own, std::u16string_view attribute) const;
    std::u16string typeText(std::u16string_view attribute) const;

    XMLSkin* skin_ = nullptr;
    std::u16string type_;
    std::u16string displayText_;
    std::u16string menuText_;
    std::u16string toolTip_;
    std::u16string iconId_;
    std::u16string colorId_;
    std::u16string backgroundId_;
    std::u16string buttonId_;
    std::u16string bannerId_;
};

}  // namespace tovan::launcher
