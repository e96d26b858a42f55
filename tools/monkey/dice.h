/*
 * Draws from a single generator, so the same seed and order of calls repeat the same choices.
 */
#pragma once

#include <initializer_list>
#include <iterator>
#include <random>

namespace tovan::monkey {

class Dice {
  public:
    explicit Dice(unsigned seed) : numbers_(seed) {}

    /// From 0; always 0 for a limit of 0.
    int below(std::size_t limit) { return limit ? static_cast<int>(numbers_() % limit) : 0; }
    // Certain for 1, and for 0 as well.
    bool oneIn(int times) { return below(times) == 0; }
    auto among(const auto& choices) { return choices[below(std::size(choices))]; }
    template <class Choice>
    Choice among(std::initializer_list<Choice> choices) {
        // The list must not be empty, since below() answers 0 even then.
        return choices.begin()[below(choices.size())];
    }
    std::mt19937& numbers() { return numbers_; }

  private:
    std::mt19937 numbers_;
};

}  // namespace tovan::monkey
