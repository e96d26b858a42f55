#include "outside/recorder/qv_library.h"

#include <gtest/gtest.h>

namespace tovan {
namespace {

TEST(QvLibrary, FailsLikeADriveThatIsGoneWhereItIsMissing) {
    const QvLibrary missing(u"no such library.dll");
    EXPECT_EQ(missing(library::start, 4, 0), QvLibrary::kMissingToolkit);
    recorder::Disc disc;
    EXPECT_EQ(missing(library::readDisc, recorder::Unit::none, disc), QvLibrary::kMissing);
    EXPECT_EQ(missing(library::unitCount), 0);
    // A library without these entries is no better.
    EXPECT_EQ(QvLibrary(u"Trumbek.dll")(library::unitCount), 0);
}

}  // namespace
}  // namespace tovan
