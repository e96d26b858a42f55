/*
 * Checks how paths are cut, joined and told apart by type, as texts alone without any files. A
 * table holds ordinary paths with their expected parts; roots, types and joining have tests of
 * their own, mainly for the edges where a dot or separator could be misread.
 */
#include "platform/base/path_text.h"

#include <gtest/gtest.h>

#include "platform/base/text.h"

namespace tovan {
namespace {

// The rows cover both separators, doubled and final ones, and dots in folders, shares and at the
// start of a name. Each asks for "wav" with and without its dot, which must give the same.
TEST(PathText, CutsPathsIntoFolderNameAndExtension) {
    const struct {
        std::u16string path, folder, name, extension, asWav;
    } cases[] = {
        {u"C:\\a\\b.mp3", u"C:\\a", u"b.mp3", u".mp3", u"C:\\a\\b.wav"},
        {u"C:/a/b.tar.gz", u"C:/a", u"b.tar.gz", u".gz", u"C:/a/b.tar.wav"},
        {u"C:\\a", u"C:\\", u"a", u"", u"C:\\a.wav"},
        {u"\\a", u"\\", u"a", u"", u"\\a.wav"},
        {u"a.", u"", u"a.", u".", u"a.wav"},
        {u"C:\\a\\\\b\\", u"C:\\a", u"b", u"", u"C:\\a\\\\b.wav"},
        {u"C:\\my.music\\track", u"C:\\my.music", u"track", u"", u"C:\\my.music\\track.wav"},
        {u"C:\\a\\.profile", u"C:\\a", u".profile", u"", u"C:\\a\\.profile.wav"},
        {u"\\\\nas\\my.share\\a", u"\\\\nas\\my.share", u"a", u"", u"\\\\nas\\my.share\\a.wav"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(toUtf8(each.path));
        EXPECT_EQ(parentFolder(each.path), each.folder);
        EXPECT_EQ(fileName(each.path), each.name);
        EXPECT_EQ(extension(each.path), each.extension);
        EXPECT_EQ(withExtension(each.path, u"wav"), each.asWav);
        EXPECT_EQ(withExtension(each.path, u".wav"), each.asWav);
    }
    // Only the name loses its extension; the dot in the folder "a.b" stays.
    EXPECT_EQ(withExtension(u"C:\\a.b\\c.d", u""), u"C:\\a.b\\c");
    EXPECT_EQ(extension(u"C:\\a\\.."), u"");
}

TEST(PathText, ARootHasNeitherNameNorFolder) {
    for (const std::u16string_view root :
         {u"", u"\\", u"C:", u"C:\\", u"\\\\nas", u"\\\\nas\\my.share", u"\\\\nas\\my.share\\"}) {
        // The joined text is empty only if all three parts are, so one check covers them.
        EXPECT_EQ(parentFolder(root) + fileName(root) + extension(root), u"") << toUtf8(root);
    }
}

TEST(PathText, TellsTheTypeOfAFile) {
    EXPECT_TRUE(hasExtension(u"C:\\a.CUE", u".cue"));
    // Here typeExtension() counts, for which a name may be nothing but its extension.
    EXPECT_TRUE(hasExtension(u"C:\\.mp3", u"mp3"));
    EXPECT_FALSE(hasExtension(u"C:\\a.cue\\b", u"cue"));
    // The ending alone is not enough: the dot must be there.
    EXPECT_FALSE(hasExtension(u"rescue", u"cue"));
}

TEST(PathText, JoinsWithOneSeparator) {
    EXPECT_EQ(joinPath(u"C:\\a", u"b"), u"C:\\a\\b");
    // The separators of both sides meet here, and one remains.
    EXPECT_EQ(joinPath(u"C:\\", u"\\b"), u"C:\\b");
    EXPECT_EQ(joinPath(u"C:\\a", u""), u"C:\\a\\");
    EXPECT_EQ(joinPath(u"", u"b"), u"b");
}

}  // namespace
}  // namespace tovan
