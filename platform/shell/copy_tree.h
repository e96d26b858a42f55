#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/types.h"

namespace tovan {

class EarlierCopies;

/// What somebody decides while files are being copied.
struct CopyDecisions {
    enum class Existing { replace, skip, cancel };
    /// A file of the name is there already, and no earlier copy has left it.
    std::function<Existing(const std::u16string& target)> existing;

    enum class Failure { retry, skip, cancel };
    /// Something could not be copied, for one of the reasons of last_error.h.
    std::function<Failure(const std::u16string& source, DWORD error)> failed;

    /// Hears of the file that is being copied and of how much of it is; false cancels.
    std::function<bool(const std::u16string& source, std::uint64_t copied)> progress;

    /// In the end, the disk with that folder has not kept all that was copied; no second try can
    /// tell what. Without this, `failed` hears of it.
    std::function<void(const std::u16string& folder, DWORD error)> notKept;
};

/// One thing and where it goes.
struct CopyPlace {
    enum class Kind { file, folder, link };

    /// A folder needs none; else it gives its mode and time.
    std::u16string source;
    std::u16string target;
    Kind kind = Kind::file;
    /// It need not or cannot be copied, and only keeps its name from others.
    bool isSkipped = false;
    /// The copy that is there is still to get the source's mode.
    bool hasOldMode = false;
};
/// Copies each thing to its place; folders come before what goes into them. Files and folders keep
/// their mode and time; folders that exist are filled up. Every name is a target of its own, spelt
/// exactly; where the target cannot hold two, the second gets a number. What the target cannot hold
/// at all fails with ERROR_NOT_SUPPORTED or ERROR_INVALID_NAME. Returns once
/// the disk has all of it; false when it was cancelled or left anything out after a failure.
///
/// With `earlier`, it goes on from those copies: it replaces them without asking.
bool copyTo(std::span<const CopyPlace> places, const CopyDecisions& decisions,
            EarlierCopies* earlier = nullptr);

struct CopyPlan {
    struct Refusal {
        std::u16string source;
        /// One of last_error.h.
        DWORD error = 0;
    };
    /// What cannot be read.
    std::vector<Refusal> unreadable;
    std::uint32_t files = 0;
    std::uint64_t bytes = 0;
    /// What the disk must have free for it. A copy that is replaced goes when the new one is whole.
    std::uint64_t room = 0;
};
/// Tells what copyTo() is going to write. Marks the files that it shall skip: those that cannot be
/// read, and with `earlier` those of which there is a copy.
CopyPlan planCopy(std::span<CopyPlace> places, EarlierCopies* earlier = nullptr);

}  // namespace tovan
