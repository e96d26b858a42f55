#include "launcher/projects/project.h"

#include <gtest/gtest.h>

#include "launcher/projects/task_file.h"
#include "platform/base/text.h"
#include "platform/testing/fstab.h"
#include "platform/testing/plugged_disks.h"
#include "platform/testing/second_disk.h"
#include "platform/testing/temporary_folder.h"

namespace tovan::launcher {
namespace {

using namespace std::string_literals;
using enum Project::FileState;

TEST(Project, IsChangedUntilItsContentIsInItsFile) {
    Project project;
    EXPECT_FALSE(project.isChanged());
    project.setModified(true);
    EXPECT_TRUE(project.isChanged());
    // This counts as saved only because the project has neither a file nor a recovered copy behind
    // it; setModified(false) then sets the written revision to the current one.
    project.setModified(false);
    EXPECT_FALSE(project.isChanged()) << "a new one was emptied again";

    // The writer is copied between two changes. With revisions 2 and 3, say, savedTo() notes 2 as
    // written while the content is at 3, so the later change remains unsaved. Passing the project
    // itself as writer, as below, makes both equal.
    project.change();
    const Project writer = project;
    project.change();
    EXPECT_TRUE(project.savedTo(u"C:\\mix.zembo", writer).isChanged()) << "changed while written";
    project = project.savedTo(u"C:\\mix.zembo", project);
    EXPECT_FALSE(project.isChanged());

    // The project has a file by now, so setModified(false) does nothing and the new revision stays
    // ahead of the written one.
    project.setModified(true);
    project.setModified(false);
    EXPECT_TRUE(project.isChanged()) << "only a save makes it what is in the file";
    EXPECT_FALSE(project.savedTo(project.file(), project).isChanged());
}

TEST(Project, OutlivesASessionUnsaved) {
    Project project = Project::openedFrom(u"C:\\mix.zembo");
    EXPECT_FALSE(project.needsKeeping());
    project.change();
    EXPECT_TRUE(project.needsKeeping());
    project = project.keptIn(u"C:\\copy");
    EXPECT_TRUE(project.isChanged() && !project.needsKeeping());
    project.change();
    EXPECT_TRUE(project.needsKeeping()) << "the copy lacks the last change";
    // A partial copy replaces the path but leaves the kept revision at that of the earlier whole
    // copy, which is behind the current one.
    EXPECT_TRUE(project.keptIn(u"C:\\copy", false).needsKeeping()) << "or a part of it";

    // Having a kept copy is not the same as being recovered: this project still has no file and
    // was never recovered, so setModified(false) works on it.
    Project emptied = Project();
    emptied.change();
    emptied = emptied.keptIn(u"C:\\copy");
    emptied.setModified(false);
    EXPECT_FALSE(emptied.isChanged()) << "a copy decides nothing";

    // The second project has an empty origin, from which each field reads as empty. Its recovered
    // form has no file either, and only the recovered mark keeps setModified(false) from declaring
    // it saved.
    for (const Project& left : {project, Project()}) {
        Project next = Project::recoveredFrom(u"C:\\copy", left.origin());
        EXPECT_EQ(next.file(), left.file());
        next.setModified(false);
        EXPECT_TRUE(next.isChanged() && !next.needsKeeping());
        // Saving ends the recovery: it levels the revisions, clears the mark and forgets the copy.
        next = next.savedTo(u"C:\\mix.zembo", next);
        EXPECT_FALSE(next.isChanged());
        EXPECT_EQ(next.keptCopy(), u"");
    }
}

TEST(Project, KnowsWhetherItsFileStillHoldsIt) {
    const TemporaryFolder folder;
    const std::u16string file = folder.path(u"mix.zembo");
    const std::u16string data = folder.path(u"data");
    const auto host = folder.host() / "mix.zembo";
    // The empty payload still gives a file of 24 bytes, the bare header. The version must come out
    // the same whether it is read from the file, worked out from the data beside it, or passed
    // through the text of an origin.
    for (const std::string& content : {"mine"s, ""s}) {
        folder.write("data", content);
        ASSERT_EQ(TaskFile::Save({}, data, file), S_OK);
        const std::string whole = folder.read("mix.zembo");
        const auto time = last_write_time(host);
        for (const Project& project :
             {Project::openedFrom(file), Project::openedFrom(file, data),
              Project::recoveredFrom(u"C:\\copy", Project::openedFrom(file, data).origin())}) {
            // As by a program that keeps the times of what it copies.
            for (const std::string& other : {whole + "theirs", whole.substr(0, 10), ""s}) {
                // For the payload "mine" the file has 28 bytes, and the replacements have 34, 10
                // and 0. The second ends within the header. Even the empty file has to get a
                // version other than 0, since stateAt() calls nothing outdated without one.
                folder.write("mix.zembo", other);
                last_write_time(host, time);
                EXPECT_EQ(project.fileState(), outdated) << other.size();
            }
            folder.write("mix.zembo", whole);
            last_write_time(host, time + std::chrono::hours(1));
            EXPECT_EQ(project.fileState(), asItWas) << "only its time is another one";
        }
    }
    EXPECT_EQ(Project().fileState(), asItWas);

    // The version is taken at opening and travels in the origin, so recovering after the foreign
    // write does not adopt the new content.
    const Project project = Project::openedFrom(file);
    folder.write("mix.zembo", "theirs");
    EXPECT_EQ(project.fileState(), outdated);
    EXPECT_EQ(Project::recoveredFrom(u"C:\\copy", project.origin()).fileState(), outdated);
    // Without separate data, savedTo() reads the version from the file as it is now, so "theirs"
    // becomes the expected content.
    const Project saved = project.savedTo(file, project);
    EXPECT_EQ(saved.fileState(), asItWas);
    EXPECT_EQ(Project::recoveredFrom(u"C:\\copy", saved.origin()).fileState(), asItWas);
    // A bare path is an origin without its later fields. Both versions then read as 0, which
    // matches no existing file, so the user gets to decide.
    EXPECT_EQ(Project::recoveredFrom(u"C:\\copy", file).fileState(), outdated) << "as of any time";
}

TEST(Project, TakesItsOwnSaveForNobodyElses) {
    const TemporaryFolder folder;
    const std::u16string file = folder.path(u"mix.zembo");
    const std::u16string data = folder.path(u"data");
    for (const std::string& content : {"before"s, "mine"s}) {
        folder.write("data", content);
        // Opening has to come before Save(), so that the project's own version is that of the old
        // content and only the one from perhapsSavedWith() can match what is written next.
        const Project project = Project::openedFrom(file).perhapsSavedWith(data);
        ASSERT_EQ(TaskFile::Save({}, data, file), S_OK);
        const Project recovered = Project::recoveredFrom(u"C:\\copy", project.origin());
        EXPECT_EQ(project.fileState(), asItWas) << "its disk has said so too late";
        EXPECT_EQ(recovered.fileState(), asItWas) << "and the next start does not know better";
        folder.write("mix.zembo", "not " + content);
        EXPECT_EQ(project.fileState(), outdated);
    }
    Project kept = Project::openedFrom(file);
    kept.change();
    kept = kept.keptIn(u"C:\\copy");
    // perhapsSavedWith() drops the kept revision because the origin stored with the copy lacks the
    // second version. The copy has to be written anew, even though the content is the same.
    EXPECT_TRUE(kept.perhapsSavedWith(data).needsKeeping()) << "its copy tells nothing of that";
}

TEST(Project, NoticesThatItsFileIsGone) {
    const TemporaryFolder folder;
    folder.write("album/mix.zembo", "mine");
    const auto file = folder.host() / "album/mix.zembo";
    const Project project = Project::openedFrom(folder.path(u"album\\mix.zembo"));
    // A new name for the file itself is not followed, unlike one for its folder, which a later
    // test covers.
    rename(file, folder.host() / "album/other.zembo");
    EXPECT_EQ(project.fileState(), lost);
    remove_all(file.parent_path());
    EXPECT_EQ(project.fileState(), lost) << "with its folder";

    // A file that was missing at opening has version 0, and its absence is then the expected
    // state.
    EXPECT_EQ(Project::openedFrom(folder.path(u"never.zembo")).fileState(), asItWas);
}

TEST(Project, GoesWithItsDiskAndItsFolder) {
    const TemporaryFolder folder;
    folder.write("A/album/mix.zembo", "mine");
    const std::string a = folder.host() / "A";
    const std::string b = folder.host() / "B";
    const PluggedDisks disks({{"stick", a}});
    const Project opened = Project::openedFrom(folder.path(u"A\\album\\mix.zembo"));
    // The stick moves from A to B, and another disk with an equal file takes its old place.
    // Neither the path nor the content can tell the two apart, only the disk.
    std::filesystem::rename(a, b);
    disks.plugIn({{"stick", b}, {"other", a}});
    folder.write("A/album/mix.zembo", "mine");
    const std::u16string today = folder.path(u"B\\album\\mix.zembo");
    EXPECT_EQ(Project::recoveredFrom(u"C:\\copy", opened.origin()).file(), today);
    Project project = opened;
    project.note(project.lookAtFile());
    EXPECT_EQ(project.file(), today);
    EXPECT_TRUE(!project.isChanged() && project.isIn(today) && !project.isIn(opened.file()));

    // stateAt() asks whether the disk is away before it compares versions; otherwise the equal
    // file under A would pass for the project's own.
    disks.plugIn({{"other", a}});
    EXPECT_EQ(opened.fileState(), away) << "the other disk only has a copy";
    EXPECT_EQ(opened.lookAtFile().file, opened.file());
    disks.plugIn({{"stick", b}});

    if (!project.knownFile().itself) GTEST_SKIP() << "this disk does not tell its files apart";
    std::filesystem::rename(folder.host() / "B/album", folder.host() / "B/renamed");
    project.note(project.lookAtFile());
    EXPECT_EQ(project.file(), folder.path(u"B\\renamed\\mix.zembo"));
    EXPECT_FALSE(project.isChanged());
}

TEST(Project, IsUnsavedAsLongAsItsFileDoesNotHoldIt) {
    const Project saved = Project::openedFrom(u"C:\\mix.zembo").keptIn(u"C:\\old");
    for (const auto loss : {lost, outdated}) {
        Project project = saved.savedTo(saved.file(), saved);
        // The state `away` is never stored, so the project keeps what was noted before: here that
        // all is well, further down that the file is lost.
        project.noteFileState(away);
        EXPECT_FALSE(project.isChanged()) << "its disk comes back with it";
        project.noteFileState(loss);
        EXPECT_TRUE(project.isChanged() && project.needsKeeping());
        project.noteFileState(away);
        EXPECT_TRUE(project.isChanged()) << "it was lost before";
        EXPECT_FALSE(project.savedTo(project.file(), project).isChanged());

        project = project.keptIn(u"C:\\copy");
        EXPECT_FALSE(project.needsKeeping());
        // With the file back nothing is unsaved, so noteFileState() also forgets the copy. A
        // second loss therefore needs a new one.
        project.noteFileState(asItWas);
        EXPECT_FALSE(project.isChanged()) << "somebody has put it back";
        EXPECT_EQ(project.keptCopy(), u"");
        project.noteFileState(loss);
        EXPECT_TRUE(project.needsKeeping()) << "that copy is gone";
    }
}

TEST(Project, TakesNoFolderForTheDiskThatWasMountedThere) {
    const TemporaryFolder folder;
    const SecondDisk nas(folder.host() / "nas");
    if (!nas.isAnother()) GTEST_SKIP() << "there is no second disk";
    folder.write("nas/mix.zembo", "mine");
    const Project opened = Project::openedFrom(folder.path(u"nas\\mix.zembo"));
    EXPECT_EQ(opened.fileState(), asItWas);
    for (const Project& project : {opened, Project::recoveredFrom(u"C:\\copy", opened.origin())}) {
        nas.unplug();
        EXPECT_EQ(project.fileState(), away);
        // The disk is gone, so this lands in the bare folder it was mounted on. Foreign content
        // there leaves the project `away`, but matching content wins, because stateAt() compares
        // versions before it acts on an unplugged folder.
        folder.write("nas/mix.zembo", "another's");
        EXPECT_EQ(project.fileState(), away) << "this is another's, in the empty mount point";
        folder.write("nas/mix.zembo", "mine");
        EXPECT_EQ(project.fileState(), asItWas) << "its disk has only moved";
        nas.plugIn();
        EXPECT_EQ(project.fileState(), asItWas);
    }
}

TEST(Project, WaitsForTheDiskThatALinkLeadsTo) {
    const TemporaryFolder folder;
    folder.write("usb/mix.zembo", "mine");
    const auto file = folder.host() / "usb/mix.zembo";
    std::filesystem::create_symlink(file, folder.host() / "link.zembo");
    const Project opened = Project::openedFrom(folder.path(u"link.zembo"));
    remove(file);
    // The table names the folder of the link's target as a mount point. The folder of the link
    // itself is still there, so `away` can only come from checking the target's path too.
    const std::string disks =
        folder.write("fstab", "/dev/sdx1 " + file.parent_path().native() + " ext4 defaults 0 0\n");
    for (const Project& project : {opened, Project::recoveredFrom(u"C:\\copy", opened.origin())}) {
        EXPECT_NE(project.fileState(), away) << "somebody has deleted it";
        // Lives for one round only, so that the next project is first asked without the table.
        const Fstab fstab(disks);
        EXPECT_EQ(project.fileState(), away);
    }
}

TEST(Project, KnowsItsFileBehindLinksAndLosesItToAnother) {
    const TemporaryFolder folder;
    folder.write("real/mix.zembo", "");
    std::filesystem::create_directory_symlink(folder.host() / "real", folder.host() / "linked");
    const Project project = Project::openedFrom(folder.path(u"real\\mix.zembo"));
    const Project same = Project::openedFrom(folder.path(u"linked\\mix.zembo"));
    EXPECT_TRUE(same.sharesFileWith(project));
    EXPECT_FALSE(Project().sharesFileWith(Project()));

    // Giving up the file also counts as a change, since the content is then in no file.
    const Project alone = project.withoutFile();
    EXPECT_EQ(alone.file(), u"");
    EXPECT_TRUE(alone.isChanged() && !alone.sharesFileWith(same));
}

}  // namespace
}  // namespace tovan::launcher
