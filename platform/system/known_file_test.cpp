/*
 * Moves, replaces, copies and links files on a real disk and checks which path KnownFile gives
 * afterwards. The first test plays removable disks by folders that PluggedDisks declares as such;
 * the second works with identities alone and is skipped where the disk gives none.
 */
#include "platform/system/known_file.h"

#include <gtest/gtest.h>

#include "platform/testing/plugged_disks.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

TEST(KnownFile, GoesWithItsDiskToWhateverFolderShowsThat) {
    const TemporaryFolder folder;
    const std::string a = folder.write("A/my music/mix").parent_path().parent_path();
    const std::string b = folder.host() / "B";
    const PluggedDisks disks({{"stick", a}});
    const KnownFile file = KnownFile::at(folder.path(u"A\\my music\\mix"));
    EXPECT_EQ(file.today(), file.path);

    fs::rename(a, b);
    // The disk is now shown at B, while another one has taken its old folder and gets a file of
    // the same name.
    disks.plugIn({{"stick", b}, {"other", a}});
    folder.write("A/my music/mix");
    // Has the very path of the first file but lies on another disk, so isSameAs() must not go by
    // the path.
    const KnownFile others = KnownFile::at(file.path);
    for (const KnownFile& known : {file, KnownFile::fromText(file.text())}) {
        EXPECT_EQ(known, file);
        EXPECT_EQ(known.onItsDisk(), folder.path(u"B\\my music\\mix"));
        EXPECT_EQ(known.today(), folder.path(u"B\\my music\\mix"));
        EXPECT_TRUE(known.isSameAs(KnownFile::at(known.today())));
        EXPECT_FALSE(known.isSameAs(others) || known.isDiskAway());
    }
    // A save puts another file into the same place.
    fs::remove(folder.host() / "B/my music/mix");
    folder.write("B/my music/mix");
    EXPECT_TRUE(file.isSameAs(KnownFile::at(file.today())));

    disks.plugIn({{"other", a}});
    EXPECT_TRUE(file.isDiskAway());
    // Nothing shows the disk now, so the path stays as it was, although it leads to the other
    // disk's file.
    EXPECT_EQ(file.today(), file.path);
    EXPECT_FALSE(others.isDiskAway());
}

TEST(KnownFile, GoesWithItsFolderToWhateverNameThatGets) {
    const TemporaryFolder folder;
    folder.write("music/2026/mix", "mine");
    const KnownFile file = KnownFile::at(folder.path(u"music\\2026\\mix"));
    if (!file.itself) GTEST_SKIP() << "this disk does not tell its files apart";
    const auto rename = [&](const char* from, const char* to) {
        fs::rename(folder.host() / from, folder.host() / to);
    };
    // The copy lies beside the renamed folder with the same names and contents, so only the
    // identity can tell the two apart.
    fs::copy(folder.host() / "music", folder.host() / "backup", fs::copy_options::recursive);
    rename("music", "songs");
    EXPECT_EQ(file.today(), folder.path(u"songs\\2026\\mix")) << "not its copy";
    EXPECT_EQ(KnownFile::fromText(file.text()), file);

    folder.write("music/2026/mix", "new");
    EXPECT_EQ(file.today(folder.path(u"songs\\2026\\mix")), file.path)
        << "what lies in its place is what its user has put there";
    // Empties the old place again; otherwise today() would stop there and never look at the hint.
    fs::remove_all(folder.host() / "music");

    // A search through renamed folders keeps the file's own name, so it misses this file, and only
    // the hint can lead there.
    rename("songs/2026/mix", "songs/2026/other name");
    EXPECT_EQ(file.today(), file.path);
    EXPECT_EQ(file.today(folder.path(u"backup\\2026\\mix")), file.path);
    const std::u16string found = folder.path(u"songs\\2026\\other name");
    EXPECT_EQ(file.today(found), found);
    // With a second link identityOf() returns nothing, so the hint no longer matches.
    fs::create_hard_link(toHostPath(found), folder.host() / "link");
    EXPECT_EQ(file.today(found), file.path) << "either name may be the backup";
}

TEST(KnownFile, IsAPathAloneInEarlierSettings) {
    const std::u16string path = u"C:\\media\\ann\\mix";
    EXPECT_EQ(KnownFile::fromText(path), KnownFile{.path = path});
    EXPECT_EQ(KnownFile::fromText(u""), KnownFile());
}

}  // namespace
}  // namespace tovan
