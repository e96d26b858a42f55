#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace tovan::launcher {

/// Room on the disk for something that must not fail for want of it: a file that gives way to what
/// is written, and comes back with what is left. For any thread, one at a time.
class KeptRoom {
  public:
    /// More than settings take, and next to nothing on today's disks.
    static constexpr std::uint64_t kUsual = 4 << 20;

    explicit KeptRoom(std::u16string file) : file_(std::move(file)) {}

    /// On a full disk as much as there is. False when that is nothing.
    bool keep(std::uint64_t size = kUsual) const;
    /// Calls `write` again in that room if it fails.
    [[nodiscard]] bool write(const std::function<bool()>& write) const;

  private:
    bool occupy(std::uint64_t size) const;

    const std::u16string file_;
};

}  // namespace tovan::launcher
