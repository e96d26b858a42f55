#pragma once

#include <string>

#include "engine/disclib/file_list.h"

namespace tovan::engine {

/// Text that goes to a disc as a file.
struct Page {
    std::u16string name;
    /// UTF-8.
    std::string text;
};

/// A page on its way to a disc: a temporary file as long as this lives.
class PageFile {
  public:
    PageFile() = default;
    PageFile(const PageFile&) = delete;
    PageFile& operator=(const PageFile&) = delete;
    ~PageFile() { remove(); }
    explicit operator bool() const { return !path_.empty(); }

    /// Adds the page to the root of a disc, in place of the page before. Another file that has its
    /// name keeps it, and the page gets a number. Throws when it cannot be written.
    void add(const Page& page, FileList& disc);
    void remove();

  private:
    std::u16string path_;
};

}  // namespace tovan::engine
