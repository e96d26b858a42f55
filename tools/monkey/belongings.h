#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "tools/monkey/dice.h"

namespace tovan::monkey {

/// The files in the monkey's home: music, play lists, images, papers, and what it has saved.
class Belongings {
  public:
    explicit Belongings(std::filesystem::path home);

    /// A file or folder.
    std::u16string any(Dice& dice) const;
    std::u16string music(Dice& dice) const;
    std::u16string image(Dice& dice) const;
    /// Where to save a project; it is among the belongings from then on.
    std::u16string project(Dice& dice);
    /// A copy of one of the files, with some of its bytes changed, repeated or missing.
    std::u16string damaged(Dice& dice) const;
    /// Does the same to what the program keeps for itself between its runs: caches and schedules.
    void damageProgramData(Dice& dice) const;

  private:
    void add(const std::filesystem::path& name, const std::string& content);

    const std::filesystem::path home_;
    std::vector<std::filesystem::path> all_;
};

}  // namespace tovan::monkey
