#include "platform/system/shown_path.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/system/volumes.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

TEST(ShownPaths, AreTheHostsAndComeBackTheSame) {
    const std::string home = homeFolder();
    const std::pair<std::u16string, std::u16string> cases[] = {
        {fromHostPath(home), u"~"},
        {fromHostPath(home + "/Music/a: b?.flac"), u"~/Music/a: b?.flac"},
        {fromHostPath(home + "2/a"), fromUtf8(home + "2/a")},
        {u"C:\\", u"/"},
        {u"Q:\\", u"Q:\\"},
        {u"https://example.org/a", u"https://example.org/a"},
    };
    for (const auto& [path, shown] : cases) {
        EXPECT_EQ(shownPath(path), shown);
        EXPECT_EQ(pathFromShown(shown), path);
    }
    EXPECT_EQ(shownName(fromHostPath(home + "/Music/a: b?.flac")), u"a: b?.flac");
}

TEST(ShownPaths, OutliveTheDiscOnWhichTheFileLies) {
    const TemporaryFolder folder;
    const char16_t letter = attachVolume({.type = DRIVE_CDROM, .folder = folder.host()});
    const std::u16string song = fromHostPath((folder.host() / "Low Water.flac").native());
    ASSERT_EQ(song, std::u16string{letter}.append(u":\\Low Water.flac"));
    const std::u16string shown = shownPath(song);
    attachVolume({.letter = letter, .type = DRIVE_CDROM});
    EXPECT_EQ(toHostPath(song), "");
    EXPECT_EQ(shownPath(song), shown);
    detachVolume(letter);
}

TEST(ShownPaths, AreWrittenWithoutALookAtTheDisk) {
    const TemporaryFolder folder;
    folder.write("Song.mp3");
    const std::u16string written = folder.path(u"SONG.mp3");
    ASSERT_NE(findHostPath(written), toHostPath(written));
    EXPECT_TRUE(shownPath(written).ends_with(u"/SONG.mp3"));
}

}  // namespace
}  // namespace tovan
