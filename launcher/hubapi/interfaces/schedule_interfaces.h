/*
 * Declares the constants and COM interfaces through which a task keeps its schedules. A new
 * schedule comes from the scheduler's Create, is filled through its setters, and goes back through
 * Add, which hands out the id that Get, Set and Remove take. The enums supply the setters'
 * arguments: some are bit masks that combine, others are plain choices. Beside each interface
 * stand its GUID and a table of dispatch ids and names, so compiled callers use the vtable and
 * late-bound ones the table. Both layouts are contracts with plug-ins, so extensions go into a
 * derived interface.
 */
#pragma once

#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "launcher/hubapi/interfaces/task_types.h"
#include "platform/base/flags.h"
#include "platform/com/dual_interface.h"

/// Schedules. When one is due, its task gets CT_Scheduled_Task.
namespace tovan {

// Bits that combine: 3 is a disabled schedule without an end date.
enum ScheduleFlagType : LONG {
    SFT_NotYetSet = 0,
    SFT_NoEndDate = 1,
    SFT_Disabled = 2,
};
// Marks the enum as a set of bits. In plain C++, `|` on two unscoped enumerators gives an integer
// that does not convert back to the enum by itself. ScheduleType and ScheduleWeeks go without the
// mark because their values are alternatives.
template <>
inline constexpr bool isFlags<ScheduleFlagType> = true;

// Alternatives, not bits: 3 is ST_Daily, not ST_Once together with ST_EveryXXMinutes.
enum ScheduleType : LONG {
    ST_NotYetSet = 0,
    ST_Once = 1,
    ST_EveryXXMinutes = 2,
    ST_Daily = 3,
    ST_Weekly = 4,
    ST_MonthlyDate = 5,
    ST_MonthlyDOW = 6,
    ST_AtSystemStart = 7,
    ST_AtAppStart = 8,
    ST_AtLogon = 9,
};

// One bit per day, 1 shifted left by the day's number with Sunday as 0. Monday and Friday are 2 +
// 0x20 = 0x22, and Monday to Friday is 0x3E.
enum ScheduleDaysOfWeek : LONG {
    SDOW_NotYetSet = 0,
    SDOW_Sunday = 1,
    SDOW_Monday = 2,
    SDOW_Tuesday = 4,
    SDOW_Wednesday = 8,
    SDOW_Thursday = 0x10,
    SDOW_Friday = 0x20,
    SDOW_Saturday = 0x40,
};
template <>
inline constexpr bool isFlags<ScheduleDaysOfWeek> = true;

// Ordinals, not bits, so a schedule names one week: 3 is the third, not the first and second.
// SW_Last is separate from SW_Fourth because a weekday can fall five times in a month.
enum ScheduleWeeks : LONG {
    SW_NotYetSet = 0,
    SW_First = 1,
    SW_Second = 2,
    SW_Third = 3,
    SW_Fourth = 4,
    SW_Last = 5,
};

// One bit per month, 1 shifted left by the month's number less one, so December is 1 << 11 =
// 0x800. The first months of the quarters are 1 + 8 + 0x40 + 0x200 = 0x249, and the whole year is
// 0xFFF.
enum ScheduleMonths : LONG {
    SM_NotYetSet = 0,
    SM_January = 1,
    SM_February = 2,
    SM_March = 4,
    SM_April = 8,
    SM_May = 0x10,
    SM_June = 0x20,
    SM_July = 0x40,
    SM_August = 0x80,
    SM_September = 0x100,
    SM_October = 0x200,
    SM_November = 0x400,
    SM_December = 0x800,
};
template <>
inline constexpr bool isFlags<ScheduleMonths> = true;

// Bits, carried by IHubScheduledTask2 and not by the older interface. Running silently and closing
// the launcher afterwards is 2 + 4 = 6.
enum ScheduleTriggerFlags : LONG {
    STF_NotYetSet = 0,
    STF_DisableOnAppExit = 1,
    STF_RunSilent = 2,
    STF_CloseAppOnComplete = 4,
};
template <>
inline constexpr bool isFlags<ScheduleTriggerFlags> = true;

/// One schedule in memory, in local time. The daily, weekly and monthly repeats overwrite each
/// other.
struct IHubScheduledTask : IDispatch {
    // There is no setter, since ids come out of IHubScheduler::Add.
    virtual HRESULT get_ScheduleID(LONG* id) = 0;
    virtual HRESULT put_TaskName(std::u16string_view name) = 0;
    // By COM convention the caller owns the returned BSTR and frees it. The same goes for the
    // other BSTR results.
    virtual HRESULT get_TaskName(BSTR* name) = 0;
    /// Neither is implemented: the account is always the current user's.
    virtual HRESULT SetUserAccountInfo(std::u16string_view user,
                                       std::u16string_view credential) = 0;
    virtual HRESULT GetUserAccountInfo(BSTR* user, BSTR* credential) = 0;
    // The kind of schedule and the details of its repeat go through separate members:
    // ST_MonthlyDOW, for example, has its details in SetRepeatMonthlyDOW.
    virtual HRESULT put_ScheduleType(ScheduleType type) = 0;
    virtual HRESULT get_ScheduleType(ScheduleType* type) = 0;
    virtual HRESULT put_ScheduleFlags(ScheduleFlagType flags) = 0;
    virtual HRESULT get_ScheduleFlags(ScheduleFlagType* flags) = 0;
    /// The GUID of the task, in braces.
    virtual HRESULT put_ComponentID(std::u16string_view id) = 0;
    virtual HRESULT get_ComponentID(BSTR* id) = 0;
    /// An array of up to 65,535 bytes.
    virtual HRESULT put_CustomData(const VARIANT& data) = 0;
    // The caller owns the VARIANT and clears it after use, since it may hold an array.
    virtual HRESULT get_CustomData(VARIANT* data) = 0;
    // The month is a plain 16-bit number here, unlike the bit mask ScheduleMonths that the monthly
    // repeats take.
    virtual HRESULT SetValidBegin(std::int16_t year, std::int16_t month, std::int16_t day) = 0;
    virtual HRESULT GetValidBegin(std::int16_t* year, std::int16_t* month, std::int16_t* day) = 0;
    // For a schedule without an end, the flags have SFT_NoEndDate.
    virtual HRESULT SetValidEnd(std::int16_t year, std::int16_t month, std::int16_t day) = 0;
    virtual HRESULT GetValidEnd(std::int16_t* year, std::int16_t* month, std::int16_t* day) = 0;
    // Hour and minute are set apart, and there is no member for seconds, so a start is precise to
    // the minute.
    virtual HRESULT put_StartHour(std::int16_t hour) = 0;
    virtual HRESULT get_StartHour(std::int16_t* hour) = 0;
    virtual HRESULT put_StartMinute(std::int16_t minute) = 0;
    virtual HRESULT get_StartMinute(std::int16_t* minute) = 0;
    /// Bit 0 of `days` is the first of the month.
    virtual HRESULT SetRepeatMonthlyDate(LONG days, ScheduleMonths months) = 0;
    // The spelling is part of the contract: the table publishes this very name for id 16, and
    // late-bound callers look it up by name.
    virtual HRESULT GetRepeatMonthtlyDate(LONG* days, ScheduleMonths* months) = 0;
    // Takes one week but several days and months. The second Tuesday of January, April, July and
    // October is SW_Second, SDOW_Tuesday and 0x249.
    virtual HRESULT SetRepeatMonthlyDOW(ScheduleWeeks week, ScheduleDaysOfWeek days,
                                        ScheduleMonths months) = 0;
    virtual HRESULT GetRepeatMonthlyDOW(ScheduleWeeks* week, ScheduleDaysOfWeek* days,
                                        ScheduleMonths* months) = 0;
    virtual HRESULT SetRepeatWeekly(std::int16_t interval, ScheduleDaysOfWeek days) = 0;
    virtual HRESULT GetRepeatWeekly(std::int16_t* interval, ScheduleDaysOfWeek* days) = 0;
    // Here the getter stands before the setter, unlike in the pairs above. The order of the
    // virtual methods fixes their vtable slots, so swapping them would make compiled callers call
    // the wrong one.
    virtual HRESULT GetRepeatDaily(std::int16_t* interval) = 0;
    virtual HRESULT SetRepeatDaily(std::int16_t interval) = 0;
    // A LONG, while the daily and weekly intervals have 16 bits.
    virtual HRESULT GetRepeatMinute(LONG* minutes) = 0;
    virtual HRESULT SetRepeatMinute(LONG minutes) = 0;
};
template <>
inline constexpr GUID idOf<IHubScheduledTask> = "{5F831C85-67F3-47DF-8EF7-637FC232B8E7}"_guid;
// A property's getter and setter share one id, while the Set and Get methods have an id each. The
// ids are written out, so they do not depend on the order of the lines, but callers may have
// stored them and they must not change.
template <>
inline constexpr auto membersOf<IHubScheduledTask> = members(
    kPluginApiLibrary, property<&IHubScheduledTask::get_ScheduleID>(1, u"ScheduleID"),
    property<&IHubScheduledTask::get_TaskName, &IHubScheduledTask::put_TaskName>(2, u"TaskName"),
    method<&IHubScheduledTask::SetUserAccountInfo>(3, u"SetUserAccountInfo"),
    method<&IHubScheduledTask::GetUserAccountInfo>(4, u"GetUserAccountInfo"),
    property<&IHubScheduledTask::get_ScheduleType, &IHubScheduledTask::put_ScheduleType>(
        5, u"ScheduleType"),
    property<&IHubScheduledTask::get_ScheduleFlags, &IHubScheduledTask::put_ScheduleFlags>(
        6, u"ScheduleFlags"),
    property<&IHubScheduledTask::get_ComponentID, &IHubScheduledTask::put_ComponentID>(
        7, u"ComponentID"),
    property<&IHubScheduledTask::get_CustomData, &IHubScheduledTask::put_CustomData>(8,
                                                                                     u"CustomData"),
    method<&IHubScheduledTask::SetValidBegin>(9, u"SetValidBegin"),
    method<&IHubScheduledTask::GetValidBegin>(10, u"GetValidBegin"),
    method<&IHubScheduledTask::SetValidEnd>(11, u"SetValidEnd"),
    method<&IHubScheduledTask::GetValidEnd>(12, u"GetValidEnd"),
    property<&IHubScheduledTask::get_StartHour, &IHubScheduledTask::put_StartHour>(13,
                                                                                   u"StartHour"),
    property<&IHubScheduledTask::get_StartMinute, &IHubScheduledTask::put_StartMinute>(
        14, u"StartMinute"),
    method<&IHubScheduledTask::SetRepeatMonthlyDate>(15, u"SetRepeatMonthlyDate"),
    method<&IHubScheduledTask::GetRepeatMonthtlyDate>(16, u"GetRepeatMonthtlyDate"),
    method<&IHubScheduledTask::SetRepeatMonthlyDOW>(17, u"SetRepeatMonthlyDOW"),
    method<&IHubScheduledTask::GetRepeatMonthlyDOW>(18, u"GetRepeatMonthlyDOW"),
    method<&IHubScheduledTask::SetRepeatWeekly>(19, u"SetRepeatWeekly"),
    method<&IHubScheduledTask::GetRepeatWeekly>(20, u"GetRepeatWeekly"),
    method<&IHubScheduledTask::GetRepeatDaily>(21, u"GetRepeatDaily"),
    method<&IHubScheduledTask::SetRepeatDaily>(22, u"SetRepeatDaily"),
    method<&IHubScheduledTask::GetRepeatMinute>(23, u"GetRepeatMinute"),
    method<&IHubScheduledTask::SetRepeatMinute>(24, u"SetRepeatMinute"));

// Adds to the schedule by inheritance under a GUID of its own. The old slots keep their places, so
// callers that know only the older interface go on working.
struct IHubScheduledTask2 : IHubScheduledTask {
    using Older = IHubScheduledTask;

    virtual HRESULT GetTriggerFlags(ScheduleTriggerFlags* flags) = 0;
    virtual HRESULT SetTriggerFlags(ScheduleTriggerFlags flags) = 0;
};
template <>
inline constexpr GUID idOf<IHubScheduledTask2> = "{EDA7486C-BB2A-4FFE-A9D4-2669CCA558EF}"_guid;
// Starts from the older table, whose ids end at 24, so new members begin at 25.
template <>
inline constexpr auto membersOf<IHubScheduledTask2> =
    members(membersOf<IHubScheduledTask>,
            method<&IHubScheduledTask2::GetTriggerFlags>(25, u"GetTriggerFlags"),
            method<&IHubScheduledTask2::SetTriggerFlags>(26, u"SetTriggerFlags"));

/// The schedules of one task.
struct IHubScheduler : IDispatch {
    /// The launcher has called it with the GUID of the task.
    virtual HRESULT Init(std::u16string_view callerId) = 0;
    // Gives no id, because the schedule gets one only from Add.
    virtual HRESULT Create(ComPtr<IHubScheduledTask>* schedule) = 0;
    virtual HRESULT Add(IHubScheduledTask* schedule, LONG* id) = 0;
    virtual HRESULT Remove(LONG id) = 0;
    virtual HRESULT Count(LONG* count) = 0;
    /// Both fail when there is no further schedule.
    virtual HRESULT GetFirst(LONG* id, ComPtr<IHubScheduledTask>* schedule) = 0;
    // A walk begins with GetFirst and goes on until a call fails. With no schedules, GetFirst
    // itself fails, so its result needs the same check.
    virtual HRESULT GetNext(LONG* id, ComPtr<IHubScheduledTask>* schedule) = 0;
    virtual HRESULT Get(LONG id, ComPtr<IHubScheduledTask>* schedule) = 0;
    // Takes an id where Add hands one out. To move a start, for example, Get the schedule, call
    // put_StartHour on it, and Set it under the same id.
    virtual HRESULT Set(LONG id, IHubScheduledTask* schedule) = 0;
};
template <>
inline constexpr GUID idOf<IHubScheduler> = "{EBF43C80-7FEF-4FED-BFC1-13EF5E8EC219}"_guid;
template <>
inline constexpr auto membersOf<IHubScheduler> = members(
    kPluginApiLibrary, method<&IHubScheduler::Init>(1, u"Init"),
    method<&IHubScheduler::Create>(2, u"Create"), method<&IHubScheduler::Add>(3, u"Add"),
    method<&IHubScheduler::Remove>(4, u"Remove"), method<&IHubScheduler::Count>(5, u"Count"),
    method<&IHubScheduler::GetFirst>(6, u"GetFirst"),
    method<&IHubScheduler::GetNext>(7, u"GetNext"), method<&IHubScheduler::Get>(8, u"Get"),
    method<&IHubScheduler::Set>(9, u"Set"));

}  // namespace tovan
