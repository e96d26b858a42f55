#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <string>

#include "platform/base/last_error.h"

namespace tovan::launcher {

/// The lists save the one cache side by side, each on a thread of its own. An older state never
/// takes the place of a newer one.
class SaveOrder {
  public:
    /// What `write` answers, or 0 when the file holds a later revision already.
    DWORD save(const std::u16string& file, std::uint64_t revision,
               const std::function<DWORD()>& write);

  private:
    std::mutex saving_;
    std::map<std::u16string, std::uint64_t> newest_;
};

}  // namespace tovan::launcher
