/*
 * Puts the launcher's scheduler behind the older scheduler interface. Schedules that come from the
 * launcher pass through wrap, which puts a HubScheduleTaskTrans around them. Schedules that a
 * caller hands in pass through unwrap, which takes the launcher's object out again. To add a
 * schedule, a caller therefore gets one from Create, fills it in and gives that same object to
 * Add.
 */
#include "plugins/archive/host_api/hub_scheduler_trans.h"

namespace tovan::ferrow::vn {
namespace {

using HostSchedule = ComPtr<tovan::IHubScheduledTask>;

/// `fetch` gets a place for the launcher's schedule.
HRESULT wrap(ComPtr<IHubScheduledTask>* schedule, const auto& fetch) {
    HostSchedule own;
    // A failure goes back unchanged and leaves *schedule as it was, since the adapter is made only
    // after a success.
    const HRESULT fetched = fetch(&own);
    if (FAILED(fetched)) return fetched;
    return resultOf([&] { *schedule = makeObject<HubScheduleTaskTrans>(own); });
}

tovan::IHubScheduledTask* unwrap(IHubScheduledTask* schedule) {
    // The cast gives null for a null schedule and for an object of another class. Add and Set turn
    // that into E_INVALIDARG before the launcher is called.
    const auto* const adapter = dynamic_cast<HubScheduleTaskTrans*>(schedule);
    return adapter ? adapter->host() : nullptr;
}

}  // namespace

HRESULT HubSchedulerTrans::Create(ComPtr<IHubScheduledTask>* schedule) {
    return wrap(schedule, [&](HostSchedule* own) { return host_->Create(own); });
}

HRESULT HubSchedulerTrans::GetFirst(LONG* id, ComPtr<IHubScheduledTask>* schedule) {
    return wrap(schedule, [&](HostSchedule* own) { return host_->GetFirst(id, own); });
}

HRESULT HubSchedulerTrans::GetNext(LONG* id, ComPtr<IHubScheduledTask>* schedule) {
    return wrap(schedule, [&](HostSchedule* own) { return host_->GetNext(id, own); });
}

HRESULT HubSchedulerTrans::Get(LONG id, ComPtr<IHubScheduledTask>* schedule) {
    return wrap(schedule, [&](HostSchedule* own) { return host_->Get(id, own); });
}

HRESULT HubSchedulerTrans::Add(IHubScheduledTask* schedule, LONG* id) {
    return unwrap(schedule) ? host_->Add(unwrap(schedule), id) : E_INVALIDARG;
}

HRESULT HubSchedulerTrans::Set(LONG id, IHubScheduledTask* schedule) {
    return unwrap(schedule) ? host_->Set(id, unwrap(schedule)) : E_INVALIDARG;
}

}  // namespace tovan::ferrow::vn
