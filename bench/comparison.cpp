/*
 * Turns each registered row into a line of results: runs its work under a stopwatch, takes the
 * median of the samples and holds it against the goal. A contest collects single samples from both
 * sides in turn, a limit lets one run of the work take as many as its time budget allows, and a
 * memory limit takes one.
 */
#include "bench/comparison.h"

#include <algorithm>
#include <cstdio>

namespace tovan::bench {
namespace {

using namespace std::chrono_literals;

std::vector<const Row*>& rows() {
    // Made on the first call, so rows can register from any file, whatever the order in which the
    // files' globals are initialised.
    static std::vector<const Row*> all;
    return all;
}

/// Long works get few samples and short ones many; always an odd number, which has a middle.
class SampleBudget {
  public:
    explicit SampleBudget(Clock::duration time) : time_(time) {}

    // Must be asked at one sample, which starts the budget. If time runs out during the fourth
    // sample, the even count still asks for a fifth.
    bool operator()(std::size_t samples) {
        constexpr std::size_t kFewest = 3, kMost = 15;
        // The first one may have made the row's files.
        if (samples == 1) end_ = Clock::now() + time_;
        return samples < kFewest || samples % 2 == 0 || (samples < kMost && Clock::now() < end_);
    }

  private:
    Clock::duration time_;
    Clock::time_point end_;
};

double median(std::vector<double> samples) {
    std::ranges::sort(samples);
    return samples.at(samples.size() / 2);
}

double oneSample(Work work) {
    // Refuses a second sample, so the work's loop ends after one. If the loop never completes one,
    // at(0) throws.
    Laps laps([](std::size_t) { return false; });
    work(laps);
    return laps.samples().at(0);
}

std::string text(const char* format, double number) {
    char written[32];
    std::snprintf(written, sizeof written, format, number);
    return written;
}

std::string timeText(double nanoseconds) {
    struct Scale {
        double from;
        const char* format;
    };
    // From the largest unit down, so the first that fits wins: 2,500,000 ns is written as 2.5 ms.
    for (const auto [from, format] : {Scale{1e9, "%.3g s"}, {1e6, "%.3g ms"}, {1e3, "%.3g us"}}) {
        if (nanoseconds >= from) return text(format, nanoseconds / from);
    }
    return text("%.3g ns", nanoseconds);
}

Outcome outcomeOf(const Contest& contest) {
    std::vector<double> ours, rival;
    SampleBudget wantsMore(8s);
    do {
        // Each goes first in turn.
        const bool weBegin = ours.size() % 2 == 0;
        if (weBegin) ours.push_back(oneSample(contest.ours));
        rival.push_back(oneSample(contest.rival));
        if (!weBegin) ours.push_back(oneSample(contest.ours));
    } while (wantsMore(ours.size()));
    // Medians of 30 ms against 40 ms give 0.75, which reaches a goal of 1.0.
    const double ratio = median(ours) / median(rival);
    return {.ours = timeText(median(ours)),
            .rival = timeText(median(rival)),
            .figure = text("%.2f x", ratio),
            .goal = text("%.2f x ", contest.atMost) + contest.rivalName,
            .isReached = ratio <= contest.atMost};
}

Outcome outcomeOf(const Limit& limit) {
    Laps laps(SampleBudget(1s));
    limit.ours(laps);
    const double time = median(laps.samples());
    const auto atMost = static_cast<double>(limit.atMost.count());
    return {.figure = timeText(time), .goal = timeText(atMost), .isReached = time <= atMost};
}

Outcome outcomeOf(const MemoryLimit& limit) {
    const double megabytes = oneSample(limit.ours);
    return {.figure = text("%.0f MB", megabytes),
            .goal = text("%.0f MB", limit.atMostMegabytes),
            .isReached = megabytes <= limit.atMostMegabytes};
}

}  // namespace

Row::Row(std::string name, Goal goal) : name_(std::move(name)), goal_(goal) {
    rows().push_back(this);
}

const std::vector<const Row*>& Row::all() {
    return rows();
}

Outcome Row::measure() const {
    return std::visit([](const auto& goal) { return outcomeOf(goal); }, goal_);
}

}  // namespace tovan::bench
