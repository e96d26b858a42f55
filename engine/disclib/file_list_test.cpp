/*
 * Puts a disc's file list through whole sessions: files are written to a host folder, merged into
 * a list, then moved, swapped, deleted or rewritten, and the list is asked what it has made of
 * that. Changes reach the list by renew(), which takes one look at the originals, or by check(),
 * which runs the job that comes before a recording. Where a loaded disc matters, record() first
 * burns one in the test drive and load() reads it back. The tests share one temporary folder and
 * the drive, so loops over cases clear or rewrite what the round before has left. Many tests look
 * twice, since a second look must not undo or repeat what the first has settled.
 */
#include "engine/disclib/file_list.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include <chrono>
#include <fstream>
#include <thread>

#include "engine/disclib/disc_jobs.h"
#include "engine/disclib/file_check_job.h"
#include "engine/disclib/list_news.h"
#include "engine/disclib/tree_adder.h"
#include "engine/testing/test_drive.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"
#include "platform/testing/privileges.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {
namespace {

// The date and size that write() gives a file depend on its content alone. So a file recorded from
// "source" and one merged from elsewhere count as the same version when their contents are equal,
// and the tests steer by that which files a disc seems to have already.
class FileLists : public DriveTest {
  protected:
    using Files = std::vector<std::pair<std::u16string, std::string>>;

    /// On a new disc, which stays open.
    void record(const Files& contents) {
        // The content is also the name of the source file, so it has to be a valid file name. Two
        // entries with equal content share one source: "a" is written to source/a however many
        // paths on the disc use it.
        const auto files = std::make_shared<FileList>();
        for (const auto& [path, content] : contents) {
            write("source/" + content, content);
            files->addFile(path, folder.path(u"source\\" + fromUtf8(content)));
        }
        // The disc goes in only once the list is filled. Each call brings a new one, so whatever
        // was recorded by an earlier call is no longer what the drive holds.
        insert(*drive, {recorder::Medium::cdR});
        // The disc has to stay open, since the tests load it afterwards and go on as if they would
        // add to it.
        FilesToDiscJob job(drive, {.closesDisc = false}, files, {});
        ASSERT_EQ(job.Start(Operation::write), S_OK);
        // The job makes progress only while it is polled and messages are handled, so the loop
        // does both. The last result is kept to tell success from failure after the loop.
        HRESULT result = kJobRunning;
        while ((result = job.Poll()) == kJobRunning) MessageLoop::pump(1000);
        ASSERT_EQ(result, kJobDone);
    }
    /// Each content has its own date.
    void write(const std::string& path, const std::string& content) {
        using namespace std::chrono_literals;
        // Taken once for the whole run, so that the same content gets the same time however much
        // later it is written again. Reading the clock at each call would make every rewritten
        // file look like a new version.
        static const auto now = std::filesystem::file_time_type::clock::now();
        folder.write(path, content);
        // One hour back for each byte: "1" is one hour old, "22" two, "333" three. Contents of
        // equal length therefore agree in size and time, and only the identity of the file or its
        // bytes can tell them apart. Tests about swapped names rely on that.
        last_write_time(folder.host() / path, now - 1h * content.size());
    }
    // A failed assertion leaves only this helper, not the test that called it, so a test goes on
    // with an empty list then.
    void load(FileList& list) { ASSERT_EQ(list.LoadDisc(*drive, {}), recorder::Result::done); }
    /// A folder of the host becomes one with that on the disc, if there is one.
    void merge(FileList& list, const std::string& source, const char16_t* path) {
        // Each question that comes up while adding is answered with yes. What still counts as
        // doubtful after that is what this answer does not cover, namely files that a loaded disc
        // would lose.
        TreeAdder adder(list, TreeAdder::For::computers,
                        [](const auto&...) -> TreeAdder::Answer { return RRT_Yes; });
        adder.add(TreeRecord(folder.host() / source, TopLink::followed, [] { return false; }),
                  path);
    }
    /// Takes over what has become of the originals, and gives how many folders are missing.
    static std::size_t renew(FileList& list) {
        // Nothing stops a look here, so that its outcome does not depend on timing.
        const auto isStopped = [] { return false; };
        // A copy of what the list knows, taken before the look. The look compares the host with
        // that copy, and the list itself changes only in applyTo().
        const FileList::Originals known = list.originals();
        ListNews news(known, isStopped);
        news.lookAt(known.files, isStopped);
        // Files that the loaded disc has as well are kept apart from the others. Without this
        // second pass a change to one of them would go unnoticed, and no file of a continued disc
        // would become doubtful.
        news.lookAt(known.onDiscToo, isStopped);
        news.applyTo(list);
        // Asked after the changes are applied, so a folder that has been found again by then no
        // longer counts.
        return news.lost(list).size();
    }
    // Both are sets, so that a test need not care in which order files are found or problems are
    // reported.
    struct Checked {
        /// Below the folder "Mine", with their contents.
        std::set<std::string> recorded;
        /// The names of what is left out.
        std::set<std::string> told;
    };
    /// What a disc would get now.
    static Checked check(const std::shared_ptr<FileList>& files) {
        // Runs the check to its end and reads what the resulting lists would put on their discs.
        // The caller's list takes part in this and may be changed by it, which is why some tests
        // call takeBack() before they check again.
        Checked result;
        FileCheckJob::Lists discs;
        FileCheckJob job(
            files, {},
            {.begun = [] {},
             .progress = [](int) { return false; },
             .problem =
                 [&](const FileProblem& each) {
                     // The name alone, without its folder. Two problems of the same name become
                     // one here, so a test that has to tell them apart collects them itself.
                     result.told.insert(toUtf8(each.file.name));
                     return false;
                 },
             .ended = [&](const FileCheckJob::Lists& all) { return discs = all, false; }});
        EXPECT_EQ(job.Start(Operation::write), S_OK);
        while (job.Poll() == kJobRunning) MessageLoop::pump(1000);
        // There may be a list for each disc of a set. Their files go into one result, as the tests
        // care only whether a file is recorded at all.
        for (const auto& disc : discs) {
            for (const FileList::KnownFile& each : disc->originals().files) {
                // The size of the literal includes its terminating zero: five characters and one
                // more make 6, which also skips the backslash behind the folder. "\Mine\Public\2"
                // becomes "Public\2", and then "Public/2". Each file has to lie below "\Mine",
                // since a shorter path would make substr() throw.
                std::string path = toUtf8(each.path.substr(std::size(u"\\Mine")));
                std::ranges::replace(path, '\\', '/');
                // Reads the original to which the list points now. An expectation like
                // "Public/2=3" thus says that the file under the name 2 is the one that was
                // written as 3, which a comparison of names would miss.
                std::ifstream file(findHostPath(each.entry.source));
                result.recorded.insert(path + '=' +
                                       std::string(std::istreambuf_iterator(file), {}));
            }
        }
        return result;
    }
    // The size fits the five bytes of "newer", and no time is given. Each call writes the same
    // host file again, so all entries made by this have one source.
    TreeEntry newFile() {
        folder.write("new", "newer");
        return {.kind = TreeEntry::Kind::file, .path = folder.host() / "new", .size = 5};
    }
};

// Removing a folder of the disc has to cover three things at once: a file in it that was replaced,
// a folder in it that became a file, and a file that was new. None of them may keep the folder
// alive, neither in this list nor in a later one.
TEST_F(FileLists, RemoveAFolderForGoodWhateverHasReplacedItsFiles) {
    record({{u"\\Docs\\a", "a"}, {u"\\Docs\\Old\\b", "b"}, {u"\\c", "c"}});
    FileList before;
    load(before);
    EXPECT_EQ(before.replace(u"\\Docs\\a", newFile()), recorder::Result::done);
    // Here a folder takes the place of a file of the disc. When it is removed again below, only
    // the replacement goes and the disc's own file comes back, so "\c" is still expected at the
    // end.
    EXPECT_EQ(before.replace(u"\\c", {.kind = TreeEntry::Kind::folder, .path = folder.host()}),
              recorder::Result::done);
    EXPECT_THAT(before.doubtful(), testing::IsEmpty()) << "That was agreed to.";
    EXPECT_EQ(before.remove(u"\\c"), recorder::Result::done);
    EXPECT_EQ(before.replace(u"\\Docs\\Old", newFile()), recorder::Result::done);
    EXPECT_EQ(before.add(u"\\Docs\\d", newFile()), recorder::Result::done);
    EXPECT_EQ(before.remove(u"\\Docs"), recorder::Result::done);
    EXPECT_FALSE(before.find(u"\\Docs"));

    // A later session: the same disc is loaded anew and knows nothing of the removal until merge()
    // brings it. No edit may be outdated, since the disc still has just what the edits were made
    // for.
    FileList again;
    load(again);
    again.merge(before);
    EXPECT_TRUE(again.outdatedEdits().empty());
    EXPECT_FALSE(again.find(u"\\Docs"));
    EXPECT_TRUE(again.find(u"\\c"));
}

/// Another run may be looking at the same files by then, or its user has begun something else.
TEST_F(FileLists, AreNotChangedByACheckThatWasCancelled) {
    folder.write("Photos/new", "new");
    const auto files = std::make_shared<FileList>();
    files->addFolder(u"\\Photos", 0, 0);
    // The list gets the folder without looking into it, so "new" can come in only by the look that
    // the check takes.
    files->choices().follow(u"\\Photos", folder.host() / "Photos", "");
    const auto check = [&](bool isCancelled) {
        FileCheckJob job(files, {},
                         {.begun = [] {},
                          .progress = [](int) { return false; },
                          .problem = [](const FileProblem&) { return false; },
                          .ended = [](const FileCheckJob::Lists&) { return false; }});
        ASSERT_EQ(job.Start(Operation::write), S_OK);
        // Long enough to find all.
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        // By now the job has probably found the file, but it has not been polled. Cancelling at
        // this point shows that what was found reaches the list only through a run that is allowed
        // to finish.
        if (isCancelled) job.Cancel();
        while (job.Poll() == kJobRunning) MessageLoop::pump(1000);
    };
    check(true);
    EXPECT_FALSE(files->find(u"\\Photos\\new"));
    // The same list and the same file again, now without cancelling. This shows that the first run
    // had something to find, as its expectation would hold just as well if nothing were ever
    // found.
    check(false);
    EXPECT_TRUE(files->find(u"\\Photos\\new"));
}

// Two host folders share one folder on the disc here, and so do their subfolders of the same name.
// Each look goes over both sources, which must neither double an entry nor bring back what was
// removed.
TEST_F(FileLists, HaveEachFileOfMergedFoldersOnce) {
    folder.write("camera/Fair/Church/a", "a");
    folder.write("phone/Fair/Church/b", "b");
    FileList files;
    for (const char* const source : {"camera/Fair", "phone/Fair"}) merge(files, source, u"\\Fair");
    renew(files);
    EXPECT_EQ(files.entries(u"\\Fair").size(), 1u);
    EXPECT_EQ(files.entries(u"\\Fair\\Church").size(), 2u);

    // The new file is in the second source only, so three files show that a folder merged later is
    // followed as well as the first.
    folder.write("phone/Fair/Church/c", "c");
    renew(files);
    EXPECT_EQ(files.entries(u"\\Fair\\Church").size(), 3u);
    files.remove(u"\\Fair\\Church");
    renew(files);
    EXPECT_FALSE(files.find(u"\\Fair\\Church")) << "neither folder's comes back";

    // Who has the same folder twice may take a file out of one.
    merge(files, "phone/Fair", u"\\Again");
    // "\Again" comes from a host folder whose other copy on the disc lacks "Church". The removal
    // belongs to the place on the disc, so the new copy has its files while the old one stays
    // without them.
    renew(files);
    EXPECT_FALSE(files.find(u"\\Fair\\Church"));
    EXPECT_TRUE(files.find(u"\\Again\\Church\\b"));
}

TEST_F(FileLists, FollowAMergedFolderToItsNewPlace) {
    folder.write("before/Fair/Church/a", "a");
    std::filesystem::create_directory(folder.host() / "before/Fair/Empty");
    // What cannot be read is told as left out. It is met again when the folder is merged from its
    // new path, and must not be told twice then.
    makeUnreadable(folder.host() / "before/Fair/secret");
    FileList files;
    merge(files, "before/Fair", u"\\Fair");
    folder.write("after/other", "");
    std::filesystem::rename(folder.host() / "before/Fair", folder.host() / "after/Fair");
    std::filesystem::remove(folder.host() / "after/Fair/Empty");
    // The folder has gone from where it was chosen. A look does not search for it elsewhere, so it
    // counts as missing until its user merges it from the new path.
    EXPECT_EQ(renew(files), 1u);
    merge(files, "after/Fair", u"\\Fair");
    EXPECT_EQ(renew(files), 0u);
    EXPECT_EQ(renew(files), 0u) << "It is settled for good.";
    // The old path is still followed beside the new one. It is no longer missing because all that
    // the list had from it has turned up again.
    EXPECT_EQ(files.choices().followedFolders().size(), 2u);
    EXPECT_TRUE(files.find(u"\\Fair\\Church\\a"));
    EXPECT_EQ(files.leftOut().size(), 1u) << "the secret, once";

    // What has not come along is still missing.
    folder.write("third/Fair/b", "b");
    // The third folder has the same name but not the file "a", so it cannot stand for the one that
    // is gone. Compare the case above, where the files came along and the count went to 0.
    std::filesystem::remove_all(folder.host() / "after/Fair");
    merge(files, "third/Fair", u"\\Fair");
    EXPECT_EQ(renew(files), 1u);
}

TEST_F(FileLists, FollowFoldersThatHaveSwappedTheirNames) {
    FileList files;
    for (const char* const name : {"Braun", "Krause"}) {
        write(std::string(name) + "/photo", name);
        merge(files, name, (u'\\' + fromUtf8(name)).c_str());
    }
    const auto rename = [&](const char* from, const char* to) {
        std::filesystem::rename(folder.host() / from, folder.host() / to);
    };
    // The third name is needed because neither folder can take a name that the other still has.
    // Afterwards both paths exist, so only the identity of the folders shows that anything has
    // happened.
    rename("Braun", "between");
    rename("Krause", "Braun");
    rename("between", "Krause");
    EXPECT_EQ(renew(files), 2u) << "What has their names is not taken for them.";
    // Only this step lets the list follow chosen folders to other names. It gives back whether it
    // has done so, and the next look finds nothing missing.
    EXPECT_TRUE(ListNews(files.originals(), [] { return false; }).followFolders(files));
    EXPECT_EQ(renew(files), 0u);
    // On the disc the folder keeps the name under which it was added, while its source has moved:
    // what is "\Braun" there now comes from the host folder "Krause".
    EXPECT_EQ(files.find(u"\\Braun\\photo")->source, folder.path(u"Krause\\photo"));
    EXPECT_EQ(files.find(u"\\Krause\\photo")->source, folder.path(u"Braun\\photo"));
    EXPECT_EQ(files.GetCatalogCounts().files, 2u);
}

/// Else it would be missing on the next disc without a word once it is deleted.
TEST_F(FileLists, KnowWhatWasRecordedWhereverItIsMoved) {
    // Between them the moves cover a new name, one that differs only in case, another folder, and
    // the same for a whole folder. In the last two the file itself keeps its name and only its
    // path changes.
    const struct {
        const char* from;
        const char* to;
        /// Where the file is then.
        const char16_t* place;
    } kMoves[] = {
        {"Mine/Trip/a", "Mine/Trip/b", u"\\Mine\\Trip\\b"},
        {"Mine/Trip/a", "Mine/Trip/A", u"\\Mine\\Trip\\A"},
        {"Mine/Trip/a", "Mine/b", u"\\Mine\\b"},
        {"Mine/Trip", "Mine/trip", u"\\Mine\\trip\\a"},
        {"Mine/Trip", "Mine/Home/Trip", u"\\Mine\\Home\\Trip\\a"},
    };
    for (const bool isReplaced : {false, true}) {
        for (const auto& [from, to, place] : kMoves) {
            SCOPED_TRACE(testing::Message() << from << " -> " << to << ", " << isReplaced);
            std::filesystem::remove_all(folder.host() / "Mine");
            for (const char* const name : {"Mine/Trip/a", "Mine/Home/kept", "Mine/kept"})
                write(name, name);
            FileList files;
            merge(files, "Mine", u"\\Mine");
            // The list serves as what was recorded, too, with no disc to be known again and
            // nothing left out. From here on each file counts as one that some disc has.
            files.noteRecorded(files, {}, {});
            std::filesystem::rename(folder.host() / from, folder.host() / to);
            // As a program does that keeps the last version, or another memory card.
            if (isReplaced) write("Mine/Trip/a", "new");
            renew(files);
            ASSERT_TRUE(files.find(place));
            // Three files were written. Where a new one has taken the old name, the moved one and
            // the new one are both there, which makes four.
            EXPECT_EQ(files.GetCatalogCounts().files, isReplaced ? 4u : 3u);
            // Now the moved file itself is deleted. It must stay in the list all the same, since
            // it was recorded before the move; had the move lost that knowledge, it would be
            // dropped here.
            std::filesystem::remove_all(folder.host() / to);
            renew(files);
            EXPECT_TRUE(files.find(place));
        }
    }
}

TEST_F(FileLists, KeepWhatTheirUserHasChosenInAFolderThatIsRenamed) {
    for (const char* const name : {"Mine/kept", "Mine/2019/May/a", "Mine/2019/May/private",
                                   "Mine/2019/tax/b", "Mine/2019/tax/c"})
        write(name, name);
    FileList files;
    merge(files, "Mine", u"\\Mine");
    // Two renamings, one inside the other, and two removals are made before the host folder around
    // them changes its name. All of them are kept by path, so they have to move along when "2019"
    // becomes "Trips".
    files.rename(u"\\Mine\\2019\\May\\a", u"beach");
    files.rename(u"\\Mine\\2019\\May", u"Norway");
    files.remove(u"\\Mine\\2019\\Norway\\private");
    files.remove(u"\\Mine\\2019\\tax");
    std::filesystem::rename(folder.host() / "Mine/2019", folder.host() / "Mine/Trips");
    for (int looks = 2; looks > 0; --looks) {
        renew(files);
        // The folder holds "kept" and "Trips". A third entry would mean that "2019" had stayed
        // beside its new name. The counts below work alike: "tax" and "private" would show up as a
        // second entry.
        EXPECT_EQ(files.entries(u"\\Mine").size(), 2u);
        EXPECT_EQ(files.entries(u"\\Mine\\Trips").size(), 1u);
        EXPECT_EQ(files.entries(u"\\Mine\\Trips\\Norway").size(), 1u);
        EXPECT_TRUE(files.find(u"\\Mine\\Trips\\Norway\\beach"));
    }
}

/// What was taken out is the very file or folder, and a name says nothing that another has by now.
TEST_F(FileLists, KeepOutWhatTheirUserHasTakenOutWhereverItGoes) {
    // Paths are those below "Mine", and the moves are made in their order after something was
    // taken out. What is told is the new name of what was held back, so that its user hears why it
    // is missing. In the swaps, the name that was taken out belongs to something else by then, and
    // that is recorded.
    const struct {
        const char16_t* takenOut;
        std::vector<std::pair<const char*, const char*>> moves;
        std::set<std::string> recorded;
        std::set<std::string> told{};
    } kCases[] = {
        {u"Private",
         {{"Private", "Private until 2050"}},
         {"Press/p=p", "Public/2=2", "Public/3=3"},
         {"Private until 2050"}},
        {u"Private",
         {{"Private", "Press/Private"}},
         {"Press/p=p", "Public/2=2", "Public/3=3"},
         {"Private"}},
        {u"Private",
         {{"Private", "Old/Private"}},
         {"Press/p=p", "Public/2=2", "Public/3=3"},
         {"Private"}},
        {u"Private",
         {{"Private", "other"}, {"Public", "Private"}, {"other", "Public"}},
         {"Press/p=p", "Private/2=2", "Private/3=3"},
         {"Public"}},
        {u"Private",
         {{"Private/letter", "Public/letter"}},
         {"Press/p=p", "Public/2=2", "Public/3=3"},
         {"letter"}},
        {u"Public\\2",
         {{"Public/2", "Public/4"}},
         {"Press/p=p", "Private/letter=letter", "Public/3=3"},
         {"4"}},
        {u"Public\\2",
         {{"Public/2", "Press/2"}, {"Press/p", "Public/2"}},
         {"Private/letter=letter", "Public/2=p", "Public/3=3"},
         {"2"}},
        {u"Public\\2",
         {{"Public/2", "other"}, {"Public/3", "Public/2"}, {"other", "Public/3"}},
         {"Press/p=p", "Private/letter=letter", "Public/2=3"},
         {"3"}},
        {u"Public\\2", {{"Public/2", "Public/3"}}, {"Press/p=p", "Private/letter=letter"}, {"3"}},
    };
    for (const bool isSaved : {false, true}) {
        for (const auto& [takenOut, moves, recorded, told] : kCases) {
            SCOPED_TRACE(testing::Message()
                         << moves[0].first << " -> " << moves[0].second << ", " << isSaved);
            std::filesystem::remove_all(folder.host() / "Mine");
            // Each file holds its own name. "2", "3" and "p" are all one byte long and so have the
            // same time as well, which leaves nothing but identity or content to tell them apart
            // after a swap.
            for (const std::string name : {"Private/letter", "Public/2", "Public/3", "Press/p"})
                write("Mine/" + name, name.substr(name.find('/') + 1));
            std::filesystem::create_directory(folder.host() / "Mine/Old");
            auto files = std::make_shared<FileList>();
            merge(*files, "Mine", u"\\Mine");
            ASSERT_EQ(files->remove(std::u16string(u"\\Mine\\") + takenOut),
                      recorder::Result::done);
            files->noteRecorded(*files, {}, {});
            if (isSaved) {
                const auto saved = std::make_shared<FileList>();
                // Goes through the saved form of a project. What was taken out must be in there
                // too, or a renamed file would come back in the next session.
                for (const FileList::Chosen& each : files->project()) saved->putBack(each);
                files = saved;
            }
            // A rename onto an existing file replaces that. In the last case "Public/2" thus
            // overwrites "Public/3": the old 3 no longer exists, and what has its name is the file
            // that was taken out, so neither is recorded.
            for (const auto& [from, to] : moves)
                std::filesystem::rename(folder.host() / "Mine" / from, folder.host() / "Mine" / to);
            for (int looks = 2; looks > 0; --looks) {
                const auto [contents, problems] = check(files);
                EXPECT_EQ(contents, recorded);
                EXPECT_EQ(problems, told);
            }
        }
    }
}

/// Only what its user has taken out is missing without a word, and only where it was.
TEST_F(FileLists, LeaveNothingOutWithoutAWordThatNobodyHasTakenOut) {
    const auto move = [&](const char* from, const char* to) {
        std::filesystem::rename(folder.host() / "Mine" / from, folder.host() / "Mine" / to);
    };
    /// As programs do that write a document anew.
    const auto replace = [&](const std::string& name) {
        // The new content lies in a new file that takes over the old name, so the name stays while
        // the identity changes. For "Loans/a" the content is "a anew", which also differs in size
        // and time.
        write("Mine/" + name + ".new", name.substr(name.rfind('/') + 1) + " anew");
        std::filesystem::rename(folder.host() / "Mine" / (name + ".new"),
                                folder.host() / "Mine" / name);
    };
    // Something is taken out of "Mine", then the change is made, then a disc is checked. Beside
    // what a case names, "Own/o" is expected throughout. An empty set of told names means that the
    // list may pass over it without a word, as nothing was done that its user could not expect.
    const struct {
        const char* what;
        const char16_t* takenOut;
        std::function<void()> change;
        std::set<std::string> alsoRecorded{};
        std::set<std::string> told{};
    } kCases[] = {
        {"folder", u"Loans", [] {}},
        {"folder, a file in it written anew", u"Loans", [&] { replace("Loans/a"); }},
        {"folder, written anew with its files",
         u"Loans",
         [&] {
             // The folder and the file are made anew under the old names, so neither is the very
             // one that was taken out. It is still held back, but named, because its user may mean
             // it to be recorded.
             std::filesystem::remove_all(folder.host() / "Mine/Loans");
             write("Mine/Loans/a", "a anew");
         },
         {},
         {"Loans"}},
        {"folder, new files in it", u"Loans", [&] { write("Mine/Loans/c", "new"); }, {}, {"Loans"}},
        {"folder, moved", u"Loans", [&] { move("Loans", "Own/Loans"); }, {}, {"Loans"}},
        {"folder, renamed, a file in it written anew",
         u"Loans",
         [&] {
             move("Loans", "Old");
             // One file goes and the other is written anew, so the folder itself is all that still
             // ties "Old" to what was taken out. That is enough to hold it back and name it.
             std::filesystem::remove(folder.host() / "Mine/Old/b");
             replace("Old/a");
         },
         {},
         {"Old"}},
        {"folder, renamed, new files beside the others",
         u"Loans",
         [&] {
             move("Loans", "Old");
             write("Mine/Old/c", "new");
         },
         {},
         {"Old"}},
        {"folder, emptied and renamed",
         u"Loans",
         [&] {
             for (const char* const name : {"a", "b"})
                 std::filesystem::remove(folder.host() / "Mine/Loans" / name);
             move("Loans", "Old");
         },
         {},
         {"Old"}},
        {"folder, emptied and renamed, new files in it",
         u"Loans",
         [&] {
             for (const char* const name : {"a", "b"})
                 std::filesystem::remove(folder.host() / "Mine/Loans" / name);
             move("Loans", "Bought 2027");
             // Unlike in the case before, the renamed folder now holds files, and none of them was
             // there when it was taken out. It counts as something new: both files are recorded
             // and nothing is told.
             write("Mine/Bought 2027/c", "new");
             write("Mine/Bought 2027/May/d", "newer");
         },
         {"Bought 2027/May/d=newer", "Bought 2027/c=new"}},
        {"folder, renamed, with something of the list in it",
         u"Loans",
         [&] {
             move("Loans", "Old");
             // A file that belongs to the list comes into the folder that was taken out. That can
             // no longer be held back as a whole: "o" is recorded at its new place, and "a" and
             // "b" are told one by one.
             move("Own/o", "Old/o");
         },
         {"Old/o=o"},
         {"a", "b"}},
        {"file", u"Loans\\a", [] {}, {"Loans/b=b"}},
        {"file, written anew", u"Loans\\a", [&] { replace("Loans/a"); }, {"Loans/b=b"}},
        {"file, moved and rewritten",
         u"Loans\\a",
         [&] {
             move("Loans/a", "Own/1");
             write("Mine/Own/1", "rewritten");
         },
         {"Loans/b=b"},
         {"1"}},
        {"file, its folder renamed", u"Loans\\a", [&] { move("Loans", "Lent"); }, {"Lent/b=b"}},
    };
    for (const auto& [what, takenOut, change, alsoRecorded, told] : kCases) {
        SCOPED_TRACE(what);
        std::filesystem::remove_all(folder.host() / "Mine");
        for (const std::string name : {"Loans/a", "Loans/b", "Own/o"})
            write("Mine/" + name, name.substr(name.find('/') + 1));
        const auto files = std::make_shared<FileList>();
        merge(*files, "Mine", u"\\Mine");
        ASSERT_EQ(files->remove(std::u16string(u"\\Mine\\") + takenOut), recorder::Result::done);
        change();
        std::set<std::string> recorded = alsoRecorded;
        // "Own/o" is expected unless the case has moved it, which shows by "Old/o=o" among its own
        // expectations.
        if (!recorded.contains("Old/o=o")) recorded.insert("Own/o=o");
        for (int looks = 2; looks > 0; --looks) {
            const auto [contents, problems] = check(files);
            EXPECT_EQ(contents, recorded);
            EXPECT_EQ(problems, told);
        }
        // It was named, and the disc was made without it.
        files->settleTold();
        // Being told settles the matter, not the recording of the files: the same contents are
        // expected as before, but without a word this time.
        const auto [contents, problems] = check(files);
        EXPECT_EQ(contents, recorded);
        EXPECT_THAT(problems, testing::IsEmpty());
    }
}

TEST_F(FileLists, HaveWhatWasAddedByItselfFromAFolderThatWasTakenOut) {
    write("Mine/Loans/a", "a");
    write("Mine/Own/o", "o");
    const auto files = std::make_shared<FileList>();
    merge(*files, "Mine", u"\\Mine");
    ASSERT_EQ(files->remove(u"\\Mine\\Loans"), recorder::Result::done);
    // The single file is chosen by itself and gets its own place on the disc. That wins over the
    // removal of its folder, which goes on for all else in there.
    merge(*files, "Mine/Loans/a", u"\\Mine\\a");
    write("Mine/Loans/c", "new");
    // Programs write there whenever they like.
    write("Mine/Loans/.hidden", "hidden");
    const auto [contents, problems] = check(files);
    // The new file "c" is the reason why "Loans" is named, and the folder is named once instead of
    // each file in it.
    EXPECT_EQ(contents, (std::set<std::string>{"Own/o=o", "a=a"}));
    EXPECT_EQ(problems, std::set<std::string>{"Loans"});
}

TEST_F(FileLists, LackAFileOnlyInThePlaceWhereItWasTakenOut) {
    write("Mine/a", "a");
    write("Mine/b", "b");
    for (const bool isSaved : {false, true}) {
        FileList files;
        for (const char16_t* const path : {u"\\One", u"\\Two"}) merge(files, "Mine", path);
        files.remove(u"\\One\\a");
        FileList saved;
        for (const FileList::Chosen& each : files.project()) saved.putBack(each);
        // Both lists are filled in each round, but only one of them is looked at, so that the
        // saved project has to behave just like the one it was made from.
        FileList& now = isSaved ? saved : files;
        std::filesystem::rename(folder.host() / "Mine/a", folder.host() / "Mine/c");
        for (int looks = 2; looks > 0; --looks) {
            EXPECT_EQ(renew(now), 0u);
            // Only "b" is left in the first place: the renamed file is still the one that was
            // taken out there. In the second place, from which nobody has removed it, the same
            // file goes on as "c".
            EXPECT_EQ(now.entries(u"\\One").size(), 1u);
            EXPECT_TRUE(now.find(u"\\Two\\c"));
        }
        // The next round starts with the same files, so the name has to be given back.
        std::filesystem::rename(folder.host() / "Mine/c", folder.host() / "Mine/a");
    }
}

TEST_F(FileLists, HoldBackCopiesOfWhatWasTakenOutWhateverTheirDateIs) {
    for (const char16_t* const takenOut : {u"\\Mine\\Private", u"\\Mine\\Private\\bank"}) {
        std::filesystem::remove_all(folder.host() / "Mine");
        write("Mine/Private/bank", "pin");
        write("Mine/Public/a", "a");
        const auto files = std::make_shared<FileList>();
        merge(*files, "Mine", u"\\Mine");
        ASSERT_EQ(files->remove(takenOut), recorder::Result::done);
        // Written past the helper that sets dates, so the copies have the present time and a date
        // cannot give them away. They have three bytes like the file that was taken out, as has
        // "other", which is recorded all the same. So it is the content that decides: "pin" is
        // held back and "pen" is not.
        folder.write("Mine/Public/copy", "pin");
        folder.write("Mine/Public/New/copy 2", "pin");
        folder.write("Mine/Public/other", "pen");
        const auto [contents, problems] = check(files);
        EXPECT_EQ(contents, (std::set<std::string>{"Public/a=a", "Public/other=pen"}));
        EXPECT_EQ(problems, (std::set<std::string>{"copy", "copy 2"}));
    }
}

/// Nobody has to have added the folder around it.
TEST_F(FileLists, KeepOutWhatTheirUserHasTakenOutOfNoFolder) {
    // The files and folders are added one by one to a folder that exists only on the disc. So
    // there is no followed folder around them that could remember what was taken out, and the list
    // has to know that by itself.
    const struct {
        const char* what;
        /// By their names in a folder that was made for the disc.
        std::vector<std::string> added;
        const char16_t* takenOut;
        std::vector<std::pair<const char*, const char*>> moves;
        std::set<std::string> recorded;
        std::set<std::string> told{};
    } kCases[] = {
        {"two folders have swapped their names",
         {"Kim", "Lea"},
         u"Lea",
         {{"Kim", "other"}, {"Lea", "Kim"}, {"other", "Lea"}},
         {},
         {"Kim"}},
        {"two files have",
         {"Kim/k", "Lea/l"},
         u"l",
         {{"Kim/k", "other"}, {"Lea/l", "Kim/k"}, {"other", "Lea/l"}},
         {},
         {"k"}},
        {"a folder has come into another",
         {"Kim", "Lea"},
         u"Lea",
         {{"Lea", "Kim/Lea"}},
         {"Kim/k=k"},
         {"Lea"}},
        {"a file has", {"Kim", "Lea/l"}, u"l", {{"Lea/l", "Kim/new"}}, {"Kim/k=k"}, {"new"}},
        {"it is there twice, and renamed",
         {"Kim/k", "Kim"},
         u"k",
         {{"Kim/k", "Kim/new"}},
         {"Kim/new=k"}},
    };
    // Whether the list ever gets a loaded disc, and whether something is taken out before or after
    // that. When it comes after the removal, merge() has to carry over what was taken out.
    enum class Loaded { never, before, after };
    for (const Loaded loaded : {Loaded::never, Loaded::before, Loaded::after}) {
        for (const auto& [what, added, takenOut, moves, recorded, told] : kCases) {
            SCOPED_TRACE(testing::Message() << what << ", " << static_cast<int>(loaded));
            for (const char* const name : {"Kim", "Lea"})
                std::filesystem::remove_all(folder.host() / name);
            write("Kim/k", "k");
            write("Lea/l", "le");
            auto files = std::make_shared<FileList>();
            // Records a disc with an unrelated file and takes the project over into the list that
            // has loaded it. The variable points to that new list afterwards, so the rest of the
            // test works with it.
            const auto continueDisc = [&] {
                record({{u"\\before", "before"}});
                const auto now = std::make_shared<FileList>();
                load(*now);
                now->merge(*files);
                files = now;
            };
            files->addFolder(u"\\Mine", 0, 0);
            // The name on the disc is what follows the last slash: "Lea/l" is put at "\Mine\l".
            // For "Kim" there is no slash, rfind() gives npos, and adding 1 to that wraps to 0,
            // which keeps the whole name.
            for (const std::string& each : added)
                merge(*files, each,
                      (u"\\Mine\\" + fromUtf8(each.substr(each.rfind('/') + 1))).c_str());
            if (loaded == Loaded::before) continueDisc();
            ASSERT_EQ(files->remove(std::u16string(u"\\Mine\\") + takenOut),
                      recorder::Result::done);
            if (loaded == Loaded::after) continueDisc();
            for (const auto& [from, to] : moves)
                std::filesystem::rename(folder.host() / from, folder.host() / to);
            for (int looks = 2; looks > 0; --looks) {
                const auto [contents, problems] = check(files);
                EXPECT_EQ(contents, recorded);
                EXPECT_EQ(problems, told);
                // Gives the list back whatever was set aside for a recording, so that the second
                // look starts from the whole project again.
                files->takeBack();
            }
        }
    }
}

TEST_F(FileLists, TakeFromTheirDiscWhatWasTakenOutWhileItWasNotLoaded) {
    const auto outside = [&](const char* from, const char* to) {
        std::filesystem::rename(folder.host() / from, folder.host() / to);
    };
    // Each change is made to the project while its disc is away. Of the three recorded files "\d"
    // is not from the project, so it is kept in all cases. Where something was removed and put in
    // again, nothing is left to be done to the disc.
    const struct {
        const char* what;
        std::function<void(FileList& project)> change;
        /// Of the files that were recorded.
        std::set<std::u16string> kept;
        bool hasNews = true;
    } kCases[] = {
        {"nothing", [](FileList&) {}, {u"\\Mine\\Trip\\a b", u"\\Mine\\c", u"\\d"}, false},
        {"a file",
         [](FileList& project) { project.remove(u"\\Mine\\c"); },
         {u"\\Mine\\Trip\\a b", u"\\d"}},
        {"a folder", [](FileList& project) { project.remove(u"\\Mine"); }, {u"\\d"}},
        {"what has another name since",
         [](FileList& project) {
             project.rename(u"\\Mine\\Trip", u"Rome");
             project.remove(u"\\Mine\\Rome");
         },
         {u"\\Mine\\c", u"\\d"}},
        {"what was renamed outside",
         [&](FileList& project) {
             outside("Mine/Trip/a b", "Mine/Trip/e");
             renew(project);
             project.remove(u"\\Mine\\Trip\\e");
         },
         {u"\\Mine\\c", u"\\d"}},
        {"a folder for a file",
         [&](FileList& project) { project.replace(u"\\Mine\\Trip", newFile()); },
         {u"\\Mine\\c", u"\\d"}},
        {"what was put in again",
         [&](FileList& project) {
             project.remove(u"\\Mine");
             merge(project, "Mine", u"\\Mine");
         },
         {u"\\Mine\\Trip\\a b", u"\\Mine\\c", u"\\d"},
         false},
    };
    for (const bool isSaved : {false, true}) {
        for (const auto& [what, change, kept, hasNews] : kCases) {
            SCOPED_TRACE(testing::Message() << what << ", " << isSaved);
            std::filesystem::remove_all(folder.host() / "Mine");
            write("Mine/Trip/a b", "1");
            write("Mine/c", "22");
            // The contents match those written to the host folder, so date and size agree and the
            // project's files count as those of the disc.
            record({{u"\\Mine\\Trip\\a b", "1"}, {u"\\Mine\\c", "22"}, {u"\\d", "333"}});
            FileList project;
            merge(project, "Mine", u"\\Mine");
            const recorder::Disc disc = drive->state().disc.value();
            recorder::Disc another = disc;
            // Another creation number makes this a second disc for the project, with the same
            // files on it. It is not in the drive, so what is to be removed from it has to stay
            // noted after the first disc is done.
            --another.fingerprint.created;
            for (const recorder::Disc& each : {disc, another})
                project.noteRecorded(project, each, {});
            EXPECT_TRUE(project.isOnDiscs(u"\\Mine"));
            change(project);
            FileList saved;
            if (isSaved) {
                // The edits go in separately, since the parts of a project tell only what it holds
                // and not what is still to be done to a disc.
                saved.putBack(project.discEdits());
                for (const FileList::Chosen& each : project.project()) saved.putBack(each);
            }
            FileList files;
            load(files);
            files.merge(isSaved ? saved : project);
            const auto recorded = [&] {
                // Counts only what lies on the disc itself. A file that the project has at the
                // same path would be found as well, but with its flag not set.
                std::set<std::u16string> paths;
                for (const char16_t* const each : {u"\\Mine\\Trip\\a b", u"\\Mine\\c", u"\\d"})
                    if (const auto there = files.find(each); there && there->onDisc)
                        paths.insert(each);
                return paths;
            };
            EXPECT_EQ(recorded().size(), 3u) << "It may have the only copy.";
            EXPECT_EQ(files.onlyOnDisc().size(), 1u);
            const std::vector<std::u16string> left = files.leftOnDisc();
            // What was removed and is still there is exactly what the disc may lose. For the
            // removed folder these are 3 - 1 = 2 files, "\Mine\Trip\a b" and "\Mine\c".
            EXPECT_EQ(left.size(), 3 - kept.size());
            files.removeLeft(left);
            EXPECT_EQ(recorded(), kept);
            EXPECT_EQ(files.hasNews({}), hasNews);
            EXPECT_THAT(files.outdatedEdits(), testing::IsEmpty());
            // With the folder removed, "\d" is the only recorded file that remains, so it is the
            // one that is counted. Files whose originals are still on the host do not belong here,
            // as another disc could get them again.
            EXPECT_EQ(files.onlyOnDisc().size(), 1u);
            // Once this disc has changed, the edits for the other one remain. There are some just
            // where the project had any to begin with.
            EXPECT_EQ(files.editsAfterRecording().empty(), project.discEdits().empty())
                << "Each disc has its own.";
        }
    }
}

TEST_F(FileLists, LackOnlyWhatTheLoadedDiscIsKnownToHaveHad) {
    record({{u"\\a", "1"}, {u"\\b", "22"}, {u"\\c", "333"}});
    FileList loaded;
    load(loaded);
    const RootFolder root = loaded.rootFolder().value();
    // The same place but another sum: a root folder that cannot be that of the loaded disc,
    // although the project has met a disc under this name.
    const RootFolder elsewhere{.block = root.block, .sum = root.sum + 1};
    const recorder::Disc disc = drive->state().disc.value();
    recorder::Disc another = disc;
    --another.fingerprint.created;
    const std::u16string anothersName = format(u"%d", another.fingerprint.created);
    // A disc counts as recorded from the project if its own mark agrees, or if its root folder is
    // the one that was met under another mark. Equal files alone prove nothing, as two discs may
    // have got the same ones.
    const struct {
        const char* what;
        recorder::Disc recorded;
        RootFolders met;
        bool isKnown;
    } kCases[] = {
        {"it", disc, {}, true},
        {"another with most of its files", another, {}, false},
        {"another that was loaded as well", another, {{anothersName, elsewhere}}, false},
        {"it, before another program gave it a new date", another, {{anothersName, root}}, true},
    };
    for (const auto& [what, recorded, met, isKnown] : kCases) {
        SCOPED_TRACE(what);
        FileList project;
        // All four paths share one source. Three of them are on the disc as well, while "\gone" is
        // not, so it stands for a file that was recorded and has been removed from the disc since.
        for (const char16_t* const path : {u"\\a", u"\\b", u"\\c", u"\\gone"})
            project.addFile(path, folder.path(u"source\\1"));
        project.noteRecorded(project, recorded, {});
        project.remove(u"\\a");
        FileList files;
        ASSERT_EQ(files.LoadDisc(*drive, {}, met), recorder::Result::done);
        files.merge(project);
        using Paths = std::vector<std::u16string>;
        // Both answers need the same proof. For a known disc "\gone" is what it lacks and "\a" is
        // what was removed unseen and still lies there. For an unknown one neither may be claimed,
        // or files would be removed on account of another disc.
        EXPECT_EQ(files.removedFromDisc(), isKnown ? Paths{u"\\gone"} : Paths());
        EXPECT_EQ(files.leftOnDisc(), isKnown ? Paths{u"\\a"} : Paths());
    }
}

/// What the project has recorded there, others may have removed since.
TEST_F(FileLists, TellWhatIsOnlyOnADiscByWhatThatHolds) {
    using Paths = std::vector<std::u16string>;
    // The disc gets what the case gives, but the project is told that its own files are on there.
    // Where the two differ, what the disc really holds has to decide.
    const struct {
        const char* what;
        Files onDisc;
        Paths onlyThere;
    } kCases[] = {
        {"all", {{u"\\Mine\\a", "1"}, {u"\\Mine\\b", "22"}}, {u"\\Mine\\a"}},
        {"one was removed", {{u"\\Mine\\b", "22"}}, {}},
        {"another has its name", {{u"\\Mine\\a", "333"}, {u"\\Mine\\b", "22"}}, {u"\\Mine\\a"}},
        {"the folder was renamed",
         {{u"\\Ours\\a", "1"}, {u"\\Ours\\b", "22"}},
         {u"\\Ours\\a", u"\\Ours\\b"}},
    };
    for (const bool isRecorded : {false, true}) {
        for (const auto& [what, onDisc, onlyThere] : kCases) {
            SCOPED_TRACE(testing::Message() << what << ", " << isRecorded);
            write("Mine/a", "1");
            write("Mine/b", "22");
            FileList project;
            merge(project, "Mine", u"\\Mine");
            record(onDisc);
            const auto disc = drive->state().disc;
            project.noteRecorded(project, disc, {});
            // Only "a" loses its original. So a copy of it on the disc is the last one, while "b"
            // can be had from the host again. In the renamed folder both count, since the project
            // knows neither path.
            std::filesystem::remove(folder.host() / "Mine/a");

            FileList loaded;
            load(loaded);
            loaded.merge(project);
            // A recording that could not have the original of "a" goes on without it. The file
            // already on the disc must still be known afterwards as one that is nowhere else.
            if (isRecorded) loaded.noteRecorded(loaded, disc, {folder.path(u"Mine\\a")});
            FileList later;
            later.merge(loaded);
            // A list without a loaded disc cannot find this out by itself, so it is handed on from
            // session to session: here to the next list, and below to a saved one.
            later.putBackOnlyOnDisc(loaded.onlyOnDisc());
            FileList saved;
            saved.putBackOnlyOnDisc(later.onlyOnDisc());
            for (const FileList::Chosen& each : later.project()) saved.putBack(each);
            for (FileList* const list : {&later, &saved}) {
                renew(*list);
                Paths paths;
                for (const auto& file : list->onlyOnDisc()) paths.push_back(file.mediaPath);
                EXPECT_THAT(paths, testing::UnorderedElementsAreArray(onlyThere));
            }
            if (!isRecorded) continue;
            // The disc is loaded once more after that recording. "\Mine\a" must not be offered
            // again as removed from the disc, whatever was or was not on there.
            FileList again;
            load(again);
            again.merge(later);
            EXPECT_THAT(again.removedFromDisc(), testing::Not(testing::Contains(u"\\Mine\\a")))
                << "Its user was asked before.";
        }
    }
}

TEST_F(FileLists, AskOnceAboutAFileThatWasTakenOutForAnother) {
    for (const bool isKept : {false, true}) {
        record({{u"\\new", "old"}});
        write("Mine/new", "old");
        FileList project;
        merge(project, "Mine/new", u"\\new");
        project.noteRecorded(project, drive->state().disc, {});
        project.remove(u"\\new");
        // Something else now has the place of the file that was taken out. Two questions could
        // arise from that, whether the old one may go and whether the new one may replace it, and
        // only the second is to be asked.
        ASSERT_EQ(project.add(u"\\new", newFile()), recorder::Result::done);
        FileList files;
        load(files);
        files.merge(project);
        EXPECT_THAT(files.leftOnDisc(), testing::IsEmpty());
        ASSERT_THAT(files.doubtful(), testing::ElementsAre(u"\\new"));
        isKept ? files.keepBoth(files.doubtful()) : files.agreeToReplace(files.doubtful());
        EXPECT_THAT(files.leftOnDisc(), testing::IsEmpty());
        // Keeping both leaves the disc's file under its name and puts the new one beside it.
        // Otherwise the new file stands there, which the disc does not have yet.
        EXPECT_EQ(files.find(u"\\new")->onDisc, isKept);
        EXPECT_THAT(files.editsAfterRecording(), testing::IsEmpty());
    }
}

/// Pictures that were written in the same second look the same, whatever they show.
TEST_F(FileLists, TellFilesThatHaveSwappedTheirNames) {
    const struct {
        // All contents are one byte long, so size and time agree whichever file lies at a path. In
        // "restored" the file is another one with the same content, and since nothing would be
        // lost by it, nobody needs to be asked.
        const char* what;
        std::vector<std::pair<const char*, const char*>> moves;
        /// What is at "Rome/a" then, if that is new.
        const char* written;
        std::vector<std::u16string> doubtful;
    } kCases[] = {
        {"nothing", {}, nullptr, {}},
        {"two files",
         {{"Rome/a", "c"}, {"Rome/b", "Rome/a"}, {"c", "Rome/b"}},
         nullptr,
         {u"\\Mine\\Rome\\a", u"\\Mine\\Rome\\b"}},
        {"two folders",
         {{"Rome", "c"}, {"Paris", "Rome"}, {"c", "Paris"}},
         nullptr,
         {u"\\Mine\\Paris\\a", u"\\Mine\\Rome\\a"}},
        {"another in its place", {{"Rome/a", "Rome/c"}}, "4", {u"\\Mine\\Rome\\a"}},
        {"restored", {{"Rome/a", "../a"}}, "1", {}},
    };
    for (const bool isLoadedBefore : {false, true}) {
        for (const auto& [what, moves, written, doubtful] : kCases) {
            SCOPED_TRACE(testing::Message() << what << ", " << isLoadedBefore);
            std::filesystem::remove_all(folder.host() / "Mine");
            write("Mine/Rome/a", "1");
            write("Mine/Rome/b", "2");
            write("Mine/Paris/a", "3");
            record(
                {{u"\\Mine\\Rome\\a", "1"}, {u"\\Mine\\Rome\\b", "2"}, {u"\\Mine\\Paris\\a", "3"}});
            FileList project;
            merge(project, "Mine", u"\\Mine");
            FileList files;
            load(files);
            if (isLoadedBefore) files.merge(project);
            for (const auto& [from, to] : moves)
                std::filesystem::rename(folder.host() / "Mine" / from, folder.host() / "Mine" / to);
            if (written) write("Mine/Rome/a", written);
            // The changes now happen before the list ever sees the disc. They have to survive a
            // look, the saved form of the project and the merge to be found here, as the catalog
            // of the disc shows no difference.
            if (!isLoadedBefore) {
                renew(project);
                FileList saved;
                for (const FileList::Chosen& each : project.project()) saved.putBack(each);
                files.merge(saved);
            }
            renew(files);
            // Compared as a list, so the order counts too: paths are sorted, and "Paris" comes
            // before "Rome".
            EXPECT_EQ(files.doubtful(), doubtful);
            files.agreeToReplace(doubtful);
            EXPECT_THAT(files.doubtful(), testing::IsEmpty());
            // Agreeing to replace files means that they have to be recorded. Where nothing was
            // doubtful, the disc has the right contents already.
            EXPECT_EQ(files.hasNews({}), !moves.empty() && !doubtful.empty());

            // The disc has them then.
            files.noteRecorded(files, drive->state().disc, {});
            // Nothing was burnt in between, so the disc still holds the old contents with the same
            // sizes and times. That nothing is doubtful now comes only from what the list has
            // noted as recorded.
            FileList later;
            load(later);
            later.merge(files);
            EXPECT_THAT(later.doubtful(), testing::IsEmpty());
        }
    }
}

/// The list has nothing from there, but its user has chosen it.
TEST_F(FileLists, MissAMergedFolderOfWhichTheyCouldHaveNothing) {
    folder.write("camera/Fair/a", "a");
    std::filesystem::create_directories(folder.host() / "phone/Fair");
    makeUnreadable(folder.host() / "phone/Fair/b");
    FileList files;
    // The second folder has nothing but a file that cannot be read, so the list gets nothing from
    // it. It is followed nevertheless, and so it can be missed once it is gone.
    for (const char* const source : {"camera/Fair", "phone/Fair"}) merge(files, source, u"\\Fair");
    std::filesystem::remove_all(folder.host() / "phone");
    EXPECT_EQ(renew(files), 1u);
    // What was left out stays known although its folder is gone, or its user would no longer hear
    // that it was not recorded.
    EXPECT_EQ(files.leftOut().size(), 1u);
}

/// Whether they are newer or older. Who has merged the folders has heard of no file on the disc.
TEST_F(FileLists, ReplaceTheFilesOfAMergedFolderOnceTheirUserHasAgreed) {
    using namespace std::chrono_literals;
    record({{u"\\Docs\\older", "1"}, {u"\\Docs\\newer", "2"}, {u"\\Docs\\same", "3"}});
    FileList files;
    load(files);
    // Sets the time relative to that of the recorded file, so that a test decides which of the two
    // is newer. Without a difference, and with the same size, both count as one version.
    const auto choose = [&](const std::string& name, const std::string& recorded,
                            const std::string& content, std::chrono::hours later) {
        folder.write("Docs/" + name, content);
        last_write_time(folder.host() / "Docs" / name,
                        last_write_time(folder.host() / "source" / recorded) + later);
    };
    choose("older", "1", "chosen", -48h);
    choose("newer", "2", "chosen", 1h);
    choose("same", "3", "3", 0h);
    merge(files, "Docs", u"\\Docs");
    // Merging folders is agreed to, but not the loss of files on the disc, so both changed files
    // are in doubt, the one with the earlier date like the one with the later.
    EXPECT_THAT(files.doubtful(), testing::ElementsAre(u"\\Docs\\newer", u"\\Docs\\older"));
    EXPECT_EQ(files.entries(u"\\Docs").size(), 3u);
    // Six bytes are those of "chosen": the list already shows the file that would be recorded,
    // even before anybody has agreed to that.
    EXPECT_EQ(files.find(u"\\Docs\\older").value().size, 6u);
    EXPECT_EQ(files.find(u"\\Docs\\newer").value().size, 6u);
    EXPECT_TRUE(files.find(u"\\Docs\\same").value().onDisc) << "It is not recorded again.";
}

/// The project of one file, which its user edits, records, and puts back as it was.
class EditedFile : public FileLists {
  protected:
    // The name is a path on the host and gives the place on the disc by a leading backslash. With
    // a slash in it, as in "Card/a", that is no proper path on a disc, and such tests set the
    // place and the project themselves afterwards.
    void begin(const std::string& name) {
        name_ = name;
        place = u"\\" + fromUtf8(name);
        project = std::make_unique<FileList>();
        write(name_, "1");
        merge(*project, name_, place.c_str());
    }
    // An earlier content brings back its size and date too, so the file is again the version it
    // was, not a new one that only looks alike.
    void edit(const std::string& content) {
        write(name_, content);
        renew(*project);
    }
    // The new disc holds one file, at the present place and with the given content, which need not
    // be that of the project. The loaded list takes over the project before it replaces it, as
    // merge() reads from the old one.
    void continueDisc(const std::string& recorded) {
        record({{place, recorded}});
        auto loaded = std::make_unique<FileList>();
        load(*loaded);
        loaded->merge(*project);
        project = std::move(loaded);
    }
    /// Whether its user is asked before it replaces that of the disc.
    bool isDoubtful() { return !project->doubtful().empty(); }

    std::unique_ptr<FileList> project;
    // Where the file is on the disc. Tests that rename it have to set this too, since the next
    // disc is recorded with this path.
    std::u16string place;

  private:
    // The path on the host, which stays the same when the file gets another name on the disc.
    std::string name_;
};

TEST_F(EditedFile, ReplacesOnlyTheVersionForWhichThatWasAgreed) {
    begin("plan");
    continueDisc("1");
    EXPECT_FALSE(isDoubtful());
    edit("22");
    EXPECT_TRUE(isDoubtful());
    project->agreeToReplace({place});
    EXPECT_FALSE(isDoubtful());
    const auto agreed = project->find(place).value();
    // Another size while the file is being recorded. The question was already answered by then, so
    // the agreement goes on for this version instead of stopping the recording.
    project->renewWhatIsRecorded({{place, 4444, agreed.lastWrite}});
    EXPECT_FALSE(isDoubtful()) << "It was written to after the question.";
    // The content is that which was agreed to first, but the list has known a version of 4444
    // bytes since. Going back to two bytes is a change like any other, so the question comes up
    // again.
    edit("22");
    EXPECT_TRUE(isDoubtful());
    project->agreeToReplace({place});

    FileList saved;
    for (const FileList::Chosen& each : project->project()) saved.putBack(each);
    // From a saved project the agreement has to come along: the disc has "1" again, the file is
    // "22", and nobody is asked a second time.
    project = std::make_unique<FileList>();
    project->merge(saved);
    continueDisc("1");
    EXPECT_FALSE(isDoubtful()) << "The project knows it.";

    // Another disc has got the next one as a new file.
    project = std::make_unique<FileList>();
    project->merge(saved);
    // The agreement was about "22" in the place of "1". Now the disc has "333", which the file was
    // only in between, so replacing that needs an answer of its own.
    edit("333");
    edit("22");
    continueDisc("333");
    EXPECT_TRUE(isDoubtful());

    continueDisc("22");
    edit("333");
    EXPECT_TRUE(isDoubtful());
    project->agreeToReplace({place});
    // The file goes back to "22" after its user has agreed that "333" may replace that. The
    // agreement held for one direction only, so a disc with "333" is in doubt again.
    edit("22");
    continueDisc("333");
    EXPECT_TRUE(isDoubtful()) << "An earlier version counts again.";
}

/// Also of a disc that is loaded after that.
TEST_F(EditedFile, GivesWayOnTheDiscOnlyToAFileThatWasNamed) {
    for (const bool isMerged : {true, false}) {
        begin("Card/a");
        // The other file has two bytes, so the size tells at the end which of the two the list has
        // taken.
        write("Other/Card/a", "22");
        place = u"\\Card\\a";
        project = std::make_unique<FileList>();
        merge(*project, "Card", u"\\Card");
        if (isMerged)
            merge(*project, "Other/Card", u"\\Card");
        else
            merge(*project, "Other/Card/a", place.c_str());
        continueDisc("1");
        // Who merges a folder has named no file in it, so the one on the disc is in doubt. Who
        // puts a file right at this path has named it, and that counts as agreement, even for a
        // disc that is loaded only later.
        EXPECT_EQ(isDoubtful(), isMerged);
        EXPECT_EQ(project->find(place).value().size, 2u);
    }
}

TEST_F(EditedFile, IsAskedAboutUnderItsNameInAFolderThatIsFollowed) {
    begin("Card/a");
    project = std::make_unique<FileList>();
    merge(*project, "Card", u"\\Card");
    ASSERT_EQ(project->rename(u"\\Card\\a", u"beach"), recorder::Result::done);
    place = u"\\Card\\beach";
    continueDisc("1");
    edit("22");
    EXPECT_THAT(project->doubtful(), testing::ElementsAre(place));
    // A second entry would be the file under its original name "a", added again from the followed
    // folder.
    EXPECT_EQ(project->entries(u"\\Card").size(), 1u);
}

/// Each version that is kept gets the next number. One that belongs to the name stays there.
TEST_F(EditedFile, IsNumberedWhereItsPlaceIsTaken) {
    // With ".txt" the name has 254 characters, and a number adds 4 more. Three have to go to stay
    // within 255: 247 + 4 + 4.
    const std::u16string longName(250, u'x');
    // A number that its user has given belongs to the name, so "Fair (2)" becomes "Fair (2) (2)"
    // and not "Fair (3)". The number goes before an ending like ".txt", but what follows the dot
    // in "Notes 12.03 with everybody there" is no ending, and there it goes last.
    const struct {
        std::u16string given;
        std::u16string second;
        std::u16string third;
    } kNames[] = {
        {u"plan.txt", u"plan (2).txt", u"plan (3).txt"},
        {u"Fair (2019)", u"Fair (2019) (2)", u"Fair (2019) (3)"},
        {u"Fair (2)", u"Fair (2) (2)", u"Fair (2) (3)"},
        {u"Notes 12.03 with everybody there", u"Notes 12.03 with everybody there (2)",
         u"Notes 12.03 with everybody there (3)"},
        {longName + u".txt", longName.substr(3) + u" (2).txt", longName.substr(3) + u" (3).txt"},
    };
    for (const auto& [given, second, third] : kNames) {
        SCOPED_TRACE(toUtf8(given));
        begin("original");
        ASSERT_EQ(project->rename(place, given), recorder::Result::done);
        place = u"\\" + given;
        continueDisc("1");
        edit("22");
        EXPECT_TRUE(isDoubtful());
        // The version on the disc gets its place back, and that of the project moves to the next
        // free number with all that is known of it.
        project->keepBoth({place});
        EXPECT_TRUE(project->find(place).value().onDisc);
        place = u"\\" + second;
        ASSERT_TRUE(project->find(place));
        // It has its number in later sessions, too.
        continueDisc("22");
        edit("333");
        EXPECT_TRUE(isDoubtful());
        project->keepBoth({place});
        // The number 2 was given by the list, so it is replaced by 3 instead of getting another
        // one behind it. That works only if the list remembers whose number it is, also after a
        // new disc was loaded.
        place = u"\\" + third;
        ASSERT_TRUE(project->find(place));
        // The same number, but now typed by its user. From here on it is a part of the name, and
        // counting starts anew behind it.
        ASSERT_EQ(project->rename(place, u"mine (3)"), recorder::Result::done);
        place = u"\\mine (3)";
        continueDisc("333");
        edit("1");
        project->keepBoth({place});
        EXPECT_TRUE(project->find(u"\\mine (3) (2)")) << "Its user has named it so.";
    }
}

TEST_F(EditedFile, StandsBesideTheRecordedOneAlsoWhereNoDiscTakesTheNameOfItsOriginal) {
    record({{u"\\a", "1"}});
    FileList files;
    load(files);
    const auto recorded = files.find(u"\\a").value();
    // Size and time are those of the recorded file, so the disc accepts it as its own, although
    // the original has quite another name. That has 300 characters, more than a name on the disc
    // may have.
    ASSERT_TRUE(files.addRecorded(u"\\a", {.kind = TreeEntry::Kind::file,
                                           .path = folder.host() / std::string(300, 'x'),
                                           .size = recorded.size,
                                           .lastWrite = recorded.lastWrite}));
    files.renew({{u"\\a", 2, recorded.lastWrite}});
    EXPECT_THAT(files.doubtful(), testing::ElementsAre(u"\\a"));
    // The new name has to come from the one on the disc, giving "a (2)". One made from the name of
    // the original could not be put there.
    files.keepBoth({u"\\a"});
    EXPECT_TRUE(files.find(u"\\a").value().onDisc);
    EXPECT_EQ(files.find(u"\\a (2)").value().size, 2u);
}

TEST_F(FileLists, DoWithoutAFolderThatIsNotThereAndNameIt) {
    // Each folder stands for one way of not being there: gone, on another disk, replaced by
    // another, gone in part, or holding something that is no ordinary file. "kept" has to come
    // through with what is left of it.
    for (const char* const path :
         {"gone/deep/a", "card/a", "kept/gone/a", "kept/b", "other/a", "pipes/a"})
        folder.write(path, "old");
    for (const char* const path : {"gone/empty", "kept/empty"})
        std::filesystem::create_directory(folder.host() / path);
    const auto files = std::make_shared<FileList>();
    TreeAdder adder(*files, TreeAdder::For::computers, [](const auto&...) { return std::nullopt; });
    for (const char* const name : {"card", "gone", "kept", "other", "pipes"})
        adder.add(TreeRecord(folder.host() / name, TopLink::followed, [] { return false; }),
                  u"\\Mine\\" + fromUtf8(name));
    std::filesystem::create_directory(folder.host() / "elsewhere");
    // The folder is moved away and another one made under its old name. The path still leads
    // somewhere, so only its identity shows that this is not what was chosen.
    std::filesystem::rename(folder.host() / "other", folder.host() / "elsewhere/other");
    folder.write("other/b", "of another");
    // Another memory card has photos of the same names.
    files->choices().follow(u"\\Mine\\card", folder.host() / "card", "the one before");
    folder.write("card/a", "another photo");
    std::filesystem::remove(folder.host() / "pipes/a");
    // A pipe under the name of the file. Reading from it could wait for ever, so it has to be told
    // as a problem and not be opened like a file.
    ASSERT_EQ(mkfifo((folder.host() / "pipes/a").c_str(), 0600), 0);
    for (const char* const path : {"gone", "kept/gone"})
        std::filesystem::remove_all(folder.host() / path);

    std::vector<std::pair<std::string, FileErrorType>> told;
    FileCheckJob::Lists discs;
    FileCheckJob job(files, {},
                     {.begun = [] {},
                      .progress = [](int) { return false; },
                      .problem =
                          [&](const FileProblem& each) {
                              told.emplace_back(toUtf8(each.file.name), each.reason);
                              return false;
                          },
                      .ended = [&](const FileCheckJob::Lists& all) { return discs = all, false; }});
    ASSERT_EQ(job.Start(Operation::write), S_OK);
    while (job.Poll() == kJobRunning) MessageLoop::pump(1000);
    // A missing folder is told once, not with each file in it. "gone" comes twice because there
    // are two: the chosen one and that in "kept". Only for the pipe is a single file named, as its
    // folder is still there.
    EXPECT_THAT(told, testing::ElementsAre(
                          std::pair("card", FET_DiskNotConnected),
                          std::pair("gone", FET_MissingFile), std::pair("other", FET_Replaced),
                          std::pair("gone", FET_MissingFile), std::pair("a", FET_BusyFile)));
    ASSERT_EQ(discs.size(), 1u);
    EXPECT_EQ(discs.front()->GetCatalogCounts().files, 1u);
    EXPECT_TRUE(discs.front()->find(u"\\Mine\\kept\\b"));
    EXPECT_TRUE(discs.front()->find(u"\\Mine\\kept\\empty"));
    // Of the five folders only "kept" remains. "pipes" exists on the host, but its only file
    // cannot be had, so it goes as well. "kept\empty" was empty from the start and therefore
    // stays.
    EXPECT_EQ(discs.front()->entries(u"\\Mine").size(), 1u) << "no empty folder of what is missing";
    // The project stays as it was known.
    EXPECT_EQ(files->find(u"\\Mine\\card\\a").value().size, 3u);
}

/// Whoever records trusts what they have seen in the list.
TEST_F(FileLists, GetOntoTheDiscAsTheirUserHasSeenThemOrNameWhatIsMissing) {
    const std::set<std::string> kAll{"Home/Post/a=a", "Home/Post/b=bb", "Home/c=ccc",
                                     "letter=letter"};
    const std::set<std::string> kHome{"Home"};
    // What was chosen by itself is not searched for when it is gone or renamed, and is told each
    // time. Within a chosen folder a new name is followed without a word, and only what has left
    // the folder is told, until a disc was made without it.
    const struct {
        const char* what;
        std::vector<std::pair<const char*, const char*>> moves;
        std::set<std::string> recorded;
        std::set<std::string> told;
        /// Once a disc was made without it.
        std::set<std::string> toldLater{};
    } kCases[] = {
        {"nothing", {}, kAll, {}},
        {"a chosen folder is gone", {{"Home", "../Home"}}, {"letter=letter"}, kHome, kHome},
        {"it has another name", {{"Home", "House"}}, {"letter=letter"}, kHome, kHome},
        {"its disk is out", {}, {"letter=letter"}, kHome, kHome},
        {"a folder in there is gone",
         {{"Home/Post", "Post"}},
         {"Home/c=ccc", "letter=letter"},
         {"Post"}},
        {"it has another name there",
         {{"Home/Post", "Home/Mail"}},
         {"Home/Mail/a=a", "Home/Mail/b=bb", "Home/c=ccc", "letter=letter"},
         {}},
        {"a part of it is elsewhere there",
         {{"Home/Post/a", "Home/a"}, {"Home/Post", "Post"}},
         {"Home/a=a", "Home/c=ccc", "letter=letter"},
         {"Post"}},
        {"a file in there is gone",
         {{"Home/c", "c"}},
         {"Home/Post/a=a", "Home/Post/b=bb", "letter=letter"},
         {"c"}},
        {"a chosen file is gone",
         {{"letter", "letter of 2019"}},
         {"Home/Post/a=a", "Home/Post/b=bb", "Home/c=ccc"},
         {"letter"},
         {"letter"}},
    };
    for (const bool isContinued : {false, true}) {
        for (const auto& [what, moves, recorded, told, toldLater] : kCases) {
            SCOPED_TRACE(testing::Message() << what << ", " << isContinued);
            std::filesystem::remove_all(folder.host() / "Mine");
            // One case moves the folder out of "Mine" to here, where it would be in the way of the
            // next rename.
            std::filesystem::remove_all(folder.host() / "Home");
            for (const std::string& each : kAll)
                write("Mine/" + each.substr(0, each.find('=')), each.substr(each.find('=') + 1));
            auto files = std::make_shared<FileList>();
            files->addFolder(u"\\Mine", 0, 0);
            for (const char* const name : {"Home", "letter"})
                merge(*files, std::string("Mine/") + name, (u"\\Mine\\" + fromUtf8(name)).c_str());
            if (isContinued) {
                record({{u"\\before", "before"}});
                const auto now = std::make_shared<FileList>();
                load(*now);
                now->merge(*files);
                files = now;
            }
            for (const auto& [from, to] : moves)
                std::filesystem::rename(folder.host() / "Mine" / from, folder.host() / "Mine" / to);
            // No disk is really taken out. The list is told that the folder was on another one, so
            // what lies at the path now does not count as that folder.
            if (what == std::string_view("its disk is out"))
                files->choices().follow(u"\\Mine\\Home", folder.host() / "Mine/Home", "another");

            const auto [contents, problems] = check(files);
            EXPECT_EQ(contents, recorded);
            EXPECT_EQ(problems, told);
            files->takeBack();
            // On a continued disc the file "before" takes its six bytes too. The size of the
            // literal has one more for its terminating zero.
            std::uint64_t size = isContinued ? std::size("before") - 1 : 0;
            // What follows the equals sign is the content: "Home/Post/b=bb" has 14 characters with
            // the sign at 11, which leaves 14 - 11 - 1 = 2 bytes.
            for (const std::string& each : recorded) size += each.size() - each.find('=') - 1;
            EXPECT_EQ(files->GetCatalogCounts().bytes, size) << "Nothing else takes room.";
            // A check alone settles nothing. The same things are told again until settleTold()
            // says that a recording has gone on without them.
            EXPECT_EQ(check(files).told, told) << "It was not recorded.";
            files->takeBack();
            files->settleTold();
            EXPECT_EQ(check(files).told, toldLater);
        }
    }
}

/// Else it would be passed over for good when it comes into its folder again.
TEST_F(FileLists, TakeNothingForTakenOutThatTheirUserWantsToHave) {
    record({{u"\\c", "c"}});
    folder.write("Photos/a", "old");
    FileList files;
    load(files);
    TreeAdder adder(files, TreeAdder::For::computers, [](const auto&...) { return std::nullopt; });
    const auto add = [&](const char* source, const char16_t* path) {
        adder.add(TreeRecord(folder.host() / source, TopLink::followed, [] { return false; }),
                  path);
    };
    // "Photos" is the only folder that the list follows, so it is the first. What was taken out is
    // known by its path within that folder, such as "a".
    const auto takenOut = [&] { return files.choices().followedFolders().at(0).takenOut; };
    add("Photos", u"\\Photos");
    const auto before = files.project().size();
    // For the time of a recording the folder is not in the list, but the project still tells all
    // its parts. This must not pass for a removal, or the next look would leave the file out.
    files.setAside({u"\\Photos", u"\\Photos\\a"});
    EXPECT_FALSE(files.find(u"\\Photos"));
    EXPECT_EQ(files.project().size(), before);
    files.takeBack();
    EXPECT_TRUE(files.find(u"\\Photos\\a"));
    EXPECT_THAT(takenOut(), testing::IsEmpty()) << "A recording went on without it.";

    folder.write("Photos/a", "newer");
    // Adding the folder again removes the old version to make room for the new one. That is no
    // choice of its user's either, so nothing may be noted as taken out.
    add("Photos", u"\\Photos");
    EXPECT_EQ(files.find(u"\\Photos\\a").value().size, 5u);
    EXPECT_THAT(takenOut(), testing::IsEmpty()) << "Its new version has taken its place.";

    files.remove(u"\\Photos\\a");
    EXPECT_THAT(takenOut(), testing::ElementsAre(testing::Key(u"a")));
    // Chosen by itself, the file is wanted again, which has to end the note that its removal has
    // left.
    add("Photos/a", u"\\Photos\\a");
    EXPECT_THAT(takenOut(), testing::IsEmpty()) << "It was put back.";

    files.remove(u"\\Photos\\a");
    // With the folder itself removed, the note about "a" has nothing to belong to. If it stayed,
    // the project would not be empty and would carry it into each later session.
    files.remove(u"\\Photos");
    EXPECT_THAT(files.project(), testing::IsEmpty());
}

TEST_F(FileLists, FollowNoOtherDiskThatIsInThePlaceOfTheirs) {
    folder.write("card/new", "new");
    FileList files;
    // The folder exists and has a file in it, but the list expects another disk at this path. If
    // only the path counted, that file would come in.
    files.choices().follow(u"\\card", folder.host() / "card", "another");
    ListNews(files.originals(), [] { return false; }).applyTo(files);
    EXPECT_FALSE(files.find(u"\\card"));
    // A project knows it in every session.
    FileList later;
    // The folder is not in the list, yet the project names it with its source and its disk.
    // Without the disk, a later session would take whatever lies at the path for the right one.
    for (const FileList::Chosen& each : files.project()) later.putBack(each);
    ASSERT_EQ(later.choices().followedFolders().size(), 1u);
    EXPECT_EQ(later.choices().followedFolders().front().source, folder.host() / "card");
    EXPECT_EQ(later.choices().followedFolders().front().disk, "another");
}

}  // namespace
}  // namespace tovan::engine
