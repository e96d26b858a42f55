#pragma once

#include <vector>

#include "plugins/framework/file_account.h"
#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// The launcher's dialog that lists files and asks about them. It has words for what is empty.
struct FileListDialog {
    struct File {
        std::u16string path;
        std::u16string reason;
    };

    std::u16string title;
    /// In its place where there is only one file.
    std::u16string titleOfOne{};
    std::u16string okText;
    FileDialogType flags{};
    /// Comes back with CT_Explain.
    LONG explainCode = 0;

    /// RT_No when it cannot be shown.
    ReturnType show(const TaskHost& host, const std::vector<File>& files) const;
    ReturnType show(const TaskHost& host, const FileAccount::Files& files) const;
};

}  // namespace tovan::plugin
