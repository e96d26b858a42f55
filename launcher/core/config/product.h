#pragma once

#include <string>
#include <string_view>

#include "launcher/core/config/pconfig_file.h"

namespace tovan::launcher {

/// What setup has decided about the product: section "All" of "pconfig.dcf".
class Product {
  public:
    /// Without the file, everything has its fallback.
    explicit Product(std::u16string_view folder);

    std::u16string text(std::u16string_view key, std::u16string_view fallback = {}) const;
    /// Only "1" and "0" say anything.
    bool flag(std::u16string_view key, bool fallback = false) const;
    int number(std::u16string_view key, int fallback = 0) const;

  private:
    PConfigFile file_;
};

}  // namespace tovan::launcher
