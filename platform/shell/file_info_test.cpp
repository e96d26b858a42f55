/*
 * Checks the names and icons of SHGetFileInfo(), both for bare names, where nothing need exist,
 * and for real paths in a temporary folder.
 */
#include "platform/shell/file_info.h"

#include <gmock/gmock.h>

#include "platform/drawing/image_list.h"
#include "platform/system/folders.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

TEST(FileInfo, KnowsFilesByTheirExtension) {
    const SHFILEINFO& song = SHGetFileInfo(u".MP3", FILE_ATTRIBUTE_NORMAL);
    EXPECT_FALSE(song.typeName.empty());
    EXPECT_NE(song.typeName, u"MP3 file");
    // The same address shows that both names share one entry, whatever the case of the extension.
    EXPECT_EQ(&SHGetFileInfo(u"C:\\Music.old\\Über.mp3", FILE_ATTRIBUTE_NORMAL), &song);
    EXPECT_EQ(SHGetFileInfo(u"x.nobody", FILE_ATTRIBUTE_NORMAL).typeName, u"NOBODY file");
    // The dot belongs to the folder "Music.old", so the file counts as having no extension.
    EXPECT_EQ(SHGetFileInfo(u"C:\\Music.old\\x", FILE_ATTRIBUTE_NORMAL).typeName, u"File");

    EXPECT_GT(song.iconIndex, 0);
    EXPECT_EQ(ImageList::system().picture(song.iconIndex), song.icon.picture());
}

TEST(FileInfo, LooksWhetherAPathIsAFolder) {
    const TemporaryFolder folder;
    folder.write("album.mp3/one.mp3");
    // Its name looks like music, but the attributes on disk say that it is a folder.
    const auto album = SHGetFileInfo(folder.path(u"album.mp3"));
    ASSERT_TRUE(album);
    EXPECT_EQ(album->typeName, SHGetFileInfo(u"", FILE_ATTRIBUTE_DIRECTORY).typeName);
    EXPECT_NE(album->iconIndex, album->openIconIndex);
    EXPECT_NE(SHGetFileInfo(folder.path(u"album.mp3\\one.mp3"))->typeName, album->typeName);
    EXPECT_FALSE(SHGetFileInfo(folder.path(u"missing.mp3")));
}

}  // namespace
}  // namespace tovan
