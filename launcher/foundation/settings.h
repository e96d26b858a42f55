#pragma once

#include <string_view>

#include "platform/system/registry.h"

namespace tovan::launcher {

// Write a setting that the user or the program changes. What stands there as another kind of value
// belongs to somebody else: it stays, and a TovanUIErr says so. False when nothing could be stored.
bool storeSetting(const RegistryKey& key, std::u16string_view name, std::u16string_view text);
bool storeSetting(const RegistryKey& key, std::u16string_view name, DWORD number);

}  // namespace tovan::launcher
