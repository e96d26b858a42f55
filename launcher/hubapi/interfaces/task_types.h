/*
 * Defines the numbers that pass between the launcher and a plug-in's task: commands and
 * notifications to act on, flags for the panes, and ids and styles for the task's properties. Some
 * enums are alternatives and some are bit masks, which the isFlags marks tell apart. Plug-ins are
 * built separately and carry these values compiled in, so an existing number must keep its
 * meaning.
 */
#pragma once

#include "platform/base/flags.h"

/// The numbers that the launcher and the task of a plug-in exchange.
namespace tovan {

// --- Commands and notifications ---

enum XMLMapType : LONG {
    XMT_Cmd = 0,
    XMT_ToolTip = 1,
    XMT_String = 2,
};

// The enums are unscoped and share one namespace, so no name here may recur in another enum.
// CursorType uses the same prefix: CT_Normal and CT_Go are both 1, and only the type of the
// parameter tells them apart.
enum CmdType : LONG {
    CT_Go = 1,
    CT_Complete_Done = 2,
    CT_Complete_MakeAnother = 3,
    CT_Complete_DiscLabel = 4,
    CT_Error_Cancel = 5,
    CT_Error_Retry = 6,
    CT_Error_Explain = 7,
    CT_Error_OK = 8,
    CT_New = 9,
    CT_Help = 10,
    CT_Tutorial = 11,
    CT_Complete_Save = 12,
    CT_Back = 13,
    CT_Forward = 14,
    CT_OpenAddFiles = 15,
    CT_SetInitialFocus = 16,
    CT_Play = 17,
    CT_PlayNext = 18,
    CT_PlayPrevious = 19,
    CT_Home = 20,
    /// The file has played to its end.
    CT_PlayNextEOM = 21,
    CT_PlayStopped = 22,
    CT_Explain = 23,
    /// Comes with the id of the schedule.
    CT_Scheduled_Task = 24,
    CT_LoadProject = 25,
    CT_SaveProject = 26,
};

// A new value must also avoid 13, which kReportsWanted in reports.h takes from this same type.
enum TaskNotifyType : LONG {
    TNT_Activate = 1,
    TNT_Deactivate = 2,
    TNT_LoadTask = 3,
    TNT_UnloadTask = 4,
    TNT_PostActivateTask = 5,
    /// The result arrives as 1; 0 refuses.
    TNT_QueryClose = 6,
    TNT_MiniModeActivate = 7,
    TNT_MiniModeDeactivate = 8,
    TNT_OptionsOpened = 9,
    /// Comes with a truth value: whether with OK.
    TNT_OptionsClosed = 10,
    /// The result arrives as 1; 0 refuses.
    TNT_CanSaveTasks = 11,
};

enum PluginCmdType : LONG {
    PCT_ExecuteCommandTask = 1,
    PCT_LoadProjectFile = 2,
};

enum UIChangeNotifyType : LONG {
    UICNT_DestSelChanged = 1,
};

enum TaskCmdType : LONG {
    TCT_New = 1,
};

// --- Panes ---

enum ErrorFlagType : LONG {
    EFT_ShowCancel = 1,
    EFT_ShowRetry = 2,
    EFT_ShowExplain = 4,
    EFT_ShowRetryAsOK = 8,
    EFT_ShowCancelAsOK = 0x10,
    // The bit 0x20 has no name here, hence the step from 0x10.
    EFT_ShowAdvanced = 0x40,
};
template <>
inline constexpr bool isFlags<ErrorFlagType> = true;

// CFT_ShowDone is 0, so it cannot be tested with `&` and adds nothing to a combination. Offering
// another copy and saving is 1 + 4 = 5.
enum CompleteFlagType : LONG {
    CFT_ShowDone = 0,
    CFT_ShowMakeAnother = 1,
    CFT_ShowDiscLabeler = 2,
    CFT_ShowSave = 4,
};
template <>
inline constexpr bool isFlags<CompleteFlagType> = true;

enum ProgressScreenFlagType : LONG {
    PSFT_Default = 0,
    PSFT_DisableCancel = 1,
    PSFT_HideProgressPane = 2,
    PSFT_DontShowCancelPrompt = 4,
    PSFT_DontShowStatusText = 8,
};
template <>
inline constexpr bool isFlags<ProgressScreenFlagType> = true;

// Alternatives, since one pane is up at a time. The values 1 to 3 have their interfaces in
// IHubErrorPane, IHubProgressPane and IHubCompletePane.
enum DialogType : LONG {
    DLG_None = 0,
    DLG_Progress = 1,
    DLG_Complete = 2,
    DLG_Error = 3,
    DLG_Web = 4,
};

enum CursorType : LONG {
    CT_Busy = 0,
    CT_Normal = 1,
};

// --- Properties and styles ---

enum TaskUIPropertyLongType : LONG {
    TPLT_UsedKB = 1,
    TPLT_UsedTime = 2,
    TPLT_Cursor = 3,
    TPLT_SpanCountCD = 4,
    TPLT_SpanCountDVD = 5,
    TPLT_SpanCountDVD9 = 6,
    TPLT_BitbudgetStyle = 7,
    TPLT_DialogShowing = 8,
    TPLT_DestSelStyle = 9,
    TPLT_CustomBitbudgetIcon = 10,
    TPLT_CustomBitbudgetPercent = 11,
    TPLT_SpanCountBD = 12,
    TPLT_SpanCountHD = 13,
};

// String ids begin at 1000, truth values at 2000 and variants at 3000, while the LONG ids stay
// below 1000. The ranges do not overlap, so a bare number still shows which kind of value it
// belongs to.
enum TaskUIPropertyStringType : LONG {
    TPST_ActionStatus = 1000,
    TPST_ActionTitle = 1001,
    TPST_CustomBitbudgetText = 1002,
    TPST_CustomBitbudgetTitle = 1003,
    TPST_CurrentPath = 1004,
    TPST_FixedPath = 1005,
    TPST_MiniFileDropAreaText = 1006,
    TPST_DeviceExcludes = 1007,
    TPST_NavigateToURL = 1008,
    TPST_TaskFile = 1009,
};

enum TaskUIPropertyBoolType : LONG {
    TPBT_ShowActionBtn = 2000,
    TPBT_EnableActionBtn = 2001,
    TPBT_ShowHelpBtn = 2002,
    TPBT_ShowMiniOpenFile = 2003,
    TPBT_ShowTutorialBtn = 2004,
    TPBT_FlashTask = 2005,
    TPBT_Running = 2006,
    TPBT_EnableSaveMenu = 2007,
    TPBT_Modified = 2008,
    TPBT_LockTaskUI = 2009,
};

enum TaskUIPropertyVariantType : LONG {
    TPVT_NonYet = 3000,
};

/// What the destination selector offers.
enum DestSelStyleType : LONG {
    DSST_NoneSet = 0,
    DSST_Optical = 1,
    DSST_Browse = 2,
    DSST_DVDOnly = 4,
    DSST_RecordOnly = 8,
    DSST_ShowHDDPaths = 0x10,
    DSST_Hide = 0x20,
    DSST_Disable = 0x40,
};
template <>
inline constexpr bool isFlags<DestSelStyleType> = true;

// Passed to IHubControlArea::Add. A control that is visible at once and goes to the front is 1 + 2
// = 3.
enum ControlAreaStyleType : LONG {
    CAST_None = 0,
    CAST_Visible = 1,
    CAST_AddToFront = 2,
};
template <>
inline constexpr bool isFlags<ControlAreaStyleType> = true;

/// One mode in the low byte, and the media to estimate as bits above it.
enum BitbudgetStyleType : LONG {
    // Gets the mode out of a style: BBST_DVD with BBST_RecordTime is 0x403, and 0x403 & 0xFF is 3,
    // BBST_RecordTime again.
    BBST_ModeMask = 0xFF,
    BBST_Custom = 0,
    BBST_Default = 1,
    BBST_Spanning = 2,
    BBST_RecordTime = 3,
    BBST_DataTask = 4,
    BBST_RecordByte = 6,
    BBST_AlwaysEstimate = 7,
    BBST_DataNoAppend = 8,
    BBST_CD = 0x200,
    BBST_DVD = 0x400,
    BBST_DVD9 = 0x800,
    BBST_UsedOverTotal = 0x1000,
    BBST_BD = 0x2000,
    BBST_HD = 0x4000,
};
// Combining suits one mode with several media, but not two modes. To change the mode, clear the
// low byte first: 0x403 with BBST_DataTask merely added by `|` becomes 0x407, whose mode is 7,
// BBST_AlwaysEstimate.
template <>
inline constexpr bool isFlags<BitbudgetStyleType> = true;

enum BitBudgetIconType : LONG {
    BBIT_None = 0,
    BBIT_Normal = 1,
    BBIT_Spanning = 2,
    BBIT_HardDrive = 3,
};

}  // namespace tovan
