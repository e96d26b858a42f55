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

XMLWindowFactory::XMLWindowFactory(std::u16string tag, bool registers) {
    if (registers) AddTag(std::move(tag));
}

void XMLWindowFactory::AddTag(std::u16string tag) {
    tags_.insert(tag);
    registry()[std::move(tag)] = this;
}

bool XMLWindowFactory::RemoveTag(std::u16string_view tag) {
    const std::u16string key(tag);
    if (!tags_.erase(key)) return false;
    registry().erase(key);
    return true;
}

void XMLWindowFactory::RemoveAllTags() {
    while (!tags_.empty()) RemoveTag(*tags_.begin());
}

XMLWindowFactory* XMLWindowFactory::find(std::u16string_view tag) {
    const auto found = registry().find(tag);
    return found == registry().end() ? nullptr : found->second;
}

}  // namespace tovan::launcher
