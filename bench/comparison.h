#pragma once

#include <benchmark/benchmark.h>

#include <chrono>
#include <string>

/// What must be fast, each beside its rival in the same run. A file registers its rows:
///
///     const Row oneThousandWindows{"make, lay out and show 1,000 child windows",
///                                  {.ours = ourWindows, .rival = qtWidgets, .atMost = 1.0}};
///
/// `bench/run` prints them as one table; a row that doesn't reach its goal ends in "missed".
namespace tovan::bench {

using Work = void (*)(benchmark::State&);

// A work that sets one of these counters is judged by that.
/// Nanoseconds that it has measured itself.
inline constexpr char kOwnTimeCounter[] = "own ns";
inline constexpr char kPeakCounter[] = "peak MB";

struct Contest {
    Work ours;
    Work rival;
    /// Our time may be this many times the rival's.
    double atMost;
};

struct Limit {
    Work ours;
    std::chrono::nanoseconds atMost;
};

/// The work measures with a PeakMemory.
struct MemoryLimit {
    Work ours;
    double atMostMegabytes;
};

/// Tells by how much the process has grown at most while this lived.
class PeakMemory {
  public:
    explicit PeakMemory(benchmark::State& state);
    ~PeakMemory();

  private:
    benchmark::State& state_;
    double before_;
};

class Row {
  public:
    Row(std::string work, const Contest& contest);
    Row(std::string work, const Limit& limit);
    Row(std::string work, const MemoryLimit& limit);
};

}  // namespace tovan::bench
