/*
 * Provides compile-time numbers from 501 to 584 that tell one control's command from another's.
 * They rise through the list and no number occurs twice; a double would make two controls
 * indistinguishable to whoever receives the command, and would not compile as two labels of one
 * switch. Some numbers in between are not assigned. The same action often has one number for the
 * mini window and another for the full one, so a receiver that serves both has to handle both.
 */
#pragma once

/// The ids of the main skin's controls, which its buttons post as commands. suite_ids.cpp has the
/// "id" of the element for each.
namespace tovan::launcher::command {

inline constexpr int kAction = 501;
inline constexpr int kOptions = 502;
inline constexpr int kTaskCancel = 503;
inline constexpr int kTaskCompleteDone = 504;
inline constexpr int kTaskCompleteLabeler = 506;
// The three links are numbered in a row, so link n has the number 506 + n.
inline constexpr int kQuickLink1 = 507;
inline constexpr int kQuickLink2 = 508;
inline constexpr int kQuickLink3 = 509;
inline constexpr int kHelp = 510;
inline constexpr int kTutorial = 511;
inline constexpr int kTaskErrorExplain = 513;
inline constexpr int kTaskErrorShowExtra = 514;
inline constexpr int kTaskErrorRetry = 515;
inline constexpr int kActionCancel = 516;
inline constexpr int kEject = 517;
inline constexpr int kBack = 518;
inline constexpr int kForward = 519;
inline constexpr int kQuickFindExpand = 520;
inline constexpr int kQuickFindCondense = 521;
inline constexpr int kQuickFindAdd = 522;
inline constexpr int kQuickFindPreview = 523;
inline constexpr int kQuickFindScan = 524;
inline constexpr int kLogo = 525;
inline constexpr int kQuickFindFinder = 526;
inline constexpr int kQuickFindCancel = 527;
inline constexpr int kMainSelector = 528;
inline constexpr int kMediaStatus = 531;
inline constexpr int kMediaInfo = 532;
inline constexpr int kMidControlTitle = 533;
inline constexpr int kProgressTimeLeft = 534;
inline constexpr int kActionType = 535;
inline constexpr int kSwitchToMiniMode = 536;
inline constexpr int kMiniSwitchToFull = 537;
inline constexpr int kTaskCompleteMakeAnother = 538;
// The mini window closes and minimizes with numbers of its own; kFullClose and kFullMinimize are
// 574 and 575.
inline constexpr int kMiniClose = 539;
inline constexpr int kMiniMinimize = 540;
inline constexpr int kMiniHelp = 541;
inline constexpr int kMiniOpenFile = 542;
inline constexpr int kMiniAction = 543;
inline constexpr int kMiniCancelAction = 544;
inline constexpr int kMiniCompleteDone = 545;
inline constexpr int kTaskSelect = 547;
inline constexpr int kMiniSelectBack = 548;
inline constexpr int kMiniCompleteLabeler = 549;
inline constexpr int kMiniCompleteMakeAnother = 550;
// The nine audio commands of the mini mode, 551 to 559, stand in the same order as the full ones
// from 562 on. The distance is always 11: kMiniAudioMute is 558 and kFullAudioMute 569. A change
// to one group alone breaks this match.
inline constexpr int kMiniAudioPlay = 551;
inline constexpr int kMiniAudioPause = 552;
inline constexpr int kMiniAudioStop = 553;
inline constexpr int kMiniAudioNextTrack = 554;
inline constexpr int kMiniAudioPrevTrack = 555;
inline constexpr int kMiniAudioPlus = 556;
inline constexpr int kMiniAudioMinus = 557;
// Muting and unmuting are two commands, not one that toggles, as are playing and pausing; the
// number alone tells which was meant.
inline constexpr int kMiniAudioMute = 558;
inline constexpr int kMiniAudioUnmute = 559;
inline constexpr int kMidControl = 560;
inline constexpr int kHome = 561;
inline constexpr int kFullAudioPlay = 562;
inline constexpr int kFullAudioPause = 563;
inline constexpr int kFullAudioStop = 564;
inline constexpr int kFullAudioNextTrack = 565;
inline constexpr int kFullAudioPrevTrack = 566;
inline constexpr int kFullAudioPlus = 567;
inline constexpr int kFullAudioMinus = 568;
inline constexpr int kFullAudioMute = 569;
inline constexpr int kFullAudioUnmute = 570;
inline constexpr int kMiniSelectOptions = 571;
inline constexpr int kFullAudioTrackTimeText = 572;
inline constexpr int kPlaybackInfo = 573;
inline constexpr int kFullClose = 574;
inline constexpr int kFullMinimize = 575;
inline constexpr int kFullMaximize = 576;
inline constexpr int kFullRestoreDown = 577;
inline constexpr int kSwitchToTaskList = 579;
inline constexpr int kSwitchToCategoryList = 580;
inline constexpr int kWelcomeBack = 581;
inline constexpr int kWelcomeForward = 582;
inline constexpr int kWelcomeHome = 583;
// The highest number here; those from 585 on are not used in this list.
inline constexpr int kTaskBarTitle = 584;

}  // namespace tovan::launcher::command
