/*
 * Prints the lines of a run and flushes each at once, so that they outlast the abort in fail().
 */
#include "tools/monkey/stretch.h"

#include <cstdio>
#include <cstdlib>

namespace tovan::monkey {

void fail(const std::string& finding) {
    std::printf("FOUND: %s\n", finding.c_str());
    std::fflush(stdout);
    std::abort();
}

void Stretch::say(const std::string& what) const {
    std::printf("%d %s\n", stepsTaken.load(), what.c_str());
    std::fflush(stdout);
}

}  // namespace tovan::monkey
