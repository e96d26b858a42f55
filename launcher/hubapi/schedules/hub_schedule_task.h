#pragma once

#include "launcher/hubapi/schedules/schedule.h"
#include "platform/com/object.h"

namespace tovan::launcher {

/// One schedule in memory: what a plug-in fills in, or what the scheduler has read back.
class HubScheduleTask : public ComObject<IHubScheduledTask2> {
  public:
    explicit HubScheduleTask(Schedule schedule) : schedule_(std::move(schedule)) {}

    HRESULT get_ScheduleID(LONG* id) override;
    HRESULT put_TaskName(std::u16string_view name) override;
    HRESULT get_TaskName(BSTR* name) override;
    HRESULT SetUserAccountInfo(std::u16string_view user, std::u16string_view credential) override;
    HRESULT GetUserAccountInfo(BSTR* user, BSTR* credential) override;
    HRESULT put_ScheduleType(ScheduleType type) override;
    HRESULT get_ScheduleType(ScheduleType* type) override;
    HRESULT put_ScheduleFlags(ScheduleFlagType flags) override;
    HRESULT get_ScheduleFlags(ScheduleFlagType* flags) override;
    HRESULT put_ComponentID(std::u16string_view id) override;
    HRESULT get_ComponentID(BSTR* id) override;
    HRESULT put_CustomData(const VARIANT& data) override;
    HRESULT get_CustomData(VARIANT* data) override;

    HRESULT SetValidBegin(std::int16_t year, std::int16_t month, std::int16_t day) override;
    HRESULT GetValidBegin(std::int16_t* year, std::int16_t* month, std::int16_t* day) override;
    HRESULT SetValidEnd(std::int16_t year, std::int16_t month, std::int16_t day) override;
    HRESULT GetValidEnd(std::int16_t* year, std::int16_t* month, std::int16_t* day) override;
    HRESULT put_StartHour(std::int16_t hour) override;
    HRESULT get_StartHour(std::int16_t* hour) override;
    HRESULT put_StartMinute(std::int16_t minute) override;
    HRESULT get_StartMinute(std::int16_t* minute) override;

    HRESULT SetRepeatMonthlyDate(LONG days, ScheduleMonths months) override;
    HRESULT GetRepeatMonthtlyDate(LONG* days, ScheduleMonths* months) override;
    HRESULT SetRepeatMonthlyDOW(ScheduleWeeks week, ScheduleDaysOfWeek days,
                                ScheduleMonths months) override;
    HRESULT GetRepeatMonthlyDOW(ScheduleWeeks* week, ScheduleDaysOfWeek* days,
                                ScheduleMonths* months) override;
    HRESULT SetRepeatWeekly(std::int16_t interval, ScheduleDaysOfWeek days) override;
    HRESULT GetRepeatWeekly(std::int16_t* interval, ScheduleDaysOfWeek* days) override;
    HRESULT GetRepeatDaily(std::int16_t* interval) override;
    HRESULT SetRepeatDaily(std::int16_t interval) override;
    HRESULT GetRepeatMinute(LONG* minutes) override;
    HRESULT SetRepeatMinute(LONG minutes) override;

    HRESULT GetTriggerFlags(ScheduleTriggerFlags* flags) override;
    HRESULT SetTriggerFlags(ScheduleTriggerFlags flags) override;

  private:
    Schedule schedule_;
};

/// Asks any schedule object, a plug-in's own as well. Throws what a getter answers.
Schedule readSchedule(IHubScheduledTask& source);

}  // namespace tovan::launcher
