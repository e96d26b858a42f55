#pragma once

#include <map>
#include <optional>
#include <string>

#include "launcher/foundation/ref_ptr.h"
#include "platform/base/geometry.h"
#include "platform/drawing/color.h"

namespace tovan {

class BitmapElement;
class FontElement;
class XMLAttributeParser;
class XMLSkin;

/// A named resource of a skin. Elements are made at their first use and shared by all who show
/// them.
class SkinElement {
  public:
    explicit SkinElement(std::u16string name) : name_(std::move(name)) {}
    virtual ~SkinElement() = default;
    const std::u16string& name() const { return name_; }

  private:
    std::u16string name_;
};

class ColorElement : public SkinElement {
  public:
    ColorElement(std::u16string name, const XMLAttributeParser& attributes);
    ARGB GetColor() const { return color_; }
    COLORREF rgb() const;

  private:
    ARGB color_ = 0;
};

/// What a button can be in. The numbers are shared by buttons and skins.
enum class ButtonState : int {
    up = 0,
    glow = 1,
    focus = 2,
    down = 3,
    disabled = 4,
    focusDown = 5,
    upCheck = 6,
    downCheck = 7,
    glowCheck = 8,
    /// Only colours: the text's second layer.
    secondLayer = 12,
    secondLayerDown = 13,
};

/// A button's look: a picture and a text colour for each state.
class ButtonElement : public SkinElement {
  public:
    ButtonElement(std::u16string name, const XMLAttributeParser& attributes, XMLSkin& skin);

    /// Null when the state has none.
    ref_ptr<BitmapElement> stateImage(ButtonState state) const;
    bool HasStateImage(ButtonState state) const { return stateImage(state) != nullptr; }
    std::optional<ARGB> GetStateTextColor(ButtonState state) const;
    const ref_ptr<FontElement>& GetFontElement() const { return font_; }
    int hotspotOffset() const { return hotspotOffset_; }
    const RECT& rect() const { return rect_; }

  private:
    std::map<ButtonState, ref_ptr<BitmapElement>> images_;
    std::map<ButtonState, ref_ptr<ColorElement>> textColors_;
    ref_ptr<FontElement> font_;
    int hotspotOffset_ = 0;
    RECT rect_;
};

}  // namespace tovan
