/*
 * Checks who a HeldFile says has the file while another process, another object of the same
 * process or another machine does. The first test passes the file from a killed process to this
 * one, and the second rewrites what the file holds.
 */
#include "platform/system/held_file.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "platform/system/shared_objects.h"
#include "platform/testing/other_process.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/wait_until.h"

namespace tovan {
namespace {

using Holder = HeldFile::Holder;

TEST(HeldFile, IsFreeAgainOnlyWhenItsHolderEndsOrDies) {
    const TemporaryFolder folder;
    SharedMemory sign(u"Sign", 1);
    OtherProcess first([&] {
        HeldFile file(folder.path(u"held"));
        // The byte becomes 1 only if the file was really taken, so the wait below ends in a
        // failure if the other process did not get it.
        sign.bytes()[0] = std::byte(file.take("first") == Holder::self);
        // Keeps the object alive, so that it is kill() that ends the hold and not a destructor.
        std::this_thread::sleep_for(std::chrono::hours(1));
        return true;
    });
    ASSERT_TRUE(waitUntil([&] { return sign.bytes()[0] != std::byte(0); }));
    HeldFile second(folder.path(u"held"));
    EXPECT_EQ(second.take("second"), Holder::neighbour);
    EXPECT_EQ(second.note(), "first");

    first.kill();
    EXPECT_EQ(second.take("second"), Holder::self);
    HeldFile third(folder.path(u"held"));
    EXPECT_EQ(third.take(""), Holder::neighbour);
    EXPECT_EQ(third.note(), "second");
}

TEST(HeldFile, TellsOtherComputersAndDisksWithoutLocksApart) {
    const TemporaryFolder folder;
    HeldFile first(folder.path(u"held")), second(folder.path(u"held"));
    ASSERT_EQ(first.take(""), Holder::self);
    folder.write("held", "another machine\nits note");
    EXPECT_EQ(second.take(""), Holder::otherMachine);
    EXPECT_EQ(second.note(), "its note");
    EXPECT_EQ(HeldFile(folder.path(u"missing\\held")).take(""), Holder::unknown);
}

}  // namespace
}  // namespace tovan
