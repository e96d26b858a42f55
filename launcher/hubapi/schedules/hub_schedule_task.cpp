/*
 * Holds one schedule behind the interface that plug-ins use, and copies any object with that
 * interface into a plain Schedule. The setters and getters of HubScheduleTask work directly on
 * schedule_, mostly through assign, which converts the number types and refuses null pointers.
 * readSchedule goes through the getters of its source instead, so it does not depend on who
 * implements them, and gives up at the first that fails. It must read the type before the repeat,
 * since the type decides which repeat getter is called.
 */
#include "launcher/hubapi/schedules/hub_schedule_task.h"

#include "launcher/core/task_objects/out_value.h"

namespace tovan::launcher {
namespace {

using Short = std::int16_t;

// Counted in bytes, as only arrays of VT_UI1 pass. Exactly 65,535 is still accepted.
constexpr std::size_t kLargestCustomData = 65'535;

/// Copies numbers between the types of the interface and those of the schedule:
/// `assign(to1, from1, to2, from2)`.
template <class To, class From, class... Rest>
HRESULT assign(To* to, From from, Rest... rest) {
    if (!to) return E_POINTER;
    // The later pairs are checked and written before this one, so a null pointer anywhere leaves
    // all targets untouched. With year and month given but day null, the innermost call returns
    // E_POINTER and neither of the others is written.
    if constexpr (sizeof...(Rest) > 0) {
        if (const HRESULT result = assign(rest...); FAILED(result)) return result;
    }
    *to = static_cast<To>(from);
    return S_OK;
}

HRESULT setDate(TriggerDate& date, Short year, Short month, Short day) {
    return assign(&date.year, year, &date.month, month, &date.day, day);
}

HRESULT getDate(const TriggerDate& date, Short* year, Short* month, Short* day) {
    return assign(year, date.year, month, date.month, day, date.day);
}

HRESULT takeCustomData(const VARIANT& data, std::vector<BYTE>& into) {
    // No array comes back for a variant of another type, and that is refused like an array of
    // other elements. A refusal leaves the earlier data in place.
    const SAFEARRAY* array = data.get<SAFEARRAY>();
    if (!array || array->elementType() != VT_UI1) return DISP_E_TYPEMISMATCH;
    if (array->size() > kLargestCustomData) return E_FAIL;
    const auto bytes = array->elements<BYTE>();
    // Copying may run out of memory; resultOf turns that into a result, as callers of the
    // interface expect.
    return resultOf([&] { into.assign(bytes.begin(), bytes.end()); });
}

void readTimes(IHubScheduledTask& source, Schedule& schedule) {
    Short year = 0, month = 0, day = 0, hour = 0, minute = 0;
    CheckError(source.GetValidBegin(&year, &month, &day));
    // The result can be ignored here and below: the targets are fields of the schedule, so no
    // pointer is null.
    setDate(schedule.begin, year, month, day);
    // The same three variables are used again, so the begin has to be stored before this call.
    CheckError(source.GetValidEnd(&year, &month, &day));
    setDate(schedule.end, year, month, day);
    CheckError(source.get_StartHour(&hour));
    CheckError(source.get_StartMinute(&minute));
    assign(&schedule.startHour, hour, &schedule.startMinute, minute);
}

// Calls only the getter that belongs to the type, so schedule.type must be set already. The fields
// of other kinds of repeat keep their defaults.
void readRepeat(IHubScheduledTask& source, Schedule& schedule) {
    Schedule::Repeat& repeat = schedule.repeat;
    Short interval = 0;
    LONG daysOfMonth = 0;
    ScheduleWeeks week{};
    ScheduleDaysOfWeek days{};
    ScheduleMonths months{};
    switch (schedule.type) {
        case ST_EveryXXMinutes:
            // Minutes have a field of their own beside repeat, of the type that the getter fills,
            // so no conversion is needed.
            CheckError(source.GetRepeatMinute(&schedule.repeatMinutes));
            break;
        case ST_Daily:
            CheckError(source.GetRepeatDaily(&interval));
            assign(&repeat.interval(), interval);
            break;
        case ST_Weekly:
            CheckError(source.GetRepeatWeekly(&interval, &days));
            assign(&repeat.interval(), interval, &repeat.daysOfWeek(), days);
            break;
        case ST_MonthlyDate:
            CheckError(source.GetRepeatMonthtlyDate(&daysOfMonth, &months));
            // The days of the month go in through a function and not by reference, so assign
            // cannot take them. The cast keeps the bits of the LONG as they are.
            repeat.setDaysOfMonth(static_cast<DWORD>(daysOfMonth));
            assign(&repeat.months(), months);
            break;
        case ST_MonthlyDOW:
            CheckError(source.GetRepeatMonthlyDOW(&week, &days, &months));
            assign(&repeat.week(), week, &repeat.daysOfWeek(), days, &repeat.months(), months);
            break;
        // The other types have no repeat to read.
        default:
            break;
    }
}

}  // namespace

Schedule readSchedule(IHubScheduledTask& source) {
    Schedule schedule;
    BSTR text;
    CheckError(source.get_TaskName(&text));
    schedule.taskName = text.str();
    CheckError(source.get_ComponentID(&text));
    schedule.componentId = text.str();
    VARIANT data;
    CheckError(source.get_CustomData(&data));
    // An empty variant means that there is no data. takeCustomData would refuse it as a wrong
    // type, and the whole schedule could not be read.
    if (!data.empty()) CheckError(takeCustomData(data, schedule.customData));
    // The trigger flags came with the second interface. A source that has only the first keeps the
    // default.
    if (const auto newer = ComPtr<IHubScheduledTask>(&source).query<IHubScheduledTask2>()) {
        CheckError(newer->GetTriggerFlags(&schedule.triggerOptions));
    }
    CheckError(source.get_ScheduleType(&schedule.type));
    CheckError(source.get_ScheduleFlags(&schedule.flags));
    readTimes(source, schedule);
    readRepeat(source, schedule);
    return schedule;
}

HRESULT HubScheduleTask::get_ScheduleID(LONG* id) {
    return give(id, schedule_.id);
}

HRESULT HubScheduleTask::put_TaskName(std::u16string_view name) {
    // Copying the string may throw, which resultOf turns into a result. The same holds for the
    // component's ID.
    return resultOf([&] { schedule_.taskName = name; });
}

HRESULT HubScheduleTask::get_TaskName(BSTR* name) {
    return give(name, schedule_.taskName);
}

HRESULT HubScheduleTask::SetUserAccountInfo(std::u16string_view, std::u16string_view) {
    // Nothing is stored, so no account or credential ever gets into the schedule.
    return E_NOTIMPL;
}

HRESULT HubScheduleTask::GetUserAccountInfo(BSTR* user, BSTR* credential) {
    // A null pointer is reported before the missing support is.
    return user && credential ? E_NOTIMPL : E_POINTER;
}

HRESULT HubScheduleTask::put_ScheduleType(ScheduleType type) {
    // These three cannot be set, and the type stays what it was.
    if (type == ST_AtSystemStart || type == ST_AtAppStart || type == ST_AtLogon) return E_FAIL;
    return assign(&schedule_.type, type);
}

HRESULT HubScheduleTask::get_ScheduleType(ScheduleType* type) {
    return give(type, schedule_.type);
}

HRESULT HubScheduleTask::put_ScheduleFlags(ScheduleFlagType flags) {
    return assign(&schedule_.flags, flags);
}

HRESULT HubScheduleTask::get_ScheduleFlags(ScheduleFlagType* flags) {
    return give(flags, schedule_.flags);
}

HRESULT HubScheduleTask::put_ComponentID(std::u16string_view id) {
    return resultOf([&] { schedule_.componentId = id; });
}

HRESULT HubScheduleTask::get_ComponentID(BSTR* id) {
    return give(id, schedule_.componentId);
}

HRESULT HubScheduleTask::put_CustomData(const VARIANT& data) {
    return takeCustomData(data, schedule_.customData);
}

HRESULT HubScheduleTask::get_CustomData(VARIANT* data) {
    // The bytes go out as an array, the form that put_CustomData takes.
    return give(data, [&] { return VARIANT(SAFEARRAY(schedule_.customData)); });
}

// Stored as given: whether the date exists or lies before the end is not checked here.
HRESULT HubScheduleTask::SetValidBegin(Short year, Short month, Short day) {
    return setDate(schedule_.begin, year, month, day);
}

HRESULT HubScheduleTask::GetValidBegin(Short* year, Short* month, Short* day) {
    return getDate(schedule_.begin, year, month, day);
}

HRESULT HubScheduleTask::SetValidEnd(Short year, Short month, Short day) {
    return setDate(schedule_.end, year, month, day);
}

HRESULT HubScheduleTask::GetValidEnd(Short* year, Short* month, Short* day) {
    return getDate(schedule_.end, year, month, day);
}

HRESULT HubScheduleTask::put_StartHour(Short hour) {
    // The pointer is to a field, so this always succeeds, as do the other setters that only use
    // assign.
    return assign(&schedule_.startHour, hour);
}

HRESULT HubScheduleTask::get_StartHour(Short* hour) {
    return assign(hour, schedule_.startHour);
}

HRESULT HubScheduleTask::put_StartMinute(Short minute) {
    return assign(&schedule_.startMinute, minute);
}

HRESULT HubScheduleTask::get_StartMinute(Short* minute) {
    return assign(minute, schedule_.startMinute);
}

// This and the other repeat setters neither look at the schedule's type nor change it. The caller
// also has to set the matching type, or readRepeat will not ask for these values.
HRESULT HubScheduleTask::SetRepeatMonthlyDate(LONG days, ScheduleMonths months) {
    schedule_.repeat.setDaysOfMonth(static_cast<DWORD>(days));
    return assign(&schedule_.repeat.months(), months);
}

HRESULT HubScheduleTask::GetRepeatMonthtlyDate(LONG* days, ScheduleMonths* months) {
    // Both or neither: if months is null, days is not written either.
    return assign(days, schedule_.repeat.daysOfMonth(), months, schedule_.repeat.months());
}

HRESULT HubScheduleTask::SetRepeatMonthlyDOW(ScheduleWeeks week, ScheduleDaysOfWeek days,
                                             ScheduleMonths months) {
    Schedule::Repeat& repeat = schedule_.repeat;
    // Writes the same months field as SetRepeatMonthlyDate, so the later of the two calls holds.
    return assign(&repeat.week(), week, &repeat.daysOfWeek(), days, &repeat.months(), months);
}

HRESULT HubScheduleTask::GetRepeatMonthlyDOW(ScheduleWeeks* week, ScheduleDaysOfWeek* days,
                                             ScheduleMonths* months) {
    Schedule::Repeat& repeat = schedule_.repeat;
    return assign(week, repeat.week(), days, repeat.daysOfWeek(), months, repeat.months());
}

HRESULT HubScheduleTask::SetRepeatWeekly(Short interval, ScheduleDaysOfWeek days) {
    // The interval is shared with SetRepeatDaily: 2 means every second week or every second day,
    // depending on the type.
    return assign(&schedule_.repeat.interval(), interval, &schedule_.repeat.daysOfWeek(), days);
}

HRESULT HubScheduleTask::GetRepeatWeekly(Short* interval, ScheduleDaysOfWeek* days) {
    return assign(interval, schedule_.repeat.interval(), days, schedule_.repeat.daysOfWeek());
}

HRESULT HubScheduleTask::GetRepeatDaily(Short* interval) {
    return assign(interval, schedule_.repeat.interval());
}

HRESULT HubScheduleTask::SetRepeatDaily(Short interval) {
    return assign(&schedule_.repeat.interval(), interval);
}

HRESULT HubScheduleTask::GetRepeatMinute(LONG* minutes) {
    return give(minutes, schedule_.repeatMinutes);
}

HRESULT HubScheduleTask::SetRepeatMinute(LONG minutes) {
    // Kept outside repeat, so the other repeat setters do not touch it.
    return assign(&schedule_.repeatMinutes, minutes);
}

HRESULT HubScheduleTask::GetTriggerFlags(ScheduleTriggerFlags* flags) {
    return give(flags, schedule_.triggerOptions);
}

HRESULT HubScheduleTask::SetTriggerFlags(ScheduleTriggerFlags flags) {
    // Compared as whole values and not bit by bit, so a combination with any further flag is
    // refused and the old flags stay.
    if (flags != STF_NotYetSet && flags != STF_DisableOnAppExit) return E_NOTIMPL;
    return assign(&schedule_.triggerOptions, flags);
}

}  // namespace tovan::launcher
