/*
 * Checks the version text with fixed numbers and then with the library that is really installed.
 */
#include "launcher/foundation/disc_library.h"

#include <gmock/gmock.h>

#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

TEST(DiscLibrary, HasALetterForItsRevision) {
    EXPECT_EQ(versionText({7, 1, 2, 500}), u"7.1.2a");
    EXPECT_EQ(versionText({7, 1, 2, 403}), u"7.1.2");
    EXPECT_EQ(versionText({7, 1, 2, 0}), u"7.1.2");
}

// Needs the library where the test runs, since an empty text doesn't match the pattern.
TEST(DiscLibrary, ComesWithItsVersion) {
    EXPECT_THAT(toUtf8(GetDiscLibraryVersion()),
                testing::MatchesRegex("[0-9]+\\.[0-9]+\\.[0-9]+[a-z]?"));
}

}  // namespace
}  // namespace tovan::launcher
