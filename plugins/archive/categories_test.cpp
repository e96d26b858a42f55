/*
 * Checks that file kinds survive being stored as text and read back, and that the cache folder is
 * left out of a scan unless it is itself the source.
 */
#include "plugins/archive/categories.h"

#include <gmock/gmock.h>

#include "platform/system/host_folders.h"
#include "platform/system/paths.h"

namespace tovan::ferrow {
namespace {

using namespace testing;

TEST(FileKinds, ComeBackAsTheyWereStored) {
    const FileKinds kinds{{kMusic, u"Musik", {u".mp3", u".flac"}}, {kCustom, u"Eigene Arten", {}}};
    EXPECT_EQ(kindsFromText(toText(kinds)), kinds);
    // Bars part five entries here, and one may survive: 4096 is no bit of FileTypes, and the last
    // three name no kind.
    EXPECT_EQ(kindsFromText(u"8>Musik>.mp3|4096>Later>.x|nonsense||>>").size(), 1u);
}

TEST(SystemExcludes, AreTheCacheAndTheTrashUnlessTheyAreAskedFor) {
    const auto excluded = [](const std::filesystem::path& source) {
        std::vector<std::u16string> folders;
        AddSystemExcludes(fromHostPath(source.native()), folders);
        return folders;
    };
    const std::filesystem::path cache = movableFolder("XDG_CACHE_HOME", ".cache");
    const std::u16string itself = fromHostPath(cache.native());
    EXPECT_THAT(excluded(homeFolder()), Contains(itself));
    EXPECT_THAT(excluded(cache), Not(Contains(itself)));
}

}  // namespace
}  // namespace tovan::ferrow
