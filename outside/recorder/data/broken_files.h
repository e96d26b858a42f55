#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/data/iso_library.h"

namespace tovan::recorder {

/// Files that broke while they were read, as a data track tells of them behind all others: its
/// folders went out before, and where nothing is written twice they go on naming them. Whoever
/// continues the disc leaves these out.
class BrokenFiles {
  public:
    /// What the mark takes on a disc. There is room for some 4000 files.
    static constexpr std::uint32_t kBlocks = 16;

    /// Of a session that ends with so many blocks of padding. None where nothing can be read.
    static BrokenFiles on(DiscReader& disc, const Track& session, std::uint32_t padding);

    void add(IsoFile* file, const std::string& path) { files_.insert(keyOf(file, path)); }
    bool contains(IsoFile* file, const std::string& path) const {
        return files_.contains(keyOf(file, path));
    }
    std::vector<std::byte> mark() const;

  private:
    /// Another version of a file has another.
    static std::uint64_t keyOf(IsoFile* file, const std::string& path);
    bool read(std::span<const std::byte> mark);

    std::set<std::uint64_t> files_;
};

}  // namespace tovan::recorder
