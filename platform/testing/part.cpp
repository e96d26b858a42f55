/*
 * Runs each test of a part in a forked copy of this program, one after the other, and shows a
 * test's output only if it has failed. The parent stays in the loop and counts failures, while a
 * child leaves runPart() with no value and a filter for its one test, for the caller to go on and
 * run it.
 */
#include "platform/testing/part.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <string>
#include <vector>

namespace tovan {
namespace {

/// Neighbours often take equally long, so each part gets some of everywhere.
std::vector<std::string> testsIn(int part, int parts) {
    std::vector<std::string> tests;
    const auto& all = *testing::UnitTest::GetInstance();
    int number = 0;
    for (int i = 0; i < all.total_test_suite_count(); ++i) {
        const testing::TestSuite& suite = *all.GetTestSuite(i);
        for (int j = 0; j < suite.total_test_count(); ++j) {
            // Parts count from 1: of seven tests in three parts, the first part gets tests 1, 4
            // and 7.
            if (number++ % parts == part - 1)
                tests.push_back(std::string(suite.name()) + '.' + suite.GetTestInfo(j)->name());
        }
    }
    return tests;
}

void print(std::FILE* output) {
    // The child wrote through the same open file, so its position is at the end.
    std::rewind(output);
    for (int next; (next = std::fgetc(output)) != EOF;) std::putchar(next);
}

}  // namespace

std::optional<int> runPart(int argc, char** argv) {
    int part = 0, parts = 0;
    if (argc != 2 || std::sscanf(argv[1], "--part=%d/%d", &part, &parts) != 2) return {};
    // Many tests load the codecs, which need more libraries than all the rest.
    dlopen("libavformat.so", RTLD_LAZY);
    int failed = 0;
    for (const std::string& test : testsIn(part, parts)) {
        std::printf("%s", test.c_str());
        // Text still in the buffer would be copied by fork() and turn up in the child's output as
        // well.
        std::fflush(stdout);
        std::FILE* const output = std::tmpfile();
        const auto began = std::chrono::steady_clock::now();
        const pid_t process = fork();
        if (process == 0) {
            dup2(fileno(output), STDOUT_FILENO);
            dup2(fileno(output), STDERR_FILENO);
            std::fclose(output);
            // Set in the child, since fork() does not pass alarms on. A test that hangs is ended
            // by the signal, which the parent reports as a failure.
            alarm(TEST_TIMEOUT);
            GTEST_FLAG_SET(filter, test);
            return {};
        }
        int status = 0;
        waitpid(process, &status, 0);
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - began;
        std::printf(" (%.1f s)%s\n", taken.count(), status ? ": FAILED" : "");
        if (WIFSIGNALED(status)) std::printf("Ended by signal %d.\n", WTERMSIG(status));
        if (status) print(output);
        failed += status != 0;
        std::fclose(output);
    }
    // Not the count itself: an exit code keeps only eight bits, and 256 failures would look like
    // success.
    return failed ? 1 : 0;
}

}  // namespace tovan
