#include "platform/system/shared_objects.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <optional>

#include "platform/testing/other_process.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"

namespace tovan {
namespace {

using namespace std::chrono_literals;

TEST(SharedMemory, IsTheSameForAllWhileSomebodyHasItOpen) {
    const auto write = [](const char* text) {
        SharedMemory memory(u"Global\\Section", 32);
        std::strcpy(reinterpret_cast<char*>(memory.bytes().data()), text);
        return memory.existed();
    };
    // Nobody keeps what the first one writes.
    EXPECT_FALSE(write("forgotten"));
    SharedMemory memory(u"Global\\Section", 32);
    ASSERT_TRUE(memory);
    EXPECT_FALSE(memory.existed());
    EXPECT_EQ(memory.bytes()[0], std::byte(0));

    EXPECT_TRUE(OtherProcess([&] { return write("ann"); }).succeeded());
    EXPECT_STREQ(reinterpret_cast<const char*>(memory.bytes().data()), "ann");
    EXPECT_FALSE(SharedMemory(u"Global\\Section", 5000));
    EXPECT_FALSE(SharedMemory(u"Section", 32).existed());
}

TEST(NamedMutex, BelongsToOneThreadOfOneProcess) {
    NamedMutex mutex(u"Mutex");
    EXPECT_FALSE(mutex.existed());
    ASSERT_TRUE(mutex.try_lock_for(0ms));
    ASSERT_TRUE(mutex.try_lock_for(0ms));
    mutex.unlock();

    const auto isFree = [] {
        NamedMutex other(u"Local\\Mutex");
        return other.existed() && other.try_lock_for(0ms);
    };
    EXPECT_FALSE(isFree());
    EXPECT_FALSE(OtherProcess(isFree).succeeded());
    std::jthread([&] { EXPECT_FALSE(mutex.try_lock_for(0ms) || mutex.unlock()); }).join();
    EXPECT_TRUE(mutex.unlock());
    EXPECT_FALSE(mutex.unlock());
    EXPECT_TRUE(isFree());
}

TEST(NamedMutex, IsFreeAgainWhenItsOwnerDies) {
    SharedMemory sign(u"Sign", 1);
    OtherProcess owner([&] {
        NamedMutex mutex(u"Abandoned");
        mutex.try_lock_for(0ms);
        sign.bytes()[0] = std::byte(1);
        std::this_thread::sleep_for(1h);
        return true;
    });
    ASSERT_TRUE(waitUntil([&] { return sign.bytes()[0] != std::byte(0); }));
    std::optional<NamedMutex> mutex(std::in_place, u"Abandoned");
    EXPECT_TRUE(mutex->existed());
    EXPECT_FALSE(mutex->try_lock_for(20ms));
    owner.kill();
    EXPECT_TRUE(mutex->try_lock_for(0ms));
    mutex.reset();
    EXPECT_FALSE(NamedMutex(u"Abandoned").existed());
}

/// After "su" it names another user's, and after a log-off one that has gone.
TEST(SharedMemory, NeedsNoRuntimeFolderFromTheEnvironment) {
    const std::string usual = std::getenv("XDG_RUNTIME_DIR");
    const TemporaryFolder everybodys;
    std::filesystem::permissions(everybodys.host(), std::filesystem::perms::all);
    for (const char* folder : {"/missing", everybodys.host().c_str()}) {
        setenv("XDG_RUNTIME_DIR", folder, 1);
        EXPECT_TRUE(SharedMemory(u"Section", 32)) << folder;
    }
    EXPECT_TRUE(std::filesystem::is_empty(everybodys.host()));
    setenv("XDG_RUNTIME_DIR", usual.c_str(), 1);
}

}  // namespace
}  // namespace tovan
