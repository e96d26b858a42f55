#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tovan::plugin {

/// Those that are empty are left out.
inline std::u16string joined(const std::vector<std::u16string>& texts,
                             std::u16string_view between) {
    std::u16string all;
    for (const std::u16string& text : texts) {
        if (text.empty()) continue;
        if (!all.empty()) all += between;
        all += text;
    }
    return all;
}

}  // namespace tovan::plugin
