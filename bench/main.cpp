/*
 * Measures the rows whose names contain a word of the command line and compares each with its
 * goal. main picks the rows, and measureAll takes them one after another through measureAloud and
 * prints the table only when the last is done. Progress goes to standard error and the table to
 * standard output, so the two can be redirected apart. The exit status is 0 when all goals are
 * reached, 1 when one is missed and 2 when no row matches.
 */
#include <QApplication>
#include <algorithm>
#include <cstdio>
#include <span>

#include "bench/comparison.h"
#include "platform/testing/temporary_home.h"

namespace tovan::bench {
namespace {

/// All of them, if there are no words.
std::vector<const Row*> rowsWithAny(std::span<char*> words) {
    std::vector<const Row*> rows = Row::all();
    std::erase_if(rows, [&](const Row* row) {
        const auto isInName = [&](const char* word) {
            return row->name().find(word) != std::string::npos;
        };
        // One matching word is enough to keep a row, and case matters: the words "disc" and "CD"
        // keep names with either of them.
        return !words.empty() && std::ranges::none_of(words, isInName);
    });
    return rows;
}

Outcome measureAloud(const Row& row) {
    std::fprintf(stderr, "%s ... ", row.name().c_str());
    const Clock::time_point began = Clock::now();
    try {
        const Outcome outcome = row.measure();
        const std::chrono::duration<double> taken = Clock::now() - began;
        std::fprintf(stderr, "%s (measured in %.0f s)\n", outcome.figure.c_str(), taken.count());
        return outcome;
    } catch (const std::exception& failure) {
        // A row that throws still gets its line in the table, and the rows after it still run.
        std::fprintf(stderr, "failed: %s\n", failure.what());
        return {.figure = "failed"};
    }
}

void printLine(const std::string& name, const Outcome& outcome, const char* verdict) {
    std::printf("%-64s %8s %8s %8s  %-24s %s\n", name.c_str(), outcome.ours.c_str(),
                outcome.rival.c_str(), outcome.figure.c_str(), outcome.goal.c_str(), verdict);
}

/// Returns whether all have reached their goals.
bool measureAll(const std::vector<const Row*>& rows) {
    std::vector<Outcome> outcomes;
    for (const Row* row : rows) outcomes.push_back(measureAloud(*row));
    std::printf("\n");
    printLine("row", {"ours", "rival", "figure", "goal: at most"}, "");
    for (std::size_t i = 0; i < rows.size(); ++i)
        printLine(rows[i]->name(), outcomes[i], outcomes[i].isReached ? "reached" : "MISSED");
    std::fflush(stdout);
    // This would be true for no rows at all, which main turns away before.
    return std::ranges::all_of(outcomes, &Outcome::isReached);
}

}  // namespace
}  // namespace tovan::bench

int main(int argc, char** argv) {
    using namespace tovan::bench;
    // Rows that run the launcher change its settings. Rival and suite paint in memory alike.
    const tovan::TemporaryHome home;
    const QApplication application(argc, argv);
    const std::vector<const Row*> rows = rowsWithAny({argv + 1, argv + argc});
    if (rows.empty()) {
        std::fprintf(stderr, "No row has such a name.\n");
        return 2;
    }
    return measureAll(rows) ? 0 : 1;
}
