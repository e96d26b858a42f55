#include "platform/system/held_file.h"

#include <limits.h>
#include <unistd.h>

#include <array>
#include <fstream>

#include "platform/system/byte_locks.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

constexpr std::int64_t kHeld = 0;

std::string textIn(const Descriptor& file) {
    std::array<char, 512> text;
    const ssize_t size = pread(file.get(), text.data(), text.size(), 0);
    return {text.data(), size > 0 ? static_cast<std::size_t>(size) : 0};
}

/// It is mostly there from the last time, and then no disk has to wake up.
void write(const Descriptor& file, const std::string& text) {
    if (textIn(file) == text) return;
    // Without it others only know less. Other computers see nothing before it is flushed.
    const bool isWritten = ftruncate(file.get(), 0) == 0 &&
                           pwrite(file.get(), text.data(), text.size(), 0) > 0 &&
                           fdatasync(file.get()) == 0;
    static_cast<void>(isWritten);
}

}  // namespace

std::string machineId() {
    std::string id;
    if (std::ifstream("/etc/machine-id") >> id) return id;
    std::array<char, HOST_NAME_MAX + 1> name{};
    gethostname(name.data(), HOST_NAME_MAX);
    return name.data();
}

HeldFile::~HeldFile() {
    if (held_) freeLocks(held_);
}

HeldFile::Holder HeldFile::take(std::string_view note) {
    if (held_) return Holder::self;
    Descriptor file(
        open(toHostPath(path_).c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600));
    if (file && trySetLock(file, kHeld, ByteLock::exclusive)) {
        write(file, machineId() + '\n' + std::string(note));
        held_ = std::move(file);
        return Holder::self;
    }
    if (!file || (errno != EAGAIN && errno != EACCES)) return Holder::unknown;

    const std::string text = textIn(file);
    const std::size_t end = text.find('\n');
    // It has only just taken it.
    if (end == text.npos) return Holder::neighbour;
    note_ = text.substr(end + 1);
    return text.substr(0, end) == machineId() ? Holder::neighbour : Holder::otherMachine;
}

}  // namespace tovan
