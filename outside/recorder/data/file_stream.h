#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/base/progress.h"

struct iso_stream;

namespace tovan::recorder {

class SourceFiles;

/// By this the ISO library knows a file that it has recorded already.
struct FileIdentity {
    std::uint64_t device = 0;
    std::uint64_t number = 0;
    std::uint64_t size = 0;

    auto operator<=>(const FileIdentity&) const = default;
};

/// What files of one folder have in common, kept once for all of them.
struct SourceFolder {
    /// With the slash at its end.
    std::string path;
    /// Links in a folder may lead to files of several.
    std::uint64_t device = 0;
    /// That of the folder itself, which an overlay file system has apart too.
    std::uint64_t ownDevice = 0;
    SourceFiles* files = nullptr;

    auto operator<=>(const SourceFolder&) const = default;
};

/// What the files of an image have in common while they are read, on a thread of the ISO library.
/// That library fills in for what it cannot read; here it is remembered, so that the recording
/// ends. One that has only changed since the image was laid out spoils no disc: it is named.
class SourceFiles {
  public:
    explicit SourceFiles(DiskLooks looks = {}) : looks_(std::move(looks)) {}

    /// Of the job for which they are read.
    const DiskLooks& looks() const { return looks_; }
    /// Also tells it of the files that had changed before.
    void setProgress(Progress* progress);
    /// Stays where it is as long as this does.
    const SourceFolder& folder(std::string_view path, std::uint64_t device);
    void begin(const std::string& path, bool isOfDisc);
    void fail(Failure failure);
    void noteChange(const std::string& path);
    /// Of a file that has changed or gone after it was laid out, the image has something else.
    void noteBroken(const std::string& path, const FileIdentity& file);
    /// Whether the image holds a file as it was. The same one may be there by several names.
    bool isBroken(iso_stream* file) const;
    bool hasBroken() const;
    void throwIfFailed() const;

  private:
    const DiskLooks looks_;
    std::set<SourceFolder> folders_;
    /// The next file mostly comes from the same.
    const SourceFolder* last_ = nullptr;
    mutable std::mutex changing_;
    /// Without those of the disc itself.
    std::uint32_t opened_ = 0;
    std::string atWork_;
    /// Gone once it is taken back here, while the library may still be reading.
    Progress* progress_ = nullptr;
    std::optional<Failure> failure_;
    /// The library begins to read before anybody can be told of these, or of what is at work.
    std::vector<std::string> untold_;
    std::set<FileIdentity> broken_;
};

struct FileFacts {
    std::uint64_t size = 0;
    /// In nanoseconds since 1970.
    std::int64_t modified = 0;
    bool executable = false;
    std::uint64_t device = 0;
    std::uint64_t number = 0;
};

/// A file of the computer, as it is when this is made.
struct SourceFile : FileFacts {
    std::string path;
    /// It belongs to the disc itself, and is none of the files that somebody has chosen.
    bool isOfDisc = false;
};

/// Of a path from an open folder; nothing unless it is a file that can be read.
std::optional<FileFacts> factsOf(int folder, const std::string& path);
/// Throws `fileMissing` unless it is a file that can be read.
SourceFile lookAt(const std::string& path);

/// Gives the file to the ISO library. `files` must outlive the image.
iso_stream* newFileStream(const SourceFile& file, SourceFiles& files);

}  // namespace tovan::recorder
