#include "plugins/audio/project/song_rule.h"

#include <gtest/gtest.h>

namespace tovan::brantor {
namespace {

TEST(SongRule, TellsWhetherASongIsElsewhere) {
    const struct {
        const char* name;
        SongFacts song;
        bool hasMoved;
    } cases[] = {
        {"moved", {.isItself = true}, true},
        {"moved to another disk, or deleted beside a backup", {}, true},
        {"moved, and its name taken", {.isThere = true, .isItself = true}, true},
        {"edited or digitised anew, beside a backup", {.isThere = true}, false},
        {"edited, and its old self renamed",
         {.isThere = true, .isItself = true, .isOldVersion = true},
         false},
        {"edited, renamed and deleted", {.isItself = true, .isOldVersion = true}, true},
    };
    for (const auto& each : cases) EXPECT_EQ(hasMoved(each.song), each.hasMoved) << each.name;
}

}  // namespace
}  // namespace tovan::brantor
