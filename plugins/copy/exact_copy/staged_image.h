#pragma once

#include <string>

#include "platform/system/folders.h"

namespace tovan::caddeck {

/// The temporary image of a copy, which is deleted with this object. The engine keeps it where it
/// finds what a crash has left.
class StagedImage {
  public:
    explicit StagedImage(std::u16string path) : path_(std::move(path)) {}
    ~StagedImage() { DeleteFile(path_); }
    StagedImage(const StagedImage&) = delete;
    StagedImage& operator=(const StagedImage&) = delete;

    const std::u16string& path() const { return path_; }

  private:
    const std::u16string path_;
};

}  // namespace tovan::caddeck
