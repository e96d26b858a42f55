#pragma once

#include "launcher/file_view/folder_browser.h"
#include "platform/window/message_window.h"

namespace tovan::launcher::file_view {

/// Asks the user what becomes of a name that is taken.
ReplaceResultType OnReplace(const TaskLink& task, const Entry& existing, std::u16string_view source,
                            bool several);

/// All by which the user changes a project. Folders come by value: the list changes meanwhile.
class FileCommands {
  public:
    FileCommands(HWND view, FileContainer& files, FolderBrowser& browser, const TaskLink& task)
        : view_(view), files_(files), browser_(browser), list_(browser.list()), task_(task) {}

    /// The folder of that row, else the one that is shown.
    std::u16string GetTargetFolder(int row) const;

    void NewFolder(std::u16string folder);
    void BeginRename() { list_.editLabel(list_.chosenRow()); }
    /// False when the old name stays.
    bool OnEndLabelEdit(const NMLVLABELEDIT& edit);
    void DeleteSelected();

    void BrowseAndAddFiles(std::u16string folder);
    void BrowseAndAddFolder(std::u16string folder);
    void PasteFiles(std::u16string folder);
    void DropFiles(const std::vector<std::u16string>& paths, POINT screen);

    /// Where the dialogs for adding begin.
    std::u16string browsePath;

  private:
    std::u16string freeFolderName(std::u16string_view folder) const;
    /// A name that was refused is there to be mended, unless its user has gone elsewhere.
    void typeAgain(const std::u16string& mediaPath, const std::u16string& name);
    bool ValidateNewName(const Entry& entry, std::u16string_view name) const;
    /// The name of one that the project has refused to give up, if there is any.
    std::optional<std::u16string> removeSelected();
    void add(std::u16string_view folder, const std::vector<std::u16string>& paths);
    const std::u16string& startFolder();
    void tell(int text, std::u16string_view name = {}) const;

    const HWND view_;
    FileContainer& files_;
    FolderBrowser& browser_;
    EntryList& list_;
    const TaskLink& task_;
    /// What was typed last and is no name. Who leaves it so hears of it no second time.
    std::u16string refused_;
    MessageWindow later_;
};

/// Empty when the clipboard holds none.
std::vector<std::u16string> filesOnClipboard();

}  // namespace tovan::launcher::file_view
