#pragma once

#include <map>

#include "launcher/dialogs/anchored_controls.h"
#include "launcher/dialogs/open_save/folder_view.h"
#include "launcher/dialogs/open_save/path_completer.h"
#include "launcher/dialogs/open_save/places_list.h"
#include "platform/dialogs/dialog.h"
#include "platform/drawing/brush.h"
#include "platform/window/background_question.h"

namespace tovan::launcher {

/// The window of a FileChooser. After IDOK, chosen() has one path at least.
class ChooserDlg final : public CDialogImpl {
  public:
    struct Look {
        std::u16string title;
        std::u16string okCaption;
        std::u16string proposedName;
        bool showsFileTypes = true;
        bool asksBeforeReplacing = false;
    };

    enum Control {
        kNameLabel = 10,
        kName,
        kTypeLabel,
        kType,
        kHidden,
        kPlaces,
        kUp,
        kLocation,
        kNewFolder,
        kFiles,
        kNote,
    };

    /// It begins in the chooser's folder.
    ChooserDlg(FileChooser& chooser, Look look);

    const std::vector<std::u16string>& chosen() const { return chosen_; }
    /// The disk has yet to tell what a typed name comes to.
    bool isDeciding() const { return decision_.running(); }

  private:
    /// What needs the controls.
    struct Parts {
        Parts(HWND dialog, const FileChooser& chooser);

        PlacesList places;
        FolderView files;
        PathCompleter location;
        PathCompleter name;
        AnchoredControls anchors;
    };

    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnSize();
    void OnGetMinMaxInfo(MINMAXINFO& limits);
    Answer OnCtlColorStatic(DC& dc, HWND control);
    bool PreTranslateKey(const MSG& key);

    void OnPlaceChanged(const NMLISTVIEW& change);
    void OnGetDispInfo(NMLVDISPINFO& cell) { parts_->files.describe(cell); }
    void OnColumnClick(const NMLISTVIEW& click);
    void OnItemChanged();
    void OnSelectionSettled();
    void OnDoubleClick(const NMLISTVIEW& click);
    void OnLocationChange();
    void OnNameChange();
    void OnTypeChange();
    void OnHidden();
    void OnUp();
    void OnNewFolder();
    void OnOK();

    void arrangeControls();
    /// `cameFrom` is the item to point to there.
    void enter(std::u16string folder, std::u16string cameFrom = {});
    /// Shows what the listed paths lead to, once their disk answers.
    void await(const std::string& disk, const std::vector<std::u16string>& paths);
    void forgetTypedFolder();
    bool enterSelectedFolder();
    void enterTypedLocation();
    void showRows();
    void updateOK();
    void carryOut(FileChooser::Decision decision);
    /// Until the disk has answered nothing can be confirmed. Whatever the user does meanwhile
    /// counts instead.
    template <class Question, class Done>
    void askDisk(Question question, Done done);
    bool mayReplace(std::u16string_view path);
    void complain(int textId, std::u16string_view path);

    FileChooser& chooser_;
    Look look_;
    std::vector<std::u16string> chosen_;
    Brush paper_;
    /// A selection changes row by row; it is looked at once.
    bool selectionChanging_ = false;
    /// The name field repeats the selection, and goes with it.
    bool nameIsSelection_ = false;
    std::optional<Parts> parts_;
    std::optional<MessageFilter> keys_;
    BackgroundQuestion reader_;
    /// Each disk that has kept silent when the folder was read.
    std::map<std::string, BackgroundQuestion> awaited_;
    BackgroundQuestion decision_;
};

}  // namespace tovan::launcher
