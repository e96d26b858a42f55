#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "engine/disclib/drive.h"
#include "engine/disclib/results.h"

namespace tovan::engine {

/// A size as clients count it: rounded up, and no more than their numbers hold.
constexpr LONG kilobytesOf(std::uint64_t bytes) {
    return static_cast<LONG>(std::min<std::uint64_t>((bytes + 1023) / 1024, INT32_MAX));
}

/// What shall be on a data disc: a catalog of the recording library. Paths on the disc begin with a
/// backslash.
class FileList {
  public:
    FileList() = default;
    FileList(const FileList&) = delete;
    FileList& operator=(const FileList&) = delete;
    ~FileList();

    /// Made when it is first needed: lists exist before the engine is started.
    recorder::Catalog catalog() const;

    /// Takes up what the disc in a drive holds, so that a recording adds to it.
    recorder::Result loadDisc(const Drive& drive);
    /// What the list holds came from a disc.
    bool isLoaded() const { return loaded_; }
    void clear();

    // `exists` when there is something of that name. Folders above are made.
    recorder::Result addFile(std::u16string_view path, std::u16string_view source);
    recorder::Result addFolder(std::u16string_view path, std::uint32_t attributes,
                               std::uint64_t lastWrite);
    /// For a file that was just looked at, by its path on the host.
    recorder::Result addKnownFile(std::u16string_view path, std::string_view source,
                                  std::uint64_t size, std::uint64_t lastWrite);
    recorder::Result rename(std::u16string_view path, std::u16string_view newName);
    /// A folder goes with all that it holds.
    recorder::Result remove(std::u16string_view path);

    std::optional<recorder::CatalogEntry> find(std::u16string_view path) const;
    /// In the order of their names.
    std::vector<recorder::CatalogEntry> entries(std::u16string_view folder) const;
    recorder::CatalogCounts counts() const;
    /// What a recording takes, exactly; nothing when that cannot be found out. Messages are
    /// dispatched while it is worked out.
    std::optional<std::uint32_t> blocksNeeded(const recorder::DataOptions& data) const;

    /// Makes the disc start a computer; `none` ends that.
    recorder::Result setBootImage(recorder::BootMedia media, std::u16string_view image);

    /// A list for each disc of a set, filled in the order of the paths. What fits on none of them
    /// is left out and told.
    std::vector<std::shared_ptr<FileList>> spread(std::uint32_t blocksOfDisc,
                                                  std::vector<std::u16string>& tooLarge) const;

  private:
    mutable recorder::Catalog catalog_ = recorder::Catalog::none;
    bool loaded_ = false;
};

}  // namespace tovan::engine
