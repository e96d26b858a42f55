/*
 * Declares two adapters that let code written for the older scheduler interfaces work on the
 * launcher's own objects. HubSchedulerTrans holds the launcher's scheduler and hands out its
 * schedules inside HubScheduleTaskTrans objects. Such an object passes each setter and getter
 * straight to the schedule it holds, so no value is kept here and both sides see the same state.
 * When the schedule comes back through Add or Set, the scheduler takes the launcher's object out
 * by host().
 */
#pragma once

#include "platform/com/object.h"
#include "plugins/archive/host_api/vn_plugin_api.h"

namespace tovan::ferrow::vn {

// One schedule of the launcher under the older interface. The class is final and is the one type
// that Add and Set recognise by dynamic_cast, so another implementation of IHubScheduledTask is
// turned down there even if it has the same members.
class HubScheduleTaskTrans final : public ComObject<IHubScheduledTask> {
  public:
    explicit HubScheduleTaskTrans(ComPtr<tovan::IHubScheduledTask> host) : host_(std::move(host)) {}

    // Lends the pointer without a new reference: it holds good as long as this adapter lives, and
    // a caller that keeps it longer needs a ComPtr of its own.
    tovan::IHubScheduledTask* host() const { return host_.get(); }

    HRESULT get_ScheduleID(LONG* id) override { return host_->get_ScheduleID(id); }
    HRESULT put_TaskName(std::u16string_view name) override { return host_->put_TaskName(name); }
    // The caller's BSTR pointer goes on as it is. The adapter neither copies nor frees the text,
    // which holds for the other getters with a BSTR too.
    HRESULT get_TaskName(BSTR* name) override { return host_->get_TaskName(name); }
    HRESULT SetUserAccountInfo(std::u16string_view user, std::u16string_view credential) override {
        return host_->SetUserAccountInfo(user, credential);
    }
    HRESULT GetUserAccountInfo(BSTR* user, BSTR* credential) override {
        return host_->GetUserAccountInfo(user, credential);
    }
    HRESULT put_ScheduleType(ScheduleType type) override { return host_->put_ScheduleType(type); }
    HRESULT get_ScheduleType(ScheduleType* type) override { return host_->get_ScheduleType(type); }
    HRESULT put_ScheduleFlags(ScheduleFlagType flags) override {
        return host_->put_ScheduleFlags(flags);
    }
    HRESULT get_ScheduleFlags(ScheduleFlagType* flags) override {
        return host_->get_ScheduleFlags(flags);
    }
    HRESULT put_ComponentID(std::u16string_view id) override { return host_->put_ComponentID(id); }
    HRESULT get_ComponentID(BSTR* id) override { return host_->get_ComponentID(id); }
    HRESULT put_CustomData(const VARIANT& data) override { return host_->put_CustomData(data); }
    HRESULT get_CustomData(VARIANT* data) override { return host_->get_CustomData(data); }
    // All three parts have the same type, so a mixed-up order would still compile. Keep year,
    // month, day here and in the three methods below.
    HRESULT SetValidBegin(std::int16_t year, std::int16_t month, std::int16_t day) override {
        return host_->SetValidBegin(year, month, day);
    }
    HRESULT GetValidBegin(std::int16_t* year, std::int16_t* month, std::int16_t* day) override {
        return host_->GetValidBegin(year, month, day);
    }
    HRESULT SetValidEnd(std::int16_t year, std::int16_t month, std::int16_t day) override {
        return host_->SetValidEnd(year, month, day);
    }
    HRESULT GetValidEnd(std::int16_t* year, std::int16_t* month, std::int16_t* day) override {
        return host_->GetValidEnd(year, month, day);
    }
    HRESULT put_StartHour(std::int16_t hour) override { return host_->put_StartHour(hour); }
    HRESULT get_StartHour(std::int16_t* hour) override { return host_->get_StartHour(hour); }
    HRESULT put_StartMinute(std::int16_t minute) override { return host_->put_StartMinute(minute); }
    HRESULT get_StartMinute(std::int16_t* minute) override {
        return host_->get_StartMinute(minute);
    }
    HRESULT SetRepeatMonthlyDate(LONG days, ScheduleMonths months) override {
        return host_->SetRepeatMonthlyDate(days, months);
    }
    // The odd spelling is that of the interfaces on both sides. With override, a corrected name
    // would no longer compile here unless the older interface changed as well.
    HRESULT GetRepeatMonthtlyDate(LONG* days, ScheduleMonths* months) override {
        return host_->GetRepeatMonthtlyDate(days, months);
    }
    HRESULT SetRepeatMonthlyDOW(ScheduleWeeks week, ScheduleDaysOfWeek days,
                                ScheduleMonths months) override {
        return host_->SetRepeatMonthlyDOW(week, days, months);
    }
    HRESULT GetRepeatMonthlyDOW(ScheduleWeeks* week, ScheduleDaysOfWeek* days,
                                ScheduleMonths* months) override {
        return host_->GetRepeatMonthlyDOW(week, days, months);
    }
    HRESULT SetRepeatWeekly(std::int16_t interval, ScheduleDaysOfWeek days) override {
        return host_->SetRepeatWeekly(interval, days);
    }
    HRESULT GetRepeatWeekly(std::int16_t* interval, ScheduleDaysOfWeek* days) override {
        return host_->GetRepeatWeekly(interval, days);
    }
    HRESULT GetRepeatDaily(std::int16_t* interval) override {
        return host_->GetRepeatDaily(interval);
    }
    HRESULT SetRepeatDaily(std::int16_t interval) override {
        return host_->SetRepeatDaily(interval);
    }
    HRESULT GetRepeatMinute(LONG* minutes) override { return host_->GetRepeatMinute(minutes); }
    HRESULT SetRepeatMinute(LONG minutes) override { return host_->SetRepeatMinute(minutes); }

  private:
    // Set once and used without a check by the methods above, so the constructor needs a schedule
    // that is not null. The reference keeps the launcher's object alive as long as a caller holds
    // the adapter.
    const ComPtr<tovan::IHubScheduledTask> host_;
};

/// Takes only schedules that an adapter has handed out.
class HubSchedulerTrans final : public ComObject<IHubScheduler> {
  public:
    // Needs a scheduler that is not null, as the methods call it without a check.
    explicit HubSchedulerTrans(ComPtr<tovan::IHubScheduler> host) : host_(std::move(host)) {}

    HRESULT Init(std::u16string_view callerId) override { return host_->Init(callerId); }
    HRESULT Create(ComPtr<IHubScheduledTask>* schedule) override;
    HRESULT Add(IHubScheduledTask* schedule, LONG* id) override;
    // Calls that carry just numbers or text need no adapter and go straight on. Those with a
    // schedule are in the source file, where it is wrapped or unwrapped.
    HRESULT Remove(LONG id) override { return host_->Remove(id); }
    HRESULT Count(LONG* count) override { return host_->Count(count); }
    HRESULT GetFirst(LONG* id, ComPtr<IHubScheduledTask>* schedule) override;
    HRESULT GetNext(LONG* id, ComPtr<IHubScheduledTask>* schedule) override;
    HRESULT Get(LONG id, ComPtr<IHubScheduledTask>* schedule) override;
    HRESULT Set(LONG id, IHubScheduledTask* schedule) override;

  private:
    const ComPtr<tovan::IHubScheduler> host_;
};

}  // namespace tovan::ferrow::vn
