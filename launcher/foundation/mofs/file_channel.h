#pragma once

#include <span>

#include "launcher/foundation/mofs/dir_entry.h"
#include "platform/system/files.h"

namespace tovan::launcher::mofs {

enum OpenMode : unsigned {
    kRead = 0x1,
    kWrite = 0x2,
    // Nobody else may have the file open.
    kReadAlone = 0x10,
    kWriteAlone = 0x20,
    /// Every write waits for the disk.
    kUnbuffered = 0x100,
    kDataFork = 0x200,
    kResourceFork = 0x400,
    /// Accepted; every transfer has ended when its call returns.
    kAsynchronous = 0x10000,
};
inline constexpr unsigned kAnyRead = kRead | kReadAlone;
inline constexpr unsigned kAnyWrite = kWrite | kWriteAlone;
inline constexpr unsigned kAllModes =
    kAnyRead | kAnyWrite | kUnbuffered | kDataFork | kResourceFork | kAsynchronous;

inline constexpr std::string_view kResourceStream = "Afp_Resource";

/// An open fork of a file. lastError() tells whether opening succeeded.
class NTFS_FILE_CHANNEL : public BASE_COMMON {
  public:
    NTFS_FILE_CHANNEL(const NTFS_DIR_ENTRY& entry, unsigned mode);

    /// Whether it is open.
    bool getFlag() const { return static_cast<bool>(file_); }
    bool getFlag2() const { return getFlag(); }
    const NTFS_DIR_ENTRY& getDirEntry() const { return entry_; }
    const std::shared_ptr<NTFS_VOLUME>& getVolume() const { return entry_.getVolume(); }

    std::uint64_t getPos() const { return position_; }
    /// `position` comes back counted from the start.
    int setPos(std::int64_t& position, File::From origin);
    int getEof(std::uint64_t& size);
    /// The position stays.
    int setEof(std::uint64_t size);

    int read(std::span<std::byte> into, std::size_t& count);
    /// Ends at the buffer that does not get full, which is cut to what it holds.
    int gather_read(std::span<std::span<std::byte>> buffers, std::size_t& total);
    /// All of it, or an error.
    int write(std::span<const std::byte> data);
    int flush() { return outcome(file_.flush(), u"flush"); }
    int purge() { return flush(); }
    int close();

  private:
    /// A resource fork is small, and is read and written whole.
    std::optional<std::vector<std::byte>> resource() const;
    bool changeResource(std::uint64_t end, std::span<const std::byte> data, bool cuts);

    NTFS_DIR_ENTRY entry_;
    unsigned mode_;
    File file_;
    std::uint64_t position_ = 0;
};

}  // namespace tovan::launcher::mofs
