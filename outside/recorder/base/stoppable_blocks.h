#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/progress.h"

namespace tovan::recorder {

/// Reads another source so that its disk cannot keep a unit from ending its disc: once the job is
/// cancelled this fails at once, and a reading that is under way goes on alone.
class StoppableBlocks : public BlockSource {
  public:
    StoppableBlocks(std::unique_ptr<BlockSource> source, Progress& job)
        : source_(std::move(source)), job_(job) {}

    void read(std::span<std::byte> into) override;

  private:
    const std::shared_ptr<BlockSource> source_;
    Progress& job_;
};

}  // namespace tovan::recorder
