#include <QApplication>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>
#include <string>
#include <vector>

#include "bench/comparison.h"
#include "platform/testing/temporary_home.h"

namespace tovan::bench {
namespace {

struct Goal {
    std::string work;
    /// A multiple of the rival's time, or nanoseconds when there is no rival.
    double atMost;
    bool hasRival;
    /// Megabytes count instead of time.
    bool isMemory = false;
};

double peakMegabytes() {
    std::ifstream status("/proc/self/status");
    std::string word;
    while (status >> word && word != "VmHWM:") {
    }
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes / 1024;
}

std::string megabytes(double count) {
    return std::to_string(static_cast<int>(count)) + " MB";
}

std::vector<Goal>& goals() {
    static std::vector<Goal> all;
    return all;
}

void enlist(const std::string& name, Work work) {
    // The fastest of several runs is the one that the rest of the machine disturbed least.
    benchmark::RegisterBenchmark(name.c_str(), work)
        ->Repetitions(5)
        ->ReportAggregatesOnly(false)
        ->UseRealTime();
}

std::string readable(double nanoseconds) {
    struct Scale {
        double from;
        const char* unit;
    };
    char text[32];
    for (const Scale scale : {Scale{1e9, "s"}, {1e6, "ms"}, {1e3, "us"}}) {
        if (nanoseconds < scale.from) continue;
        std::snprintf(text, sizeof text, "%.1f %s", nanoseconds / scale.from, scale.unit);
        return text;
    }
    std::snprintf(text, sizeof text, "%.1f ns", nanoseconds);
    return text;
}

std::string times(double ratio) {
    char text[32];
    std::snprintf(text, sizeof text, "%.2f", ratio);
    return text;
}

class Table : public benchmark::BenchmarkReporter {
  public:
    bool ReportContext(const Context&) override {
        line("work", "ours", "rival", "ratio", "to reach", "");
        return true;
    }

    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            const std::string name = run.run_name.function_name;
            if (run.error_occurred) {
                std::printf("%s: %s\n", name.c_str(), run.error_message.c_str());
                failed_ = true;
            } else if (run.run_type == Run::RT_Iteration) {
                const double nanoseconds = run.GetAdjustedRealTime() /
                                           benchmark::GetTimeUnitMultiplier(run.time_unit) * 1e9;
                const auto peak = run.counters.find(kPeakCounter);
                const bool isMemory = peak != run.counters.end();
                const auto own = run.counters.find(kOwnTimeCounter);
                const double measured = isMemory                    ? peak->second.value
                                        : own != run.counters.end() ? own->second.value
                                                                    : nanoseconds;
                double& kept = best_.try_emplace(name, measured).first->second;
                // Later runs use memory again that the first has left.
                kept = isMemory ? std::max(kept, measured) : std::min(kept, measured);
            }
        }
        printFinishedRows();
    }

    bool reachedAll() const { return !failed_; }

  private:
    static void line(const std::string& work, const std::string& ours, const std::string& rival,
                     const std::string& ratio, const std::string& goal, const char* verdict) {
        std::printf("%-64s %10s %10s %6s %10s  %s\n", work.c_str(), ours.c_str(), rival.c_str(),
                    ratio.c_str(), goal.c_str(), verdict);
        std::fflush(stdout);
    }

    void printFinishedRows() {
        for (const Goal& goal : goals()) {
            const auto ours = best_.find(goal.work + "/ours");
            const auto rival = best_.find(goal.work + "/rival");
            if (ours == best_.end() || (goal.hasRival && rival == best_.end())) continue;
            const double measured = goal.hasRival ? ours->second / rival->second : ours->second;
            const bool reached = measured <= goal.atMost;
            failed_ |= !reached;
            const auto shown = goal.isMemory ? megabytes : readable;
            line(goal.work, shown(ours->second), goal.hasRival ? readable(rival->second) : "",
                 goal.hasRival ? times(measured) : "",
                 goal.hasRival ? times(goal.atMost) : shown(goal.atMost), reached ? "" : "missed");
            best_.erase(ours);
        }
    }

    std::map<std::string, double> best_;
    bool failed_ = false;
};

}  // namespace

Row::Row(std::string work, const Contest& contest) {
    enlist(work + "/ours", contest.ours);
    enlist(work + "/rival", contest.rival);
    goals().push_back({std::move(work), contest.atMost, true});
}

Row::Row(std::string work, const Limit& limit) {
    enlist(work + "/ours", limit.ours);
    goals().push_back({std::move(work), static_cast<double>(limit.atMost.count()), false});
}

Row::Row(std::string work, const MemoryLimit& limit) {
    enlist(work + "/ours", limit.ours);
    goals().push_back({std::move(work), limit.atMostMegabytes, false, true});
}

PeakMemory::PeakMemory(benchmark::State& state) : state_(state) {
    constexpr int kResetPeak = 5;
    std::ofstream("/proc/self/clear_refs") << kResetPeak;
    before_ = peakMegabytes();
}

PeakMemory::~PeakMemory() {
    state_.counters[kPeakCounter] = peakMegabytes() - before_;
}

}  // namespace tovan::bench

int main(int argc, char** argv) {
    // Rows that run the launcher change its settings. Rival and suite paint in memory alike.
    const tovan::TemporaryHome home;
    const QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 2;
    tovan::bench::Table table;
    benchmark::RunSpecifiedBenchmarks(&table);
    return table.reachedAll() ? 0 : 1;
}
