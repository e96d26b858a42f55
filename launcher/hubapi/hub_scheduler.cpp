/*
 * Gives a task its schedules, which live in the ScheduleStore and are picked out by the component
 * id from Init(). At most one object at a time is registered as the launcher's own; it passes an
 * empty id and so reaches all of them. Only after that registration can it resume the schedules,
 * have a timer report the due ones to the frame, and suspend them again. Walking the schedules
 * uses a list of ids that Count() takes and that adding or removing throws away.
 */
#include "launcher/hubapi/hub_scheduler.h"

#include "launcher/core/hand_over_messages.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/out_value.h"
#include "launcher/foundation/log.h"
#include "launcher/hubapi/schedules/hub_schedule_task.h"
#include "launcher/hubapi/schedules/schedule_store.h"
#include "platform/scheduler/schedule_timer.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

const HubScheduler* appScheduler = nullptr;

/// One schedule that fails doesn't hold up the others; its failure is the result.
template <class Step>
HRESULT forAll(const ScheduleStore& store, Step step) {
    return resultOf([&] {
        HRESULT first = S_OK;
        for (const ScheduleStore::Entry& entry : store.list({})) {
            const HRESULT result = resultOf([&] { (store.*step)(entry); });
            if (FAILED(result))
                LogMessage(u"The schedule %s could not be changed.", entry.item.name);
            // Keeps the first failure: S_OK, E_FAIL, S_OK gives E_FAIL, though the third schedule
            // was changed as well.
            if (SUCCEEDED(first)) first = result;
        }
        return first;
    });
}

}  // namespace

HubScheduler::HubScheduler() : store_(std::make_unique<ScheduleStore>()) {}

HubScheduler::~HubScheduler() {
    if (isAppScheduler()) appScheduler = nullptr;
}

HRESULT HubScheduler::Init(std::u16string_view callerId) {
    // Without this call the id stays empty, and an empty id filters nothing: the object then lists
    // the schedules of all tasks.
    return resultOf([&] { componentId_ = callerId; });
}

HRESULT HubScheduler::Create(ComPtr<IHubScheduledTask>* schedule) {
    return give(schedule,
                [&] { return makeObject<HubScheduleTask>(Schedule{.componentId = componentId_}); });
}

HRESULT HubScheduler::Add(IHubScheduledTask* schedule, LONG* id) {
    if (!schedule || !id) return E_POINTER;
    forgetIds();
    *id = -1;
    return give(id, [&] { return store_->add(readSchedule(*schedule)); });
}

HRESULT HubScheduler::Remove(LONG id) {
    forgetIds();
    return resultOf([&] { store_->DeleteWorkItem(store_->FindWorkItem(visibleComponents(), id)); });
}

HRESULT HubScheduler::Count(LONG* count) {
    return give(count, [&] {
        ids_.clear();
        for (const auto& entry : store_->list(visibleComponents())) ids_.push_back(entry.name.id);
        return static_cast<LONG>(ids_.size());
    });
}

HRESULT HubScheduler::GetFirst(LONG* id, ComPtr<IHubScheduledTask>* schedule) {
    if (!id || !schedule) return E_POINTER;
    // The result of Count() can be ignored, since a failure leaves the list empty and GetNext()
    // then returns E_FAIL.
    if (LONG count = 0; ids_.empty()) Count(&count);
    next_ = 0;
    return GetNext(id, schedule);
}

HRESULT HubScheduler::GetNext(LONG* id, ComPtr<IHubScheduledTask>* schedule) {
    if (!id || !schedule) return E_POINTER;
    if (!next_ || *next_ >= ids_.size()) {
        next_.reset();
        return E_FAIL;
    }
    *id = ids_[(*next_)++];
    // The position has moved on already, so a schedule that fails to load doesn't stop the walk:
    // the caller has its id and can ask for the next.
    return Get(*id, schedule);
}

HRESULT HubScheduler::Get(LONG id, ComPtr<IHubScheduledTask>* schedule) {
    return give(schedule, [&] {
        const ScheduleStore::Entry entry = store_->FindWorkItem(visibleComponents(), id);
        return makeObject<HubScheduleTask>(ScheduleStore::LoadTaskFromWorkItem(entry));
    });
}

HRESULT HubScheduler::Set(LONG id, IHubScheduledTask* schedule) {
    if (!schedule) return E_POINTER;
    return resultOf([&] {
        store_->replace(store_->FindWorkItem(visibleComponents(), id), readSchedule(*schedule));
    });
}

HRESULT HubScheduler::RegisterAppScheduler() {
    if (appScheduler) return E_FAIL;
    appScheduler = this;
    return S_OK;
}

HRESULT HubScheduler::ResumeTasks() {
    const Suite* suite = findSuite();
    return ResumeTasks(suite ? suite->fullFrameWindow() : HWND());
}

HRESULT HubScheduler::ResumeTasks(HWND frame) {
    if (!isAppScheduler()) return E_FAIL;
    if (resumed_) return S_FALSE;
    const HRESULT result = forAll(*store_, &ScheduleStore::resume);
    // After a failure this stays false, so that ResumeTasks() can be tried again. The timer is
    // made all the same, for the schedules that did resume.
    resumed_ = SUCCEEDED(result);
    if (frame) {
        timer_ = std::make_unique<ScheduleTimer>([frame](const WorkItem& item) {
            // SendMessage() waits for the frame, whose answer decides: zero gives false. An item
            // whose name can't be parsed gives true without a message.
            const auto name = ParseWorkItemName(item.name);
            return !name || SendMessage(frame, kRunSchedule, static_cast<WPARAM>(name->id)) != 0;
        });
    }
    return result;
}

HRESULT HubScheduler::SuspendTasks() {
    if (!isAppScheduler()) return E_FAIL;
    // A resume that failed for one schedule has let the others run.
    if (!resumed_ && !timer_) return S_FALSE;
    // The timer goes first, so that it reports nothing while the schedules are being changed.
    // resumed_ stays set: this object won't resume them a second time.
    timer_.reset();
    return forAll(*store_, &ScheduleStore::suspend);
}

HRESULT HubScheduler::RemoveAllTasks(VARIANT_BOOL refuse) {
    if (!isAppScheduler() || refuse) return E_FAIL;
    forgetIds();
    return forAll(*store_, &ScheduleStore::DeleteWorkItem);
}

bool HubScheduler::isAppScheduler() const {
    return appScheduler == this;
}

std::u16string_view HubScheduler::visibleComponents() const {
    return isAppScheduler() ? std::u16string_view() : componentId_;
}

// The position is an index into the list, so both go together. GetNext() then fails until
// GetFirst() has counted again.
void HubScheduler::forgetIds() {
    ids_.clear();
    next_.reset();
}

}  // namespace tovan::launcher
