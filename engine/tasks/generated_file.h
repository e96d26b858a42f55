#pragma once

#include <string>

#include "engine/disclib/file_list.h"

namespace tovan::engine {

/// Text that goes to a disc as a file.
struct GeneratedFile {
    std::u16string name;
    /// UTF-8.
    std::string text;
};

/// A generated file on its way to a disc: a temporary file as long as this lives.
class StagedFile {
  public:
    StagedFile() = default;
    StagedFile(const StagedFile&) = delete;
    StagedFile& operator=(const StagedFile&) = delete;
    ~StagedFile() { remove(); }
    explicit operator bool() const { return !path_.empty(); }

    /// Adds it to the root of a disc, in place of the one before. Another file that has its
    /// name keeps it, and this one gets a number. Throws when it cannot be written.
    void add(const GeneratedFile& file, FileList& disc);
    void remove();

  private:
    std::u16string path_;
};

}  // namespace tovan::engine
