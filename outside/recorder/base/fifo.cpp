/*
 * Reads tracks ahead on a thread of its own, so that a caller can take their bytes in order
 * without waiting for each source. The thread queues runs of blocks and pauses when held_ reaches
 * the capacity; takeRun() makes room and wakes it. start() or fill() must come before read(),
 * which otherwise waits for a thread that is not there.
 */
#include "outside/recorder/base/fifo.h"

#include <algorithm>
#include <cstring>

#include "outside/recorder/base/failure.h"

namespace tovan::recorder {

Fifo::Fifo(std::span<const NewTrack> tracks, std::size_t capacity)
    : tracks_(tracks), capacity_(capacity) {}

void Fifo::start() {
    if (thread_.joinable()) return;
    thread_ = std::jthread([this](const std::stop_token& stop) {
        std::exception_ptr failure;
        try {
            readTracks(stop);
        } catch (...) {
            failure = std::current_exception();
        }
        std::scoped_lock lock(changing_);
        // Set under one lock with ended_, so whoever sees the end also sees its reason.
        failure_ = std::move(failure);
        ended_ = true;
        changed_.notify_all();
    });
}

void Fifo::readTracks(const std::stop_token& stop) {
    for (const NewTrack& each : tracks_) {
        for (std::uint32_t left = each.total(); left > 0;) {
            const std::uint32_t count = std::min(left, kChunk);
            std::vector<std::byte> run(count * each.bytesPerBlock());
            // Done without the lock, so a slow source does not keep the caller from runs that are
            // ready.
            each.blocks->read(run);
            left -= count;
            std::unique_lock lock(changing_);
            held_ += run.size();
            ready_.push_back(std::move(run));
            changed_.notify_all();
            // Checked after the run is queued: held_ may pass the capacity by part of a run, and
            // even a tiny capacity lets one through.
            changed_.wait(lock, stop, [&] { return held_ < capacity_; });
            if (stop.stop_requested()) return;
        }
    }
}

void Fifo::fill(const Progress& progress) {
    constexpr std::chrono::milliseconds kPollInterval(50);
    start();
    std::unique_lock lock(changing_);
    // Wakes every 50 ms to notice a cancelled job while the source is slow.
    while (!changed_.wait_for(lock, kPollInterval, [&] { return ended_ || held_ >= capacity_; }))
        progress.throwIfCancelled();
    if (failure_) std::rethrow_exception(failure_);
}

void Fifo::read(std::span<std::byte> into) {
    while (!into.empty()) {
        if (taken_ == run_.size()) takeRun();
        const std::size_t part = std::min(into.size(), run_.size() - taken_);
        std::memcpy(into.data(), run_.data() + taken_, part);
        taken_ += part;
        into = into.subspan(part);
    }
}

void Fifo::takeRun() {
    std::unique_lock lock(changing_);
    changed_.wait(lock, [&] { return !ready_.empty() || ended_; });
    // Runs that were read before the failure are still handed out first.
    if (ready_.empty() && failure_) std::rethrow_exception(failure_);
    if (ready_.empty()) throw Failure(Result::invalid, "read beyond the last track");
    run_ = std::move(ready_.front());
    ready_.pop_front();
    held_ -= run_.size();
    taken_ = 0;
    changed_.notify_all();
}

}  // namespace tovan::recorder
