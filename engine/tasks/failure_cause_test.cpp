#include "engine/tasks/failure_cause.h"

#include <gtest/gtest.h>

namespace tovan::engine {
namespace {

using recorder::Result;
using recorder::Sense;

TEST(FailureCause, IsWhatTheDriveSaysRatherThanTheStepThatFailed) {
    constexpr std::uint8_t kWrite = 0x2A;
    const struct {
        Result result;
        Sense sense;
        HRESULT told;
        bool wasUnplugged = false;
    } cases[] = {
        {Result::writeFailed, {kWrite, 7, 0x27, 0}, task_error::writeProtected},
        {Result::writeFailed, {kWrite, 5, 0x30, 5}, task_error::discUnusable},
        {Result::writeFailed, {kWrite, 2, 0x3A, 2}, task_error::discGone},
        {Result::writeFailed, {kWrite, 3, 0x0C, 0}, task_error::writeFailed},
        {Result::writeFailed, {kWrite}, task_error::driveGone, true},
        {Result::readFailed, {}, task_error::driveGone, true},
        {Result::different, {}, task_error::driveGone, true},
        {Result::notReady, {}, task_error::driveGone, true},
        {Result::discGone, {}, task_error::driveGone, true},
        {Result::discGone, {}, task_error::discGone},
        {Result::doesNotFit, {}, task_error::doesNotFit, true},
        {Result::mounted, {kWrite, 7, 0x27, 0}, task_error::mounted},
        {Result::busy, {}, task_error::driveBusy},
    };
    for (const auto& [result, sense, told, wasUnplugged] : cases)
        EXPECT_EQ(causeOf(QvResultToHResult(result), sense, wasUnplugged), told)
            << describe(result) << ' ' << int{sense.asc};
}

}  // namespace
}  // namespace tovan::engine
