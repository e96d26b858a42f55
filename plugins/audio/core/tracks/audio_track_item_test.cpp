/*
 * Checks isOther() and isSame() against a table of pairs, above all that the two are not
 * opposites.
 */
#include "plugins/audio/core/tracks/audio_track_item.h"

#include <gtest/gtest.h>

namespace tovan::brantor {
namespace {

TEST(DiscIdentity, TellsWhatIsKnownFromWhatIsNot) {
    const std::u16string image = u"C:\\a.gi";
    const DiscIdentity disc{image, 5, {300}};
    // Both flags are false where a time is unknown: the image and the lengths agree, but it may
    // have been written anew. Other track lengths settle it even then. A real disc has no image,
    // so equal lengths are enough.
    const struct {
        const char* name;
        DiscIdentity one;
        DiscIdentity other;
        bool isOther;
        bool isSame;
    } cases[] = {
        {"the same image", disc, disc, false, true},
        {"written anew", disc, {image, 6, {300}}, true, false},
        {"on a disk that is late", disc, {image, {}, {300}}, false, false},
        {"late both times", {image, {}, {300}}, {image, {}, {300}}, false, false},
        {"late, with other tracks", disc, {image, {}, {200}}, true, false},
        {"a real disc", {{}, {}, {300}}, {{}, {}, {300}}, false, true},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(each.one.isOther(each.other), each.isOther) << each.name;
        EXPECT_EQ(each.one.isSame(each.other), each.isSame) << each.name;
    }
}

}  // namespace
}  // namespace tovan::brantor
