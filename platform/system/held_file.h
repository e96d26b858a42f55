#pragma once

#include <string>
#include <string_view>

#include "platform/system/descriptor.h"

namespace tovan {

/// Names this computer among those that share a disk, also when it is called otherwise.
std::string machineId();

/// A file that one process holds, to have what lies beside it for itself. Unlike a NamedMutex it
/// stands where that lies, so it counts in all sessions, and on all computers that share the disk.
/// The host lets go for a process that dies.
class HeldFile {
  public:
    enum class Holder {
        self,
        /// Another process of this computer.
        neighbour,
        otherMachine,
        /// The disk knows no locks, or takes no file.
        unknown
    };

    explicit HeldFile(std::u16string path) : path_(std::move(path)) {}
    HeldFile(const HeldFile&) = delete;
    HeldFile& operator=(const HeldFile&) = delete;
    ~HeldFile();

    /// Takes the file if it is free. Whoever has it says with one line what others should know.
    Holder take(std::string_view note);
    /// What the holder has said, once take() has found another one.
    const std::string& note() const { return note_; }

  private:
    const std::u16string path_;
    Descriptor held_;
    std::string note_;
};

}  // namespace tovan
