#include "launcher/skin/xml_window_factory.h"

#include <map>

namespace tovan::launcher {
namespace {

using Registry = std::map<std::u16string, XMLWindowFactory*, std::less<>>;

/// Factories are static objects, so it must stand before and after all of them.
Registry& registry() {
    static auto* const factories = new Registry;
    return *factories;
}

}  // namespace

void XMLWindowFactory::AddTag(std::u16string tag) {
    registry()[std::move(tag)] = this;
}

bool XMLWindowFactory::RemoveTag(std::u16string_view tag) {
    if (find(tag) != this) return false;
    registry().erase(registry().find(tag));
    return true;
}

void XMLWindowFactory::RemoveAllTags() {
    std::erase_if(registry(), [this](const auto& entry) { return entry.second == this; });
}

XMLWindowFactory* XMLWindowFactory::find(std::u16string_view tag) {
    const auto found = registry().find(tag);
    return found == registry().end() ? nullptr : found->second;
}

}  // namespace tovan::launcher
