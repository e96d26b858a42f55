#pragma once

#include <cstdlib>
#include <filesystem>

namespace tovan {

/// What the system is to mount, as long as it lives: nothing without one. Whoever still looks at a
/// folder beside the test reads the old table or the new one. TemporaryHome has named their place.
class Fstab {
  public:
    explicit Fstab(const std::filesystem::path& table) { show(table); }
    Fstab(const Fstab&) = delete;
    ~Fstab() {
        std::error_code ignored;
        std::filesystem::remove(place(), ignored);
    }

    void show(const std::filesystem::path& table) const {
        const std::filesystem::path next = place().native() + ".next";
        std::filesystem::create_symlink(table, next);
        std::filesystem::rename(next, place());
    }

  private:
    static std::filesystem::path place() { return std::getenv("LIBMOUNT_FSTAB"); }
};

}  // namespace tovan
