/*
 * Holds one Profile for all markers: constructing the first one reads the switches from the
 * registry, and an end marker removes its label from the open spans if profiling is on.
 */
#include "launcher/foundation/profile.h"

#include <algorithm>
#include <set>
#include <string>

#include "platform/system/registry.h"

namespace tovan::launcher {
namespace {

bool isSwitchedOn(std::u16string_view name) {
    const RegistryKey key = RegistryKey::open(Hive::currentUser, u"software\\tovan");
    const auto value = key ? key.value(name) : std::nullopt;
    if (!value) return false;
    // The value may have any length: at most the bytes of a DWORD are looked at, and an empty
    // value counts as off.
    const auto start = std::span(value->data).first(std::min(value->data.size(), sizeof(DWORD)));
    return std::ranges::any_of(start, [](std::byte byte) { return byte != std::byte{}; });
}

struct Profile {
    bool isOn = isSwitchedOn(u"DevProfileLogEnabled") || isSwitchedOn(u"EQAProfileLogEnabled");
    std::set<std::u16string> openSpans;
};

Profile& profile() {
    static Profile value;
    return value;
}

}  // namespace

TovanProfileBase::TovanProfileBase() {
    profile();
}

TovanProfileEnd::TovanProfileEnd(std::u16string_view label) {
    if (profile().isOn) profile().openSpans.erase(std::u16string(label));
}

}  // namespace tovan::launcher
