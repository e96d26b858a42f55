#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "launcher/hubapi/interfaces/dialog_types.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

/// Flags of the open and save dialogs. They share their word with BrowseForFileDialogType.
enum OpenFileFlags : DWORD {
    OFN_OVERWRITEPROMPT = 0x2,
    OFN_HIDEREADONLY = 0x4,
    OFN_ALLOWMULTISELECT = 0x200,
    OFN_PATHMUSTEXIST = 0x800,
    OFN_FILEMUSTEXIST = 0x1000,
    OFN_EXPLORER = 0x80000,
};
inline constexpr DWORD kUsualFileFlags =
    OFN_EXPLORER | OFN_FILEMUSTEXIST | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY;

/// How the launcher and its plug-ins ask for files and folders. A filter reads
/// "Music|*.mp3;*.flac|All files|*.*|"; empty captions and titles are the usual ones, and without a
/// folder the dialog begins where it was last. When the answer is false, nothing was chosen.
class OpenSaveDialog {
  public:
    /// What the Save dialog proposes.
    void SetFileName(std::u16string_view name) { fileName_ = name; }
    /// The Save dialog begins where a disk answers. Else it waits for that of the proposed file,
    /// which may only have to wake up.
    void avoidSilentDisks() { mayBeSilent_ = false; }
    /// Counts from 1. A confirmed Save dialog changes it.
    void SetFilterIndex(int index) { filterIndex_ = index; }
    int filterIndex() const { return filterIndex_; }

    bool GetOpenFileNames(std::u16string_view okCaption, std::u16string_view title,
                          std::u16string_view filter, std::u16string_view initialFolder, HWND owner,
                          DWORD flags, std::vector<std::u16string>& paths);
    /// Asks before a file is replaced only with OFN_OVERWRITEPROMPT.
    bool GetSaveFileName(std::u16string_view okCaption, std::u16string_view title,
                         std::u16string_view filter, std::u16string& initialFolder, HWND owner,
                         DWORD flags, std::u16string& path);
    bool BrowseForFolder(HWND owner, std::u16string_view title, std::u16string& folder);

  private:
    std::u16string fileName_;
    int filterIndex_ = 0;
    bool mayBeSilent_ = true;
};

}  // namespace tovan::launcher
