/*
 * Hands each read to a PendingAnswer and looks every 10 ms whether the job was cancelled. The task
 * shares the source and fills a vector of its own, so one left behind never touches the caller's
 * buffer.
 */
#include "outside/recorder/base/stoppable_blocks.h"

#include <algorithm>

#include "platform/system/pending_answer.h"

namespace tovan::recorder {

void StoppableBlocks::read(std::span<std::byte> into) {
    constexpr std::chrono::milliseconds kPollInterval(10);
    job_.throwIfCancelled();
    // The source may tell the job what it reads.
    PendingAnswer<std::vector<std::byte>> blocks(
        [source = source_, size = into.size(), job = job_.weak_from_this().lock()] {
            std::vector<std::byte> read(size);
            source->read(read);
            return read;
        },
        {});
    while (!blocks.await(kPollInterval)) job_.throwIfCancelled();
    std::ranges::copy(blocks.take(), into.begin());
}

}  // namespace tovan::recorder
