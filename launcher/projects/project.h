#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "launcher/projects/content_version.h"
#include "platform/system/known_file.h"

namespace tovan::launcher {

/// What the launcher knows of a task's project: where it is, and whether that file has all of its
/// content. Title bar, questions and recovery ask here, and nobody else keeps a "modified".
///
/// Each change is a new revision of the content, and saved is the revision that was written, as
/// long as its file still holds it. So a change stays one until it is saved, or until another
/// project takes the place of this one.
///
/// Its file is that very file, wherever its disk is mounted and whatever its folder is called by
/// now. lookAtFile() finds it, and nobody else decides where it is.
class Project {
  public:
    /// A new one, as yet without a file.
    Project() = default;
    /// `data` is where its plug-in reads it, if that is not the file itself.
    static Project openedFrom(std::u16string_view file, std::u16string_view data = {});
    /// One that a session has left in `keptCopy`, with what its origin() was. It is not saved,
    /// whatever its plug-in makes of what it has just loaded.
    static Project recoveredFrom(std::u16string_view keptCopy, std::u16string_view origin);

    /// Where that was last. Empty as long as it was never saved.
    const std::u16string& file() const { return file_; }
    /// The same without links, and by what its disk knows it.
    const KnownFile& knownFile() const { return known_; }
    /// Whether both are in one file, whatever links and spellings lead there.
    bool sharesFileWith(const Project& other) const;
    bool isIn(std::u16string_view file) const;
    /// Whether any of it is in no file.
    bool isChanged() const { return revision_ != written_ || hasLostItsFile(); }
    /// What has become of its file since it was read or saved.
    enum class FileState {
        /// Whatever its time says.
        asItWas,
        /// Somebody else has written or damaged it.
        outdated,
        /// Somebody has deleted, renamed or moved it.
        lost,
        /// Its disk is, and may come back with it. In its place there may be a folder of another
        /// disk, and even a file of that name.
        away,
    };
    struct FileNews {
        FileState state = FileState::asItWas;
        /// Where it is today.
        std::u16string file{};
        KnownFile known{};
    };
    /// Asks the disk. Whoever writes to the file without a question asks here first, and takes it
    /// where it is. Somebody may have `found` it at a path of which nobody knows here.
    FileNews lookAtFile(std::u16string_view found = {}) const;
    FileState fileState() const { return lookAtFile().state; }
    /// What was last noted.
    FileState knownFileState() const { return fileState_; }
    /// Nobody knows more of a file whose disk is away than before.
    void noteFileState(FileState state);
    void note(const FileNews& news);
    bool hasLostItsFile() const { return fileState_ != FileState::asItWas; }
    /// Its file and what that held, for recoveredFrom().
    std::u16string origin() const;
    /// Holds the work over the end of a session or a crash, until it is saved or given up. Empty if
    /// nothing does.
    const std::u16string& keptCopy() const { return keptCopy_; }
    /// Whether it comes from such a copy, and its user has not decided about it since.
    bool isRecovered() const { return isRecovered_; }
    /// Whether nothing would be left of its last changes if the session ended now.
    bool needsKeeping() const { return isChanged() && kept_ != revision_; }

    /// The content, wherever it is saved.
    bool hasSameContent(const Project& earlier) const { return revision_ == earlier.revision_; }
    void change() { revision_ = ++lastRevision_; }
    /// What a plug-in says of its content. Only a new project can be as it was: nobody could save
    /// one that has been emptied again.
    void setModified(bool modified);

    /// `writer` is this project from before it was written; what has changed since is not saved.
    /// `data` is where its plug-in has written it, if that is not the file itself.
    Project savedTo(std::u16string_view file, const Project& writer,
                    std::u16string_view data = {}) const;
    /// The same while its disk has stopped answering: the file may have that or what it had.
    Project perhapsSavedWith(std::u16string_view data) const;
    /// The copy lacks some of it unless it `isWhole`.
    Project keptIn(std::u16string_view copy, bool isWhole = true) const;
    /// Its file has become another project's.
    Project withoutFile() const;

  private:
    using Revision = unsigned;
    static inline Revision lastRevision_ = 0;

    void forgetKeptCopy();
    FileState stateAt(const std::u16string& file, const KnownFile& known) const;

    std::u16string file_;
    KnownFile known_;
    /// What the file held that this project comes from. Nothing if the disk did not tell.
    std::optional<ContentVersion> version_;
    /// What a save may have put there that was given up.
    std::optional<ContentVersion> perhaps_;
    /// Never `away`.
    FileState fileState_ = FileState::asItWas;
    std::u16string keptCopy_;
    bool isRecovered_ = false;
    /// No two projects that have changed have the same.
    Revision revision_ = 0;
    Revision written_ = 0;
    std::optional<Revision> kept_;
};

}  // namespace tovan::launcher
