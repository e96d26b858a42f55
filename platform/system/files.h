#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/time.h"
#include "platform/system/open_files.h"
#include "platform/system/unfinished_copies.h"

/// The contents of files, under the suite's own paths: "C:\..." is the root of the machine, other
/// letters stand for volumes and discs, "\\server\share\..." for the network. Names are found
/// without regard to case. What fails says why in GetLastError().
namespace tovan {

enum class Disposition {
    /// Must not exist yet.
    createNew,
    /// Emptied if it exists; not touched when somebody else holds it.
    createAlways,
    openExisting,
    openAlways,
};

class File {
  public:
    File() = default;
    /// Opens the file, or none.
    File(std::u16string_view path, Access access, Share share, Disposition disposition);

    explicit operator bool() const { return static_cast<bool>(file_); }
    /// False when something written before could not be kept.
    [[nodiscard]] bool close();

    /// Fewer bytes than asked for only at the end of the file; nothing when reading failed.
    std::optional<std::size_t> read(std::span<std::byte> into);
    /// All of it, or false.
    [[nodiscard]] bool write(std::span<const std::byte> data);

    enum class From { start, current, end };
    bool seek(std::int64_t offset, From from = From::start);
    std::optional<std::uint64_t> position() const;
    std::optional<std::uint64_t> size() const;
    bool resize(std::uint64_t size);
    /// Everything written is on the disk when this returns true.
    [[nodiscard]] bool flush();

    /// For calls of the host.
    int descriptor() const { return file_.get(); }

  private:
    friend class ReplacementFile;
    explicit File(Descriptor file) : file_(std::move(file)) {}

    // The claim outlives the open file.
    OpenFileClaim claim_;
    Descriptor file_;
};

/// A file that is written beside its target and takes its place once it is whole: whatever happens
/// on the way, the target is as it was, and without a commit() nothing is left beside it.
class ReplacementFile {
  public:
    enum class Existing {
        replace,
        /// Even if it is read-only.
        replaceProtected,
        refuse,
        /// It stays, and the new one gets a number: "song (2).mp3".
        keep,
    };
    explicit ReplacementFile(std::u16string_view target, Existing existing = Existing::replace);
    ReplacementFile(const ReplacementFile&) = delete;
    ReplacementFile& operator=(const ReplacementFile&) = delete;

    explicit operator bool() const { return static_cast<bool>(copy_); }
    File& file() { return file_; }
    /// Where it is written meanwhile, for libraries that open their files themselves; close file()
    /// first. The extension is that of the target.
    std::u16string path() const;
    /// Where it goes. One that keeps what is there may get another name with commit().
    std::u16string target() const;

    /// Puts the file in place. Rights and owner stay those of the file that it replaces, which is
    /// not given up before the new content is on the disk. `later` leaves it to the host when a
    /// file that replaces none gets there.
    enum class Flush { now, later };
    /// `isWanted` is asked when all that can take its time is over, and only the name is left to
    /// give: with a no, or when it throws, nothing changes.
    [[nodiscard]] bool commit(Flush when = Flush::now, const std::function<bool()>& isWanted = {});

  private:
    bool takePlace();
    bool mayReplace(const struct stat& old);
    bool makeBeside(mode_t mode);

    std::string target_;
    UnfinishedCopy copy_;
    Existing existing_;
    /// Nobody writes into the old file meanwhile, only to lose it.
    std::optional<OpenFileClaim> old_;
    File file_;
};

/// The whole file at once; nothing when it cannot be read or is larger than `limit`.
std::optional<std::vector<std::byte>> readFile(std::u16string_view path,
                                               std::uint64_t limit = 256u << 20);
/// Puts the whole file in place at once: a reader sees the old or the new content, and so does who
/// comes after a crash. `isWanted` as in ReplacementFile::commit().
[[nodiscard]] bool replaceFile(std::u16string_view path, std::span<const std::byte> content,
                               const std::function<bool()>& isWanted = {});

}  // namespace tovan
