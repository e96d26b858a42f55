#pragma once

#include <chrono>
#include <cstddef>
#include <mutex>
#include <span>
#include <string_view>
#include <thread>

#include "platform/system/descriptor.h"

/// Objects that all processes of the user find by the same name, with or without "Global\" or
/// "Local\" before it. An object exists as long as somebody has it open; the host lets go for a
/// process that dies.
namespace tovan {

/// The file behind such an object.
class SharedName {
  public:
    /// The file has `size` bytes at least, all of them 0 if nobody else had it open.
    SharedName(std::u16string_view name, std::size_t size);
    SharedName(const SharedName&) = delete;
    SharedName& operator=(const SharedName&) = delete;
    ~SharedName();

    /// None when it could not be opened, with the reason in GetLastError().
    const Descriptor& file() const { return file_; }
    bool existed() const { return existed_; }

  private:
    bool prepare(off_t size);

    Descriptor file_;
    bool existed_ = false;
};

class SharedMemory {
  public:
    /// Opens the memory, or makes it, filled with zeros.
    SharedMemory(std::u16string_view name, std::size_t size);
    SharedMemory(const SharedMemory&) = delete;
    SharedMemory& operator=(const SharedMemory&) = delete;
    ~SharedMemory();

    /// False when that failed, with the reason in GetLastError().
    explicit operator bool() const { return bytes_.data() != nullptr; }
    /// Whether somebody else had it open.
    bool existed() const { return name_.existed(); }
    /// Others may change it at any time.
    std::span<std::byte> bytes() const { return bytes_; }

  private:
    SharedName name_;
    std::span<std::byte> bytes_;
};

/// Belongs to one thread at a time among those of all processes. That thread may take it again, and
/// has to free it as often. When the owner's process dies it is free.
class NamedMutex {
  public:
    explicit NamedMutex(std::u16string_view name) : name_(name, 0) {}
    NamedMutex(const NamedMutex&) = delete;
    NamedMutex& operator=(const NamedMutex&) = delete;

    explicit operator bool() const { return bool(name_.file()); }
    /// Whether somebody else had it open, no matter whose it was.
    bool existed() const { return name_.existed(); }

    // As std::unique_lock wants them.
    bool try_lock_for(std::chrono::milliseconds limit);
    /// False when it is not this thread's.
    bool unlock();

  private:
    bool tryLock();

    SharedName name_;
    std::mutex changing_;
    std::thread::id owner_;
    int depth_ = 0;
};

}  // namespace tovan
