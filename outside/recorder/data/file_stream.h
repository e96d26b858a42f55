#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/jobs/progress.h"

struct iso_stream;

namespace tovan::recorder {

/// What the files of an image have in common while they are read, on a thread of the ISO library.
/// That library fills in for what it cannot read; here it is remembered, so that the recording
/// ends.
class SourceFiles {
  public:
    void setProgress(Progress* progress) { progress_ = progress; }
    void begin(const std::string& path);
    void fail(Result result, const std::string& path);
    void throwIfFailed() const;

  private:
    std::atomic<Progress*> progress_ = nullptr;
    std::uint32_t opened_ = 0;
    mutable std::mutex changing_;
    std::optional<Failure> failure_;
};

/// A file of the computer, as it is when this is made.
struct SourceFile {
    std::string path;
    std::uint64_t size = 0;
    /// In nanoseconds since 1970.
    std::int64_t modified = 0;
    bool executable = false;
    std::uint64_t device = 0;
    std::uint64_t number = 0;
};

/// Throws `fileMissing` unless it is a file that can be read.
SourceFile lookAt(const std::string& path);

/// Gives the file to the ISO library. `files` must outlive the image.
iso_stream* newFileStream(SourceFile file, SourceFiles& files);

}  // namespace tovan::recorder
