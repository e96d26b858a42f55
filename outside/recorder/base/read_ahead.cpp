#include "outside/recorder/base/read_ahead.h"

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <exception>
#include <mutex>
#include <thread>

namespace tovan::recorder {

namespace {

constexpr std::size_t kTracksAtOnce = 4;
/// Of one track, in chunks; a song of five minutes has 44.
constexpr std::size_t kMostChunks = 48;

class Ahead {
  public:
    Ahead(std::unique_ptr<BlockSource> source, std::uint32_t blocks, std::size_t size)
        : source_(std::move(source)), left_(blocks), size_(size) {}
    ~Ahead() {
        {
            std::scoped_lock lock(changing_);
            abandoned_ = true;
        }
        changed_.notify_all();
        if (thread_.joinable()) thread_.join();
    }

    void start() {
        if (!thread_.joinable()) thread_ = std::thread([this] { run(); });
    }

    void read(std::span<std::byte> into) {
        while (!into.empty()) {
            if (taken_ == chunk_.size()) next();
            const std::size_t part = std::min(into.size(), chunk_.size() - taken_);
            std::memcpy(into.data(), chunk_.data() + taken_, part);
            taken_ += part;
            into = into.subspan(part);
        }
    }

  private:
    void next() {
        std::unique_lock lock(changing_);
        changed_.wait(lock, [&] { return !ready_.empty() || failure_; });
        if (ready_.empty()) std::rethrow_exception(failure_);
        chunk_ = std::move(ready_.front());
        ready_.pop_front();
        taken_ = 0;
        changed_.notify_all();
    }

    void run() {
        try {
            while (left_ > 0) {
                const std::uint32_t count = std::min(left_, kChunk);
                std::vector<std::byte> chunk(count * size_);
                source_->read(chunk);
                left_ -= count;
                std::unique_lock lock(changing_);
                changed_.wait(lock, [&] { return ready_.size() < kMostChunks || abandoned_; });
                if (abandoned_) return;
                ready_.push_back(std::move(chunk));
                changed_.notify_all();
            }
        } catch (...) {
            std::scoped_lock lock(changing_);
            failure_ = std::current_exception();
            changed_.notify_all();
        }
    }

    std::unique_ptr<BlockSource> source_;
    std::uint32_t left_;
    const std::size_t size_;

    std::mutex changing_;
    std::condition_variable changed_;
    std::deque<std::vector<std::byte>> ready_;
    std::exception_ptr failure_;
    bool abandoned_ = false;

    std::vector<std::byte> chunk_;
    std::size_t taken_ = 0;
    std::thread thread_;
};

/// All tracks share the list, and who reads one sets the next ones going.
using List = std::shared_ptr<std::vector<std::unique_ptr<Ahead>>>;

class AheadBlocks : public BlockSource {
  public:
    AheadBlocks(List list, std::size_t index) : list_(std::move(list)), index_(index) {}
    ~AheadBlocks() override { (*list_)[index_].reset(); }

    void read(std::span<std::byte> into) override {
        for (std::size_t i = index_; i < std::min(index_ + kTracksAtOnce, list_->size()); ++i)
            if ((*list_)[i]) (*list_)[i]->start();
        (*list_)[index_]->read(into);
    }

  private:
    List list_;
    std::size_t index_;
};

}  // namespace

void readAhead(Recording& recording, std::vector<std::unique_ptr<BlockSource>> sources) {
    const auto list = std::make_shared<List::element_type>();
    for (std::size_t i = 0; i < sources.size(); ++i) {
        NewTrack& track = recording.tracks[i];
        list->push_back(std::make_unique<Ahead>(std::move(sources[i]), track.total(),
                                                blockSize(track.track.audio)));
        track.blocks = std::make_unique<AheadBlocks>(list, i);
    }
}

}  // namespace tovan::recorder
