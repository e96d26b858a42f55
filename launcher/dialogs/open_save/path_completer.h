#pragma once

#include "launcher/dialogs/open_save/file_chooser.h"
#include "platform/controls/edit.h"
#include "platform/window/background_question.h"

namespace tovan::launcher {

/// What all wanted items that begin like this go on with, and a slash behind a single folder.
std::u16string completionOf(std::u16string_view beginning, const FolderListing& listing,
                            const std::function<bool(const FolderItem&)>& wanted);

/// Completes the path in a text field while it is typed. The proposal is selected, so the next key
/// replaces it.
class PathCompleter {
  public:
    enum class Offer {
        whatSuits,
        folders,
        /// For the name of a new file, which must not turn into that of an old one by itself.
        foldersInPaths,
    };

    PathCompleter(HWND field, const FileChooser& chooser, Offer offer)
        : field_(field), chooser_(chooser), offer_(offer) {}

    /// Puts a text there that is not typed.
    void show(std::u16string_view text);
    /// For EN_CHANGE. False when it was not the user who changed the text.
    bool textChanged();
    /// False when there is no proposal.
    bool acceptProposal();

  private:
    void propose();

    Edit field_;
    const FileChooser& chooser_;
    const Offer offer_;
    bool showing_ = false;
    /// The text without the proposal.
    std::u16string typed_;
    /// Somebody who deletes wants no proposal.
    bool typingOn_ = false;
    std::u16string listedFolder_;
    FolderListing listing_;
    BackgroundQuestion reader_;
};

}  // namespace tovan::launcher
