#pragma once

#include <string>
#include <variant>
#include <vector>

#include "bench/laps.h"

/// What must be fast, each beside its rival in the same run. A file registers its rows:
///
///     const Row oneThousandWindows{"make, lay out and show 1,000 child windows",
///                                  Contest{ourWindows, qtWidgets, "QWidget", 1.0}};
///
/// `bench/run` ends with one table of them, and fails if a row does not reach its goal.
namespace tovan::bench {

using Work = void (*)(Laps&);

/// The two take turns, so that both meet the same caches and the same neighbours on the machine.
/// Their medians are compared.
struct Contest {
    Work ours;
    Work rival;
    const char* rivalName;
    /// Our time may be this many times the rival's.
    double atMost;
};

/// For the median.
struct Limit {
    Work ours;
    std::chrono::nanoseconds atMost;
};

/// The work runs once and tells its megabytes.
struct MemoryLimit {
    Work ours;
    double atMostMegabytes;
};

/// A row's line of the table.
struct Outcome {
    std::string ours;
    std::string rival;
    std::string figure;
    std::string goal;
    bool isReached = false;
};

class Row {
  public:
    using Goal = std::variant<Contest, Limit, MemoryLimit>;

    Row(std::string name, Goal goal);

    static const std::vector<const Row*>& all();

    const std::string& name() const { return name_; }
    /// Throws when a work fails.
    Outcome measure() const;

  private:
    std::string name_;
    Goal goal_;
};

}  // namespace tovan::bench
