#include <gmock/gmock.h>

#include <cstdio>
#include <cstdlib>

#include "platform/system/lone_threads.h"
#include "platform/testing/temporary_home.h"

namespace {

struct End {
    int exitCode = 0;
    bool isAlone = false;
};

End runTests() {
    constexpr std::chrono::seconds kTimeout(30);
    const tovan::TemporaryHome home;
    tovan::countLoneThreads();
    return {RUN_ALL_TESTS(), tovan::awaitLoneThreads(kTimeout)};
}

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    const End end = runTests();
    if (end.isAlone) return end.exitCode;
    // As any program of the suite ends while a disk still holds some work.
    std::fflush(nullptr);
    std::_Exit(end.exitCode);
}
