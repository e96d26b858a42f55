/*
 * Turns the progress flags of a run into one StopCost, and that cost, with who stops the run, into
 * the number of a text. The second step is a table indexed by both enums. The flags never give
 * doneAgain or comesAgain, so those rows serve only callers that name such a cost themselves.
 */
#include "launcher/core/tasks/stop_cost.h"

#include <array>

#include "launcher/hubapi/interfaces/pane_flags.h"

namespace tovan::launcher {
namespace {

constexpr int kNothing = 0;
constexpr int kAskStopAdding = 42001;
constexpr int kNotAllAdded = 41995;
// %1: the task, %2: the product
constexpr int kAskDropBeforeBegin = 41980;
constexpr int kAskPutOff = 41997;  ///< %3: what it does
constexpr int kNeverBegun = 41981;
constexpr int kStillDue = 42114;
constexpr int kAskStopVerifying = 42110;
constexpr int kNotVerified = 42111;
constexpr int kAskStop = 41643;
constexpr int kStopped = 41108;
constexpr int kAskStopBetweenFiles = 41892;
constexpr int kStoppedBetweenFiles = 41982;
constexpr int kAskDropImage = 41891;
constexpr int kImageDropped = 41983;
constexpr int kAskSpoilDisc = 41642;
constexpr int kDiscSpoiled = 41984;

/// Both in the order of their values.
constexpr std::array<std::array<int, 3>, 10> kTexts{{
    {kNothing, kNothing, kNothing},
    {kNothing, kAskPutOff, kNothing},
    {kNothing, kNothing, kStillDue},
    {kAskStopAdding, kAskStopAdding, kNotAllAdded},
    {kAskStopVerifying, kAskStopVerifying, kNotVerified},
    {kNothing, kAskDropBeforeBegin, kNeverBegun},
    {kAskStop, kAskStop, kStopped},
    {kAskStopBetweenFiles, kAskStopBetweenFiles, kStoppedBetweenFiles},
    {kAskDropImage, kAskDropImage, kImageDropped},
    {kAskSpoilDisc, kAskSpoilDisc, kDiscSpoiled},
}};

}  // namespace

// The order of the tests decides when several flags are set, so a new one needs its right place:
// PSFT_WritesDisc with PSFT_KeepsFinished gives disc, not unfinishedFiles. Flags of 0 pass every
// test and give work.
StopCost stopCostOf(LONG progressFlags) {
    if (progressFlags & (PSFT_WritesDisc | PSFT_DisableCancel)) return StopCost::disc;
    if (progressFlags & PSFT_MakesImage) return StopCost::image;
    if (progressFlags & PSFT_KeepsFinished) return StopCost::unfinishedFiles;
    if (progressFlags & PSFT_OnlyVerifies) return StopCost::verifying;
    if (progressFlags & PSFT_HasNotBegun) return StopCost::notBegun;
    if (progressFlags & PSFT_FillsProject) return StopCost::additions;
    return progressFlags & PSFT_ComesBack ? StopCost::nothing : StopCost::work;
}

// For comesAgain (2) and logOff (2) this reads kTexts[2][2], which is kStillDue. A new enumerator
// needs a row or column at its own position.
int textAboutStop(StopCost cost, StoppedBy by) {
    return kTexts[static_cast<std::size_t>(cost)][static_cast<std::size_t>(by)];
}

}  // namespace tovan::launcher
