#pragma once

#include <string>
#include <utility>

#include "platform/system/folders.h"

namespace tovan::engine {

/// Lets a read-only file be replaced. It is protected again when it is still there in the end.
class LiftedProtection {
  public:
    LiftedProtection() = default;
    explicit LiftedProtection(std::u16string_view path) {
        if (!(GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_READONLY)) return;
        path_ = path;
        isLifted_ = SetFileAttributes(path, FILE_ATTRIBUTE_NORMAL);
    }
    LiftedProtection(LiftedProtection&& other) noexcept { *this = std::move(other); }
    LiftedProtection& operator=(LiftedProtection&& other) noexcept {
        std::swap(path_, other.path_);
        std::swap(isLifted_, other.isLifted_);
        return *this;
    }
    ~LiftedProtection() {
        if (isLifted_ && !path_.empty()) SetFileAttributes(path_, FILE_ATTRIBUTE_READONLY);
    }

    /// False for a file of somebody else.
    explicit operator bool() const { return isLifted_; }
    /// Another file has its name now.
    void isReplaced() { path_.clear(); }

  private:
    std::u16string path_;
    bool isLifted_ = true;
};

}  // namespace tovan::engine
