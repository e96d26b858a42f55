#pragma once

#include <memory>
#include <optional>
#include <stop_token>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/progress.h"
#include "outside/recorder/data/file_tree.h"
#include "outside/recorder/values.h"

namespace tovan::recorder {

/// Where the data of a tree is going to lie.
struct Place {
    std::uint32_t block = 0;
    /// Blocks of nothing at the end: a CD unit may fail to read the last ones of a track.
    std::uint32_t padding = 0;
    /// The disc and the session whose files the tree took over.
    std::shared_ptr<DiscReader> disc;
    std::optional<Track> session;
};

/// The blocks of a data track with the files of a tree: ISO 9660 (ECMA-119) with Joliet and Rock
/// Ridge (IEEE P1282), bootable by El Torito, perhaps as a further session of a multisession disc.
/// Files are looked at when this is made and read when the blocks are. Throws
/// `fileMissing` for one that cannot be, and `cancelled` on a request to stop.
class DataImage {
  public:
    DataImage(const FileTree& tree, const DataOptions& options, const Place& place,
              const std::stop_token& stop = {}, const DiskLooks& looks = {});

    std::uint32_t blocks() const;
    /// One track, with the blocks. Can be had once.
    Recording recording(Progress& progress) const;

  private:
    class Parts;

    static std::unique_ptr<Recording> mended(const std::shared_ptr<Parts>& written,
                                             const std::shared_ptr<DiscReader>& disc,
                                             const Track& track);

    std::u16string title_;
    std::shared_ptr<Parts> parts_;
};

}  // namespace tovan::recorder
