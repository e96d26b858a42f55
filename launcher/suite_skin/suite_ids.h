#pragma once

#include <span>
#include <string_view>

namespace tovan::launcher {

struct NamedId {
    std::u16string_view name;
    int number;
};

/// The commands that elements of the launcher's skin stand for, by their "id".
std::span<const NamedId> suiteCommandIds();
/// The texts of the language library that skins name.
std::span<const NamedId> suiteTextIds();

}  // namespace tovan::launcher
