#pragma once

#include <functional>
#include <map>
#include <set>

#include "plugins/archive/backup/destination.h"
#include "plugins/archive/backup/known_sources.h"
#include "plugins/archive/backup/schedules/schedules.h"

namespace tovan::ferrow {

/// What backups use: whose copies a destination holds or is going to, and which disc images they
/// have made. It is kept in the user's settings.
class UsedFolders {
  public:
    using Pairs = std::multimap<std::u16string, std::u16string>;

    /// Another schedule, with its destination where that is today.
    struct Planned {
        LONG id = kNoSchedule;
        /// In Findings with the path by which the destination knows it.
        BackupEnd source;
        std::u16string destination;
    };
    /// What the disks tell before a backup is started or saved by the user.
    struct Findings : BackupFolders {
        /// Its source, with the path by which the destination knows its copies: no other source of
        /// theirs has that, though disks of one name get the same path.
        BackupEnd copiedAs;
        /// Whose copies it would meet at the destination; empty for nobody else's.
        std::u16string otherSource;
        /// Among them those of what its own folder held before, which now has other files.
        bool isRefilled = false;
        /// All others that have copies there, also when its user knows. A former place of this one
        /// is none of them.
        std::vector<std::u16string> otherSources;
        /// Those of all others that were at its path on another disk.
        std::set<std::u16string> namesakes;
        /// The schedules of other sources that go there, whether or not they have been made.
        std::vector<Planned> otherSchedules;
        /// The kinds that have folders there, with their names.
        FileKinds kinds;
        /// Those that are going to share the destination, as its user has just agreed.
        std::vector<BackupEnd> sharing;
    };
    /// For background work, so it has all by value.
    class Question {
      public:
        /// `today` is its record with the folders where they are now.
        Question(const plugin::TaskHost& host, const BackupSchedule& backup, BackupRecord today);
        Findings operator()() const;
        /// For who cannot wait: what is known of a disk that sleeps has to do.
        Findings askAwake() const;

      private:
        /// Those folders for which something holds.
        using Among =
            std::set<std::u16string>(const std::set<std::u16string>& folders,
                                     const std::function<bool(const std::u16string&)>& holds);
        Findings find(BackupFolders ends, Among& among) const;
        BackupEnd sourceNow(const FolderFacts& facts) const;
        std::vector<Planned> othersGoingTo(const FolderFacts& destination, const BackupEnd& source,
                                           Among& among) const;
        /// Those that have gone because the one of this backup was moved or renamed.
        std::set<std::u16string> formerAmong(const std::vector<BackupEnd>& sources,
                                             const CopyOwners& copies, Among& among) const;

        BackupRecord record_;
        BackupEnds ends_;
        std::vector<Planned> schedules_;
        Pairs sources_;
        Pairs kinds_;
    };

    explicit UsedFolders(const plugin::TaskHost& host) : host_(host) {}

    // Each save and each run asks its user about what is not as it used to be. What they agree to
    // holds for that save or run, and is remembered by noteDisks() and noteSharing() once it has
    // come to something.

    /// Whether other disks will do that are in the place of its own; a destination that they lack
    /// is made there. Answers with the folder whose own disk its user would rather have, or
    /// nothing.
    std::u16string askForOwnDisk(const BackupRecord& record, BackupFolders& ends) const;
    /// Whether its files may come among those of others, in its destination of today.
    bool confirmSharing(const BackupSchedule& backup, std::u16string_view destination,
                        Findings& found) const;
    /// Why nobody but its user may have them share it.
    std::u16string objectionToSharing(const BackupRecord& record, const Findings& found) const;
    void noteSharing(const Findings& found) const;
    /// Whether they would, though a schedule was saved: its disk may have slept then.
    static bool meetsOthers(const BackupSchedule& backup, const Findings& found);
    /// Its folders, with the disks on which they were so far. Each schedule has its own: what is
    /// agreed to for one holds for no other. A source replaces what the last one has left, so it is
    /// on one disk, while several may take turns as the destination.
    BackupEnds endsOf(const BackupSchedule& backup) const;
    /// Its record, with the folders where they are now.
    BackupRecord today(const BackupSchedule& backup) const;
    /// Remembers those on which they are now.
    void noteDisks(const BackupSchedule& backup, const BackupFolders& ends) const;
    /// The disk of its destination has only a part of the copy until that is complete.
    void noteUnfinished(const BackupSchedule& backup, const DiskPlace& destination,
                        bool isUnfinished) const;
    /// Whether that holds for another disk that takes turns with this one.
    bool isUnfinishedElsewhere(const BackupSchedule& backup, const DiskPlace& destination) const;
    /// What nobody has chosen anew is still on the disks of the backup that it was taken from.
    void takeOverDisks(const BackupSchedule& from, const BackupSchedule& to) const;
    /// For a new schedule, whose id may have been another one's before.
    void forgetDisks(LONG schedule) const;
    /// Remembers whose copies the destination holds or is going to, and in which folders.
    void noteCopies(const BackupEnd& source, const FolderFacts& destination,
                    const FileKinds& kinds) const;

    /// Images of backups. One that held them would hold all that were ever made.
    std::vector<std::u16string> images() const;
    void noteImage(const std::u16string& path) const;
    /// Those that are still there, under their names.
    void keepImages(const std::vector<std::u16string>& images) const;

  private:
    /// As its user knows that other source.
    std::u16string nameOf(const std::u16string& other, const Findings& found) const;
    void noteSource(const BackupEnd& source, const FolderFacts& destination) const;
    bool confirmDisk(const std::u16string& folder, FolderFacts& facts) const;

    const plugin::TaskHost& host_;
};

}  // namespace tovan::ferrow
