/*
 * Puts a Fifo before each source and gives the tracks blocks that read from these. A read of one
 * track starts the fifos of that track and of up to three after it, then takes its bytes from its
 * own. When a track's blocks are destroyed, its entry in the shared list goes too, and the later
 * ones keep their places.
 */
#include "outside/recorder/base/read_ahead.h"

#include <algorithm>

#include "outside/recorder/base/fifo.h"

namespace tovan::recorder {

namespace {

constexpr std::size_t kTracksAtOnce = 4;
/// Of one track; a song of five minutes has 50 MB.
constexpr std::size_t kMostBytes = 54 << 20;

struct Ahead {
    explicit Ahead(NewTrack source) : track(std::move(source)) {}

    NewTrack track;
    // Takes the address of track, so an Ahead must not move; the list therefore holds pointers.
    Fifo fifo{{&track, 1}, kMostBytes};
};

/// All tracks share the list, and who reads one sets the next ones going.
using List = std::shared_ptr<std::vector<std::unique_ptr<Ahead>>>;

class AheadBlocks : public BlockSource {
  public:
    AheadBlocks(List list, std::size_t index) : list_(std::move(list)), index_(index) {}
    ~AheadBlocks() override { (*list_)[index_].reset(); }

    void read(std::span<std::byte> into) override {
        for (std::size_t i = index_; i < std::min(index_ + kTracksAtOnce, list_->size()); ++i)
            if ((*list_)[i]) (*list_)[i]->fifo.start();
        (*list_)[index_]->fifo.read(into);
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
        list->push_back(std::make_unique<Ahead>(NewTrack{track.track, std::move(sources[i])}));
        track.blocks = std::make_unique<AheadBlocks>(list, i);
    }
}

}  // namespace tovan::recorder
