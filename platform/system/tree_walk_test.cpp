/*
 * Checks how entries are told apart: by the identity that a disk keeps, and by a sample of the
 * content where size and time are all there is. Both tests write real files into a temporary
 * folder.
 */
#include "platform/system/tree_walk.h"

#include <gtest/gtest.h>

#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

TEST(TreeEntries, AreTheSameUnderAnotherNameAndInNoCopy) {
    const TemporaryFolder folder;
    const std::string before = folder.write("before", "text");
    const std::uint64_t identity = lookAtEntry(before).identity;
    const std::string copy = folder.host() / "copy";
    std::filesystem::copy_file(before, copy);
    // The copy gets the time of the original too, so that neither size nor time could tell the two
    // apart.
    last_write_time(std::filesystem::path(copy), std::filesystem::last_write_time(before));
    const std::string now = folder.host() / "now";
    std::filesystem::rename(before, now);
    EXPECT_EQ(lookAtEntry(now).identity, identity);
    EXPECT_NE(lookAtEntry(copy).identity, identity);
}

/// FAT keeps no identity, and pictures of one size may be written in the same second.
TEST(TreeEntries, AreToldApartByTheirContentWhereTheyLookTheSame) {
    constexpr FILETIME kTime = 133'000'000'000'000'000;
    const TemporaryFolder folder;
    const std::string start(100'000, 'a');
    const auto look = [&](const char* name, const std::string& middle) {
        // Filled by hand, as for a disk without identities; the size is 100'000 + 3 + 100'000.
        TreeEntry file{.kind = TreeEntry::Kind::file,
                       .path = folder.write(name, start + middle + start),
                       .size = 200'003,
                       .lastWrite = kTime,
                       .identity = identityOfCopies(200'003, kTime)};
        EXPECT_TRUE(isMistakable(file));
        tellApart(file);
        EXPECT_FALSE(isMistakable(file));
        return file.identity;
    };
    EXPECT_EQ(look("picture", "one"), look("its copy", "one"));
    // Holds only if the sample takes in the middle, since these files differ in nothing but three
    // bytes there.
    EXPECT_NE(look("picture", "one"), look("another", "two"));
}

}  // namespace
}  // namespace tovan
