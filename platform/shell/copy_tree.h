#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "platform/base/types.h"

namespace tovan {

/// What somebody decides while files are being copied.
struct CopyDecisions {
    enum class Existing { replace, skip, cancel };
    /// A file of the name is there already.
    std::function<Existing(const std::u16string& target)> existing;

    enum class Failure { retry, skip, cancel };
    /// Something could not be copied, for one of the reasons of last_error.h.
    std::function<Failure(const std::u16string& source, DWORD error)> failed;

    /// Hears of the file that is being copied and of how much of it is; false cancels.
    std::function<bool(const std::u16string& source, std::uint64_t copied)> progress;
};

/// Copies files, and folders with all that they hold, into a folder. Folders that exist are filled
/// up. Two sources of one name both get there, the second with a number. Returns false when it was
/// cancelled or left anything out that the decisions did not choose to skip.
bool copyInto(std::u16string_view folder, std::span<const std::u16string> sources,
              const CopyDecisions& decisions);

/// A file and where it goes; without a source, a folder to be made.
struct CopyPlace {
    std::u16string source;
    std::u16string target;
};
/// The same for files that each have a place of their own. Folders come before what goes into them.
bool copyTo(std::span<const CopyPlace> places, const CopyDecisions& decisions);

}  // namespace tovan
