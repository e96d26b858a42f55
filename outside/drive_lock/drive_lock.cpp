/*
 * Gives a drive letter to one owner at a time, first within the process and then among processes.
 * LockUnlockCd() and QueryCd() hold `changing` while they look into `used`; only a letter that is
 * not there leads them to the named mutex, which stays taken for as long as its UsedDrive is in
 * the map. The program's name lies in shared memory beside the mutex, where QueryCd() of another
 * process reads it.
 */
#include "outside/drive_lock/drive_lock.h"

#include <algorithm>
#include <map>
#include <memory>
#include <mutex>

#include "platform/system/modules.h"
#include "platform/system/shared_objects.h"

namespace tovan::drive_lock {
namespace {

/// Time for somebody who only looks.
constexpr std::chrono::milliseconds kTimeout(100);

std::u16string mutexName(char16_t letter) {
    return std::u16string(u"Global\\QvMutexAvailable") + letter;
}

/// What all processes know of a drive: a mutex that belongs to whoever uses it, and the name of
/// that program.
class SharedDrive {
  public:
    explicit SharedDrive(char16_t letter)
        : used_(mutexName(letter)),
          program_(std::u16string(u"Global\\QvSpaceAvailable") + letter, kMaximum * 2) {}

    bool take(std::chrono::milliseconds limit) { return used_ && used_.try_lock_for(limit); }

    // The place is wiped first, so that a short name leaves no end of a longer one behind it. A
    // name too long is cut; one that fills the place has no zero after it, and program() then
    // takes the whole place.
    void setProgram(std::u16string_view name) {
        const std::span<char16_t> place = text();
        std::ranges::fill(place, u'\0');
        std::ranges::copy(name.substr(0, place.size()), place.begin());
    }
    std::u16string program() const {
        const std::span<char16_t> place = text();
        return {place.begin(), std::ranges::find(place, u'\0')};
    }

  private:
    static constexpr std::size_t kMaximum = 64;

    std::span<char16_t> text() const {
        const std::span<std::byte> bytes = program_.bytes();
        return {reinterpret_cast<char16_t*>(bytes.data()), bytes.size() / sizeof(char16_t)};
    }

    NamedMutex used_;
    SharedMemory program_;
};

/// A drive that somebody of this process uses.
struct UsedDrive {
    Owner owner;
    std::u16string program;
    SharedDrive shared;
};

std::mutex changing;
std::map<char16_t, std::unique_ptr<UsedDrive>> used;

UsedDrive* usedHere(char16_t letter) {
    const auto found = used.find(letter);
    return found == used.end() ? nullptr : found->second.get();
}

bool take(char16_t letter, Owner owner, std::u16string_view program) {
    // The same owner may take a drive again, but this is not counted: a single return frees it.
    // The program's name stays that of the first time.
    if (const UsedDrive* drive = usedHere(letter)) return drive->owner == owner;
    std::unique_ptr<UsedDrive> drive(
        new UsedDrive{owner, std::u16string(program), SharedDrive(letter)});
    if (!drive->shared.take(kTimeout)) return false;
    drive->shared.setProgram(program);
    used[letter] = std::move(drive);
    return true;
}

}  // namespace
}  // namespace tovan::drive_lock

using namespace tovan;
using namespace tovan::drive_lock;

MODULE_ENTRY bool LockUnlockCd(char16_t letter, Owner owner, std::u16string_view program,
                               bool lock) {
    const std::scoped_lock lockHere(changing);
    if (lock) return take(letter, owner, program);
    const UsedDrive* drive = usedHere(letter);
    if (!drive || drive->owner != owner) return false;
    used.erase(letter);
    return true;
}

MODULE_ENTRY bool QueryCd(char16_t letter, Owner owner, std::u16string& program) {
    const std::scoped_lock lockHere(changing);
    if (const UsedDrive* drive = usedHere(letter)) {
        program = drive->program;
        return drive->owner != owner;
    }
    // This is asked every second, so the name's memory is mapped only when there is one to read.
    if (NamedMutex mutex(mutexName(letter)); mutex && mutex.try_lock_for({})) {
        // Having got the mutex without waiting shows that no other process uses the drive. It is
        // given back at once, since whoever takes the drive waits no longer than kTimeout for it.
        mutex.unlock();
        return false;
    }
    program = SharedDrive(letter).program();
    return true;
}
