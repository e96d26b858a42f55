#pragma once

#include <map>
#include <optional>
#include <span>
#include <string>

namespace tovan {

/// What tells a disc unit from others, also after it was unplugged and plugged in again.
struct DiscUnit {
    /// Its vendor and model.
    std::u16string name;
    /// Many have none, and some makers give the same one to all.
    std::u16string serial;
    /// Where it is plugged in.
    std::u16string port;

    /// What the kernel knows of the unit with that device file; nobody is waited for. None for one
    /// that is being unplugged. `sysfs` is where the kernel describes its devices.
    static std::optional<DiscUnit> at(const std::string& device, const std::string& sysfs = "/sys");

    friend bool operator==(const DiscUnit&, const DiscUnit&) = default;
};

/// All disc units that this user has ever had, with their letters. A unit has its letter for good,
/// so whoever keeps a path such as "E:\" has chosen that very unit, and meets no other there.
class DiscUnitLetters {
  public:
    DiscUnitLetters();

    /// None for a letter that no unit has.
    const DiscUnit* at(char16_t letter) const;
    /// Tells units of one name apart, where people see no letters: "MAKER Slim (2)". It holds for
    /// as long as the letter does, whichever of them are plugged in.
    std::u16string numbered(std::u16string name, char16_t letter) const;
    /// Of units that are new here, or have come back, together: none gets the letter of one that is
    /// in its old place. `taken` are the letters of the others that are plugged in; 0 stands for a
    /// unit that is not known.
    std::u16string find(std::span<const DiscUnit> units, std::u16string taken) const;
    /// Also for the next start of the program.
    void give(char16_t letter, const DiscUnit& unit);

  private:
    std::map<char16_t, DiscUnit> units_;
};

}  // namespace tovan
