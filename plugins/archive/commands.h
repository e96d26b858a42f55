/*
 * Gives the controls' actions numbers of their own, plain ints that have to match those in the
 * skin, so a value changed here alone cuts its control off from the code.
 */
#pragma once

/// What the controls of the skin post.
namespace tovan::ferrow::command {

inline constexpr int kLoadDisc = 2001;
inline constexpr int kAddData = 2002;
inline constexpr int kNewProject = 2003;
inline constexpr int kSave = 2004;
inline constexpr int kMakeBootable = 2005;

// The numbers follow no order from group to group and skip 2010, 2012 and 2015, so a new one has
// to be checked against the whole list.
inline constexpr int kScan = 2006;
inline constexpr int kExpandScan = 2007;
inline constexpr int kCondenseScan = 2008;
inline constexpr int kScanChangedSince = 2009;
inline constexpr int kCancelScan = 2013;
inline constexpr int kScanSource = 2014;

inline constexpr int kBrowseSource = 2011;
inline constexpr int kExpandSchedules = 2016;
inline constexpr int kCondenseSchedules = 2017;
inline constexpr int kDeleteSchedule = 2018;
inline constexpr int kScheduleOption = 2019;
inline constexpr int kAllFiles = 2023;
inline constexpr int kSomeFiles = 2024;
inline constexpr int kOnlyChanged = 2026;
/// From the list of schedules, and the button below it.
inline constexpr int kShowReport = 2025;

inline constexpr int kZelAddData = 2020;
inline constexpr int kZelFormat = 2021;
inline constexpr int kZelMakeCompatible = 2022;

}  // namespace tovan::ferrow::command
