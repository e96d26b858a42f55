#pragma once

#include "platform/controls/list_view.h"
#include "platform/controls/tool_tip.h"
#include "platform/window/background_question.h"
#include "plugins/archive/backup/go_choices.h"
#include "plugins/archive/backup/used_folders.h"

namespace tovan::ferrow {

/// The controls in which a backup is chosen, with the launcher's destination box and the repeat of
/// the schedule panel.
class BackupForm {
  public:
    /// `folderMissing` has it look again, since nobody tells when one comes back.
    /// `findFolders` tells where those of the backup that it shows are now, and `nextAction` what
    /// the launcher's button does with that.
    using FindFolders =
        std::function<BackupRecord(const BackupRecord& record, const ChosenPlaces& chosen)>;
    BackupForm(const plugin::TaskHost& host, std::function<void()> folderMissing,
               FindFolders findFolders, std::function<GoAction()> nextAction);
    ~BackupForm();

    static BackupRecord defaults();
    /// With the folders as they were chosen, wherever they are now.
    BackupRecord BuildRecord() const;
    /// Of today, but for the user's own kinds of files, which are those that it shows.
    BackupTerms terms() const;
    /// As it is chosen in the schedule panel, open or not.
    Repeat repeat() const;
    /// Without own kinds, those of the options are offered.
    void ApplyRecord(const BackupRecord& record, Repeat repeat, const ChosenPlaces& chosen,
                     const FileKind* ownKind = nullptr);
    /// Its user may choose the very path that a folder has, and mean another disk.
    ChosenPlaces chosen() const;
    /// A schedule has them now.
    void handOverFolders() {
        source_.place.reset();
        destination_.place.reset();
    }
    /// One of schedule_messages.h.
    LRESULT tellPanel(UINT message, LPARAM argument = 0) const;

    void BrowseSource();
    void browseDestination();
    /// Shows where the folders are now, and has the status say whether they are there.
    void lookAtFolders();
    /// Says what the launcher's button will do, or what it lacks.
    void showStatus() const;
    /// Shows its user what they have to choose first; false when there is nothing.
    bool asksForMore() const;
    /// After its width has changed.
    void fit() const;

    /// Else the list of kinds appears.
    void takeAllFiles(bool all) const;
    /// The options have been changed, and with them perhaps the user's own kinds of files.
    void followOptions();
    /// A click on a kind's name checks it, as one on its box does.
    void clickKind(POINT inList) const;
    /// Kinds are checked, never selected. Who clears the box of their own is offered those of
    /// the options.
    void followKinds(const NMLISTVIEW& change);

  private:
    struct Folder {
        /// By somebody who goes by what the form shows.
        void choose(std::u16string path);

        std::u16string chosen;
        /// What the form shows, and what a backup would use.
        std::u16string today;
        /// As in ChosenPlaces.
        std::optional<DiskPlace> place{};
    };

    void FillFileTypeList() const;
    void addRow(const FileKind& kind) const;
    void fillRow(int row, const FileKind& kind) const;
    /// There is a row for them only while the user has any. It stays checked.
    void showOwnKind(const FileKind& kind);
    void fitKinds() const;
    void placeTips() const;
    FileKind kindOfRow(int row) const;
    std::u16string describeRow(int row) const;
    FileTypes checkedTypes() const;
    void followDisks();
    /// What is known of a folder. Its disk tells in the background.
    struct Look {
        std::u16string folder;
        FolderState state = FolderState::there;
        BackgroundQuestion question;
    };
    void lookAt(const std::u16string& folder, Look& look);
    void showDestination();
    /// False while no kind of file is chosen.
    bool takesFiles() const;
    std::u16string plan() const;
    /// Beside the kinds, until one is chosen.
    void askForFileTypes() const;

    const plugin::TaskHost& host_;
    const std::function<void()> folderMissing_;
    const FindFolders findFolders_;
    const std::function<GoAction()> nextAction_;
    const ListView list_;
    const ToolTip tips_;
    Folder source_;
    /// The one that the launcher's box lists, also while a recorder is chosen there.
    Folder destination_;
    /// What the launcher's box had when it was looked at last, whatever that is.
    std::u16string shown_;
    Look sourceLook_;
    /// Of what the launcher's box has, if that is a folder.
    Look destinationLook_;
    /// What the options hold, and what is shown: a schedule may have others.
    FileKind optionKind_;
    FileKind ownKind_;
};

}  // namespace tovan::ferrow
