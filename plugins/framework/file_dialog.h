#pragma once

#include <functional>
#include <vector>

#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// The launcher's dialogs that open and save files. It has words for what is empty. They give
/// nothing when they are cancelled, and throw when they cannot be shown.
struct FileDialog {
    /// Any number of files that exist, in a dialog that can be sized.
    static constexpr LONG kSeveralFiles = 0x00881A0C;

    std::vector<std::u16string> open(const PluginHost& host) const;
    std::u16string openOne(const PluginHost& host) const;
    /// Gives the file the type of the filter that the user has chosen, unless another was typed.
    /// Leaves the filter, the folder and the name at that choice, for whoever wants another name.
    std::u16string save(const PluginHost& host);

    std::u16string title;
    std::u16string button;
    /// "Images|*.iso;*.gi|All files|*.*|"
    std::u16string filter;
    /// Counted from 1; 0 leaves the choice to the launcher.
    LONG filterIndex = 0;
    std::u16string folder;
    std::u16string proposedName;
    /// OFN_ flags and BrowseForFileDialogType.
    LONG flags = 0;
    HWND parent;
    /// For a task that gets the launcher's object by a way of its own.
    ComPtr<IHubBrowseForPath> browser;
};

/// Repeats `ask` until it names a file that may be written; one that exists only with the user's
/// consent. Empty when they give up. `objection` says what speaks against a folder, if anything.
std::u16string askWhereToSave(
    const TaskHost& host, const std::function<std::u16string()>& ask,
    const std::function<std::u16string(std::u16string_view folder)>& objection = {});

}  // namespace tovan::plugin
