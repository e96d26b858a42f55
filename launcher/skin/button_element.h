#pragma once

#include <map>
#include <optional>

#include "launcher/foundation/ref_ptr.h"
#include "launcher/skin/skin_element.h"
#include "platform/base/geometry.h"
#include "platform/drawing/color.h"

namespace tovan::launcher {

class BitmapElement;
class FontElement;
class SkinBitmap;
class XMLSkin;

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
    /// Throws a TovanUIErr when the skin lacks one of the pictures.
    ButtonElement(const XMLNode& definition, XMLSkin& skin);

    /// Null when the state has none.
    ref_ptr<BitmapElement> stateImage(ButtonState state) const;
    /// The state's picture as an image that belongs to no window yet. It draws nothing when the
    /// state has none.
    ref_ptr<SkinBitmap> CreateStateBitmap(ButtonState state) const;
    bool HasStateImage(ButtonState state) const { return images_.contains(state); }
    std::optional<ARGB> GetStateTextColor(ButtonState state) const;
    /// May be null.
    const ref_ptr<FontElement>& GetFontElement() const { return font_; }
    /// How far the point that marks a slider's value lies behind the front edge of its head.
    int hotspotOffset() const { return hotspotOffset_; }
    /// The place that the skin suggests for such a button.
    const RECT& rect() const { return rect_; }

  private:
    std::map<ButtonState, ref_ptr<BitmapElement>> images_;
    std::map<ButtonState, ARGB> textColors_;
    ref_ptr<FontElement> font_;
    int hotspotOffset_ = 0;
    RECT rect_;
};

}  // namespace tovan::launcher
