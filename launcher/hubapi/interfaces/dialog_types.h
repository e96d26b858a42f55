#pragma once

#include "platform/base/flags.h"

/// Switches and answers of the launcher's dialogs.
namespace tovan {

enum PromptMediaResult : LONG {
    PMR_Retry = 1,
    PMR_Cancel = 2,
};

enum ReturnType : LONG {
    RT_Ok = 0,
    RT_Yes = 1,
    RT_No = 2,
    RT_Cancel = 3,
    RT_YesToAll = 4,
};

enum FileDialogType : LONG {
    FDT_OkOnly = 1,
    FDT_ShowExplain = 2,
    FDT_ShowReason = 4,
};
template <>
inline constexpr bool isFlags<FileDialogType> = true;

/// They share a word with the OFN_ flags of the open dialog.
enum BrowseForFileDialogType : LONG {
    BFFDT_HIDECOMBO = static_cast<LONG>(0x80000000),
    BFFDT_ALLOWFOLDERSELECT = 0x40000000,
    BFFDT_DISABLEADD = 0x20000000,
    BFFDT_ALLOWSHORTCUTNAV = 0x4000000,
};
template <>
inline constexpr bool isFlags<BrowseForFileDialogType> = true;

enum AskDlgType : LONG {
    ADT_ShowDontAsk = 1,
    ADT_OkOnly = 2,
    ADT_YesNo = 4,
};
template <>
inline constexpr bool isFlags<AskDlgType> = true;

enum AskDlgResult : LONG {
    ADR_Yes = 1,
    ADR_No = 2,
    ADR_Ok = 3,
};

}  // namespace tovan
