/*
 * Checks the list of recent files for order and capacity, for names that lead to one file, for
 * disks and folders that move, and for the places shared with a media library. GetList() returns
 * the oldest first, so the newest stands last in each expectation. Each list has a key name of its
 * own, which keeps the entries of the tests apart.
 */
#include "launcher/core/config/mru_config.h"

#include <gmock/gmock.h>

#include "platform/base/hresult.h"
#include "platform/system/folders.h"
#include "platform/testing/plugged_disks.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

TEST(RecentFiles, TheNewestComesLastAndTheOldestDropsOut) {
    MRUConfig list(u"Three", 3);
    // The second "b" moves the existing entry up instead of adding a fourth, so "a" survives until
    // "d" arrives.
    for (const char16_t* path : {u"a", u"b", u"c", u"b"}) list.Add(path);
    EXPECT_THAT(list.GetList(), ElementsAre(u"a", u"c", u"b"));
    list.Add(u"d");
    EXPECT_THAT(list.GetList(), ElementsAre(u"c", u"b", u"d"));

    MRUConfig single(u"One", 1);
    for (const char16_t* path : {u"a", u"b"}) single.Add(path);
    EXPECT_THAT(single.GetList(), ElementsAre(u"b"));
}

TEST(RecentFiles, OfAlikeNamesAreOneOnlyIfTheyAreOneFile) {
    const TemporaryFolder folder;
    for (const char* name : {"mix.zembo", "Mix.zembo", "song.zembo"}) folder.write(name, "");
    MRUConfig list(u"Alike");
    // "mix.zembo" and "Mix.zembo" were both written and are two files. "Song.zembo" was not, so it
    // leads to "song.zembo" and adds no entry.
    for (const char16_t* name : {u"mix.zembo", u"Mix.zembo", u"song.zembo", u"Song.zembo"})
        list.Add(folder.path(name));
    EXPECT_THAT(list.GetList(), ElementsAre(folder.path(u"mix.zembo"), folder.path(u"Mix.zembo"),
                                            folder.path(u"song.zembo")));
}

TEST(RecentFiles, StayOneEntryWhereverTheirDisksAndFoldersGo) {
    const TemporaryFolder folder;
    folder.write("A/mix.zembo");
    const std::string a = folder.host() / "A";
    const std::string b = folder.host() / "B";
    const PluggedDisks disks({{"stick", a}});
    MRUConfig list(u"Moved", 2);
    list.Add(folder.path(u"A\\mix.zembo"));
    list.Add(u"home");
    // Renaming the folder and plugging the stick in at the new name plays a disk that is mounted
    // elsewhere. The stored entry has to show the new place without another Add().
    std::filesystem::rename(a, b);
    disks.plugIn({{"stick", b}});
    const std::u16string today = folder.path(u"B\\mix.zembo");
    EXPECT_THAT(list.GetList(), ElementsAre(today, u"home"));
    list.Add(today);
    EXPECT_THAT(list.GetList(), ElementsAre(u"home", today));

    const KnownFile before = list.known(today);
    if (!before.itself) GTEST_SKIP() << "this disk does not tell its files apart";
    std::filesystem::create_directory(folder.host() / "B/new");
    std::filesystem::rename(folder.host() / "B/mix.zembo", folder.host() / "B/new/mix.zembo");
    const std::u16string moved = folder.path(u"B\\new\\mix.zembo");
    // This time the path on the disk itself has changed, so the entry can only be found by the
    // identity of the file, which the check above requires.
    list.follow(KnownFile::at(moved));
    EXPECT_THAT(list.GetList(), ElementsAre(u"home", moved));
}

TEST(RecentFiles, ShareTheirPlacesWithTheMediaLibrarysNewest) {
    struct Library : ProjectLibrary {
        bool openQuery() override { return true; }
        // Disconnect() at the end of the test has to survive this exception.
        void closeQuery() override { throw E_FAIL; }
        std::vector<std::u16string> projectPaths() override { return paths; }
        std::vector<std::u16string> paths;
    };
    const TemporaryFolder folder;
    auto library = std::make_unique<Library>();
    // The names are the ages in hours, so "1" is the newest. They are written out of order to show
    // that the write time decides.
    for (const int age : {2, 4, 1, 3}) {
        const auto file = folder.write(std::to_string(age));
        last_write_time(file, last_write_time(file) - std::chrono::hours(age));
        library->paths.push_back(u"file::" + fromHostPath(file.native()));
    }
    // Was never written, so it must not take one of the places.
    library->paths.push_back(folder.path(u"gone"));

    MRUConfig list(u"Shared", 4);
    list.OpenMediaLibrary(std::move(library));
    list.EnsureConnected();
    list.Add(u"a");
    const auto known = [&](const char16_t* name) { return folder.path(name); };
    // The list's own single file needs one of the four places. The library gets the other three,
    // and its oldest, "4", drops out.
    EXPECT_THAT(list.GetList(), ElementsAre(known(u"3"), known(u"2"), known(u"1"), u"a"));
    for (const char16_t* path : {u"b", u"c"}) list.Add(path);
    // With three of its own and four from the library, each side gets two, which leaves out "a",
    // "3" and "4".
    EXPECT_THAT(list.GetList(), ElementsAre(known(u"2"), known(u"1"), u"b", u"c"));
    list.Disconnect();
    // "a" is back, because sharing shortens only the returned list and not the stored one.
    EXPECT_THAT(list.GetList(), ElementsAre(u"a", u"b", u"c"));
}

}  // namespace
}  // namespace tovan::launcher
