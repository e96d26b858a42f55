/*
 * Writes a recording to an image file through NewImage, which gets the recording first and the
 * target path only at the end. Saving a disc is the same with a copy of that disc as the
 * recording, whose source stays open meanwhile.
 */
#include "outside/recorder/jobs/save.h"

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/file_systems.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/images/new_image.h"
#include "outside/recorder/jobs/copy.h"

namespace tovan::recorder {

void saveImage(Recording recording, const Disc& medium, const std::filesystem::path& path,
               ImageType type, Progress& progress) {
    Disc disc = medium;
    disc.tracks.clear();
    disc.state = DiscState::closed;
    disc.free = disc.nextWritable = 0;
    // The image must hold the whole recording, even one longer than its medium: 500 blocks for a
    // medium of 400 give a capacity of 500.
    disc.capacity = std::max(disc.capacity, recording.total());
    const std::uint32_t total = recording.total();
    writeInto(path.parent_path(), [&] {
        NewImage image(path.parent_path(), type, disc);
        const Progress::Attempt attempt(progress);
        progress.begin(Stage::writing, total);
        image.add(recording, progress);
        progress.begin(Stage::closing, total);
        image.finish(path, true, progress);
    });
}

void saveDisc(const std::shared_ptr<Drive>& drive, const std::filesystem::path& path,
              ImageType type, Progress& progress) {
    const auto source = std::make_shared<OpenDisc>(drive, &progress);
    saveImage(type == ImageType::iso ? copyOfData(source) : copyOf(source), source->disc(), path,
              type, progress);
}

}  // namespace tovan::recorder
