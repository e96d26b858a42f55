#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <type_traits>
#include <utility>

#include "outside/recorder/data/data_image.h"
#include "outside/recorder/data/file_tree.h"
#include "outside/recorder/drives/drive.h"

namespace tovan::recorder {

/// Files for a data disc: a new one, or a further session of a multisession disc.
class DataProject : public std::enable_shared_from_this<DataProject> {
  public:
    /// The tree for as long as `use` runs; others wait. Who only reads it takes it as const.
    template <class Use>
    auto withTree(Use use) {
        std::scoped_lock lock(changing_);
        if constexpr (std::is_invocable_v<Use&, const FileTree&>)
            return use(std::as_const(*tree_));
        else
            return use(treeToChange());
    }

    /// Ties an empty project to the session that holds a track, from 1, or with 0 to the newest.
    Result continueSession(const std::shared_ptr<Drive>& drive, int track);
    /// Fills the tree with the files of that session.
    Result importSession();

    /// Counts exactly, which takes a while.
    std::uint32_t blocksNeeded(const DataOptions& options);
    std::uint64_t revision();

    /// For the disc in the unit, as the recording will find it. Throws `notBlank` when that holds
    /// what is not in the tree.
    Recording recordingFor(Drive& drive, const DataOptions& options, Progress& progress,
                           const WriteOptions& writing = {});
    /// For an image, which begins at block 0.
    Recording recordingForImage(const DataOptions& options, Progress& progress);

    /// The tree as it is now, for who reads it while others go on. Half a million files are copied
    /// only if somebody changes them meanwhile.
    class TreeInUse {
      public:
        explicit TreeInUse(DataProject& project);
        TreeInUse(const TreeInUse&) = delete;
        TreeInUse& operator=(const TreeInUse&) = delete;
        ~TreeInUse();

        const FileTree& operator*() const { return *tree_; }

      private:
        DataProject& project_;
        std::shared_ptr<const FileTree> tree_;
    };

  private:
    /// Not the one that is in use.
    FileTree& treeToChange();
    DataImage build(const DataOptions& options, const Place& place,
                    const std::stop_token& stop = {}, const DiskLooks& looks = {});
    DataImage buildUnlessCancelled(const DataOptions& options, const Place& place,
                                   const Progress& progress);
    Place placeOn(const Disc& disc) const;

    std::mutex changing_;
    /// Shared, and given back, only under the lock.
    std::shared_ptr<FileTree> tree_ = std::make_shared<FileTree>();
    std::shared_ptr<Drive> continued_;
    std::optional<Track> session_;
    /// As it was when the project was tied to it.
    Disc disc_;
};

}  // namespace tovan::recorder
