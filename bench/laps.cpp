#include "bench/laps.h"

#include <malloc.h>
#include <unistd.h>

#include <fstream>
#include <stdexcept>
#include <string>

namespace tovan::bench {
namespace {

constexpr std::chrono::milliseconds kSample(100);

double peakMegabytes() {
    std::ifstream status("/proc/self/status");
    std::string word;
    while (status >> word && word != "VmHWM:") {
    }
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes / 1024;
}

}  // namespace

bool Laps::nextBatch() {
    if (laps_ == 0) {
        // Nobody pays for writing back what the set-up or the rival has left in the page cache.
        ::sync();
        return beginSample();
    }
    const Clock::duration passed = Clock::now() - began_;
    if (!told_ && passed < kSample) {
        leftInBatch_ = laps_;
        laps_ *= 2;
        return true;
    }
    const std::chrono::duration<double, std::nano> counted = passed - aside_;
    samples_.push_back(told_.value_or(counted.count() / static_cast<double>(laps_)));
    return wantsMore_(samples_.size()) && beginSample();
}

bool Laps::beginSample() {
    leftInBatch_ = laps_ = 1;
    aside_ = {};
    told_.reset();
    began_ = Clock::now();
    return true;
}

PeakMemory::PeakMemory(Laps& laps) : laps_(laps) {
    // What earlier rows have freed would be used again unnoticed.
    ::malloc_trim(0);
    constexpr int kResetPeak = 5;
    std::ofstream("/proc/self/clear_refs") << kResetPeak;
    before_ = peakMegabytes();
}

PeakMemory::~PeakMemory() {
    laps_.tellMegabytes(peakMegabytes() - before_);
}

void require(bool holds, const char* otherwise) {
    if (!holds) throw std::runtime_error(otherwise);
}

}  // namespace tovan::bench
