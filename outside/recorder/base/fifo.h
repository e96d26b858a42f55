#pragma once

#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <thread>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/progress.h"

namespace tovan::recorder {

inline std::size_t fifoBytesOf(const WriteOptions& options) {
    constexpr std::size_t kUsual = 32 << 20;
    return options.fifoBytes ? options.fifoBytes : kUsual;
}

/// Reads tracks ahead of their reader, one after the other and in runs of kChunk, on a thread of
/// its own.
class Fifo : public BlockSource {
  public:
    /// The tracks must outlive it. It holds `capacity` bytes, rounded up to whole runs.
    Fifo(std::span<const NewTrack> tracks, std::size_t capacity);

    /// More than once does no harm.
    void start();
    /// Starts, and waits until it is full or holds all there is. Throws what the tracks have thrown
    /// until then.
    void fill(const Progress& progress);
    /// Once it is started.
    void read(std::span<std::byte> into) override;

  private:
    void readTracks(const std::stop_token& stop);
    void takeRun();

    const std::span<const NewTrack> tracks_;
    const std::size_t capacity_;

    std::mutex changing_;
    std::condition_variable_any changed_;
    std::deque<std::vector<std::byte>> ready_;
    std::size_t held_ = 0;
    bool ended_ = false;
    std::exception_ptr failure_;

    std::vector<std::byte> run_;
    std::size_t taken_ = 0;
    std::jthread thread_;
};

}  // namespace tovan::recorder
