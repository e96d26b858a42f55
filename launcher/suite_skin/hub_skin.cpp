/*
 * Puts a layer of replacements between callers and the skin's own lookups. Load fills two maps
 * from the skin's document when a high-contrast mode is on, and GetColor and GetBitmap pass each
 * name through them before the base class sees it. Texts go another way: first by number to the
 * language library, else to the skin itself, and at last to the main skin.
 */
#include "launcher/suite_skin/hub_skin.h"

#include "launcher/foundation/system_colors.h"
#include "launcher/foundation/texts.h"
#include "launcher/foundation/window_helpers.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/suite_skin/suite_skin.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

template <class Names>
std::u16string_view replaced(const Names& names, std::u16string_view name) {
    const auto found = names.find(name);
    // The result points into the map or at the caller's text, so it must not outlive either.
    return found == names.end() ? name : found->second;
}

}  // namespace

void HubSkin::Load(std::u16string_view name, std::u16string_view entry) {
    // The base class goes first, because the replacements are read from the document that it
    // loads.
    UIControlsSkin::Load(name, entry);
    LoadHighContrast();
}

void HubSkin::LoadHighContrast() {
    const HighContrastMode mode = GetHighContrastMode();
    // With the mode off nothing is added, and names that have no entry pass through unchanged.
    if (mode == kHighContrastOff) return;
    const bool light = mode == kHighContrastLight;
    const std::u16string_view variant = light ? u"bonw" : u"wonb";
    const auto listed = [this](std::u16string_view part) {
        return GetDocument().selectNodes(format(u"//TovanSkinDefinition/HighContrast/%s/*", part));
    };
    for (const XMLNode& bitmap : listed(u"Bitmaps")) {
        // A picture without the attribute for this mode gets no entry and keeps its usual look.
        if (const auto other = bitmap.attribute(variant))
            highContrastBitmaps[bitmap.name()] = *other;
    }
    for (const XMLNode& color : listed(u"Colors")) {
        const auto attributes = color.attributes();
        // The first attribute counts, whatever it is called.
        if (!attributes.empty()) highContrastColors[color.name()] = attributes.front().value;
    }
    AddSystemColors(GetDocument());
}

ref_ptr<ColorElement> HubSkin::GetColor(std::u16string_view name) {
    // Replaced once, not in a chain: with a to b and b to c, asking for a gives b.
    return UIControlsSkin::GetColor(replaced(highContrastColors, name));
}

ref_ptr<BitmapElement> HubSkin::GetBitmap(std::u16string_view name) {
    return UIControlsSkin::GetBitmap(replaced(highContrastBitmaps, name));
}

std::u16string HubSkin::GetString(std::u16string_view key) {
    const auto known = stringIds_.find(key);
    std::u16string text =
        known == stringIds_.end() ? UIControlsSkin::GetString(key) : LoadResString(known->second);
    // Plug-ins load their skins before there is a main one.
    SuiteSkin* const main = mainSkin();
    // The last condition keeps the main skin from calling itself without end over a text that it
    // lacks.
    if (text.empty() && main && main != this) text = main->GetString(key);
    return text;
}

std::u16string HubSkin::GetRequiredString(std::u16string_view key) {
    // A gap in the language library is not the skin's fault.
    return stringIds_.contains(key) ? GetString(key) : UIControlsSkin::GetRequiredString(key);
}

ref_ptr<BitmapElement> HubSkin::GetTintedBitmap(const BitmapElement& source, COLORREF color) {
    // Loaded anew rather than taken from `source`, which gives only its name, so that repeated
    // tints do not add up.
    auto tinted = LoadBitmap(source.name());
    tinted->dib().Colorize(color, true);
    return tinted;
}

}  // namespace tovan::launcher
