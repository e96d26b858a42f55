/*
 * Drives a FileContainerQv through its public calls, with files that are written, renamed and
 * deleted in a temporary folder, and compares what the container then lists. The fixture stands in
 * for the user: it answers OnReplace from a queue and keeps the names it was asked about, so a
 * test sets `answers` before the call that asks. What a test sees comes back by three ways: the
 * source behind a disc path, the list of what was not added, and the counts. Several tests change
 * the disk between two calls, so the order of their steps matters.
 */
#include "engine/objects/file_container_qv.h"

#include <gmock/gmock.h>

#include <deque>

#include "engine/testing/test_drive.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/com/event_sink.h"
#include "platform/system/host_folders.h"
#include "platform/testing/temporary_home.h"

namespace tovan::engine {
namespace {

using Events = Build::IFileContainerQvEvents;

// Holds one container and plays its client. `events_` is declared last, so it is built after the
// members that its handler uses and destroyed before them.
class FileContainer : public DriveTest {
  protected:
    FileContainer() { events_.advise(container.query<IUnknown>().get()); }

    // `name` is relative to the test folder and uses backslashes; `mediaFolder` is the folder on
    // the disc that receives it, the top by default.
    HRESULT add(std::u16string_view name, std::u16string_view mediaFolder = u"\\") {
        return container->AddFiles(mediaFolder, SAFEARRAY(std::vector<BSTR>{folder.path(name)}));
    }
    // Hands over the names in a single call, so that RRT_YesToAll or RRT_Cancel, given for one of
    // them, can act on those after it.
    HRESULT addAll(const std::vector<std::u16string>& names) {
        std::vector<BSTR> files;
        for (const std::u16string& name : names) files.push_back(folder.path(name));
        return container->AddFiles(u"\\", SAFEARRAY(files));
    }
    /// What the last call has not added, with the reasons.
    std::vector<std::string> notAdded() {
        std::vector<IFileSourcesQv::NotAdded> files;
        container->GetNotAdded(&files);
        std::vector<std::string> all;
        // An entry reads "gone 2" when it has a reason and just "set" when it has none, as after a
        // No to a clash of file and folder.
        for (const auto& [source, reason] : files)
            all.push_back(relative(source) + (reason ? ' ' + std::to_string(*reason) : ""));
        return all;
    }
    // Tells three cases apart: "none" when the disc path isn't listed, an empty text when the
    // entry has no source, otherwise the source relative to the test folder.
    std::string sourceOf(std::u16string_view mediaPath) {
        ComPtr<Build::IFileInfoQv> file;
        if (FAILED(container->GetFileInfo(mediaPath, &file))) return "none";
        BSTR source;
        file->get_SourcePath(&source);
        return source.empty() ? "" : relative(source.view());
    }
    // Cuts off as many characters as the test folder's path has, without comparing them, so it
    // suits only paths below that folder.
    std::string relative(std::u16string_view path) const {
        return toUtf8(path.substr(folder.path(u"").size()));
    }

    ComPtr<FileContainerQv> container = makeObject<FileContainerQv>();
    std::vector<std::string> questions;
    /// Those to come; then it is No.
    std::deque<LONG> answers;

  private:
    // Notes only the last part of the source, so "clash\\a" is recorded as "a". An empty queue
    // answers No, which leaves what is there in its place.
    void replace(Build::IFileInfoQv*, std::u16string_view source, VARIANT_BOOL, LONG* result) {
        questions.push_back(toUtf8(fileName(source)));
        *result = answers.empty() ? LONG{RRT_No} : answers.front();
        if (!answers.empty()) answers.pop_front();
    }

    EventSink<Events> events_{this, onEvent(Events::OnReplace, &FileContainer::replace)};
};

// The link points back to the folder that is being added, so following it would never end.
// Expected are a, b and the link itself.
TEST_F(FileContainer, TakesFoldersWithAllThatTheyHold) {
    folder.write("music/deep/a", "1");
    folder.write("music/b", "22");
    std::filesystem::create_symlink(folder.host() / "music", folder.host() / "music/deep/back");
    ASSERT_EQ(add(u"music"), S_OK);
    EXPECT_EQ(sourceOf(u"\\music\\deep\\a"), "music\\deep\\a");
    LONG files = 0, folders = 0, kilobytes = 0;
    container->GetCounts(&files, &folders, &kilobytes);
    // The link is kept as one.
    EXPECT_EQ(files, 3);
    // Files of one and two bytes make 1 together, so it is the sum that is rounded up, not each
    // file.
    EXPECT_EQ(kilobytes, 1);
    EXPECT_EQ(add(u"missing"), makeResult(0xE0002701));
}

// Goes through No, Yes to all, Cancel and Yes in turn, with a folder \set and a file \a already on
// the disc.
TEST_F(FileContainer, AnAnswerHoldsForItsOwnKindOfQuestion) {
    folder.write("old/set/a");
    folder.write("old/set/b");
    folder.write("new/set/a");
    folder.write("new/set/b");
    folder.write("new/set/c");
    folder.write("clash/a");
    folder.write("clash/set");
    folder.write("clash/z");
    // Empties the list while reading it, so each check sees only the questions since the one
    // before.
    const auto asked = [&] { return std::exchange(questions, {}); };
    add(u"old\\set");
    add(u"old\\set\\a");
    add(u"new\\set");
    EXPECT_THAT(asked(), testing::ElementsAre("set"));
    EXPECT_EQ(sourceOf(u"\\set\\c"), "none");

    // A file never takes the place of a folder because of what was said of other files.
    answers = {RRT_YesToAll, RRT_Cancel};
    // The first answer replaces \a. The file clash\set meets the folder \set and is asked about
    // despite RRT_YesToAll; Cancel then keeps the folder and ends the call before z.
    addAll({u"clash\\a", u"clash\\set", u"clash\\z"});
    EXPECT_THAT(asked(), testing::ElementsAre("a", "set"));
    EXPECT_EQ(sourceOf(u"\\a"), "clash\\a");
    EXPECT_EQ(sourceOf(u"\\set\\a"), "old\\set\\a");
    EXPECT_EQ(sourceOf(u"\\z"), "none");

    // Two folders become one, and what is new wins.
    answers = {RRT_Yes};
    // One Yes to the folder covers the files in it: a and b are replaced without a question of
    // their own, and c is added.
    add(u"new\\set");
    EXPECT_THAT(asked(), testing::ElementsAre("set"));
    EXPECT_EQ(sourceOf(u"\\set\\b"), "new\\set\\b");
    EXPECT_EQ(sourceOf(u"\\set\\c"), "new\\set\\c");
}

// A failure or a refusal in the middle doesn't stop the rest: z comes last in the call and is
// still added.
TEST_F(FileContainer, AddsAllButWhatItNames) {
    folder.write("old/set/a/inside");
    folder.write("old/set/b");
    folder.write("new/set/a");
    folder.write("new/set/b/inside");
    folder.write("new/set/c");
    folder.write("set");
    folder.write("z");
    add(u"old\\set");
    EXPECT_THAT(notAdded(), testing::ElementsAre());

    // A file and a folder of one name, at the top and in a folder that is merged.
    answers = {RRT_No, RRT_Yes, RRT_No, RRT_No};
    // The answers go in this order: No to the file set against the folder, Yes to merging new\set,
    // No to its file a against the folder a, No to its folder b against the file b. The name gone
    // uses up none, as there is nothing to ask about.
    EXPECT_EQ(addAll({u"set", u"gone", u"new\\set", u"z"}), makeResult(0xE0002902));
    EXPECT_THAT(notAdded(), testing::ElementsAre("set", "gone 2", "new\\set\\a", "new\\set\\b"));
    EXPECT_EQ(sourceOf(u"\\set\\a\\inside"), "old\\set\\a\\inside");
    EXPECT_EQ(sourceOf(u"\\set\\b"), "old\\set\\b");
    EXPECT_EQ(sourceOf(u"\\set\\c"), "new\\set\\c");
    EXPECT_EQ(sourceOf(u"\\z"), "z");

    // What was kept by its user is not missing.
    folder.write("other/z");
    // The queue is empty, so the answer is No and the old z stays. Unlike a refused clash of file
    // and folder, this counts as success and isn't listed.
    EXPECT_EQ(add(u"other\\z"), S_OK);
    EXPECT_THAT(notAdded(), testing::ElementsAre());
}

TEST_F(FileContainer, AsksNothingAboutAFolderThatIsAddedOnceMore) {
    for (const char* name : {"set/a", "set/b", "set/deep/c", "other/b"}) folder.write(name);
    add(u"set");
    answers = {RRT_Yes};
    add(u"other\\b", u"\\set");
    // Drops the question that putting in other\b has raised, so that only those of the second
    // adding are left.
    questions.clear();
    folder.write("set/new");
    add(u"set");
    // Its user has put another in the place of this one.
    EXPECT_THAT(questions, testing::ElementsAre("b"));
    EXPECT_EQ(sourceOf(u"\\set\\b"), "other\\b");
    EXPECT_EQ(sourceOf(u"\\set\\new"), "set\\new");
}

/// Who adds a folder doesn't say that of each thing in it, unless all of that was gone.
TEST_F(FileContainer, BringsBackWhatWasTakenOutOfAFolderOnlyWhenThatIsMeant) {
    const struct {
        std::vector<const char16_t*> removed;
        // A path on the host that becomes set/now after the removal, or null. What was taken out
        // is still known under its new name, hence "set\\now 22".
        const char* renamed;
        /// Which is added again, and where.
        const char16_t* added;
        const char16_t* place;
        // Empty where what was removed is meant to return: it is added by itself, its whole folder
        // had been removed, or it goes to another place.
        std::vector<std::string> notAdded{};
    } kCases[] = {
        {{u"\\set\\a"}, nullptr, u"set", u"\\", {"set\\a 22"}},
        {{u"\\set\\a"}, "set/a", u"set", u"\\", {"set\\now 22"}},
        {{u"\\set\\deep"}, nullptr, u"set", u"\\", {"set\\deep 22"}},
        {{u"\\set\\deep"}, "set/deep", u"set", u"\\", {"set\\now 22"}},
        {{u"\\set\\deep\\b"}, nullptr, u"set", u"\\", {"set\\deep\\b 22"}},
        {{u"\\set\\a"}, nullptr, u"set\\a", u"\\set"},
        {{u"\\set\\deep\\b", u"\\set\\deep"}, nullptr, u"set\\deep", u"\\set"},
        {{u"\\set\\a", u"\\set"}, nullptr, u"set", u"\\"},
        {{u"\\set\\a"}, nullptr, u"set", u"\\other"},
    };
    for (const auto& [removed, renamed, added, place, lacking] : kCases) {
        SCOPED_TRACE(testing::Message()
                     << toUtf8(removed.back()) << ' ' << (renamed ? renamed : "") << toUtf8(place));
        container->RemoveAllFiles();
        std::filesystem::remove_all(folder.host() / "set");
        // Each file holds its own path, so no two have the same content.
        for (const char* name : {"set/a", "set/deep/b", "set/deep/c", "set/d"})
            folder.write(name, name);
        add(u"set");
        // The renamed file must be recognised when the folder is added again. If it weren't, d
        // would appear beside it and the count would be one too high.
        container->RenameFile(u"\\set\\d", u"named");
        for (const char16_t* const each : removed) container->RemoveFile(each);
        if (renamed) std::filesystem::rename(folder.host() / renamed, folder.host() / "set/now");
        EXPECT_EQ(add(added, place), S_OK);
        EXPECT_EQ(notAdded(), lacking);
        EXPECT_THAT(questions, testing::IsEmpty());
        LONG files = 0, folders = 0, kilobytes = 0;
        // Comes before the counting, so the numbers also show that a renewal doesn't bring back
        // what was removed.
        container->Renew(IFileSourcesQv::SleepingDisks::awaited);
        container->GetCounts(&files, &folders, &kilobytes);
        const bool isTwice = place == std::u16string(u"\\other");
        // Removing \set\deep takes b and c, hence 2; otherwise one file is missing.
        const int taken = removed.front() == std::u16string(u"\\set\\deep") ? 2 : 1;
        // For \other, three files are left in \set and four come with the second copy, 7 in all.
        // Where nothing is lacking all 4 are back; with \set\deep lacking, 4 - 2 = 2 remain.
        EXPECT_EQ(files, isTwice ? 3 + 4 : lacking.empty() ? 4 : 4 - taken);
    }
}

/// Adding a folder once more and recording it are one question.
TEST_F(FileContainer, TakesAnEmptiedFolderWithNewFilesForANewOne) {
    for (const char* name : {"set/a", "set/loans/b"}) folder.write(name, name);
    add(u"set");
    container->RemoveFile(u"\\set\\loans");
    std::filesystem::remove(folder.host() / "set/loans/b");
    std::filesystem::rename(folder.host() / "set/loans", folder.host() / "set/bought");
    folder.write("set/bought/c", "new");
    EXPECT_EQ(add(u"set"), S_OK);
    EXPECT_THAT(notAdded(), testing::IsEmpty());
    EXPECT_EQ(sourceOf(u"\\set\\bought\\c"), "set\\bought\\c");
}

// Renews the list after each change on the disk. The file b is still in one/set throughout, yet
// stays out because it was removed from the list.
TEST_F(FileContainer, HasWhatItsFoldersHoldByNow) {
    const auto renew = [&] {
        EXPECT_EQ(container->Renew(IFileSourcesQv::SleepingDisks::awaited), S_OK);
    };
    for (const char* name : {"one/set/a", "one/set/b", "one/set/deep/c", "other/set/d"})
        folder.write(name);
    add(u"one\\set");
    answers = {RRT_Yes};
    add(u"other\\set");
    container->RemoveFile(u"\\set\\b");

    // Two folders that are one on the disc may each have a file of that name.
    folder.write("one/set/new");
    folder.write("other/set/new");
    folder.write("one/set/passing/.~lock.odt#");
    renew();
    EXPECT_EQ(sourceOf(u"\\set\\new"), "one\\set\\new");
    EXPECT_EQ(sourceOf(u"\\set\\new (2)"), "other\\set\\new");
    EXPECT_EQ(sourceOf(u"\\set\\passing\\.~lock.odt#"), "one\\set\\passing\\.~lock.odt#");
    EXPECT_EQ(sourceOf(u"\\set\\b"), "none");

    // What its user has seen there stays until a recording names it, but for the lock of a
    // document.
    add(u"other\\set\\d", u"\\set\\deep");
    for (const char* name : {"one/set/passing", "one/set/deep", "one/set/a"})
        std::filesystem::remove_all(folder.host() / name);
    renew();
    EXPECT_EQ(sourceOf(u"\\set\\a"), "one\\set\\a");
    EXPECT_EQ(sourceOf(u"\\set\\passing"), "none");
    EXPECT_EQ(sourceOf(u"\\set\\deep\\c"), "one\\set\\deep\\c");
    EXPECT_EQ(sourceOf(u"\\set\\deep\\d"), "other\\set\\d");
    folder.write("one/set/a");
    renew();
    EXPECT_EQ(sourceOf(u"\\set\\a"), "one\\set\\a");

    // An empty folder may be the place of a disk that is out.
    std::filesystem::remove_all(folder.host() / "other/set");
    std::filesystem::create_directory(folder.host() / "other/set");
    renew();
    EXPECT_EQ(sourceOf(u"\\set\\d"), "other\\set\\d");
}

// Moves an added folder to another parent, once under its old name and once under a new one.
// Adding it from there must update the existing entries without a question, rename the folder on
// the disc to match, and keep what was put in or taken out by hand.
TEST_F(FileContainer, GoesOnFromTheNewPlaceOfAFolder) {
    for (const char* const newName : {"set", "group"}) {
        SCOPED_TRACE(newName);
        container->RemoveAllFiles();
        std::filesystem::remove_all(folder.host() / "after");
        for (const char* name : {"before/set/a", "before/set/b", "before/set/deep/c", "other/d"})
            folder.write(name);
        add(u"before\\set");
        add(u"other\\d", u"\\set\\deep");
        container->RemoveFile(u"\\set\\b");
        std::filesystem::create_directory(folder.host() / "after");
        std::filesystem::rename(folder.host() / "before/set", folder.host() / "after" / newName);
        folder.write(std::string("after/") + newName + "/new");
        const std::u16string source = u"after\\" + fromUtf8(newName);
        EXPECT_EQ(add(source), S_OK);
        EXPECT_THAT(questions, testing::IsEmpty());
        const std::u16string place = u"\\" + fromUtf8(newName);
        for (const char16_t* const name : {u"\\a", u"\\new", u"\\deep\\c"})
            EXPECT_EQ(sourceOf(place + name), toUtf8(source + name));
        EXPECT_EQ(sourceOf(place + u"\\deep\\d"), "other\\d");
        EXPECT_EQ(sourceOf(place + u"\\b"), "none");
        LONG files = 0, folders = 0, kilobytes = 0;
        container->GetCounts(&files, &folders, &kilobytes);
        // The four are a, new, deep\c and deep\d. A fifth would mean that b had come back or that
        // an old entry had stayed.
        EXPECT_EQ(files, 4);
    }
}

TEST_F(FileContainer, TakesNeitherDiscImagesNorTheSuitesOwnFilesInWithAFolder) {
    const TemporaryHome home;
    const std::filesystem::path settings = userDataFolder();
    std::filesystem::create_directories(settings);
    std::ofstream(settings / "registry.db") << "settings";
    const std::filesystem::path images = discImageFolder();
    const std::u16string above = fromHostPath(images.parent_path().native());
    std::filesystem::create_directories(images.parent_path());
    // Calls AddFiles directly, as `add` would put the test folder before this path. The folder for
    // images doesn't exist yet, so only the renewal below can come across it.
    ASSERT_EQ(container->AddFiles(u"\\", SAFEARRAY(std::vector<BSTR>{above})), S_OK);
    std::filesystem::create_directories(images);
    std::ofstream(images / "Test.iso") << "all that was recorded";
    std::ofstream(images.parent_path() / "new") << "new";
    EXPECT_EQ(container->Renew(IFileSourcesQv::SleepingDisks::awaited), S_OK);
    const std::u16string top = u"\\" + fileName(above) + u"\\";
    ComPtr<Build::IFileInfoQv> file;
    EXPECT_EQ(container->GetFileInfo(top + u"new", &file), S_OK);
    EXPECT_NE(container->GetFileInfo(top + fromUtf8(images.filename().native()), &file), S_OK);
    const auto ofSuite = settings.lexically_relative(images.parent_path());
    std::u16string onDisc = top + fromUtf8(ofSuite.native());
    std::ranges::replace(onDisc, u'/', u'\\');
    // The parent must be listed; otherwise the missing settings folder could just mean that the
    // scan had not got that far.
    EXPECT_EQ(container->GetFileInfo(parentFolder(onDisc), &file), S_OK);
    EXPECT_NE(container->GetFileInfo(onDisc, &file), S_OK);
}

// One project file is noted before its folder is added and two after it. All three stay out, so
// noting another doesn't let the earlier ones in.
TEST_F(FileContainer, GetsTheFileOfItsProjectOnlyFromItsUser) {
    const auto save = [this](const std::string& file) {
        folder.write(file);
        std::u16string path = folder.path(fromUtf8(file));
        std::ranges::replace(path, u'/', u'\\');
        EXPECT_EQ(container->NoteProjectFile(path), S_OK);
    };
    const auto renew = [this] {
        EXPECT_EQ(container->Renew(IFileSourcesQv::SleepingDisks::awaited), S_OK);
    };
    folder.write("Documents/a");
    save("Documents/Family.zembo");
    add(u"Documents");
    folder.write("Documents/Projects/b");
    save("Documents/Projects/Family.zembo");
    save("Documents/Family 2.zembo");
    renew();
    EXPECT_EQ(sourceOf(u"\\Documents\\a"), "Documents\\a");
    EXPECT_EQ(sourceOf(u"\\Documents\\Projects\\b"), "Documents\\Projects\\b");
    for (const char16_t* const each :
         {u"Family.zembo", u"Family 2.zembo", u"Projects\\Family.zembo"})
        EXPECT_EQ(sourceOf(std::u16string(u"\\Documents\\") + each), "none");
    // Naming the file itself lets it in, and the renewal after that must not take it out again.
    add(u"Documents\\Family.zembo", u"\\Documents");
    renew();
    EXPECT_EQ(sourceOf(u"\\Documents\\Family.zembo"), "Documents\\Family.zembo");
}

// The file is never written, so size and path can only come from the FoundFile passed in.
TEST_F(FileContainer, TakesFoundFilesWithoutALookAtTheirDisk) {
    // As on a disk that sleeps, nobody could find it now.
    const std::string path = (folder.host() / "away/Song.mp3").native();
    const FoundFile song{.path = path, .size = 5000, .lastWrite = 42, .disk = 7};
    EXPECT_EQ(container->AddFoundFile(u"\\Live\\a.mp3", song), S_OK);
    EXPECT_EQ(container->AddFoundFile(u"\\Live\\a.mp3", song), task_error::nameExists);
    EXPECT_EQ(sourceOf(u"\\Live\\a.mp3"), "away\\Song.mp3");
    LONG files = 0, folders = 0, kilobytes = 0;
    container->GetCounts(&files, &folders, &kilobytes);
    // The one folder is \Live, made along with the file. 5000 bytes are a little under 4.9
    // kilobytes, rounded up to 5.
    EXPECT_EQ(std::tuple(files, folders, kilobytes), std::tuple(1, 1, 5));
    EXPECT_NE(container->AddFoundFile(u"\\b.mp3", {}), S_OK) << "nobody has looked for it";
}

// A search goes on over the entries it began with: after \a is removed, two more calls still
// succeed. Reaching the end and using a closed handle give different errors, and a search that
// can't start sets the handle to -1.
TEST_F(FileContainer, ListsAFolderWhileItChanges) {
    for (const char* name : {"a", "b", "c"}) folder.write(name);
    for (const char16_t* name : {u"a", u"b", u"c"}) add(name);
    ComPtr<Build::IFileInfoQv> file;
    LONG handle = 0;
    ASSERT_EQ(container->FindFirstFile(u"\\", &file, &handle), S_OK);
    container->RemoveFile(u"\\a");
    ASSERT_EQ(container->FindNextFile(handle, &file), S_OK);
    ASSERT_EQ(container->FindNextFile(handle, &file), S_OK);
    EXPECT_EQ(container->FindNextFile(handle, &file), makeResult(0xE0002703));
    container->FindClose(handle);
    EXPECT_EQ(container->FindNextFile(handle, &file), makeResult(0xE0002702));
    EXPECT_EQ(container->FindFirstFile(u"\\nowhere", &file, &handle), makeResult(0xE0002701));
    EXPECT_EQ(handle, -1);
}

}  // namespace
}  // namespace tovan::engine
