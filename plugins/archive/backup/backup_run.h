#pragma once

#include "plugins/archive/backup/empty_search.h"
#include "plugins/archive/backup/news.h"
#include "plugins/archive/backup/used_folders.h"
#include "plugins/archive/recorder/data_disc_recorder.h"
#include "plugins/framework/disk_question.h"

namespace tovan::ferrow {

inline constexpr std::u16string_view kBackupHelp = u"Ferrow.chm::/kt_ferrow_intro.html";

/// One backup, from its first look at the disks to its end. All that it shows is its own: its files
/// that are left out, its questions and its result.
class BackupRun {
  public:
    struct Hooks {
        std::function<void(bool running)> setRunState;
        /// discKB() is another one.
        std::function<void()> measured;
        /// How it has ended, before the panes show it to whoever is there. One that was stopped has
        /// nothing to tell.
        std::function<plugin::Reports(const BackupNews::Page&)> told;
        /// Once, last of all. The run can be destroyed as soon as the caller has returned.
        std::function<void()> ended;
        /// A line about the backups that wait for a file or folder.
        std::function<std::u16string(const std::u16string& place)> whoWaitsFor;
    };
    using Place = plugin::TaskPanes::Place;

    enum class Outcome {
        /// By its user or the end of the program.
        stopped,
        /// It is there, perhaps without some files.
        made,
        failed,
    };

    /// Nobody is there to answer or to read. One that runs every few minutes tells of its end when
    /// the user has asked for it.
    static bool isUnattended(const BackupSchedule& job, BackupAgenda::Asker asker);

    /// `job` by hand has the id kManualRun.
    BackupRun(const plugin::TaskHost& host, BackupSchedule job, bool isUnattended, Place place,
              Hooks hooks);

    void begin();
    /// While it goes on.
    void moveTo(Place place) { host_.panes().moveTo(place); }
    /// Its user has asked for it after all.
    void attend();
    /// There is no use for it any more.
    void stop();

    const BackupSchedule& job() const { return job_; }
    bool isUnattended() const { return isUnattended_; }
    bool isInFront() const { return host_.panes().isInFront(); }
    bool isRunning() const { return recorder_.isRunning(); }
    const plugin::TaskPanes::Step& step() const { return host_.panes().step(); }
    /// Once it has ended.
    Outcome outcome() const { return outcome_; }
    /// The one without whose disk it could not be made, if that has ended the run; else empty. As
    /// job() has it.
    const std::u16string& awaitedFolder() const { return awaitedFolder_; }
    /// The file or folder whose disk did not answer, if that has ended the run.
    const std::u16string& silentPlace() const { return silentPlace_; }
    /// It has saved none, and nothing has gone wrong.
    bool isWithoutFiles() const { return isWithoutFiles_; }
    /// What its disc gets, or the last one of a set; 0 as long as nobody knows.
    LONG discKB() const { return discKB_; }
    const DataDiscRecorder& recorder() const { return recorder_; }
    /// The names of the categories in which it found files.
    std::u16string ListCheckedCategoryNames() const;

  private:
    /// Asks the disks first. The run ends when `next` fails or the user gives up, and an unattended
    /// one when a disk does not answer: others wait for their turn.
    template <class Question, class Next>
    void goOnAfter(Question question, Next next);
    void failForSilentDisk();
    /// What the disks tell before it begins.
    struct Findings {
        UsedFolders::Findings ends;
        /// Earlier backups that are still there.
        std::vector<std::u16string> images;
    };
    HRESULT run(Findings found);
    /// Its files may come among those of others.
    HRESULT joinOthers();
    /// An answer holds for the disks about which its user was asked. If they have connected others
    /// meanwhile, the run begins anew.
    template <class Next>
    HRESULT goOnWithAnswers(int waitsBefore, Next next);
    /// Finds the files that are to be saved, and goes on to record them.
    HRESULT look();
    /// Does so once more if what was found may have changed since; then true.
    bool looksAgain();
    bool isOutdated() const;
    /// Nobody is asked twice whether to go on without some kinds, nor once there are copies.
    bool acceptsKinds();
    HRESULT endWithoutFiles();
    EmptySearch emptySearch() const;
    void reportNothingChanged(const std::vector<std::u16string>& absentKinds);
    // These tell what is wrong, which ends the run, when they answer false.
    bool checkEnds(const BackupFolders& ends);
    bool checkSource(const FolderFacts& facts);
    bool checkDestination(const FolderFacts& facts);
    bool mayJoinOthers();
    /// Nothing but its disk makes a folder come back by itself.
    bool lacks(const std::u16string& folder, int why, const FolderFacts& facts = {});
    void awaitDiskOf(const std::u16string& folder);
    /// One end cannot be used: its disk may have been unplugged while it was waking up or searched.
    void blameDisks(HRESULT otherwise);
    HRESULT StartScan();
    /// At the destination. Others may be at work there.
    bool takeTurn();
    HRESULT RecordBackup(const CopyTarget& target);
    HRESULT RecordToDisc();
    HRESULT copyToFolder(const CopyTarget& target);
    /// Where its folders were so far, or may be this time.
    BackupEnds formerEnds() const;
    /// From here on there may be copies.
    void noteCopies();
    /// Something is saved.
    void noteAgreed() const;
    /// In the place of its own.
    bool isOnAgreedDisk() const;
    void OnSaveToPathEnd(bool success);
    /// On a copy that is complete.
    std::u16string remark() const;
    plugin::Reports tell(const BackupNews::Page& page);

    BackupSchedule job_;
    /// What it copies, with both folders where their disks are mounted now.
    BackupRecord today_;
    bool isUnattended_;
    const plugin::TaskHost host_;
    const UsedFolders folders_;
    const Hooks hooks_;
    bool isStopped_ = false;
    Outcome outcome_ = Outcome::stopped;
    std::u16string awaitedFolder_;
    std::u16string silentPlace_;
    bool isWithoutFiles_ = false;
    LONG discKB_ = 0;
    /// What the disks have told before it began, with what its user has agreed to.
    UsedFolders::Findings ends_;
    /// The last one at the files.
    struct Look {
        /// Those of the host before it.
        int waits = 0;
        DWORD endedAt = 0;
        /// Only because the one before was long ago.
        bool isForItsAge = false;
        /// The kinds of which there were files.
        std::vector<std::u16string> kinds{};
    };
    std::optional<Look> look_;
    bool hasCopies_ = false;
    bool hasTurn_ = false;
    bool hasDrive_ = false;
    /// That of a copy to a folder, once it has begun.
    FolderFacts destination_;
    std::shared_ptr<const CopyOwners> owners_;
    DataDiscRecorder recorder_;
    plugin::DiskQuestion disks_;
};

}  // namespace tovan::ferrow
