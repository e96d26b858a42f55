/*
 * Runs the scheduler against a stopped clock and an in-memory desktop, and checks the outcome in
 * two places: the stored work items, and the run messages that reach a frame window. A plug-in's
 * scheduler exists from the start of each test, while startAt() plays a new start of the launcher
 * at a chosen time. Stored items outlive the scheduler objects, which is what lets a test cover
 * several starts, and why the fixture has to remove them at the end.
 */
#include "launcher/hubapi/hub_scheduler.h"

#include <gmock/gmock.h>

#include "launcher/hubapi/schedules/hub_schedule_task.h"
#include "platform/base/format.h"
#include "platform/scheduler/work_items.h"
#include "platform/testing/test_clock.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/window_object.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

const std::u16string kBackup = u"{2E6E3A14-F6F5-404E-AC33-87F20083074D}";
const std::u16string kOther = u"{11111111-F6F5-404E-AC33-87F20083074D}";

// Stands in for the full-mode frame and keeps the ids of the schedules it is told to run, in the
// order in which they arrive.
class Frame : public CWindowImpl {
  public:
    std::vector<WPARAM> runs;

  private:
    DWORD defaultStyle() const override { return WS_POPUP; }
    const MessageMap& messages() const override {
        static const MessageMap map{on<WM_MDIACTIVATE>(&Frame::OnMdiActivate)};
        return map;
    }
    bool OnMdiActivate() {
        runs.push_back(currentMessage().wparam);
        return true;
    }
};

class Schedules : public testing::Test {
  protected:
    // Noon UTC is later than the 3 o'clock start that daily() uses by default, so the run of 1 May
    // is already past when a test adds its schedule.
    Schedules() {
        desktop.stopClock();
        setTestTime(utc(2009, 5, 1, 12));
        frame.create({});
    }
    ~Schedules() override {
        for (const auto& name : items.names()) EXPECT_TRUE(items.remove(name));
    }

    static ComPtr<HubScheduler> schedulerOf(std::u16string_view task) {
        const auto made = makeObject<HubScheduler>();
        made->Init(task);
        return made;
    }
    // A schedule that is accepted as it stands: each day from 1 May 2009, without an end. Tests
    // change just the part they are about. It takes its component id from the scheduler that
    // creates it.
    static ComPtr<IHubScheduledTask> daily(IHubScheduler& from, std::int16_t hour = 3) {
        ComPtr<IHubScheduledTask> schedule;
        from.Create(&schedule);
        schedule->put_ScheduleType(ST_Daily);
        schedule->SetRepeatDaily(1);
        schedule->put_ScheduleFlags(SFT_NoEndDate);
        schedule->SetValidBegin(2009, 5, 1);
        schedule->put_StartHour(hour);
        return schedule;
    }
    static LONG add(IHubScheduler& to, const ComPtr<IHubScheduledTask>& schedule) {
        // Neither an id nor the -1 that Add() sets before it tries, so a call that never wrote the
        // id shows up.
        LONG id = -2;
        EXPECT_EQ(to.Add(schedule.get(), &id), S_OK);
        return id;
    }
    static std::vector<LONG> ids(IHubScheduler& of) {
        std::vector<LONG> all;
        LONG id = 0;
        ComPtr<IHubScheduledTask> schedule;
        // Any failure ends the walk, not just the end of the list, so a schedule that can't be
        // loaded would make the result shorter.
        for (HRESULT more = of.GetFirst(&id, &schedule); more == S_OK;
             more = of.GetNext(&id, &schedule)) {
            all.push_back(id);
        }
        return all;
    }
    /// The launcher starts; the one before has ended or crashed.
    void startAt(FILETIME time, HWND window) {
        // The old object has to go first: its destructor gives up the registration, and
        // RegisterAppScheduler() would return E_FAIL while it stands. Nothing suspends the
        // schedules here, so without a SuspendTasks() before it this is a crash.
        app = nullptr;
        setTestTime(time);
        app = makeObject<HubScheduler>();
        ASSERT_EQ(app->RegisterAppScheduler(), S_OK);
        ASSERT_EQ(app->ResumeTasks(window), S_OK);
        // The clock is stopped, so the timer gets its turn only when the test lets time pass.
        desktop.passTime(1);
    }

    // Members are destroyed in reverse order, so the schedulers and the frame go while the desktop
    // and the clock are still there.
    TestClock clock;
    MemoryDesktop desktop;
    Frame frame;
    WorkItems items;
    ComPtr<HubScheduler> backup = schedulerOf(kBackup);
    ComPtr<HubScheduler> app;
};

TEST_F(Schedules, AreSuspendedWhileTheLauncherIsClosedAndAMissedRunIsMadeUpOnce) {
    const auto schedule = daily(*backup);
    schedule.query<IHubScheduledTask2>()->SetTriggerFlags(STF_DisableOnAppExit);
    EXPECT_EQ(add(*backup, schedule), 0);
    // The name carries the id, the component and, as the last pair, the time of the next run. That
    // pair is 0~0 until the schedule is suspended.
    const std::u16string name = u"VoRidIdez 0 1 " + kBackup + u" 0~0";
    EXPECT_EQ(items.load(name).value().parameters, u"Sched " + name);
    EXPECT_EQ(items.load(name)->flags, 0x3200u);

    startAt(utc(2009, 5, 1, 13), frame.hwnd());
    EXPECT_EQ(app->ResumeTasks(), S_FALSE);
    EXPECT_EQ(backup->RegisterAppScheduler(), E_FAIL);
    EXPECT_EQ(backup->SuspendTasks(), E_FAIL);
    EXPECT_EQ(app->SuspendTasks(), S_OK);
    // 3 o'clock local time is 01:00 UTC on this clock. At 13:00 UTC on 1 May that day's run is
    // over, so the next is on 2 May. The name holds this time as two 32-bit halves, the low one
    // first.
    const FILETIME next = utc(2009, 5, 2, 1);
    const auto suspended =
        items.load(format(u"VoRidIdez 0 1 %s %u~%u", kBackup, DWORD(next), DWORD(next >> 32)));
    EXPECT_EQ(suspended.value().flags, 0x3204u);
    // Suspending has changed the name, so a count of one shows that the item under the old name is
    // gone.
    EXPECT_EQ(items.names().size(), 1u);

    // A start without a frame runs nothing, and loses nothing.
    startAt(utc(2009, 5, 4, 12), {});
    app->SuspendTasks();
    EXPECT_THAT(frame.runs, IsEmpty());
    // The runs of 2, 3 and 4 May were all missed, yet the frame gets a single message. The start
    // an hour later adds none, although nothing was suspended in between.
    startAt(utc(2009, 5, 4, 13), frame.hwnd());
    EXPECT_THAT(frame.runs, ElementsAre(0));
    startAt(utc(2009, 5, 4, 14), frame.hwnd());
    EXPECT_THAT(frame.runs, ElementsAre(0));
}

TEST_F(Schedules, OneThatHasExpiredHoldsUpNoOther) {
    const auto expired = daily(*backup);
    // Its only run would have been at 3 o'clock on 1 May, before it was added. It takes id 0 and
    // the daily one id 1, so the frame must see 1 alone.
    expired->put_ScheduleType(ST_Once);
    add(*backup, expired);
    add(*backup, daily(*backup));
    startAt(utc(2009, 5, 1, 13), frame.hwnd());
    EXPECT_EQ(app->SuspendTasks(), S_OK);
    startAt(utc(2009, 5, 2, 13), frame.hwnd());
    EXPECT_THAT(frame.runs, ElementsAre(1));

    EXPECT_EQ(app->RemoveAllTasks(VARIANT_TRUE), E_FAIL);
    EXPECT_EQ(app->RemoveAllTasks(VARIANT_FALSE), S_OK);
    EXPECT_THAT(items.names(), IsEmpty());
}

TEST_F(Schedules, EachTaskSeesOnlyItsOwnAndIdsNeverCollide) {
    const auto other = schedulerOf(kOther);
    add(*backup, daily(*backup));
    EXPECT_THAT(ids(*other), IsEmpty());
    // Ids are numbered across all tasks: 0 is taken by the first task, so the other one gets 1,
    // and the next schedule of the first gets 2.
    EXPECT_EQ(add(*other, daily(*other)), 1);
    EXPECT_EQ(add(*backup, daily(*backup)), 2);
    EXPECT_THAT(ids(*backup), ElementsAre(0, 2));
    // A scheduler without Init() has an empty component id and lists everything.
    EXPECT_THAT(ids(*makeObject<HubScheduler>()), ElementsAre(0, 1, 2));

    EXPECT_EQ(other->Remove(0), E_FAIL);
    EXPECT_EQ(other->Set(0, daily(*other).get()), E_FAIL);
    EXPECT_EQ(backup->Remove(0), S_OK);
    EXPECT_THAT(ids(*backup), ElementsAre(2));
    // The id that was freed by the removal is used again, here for a different task.
    EXPECT_EQ(add(*other, daily(*other)), 0);
}

TEST_F(Schedules, EveryTypeComesBackAsItWasSet) {
    using Fill = std::function<void(IHubScheduledTask&)>;
    const std::pair<ScheduleType, Fill> types[] = {
        {ST_Once, [](auto&) {}},
        {ST_EveryXXMinutes, [](auto& s) { s.SetRepeatMinute(45); }},
        {ST_Daily, [](auto& s) { s.SetRepeatDaily(3); }},
        {ST_Weekly, [](auto& s) { s.SetRepeatWeekly(2, SDOW_Monday | SDOW_Saturday); }},
        {ST_MonthlyDate, [](auto& s) { s.SetRepeatMonthlyDate(1 << 30 | 1, SM_December); }},
        {ST_MonthlyDOW, [](auto& s) { s.SetRepeatMonthlyDOW(SW_Last, SDOW_Friday, SM_May); }},
    };
    const LONG id = add(*backup, daily(*backup));
    // All types go through the same id, so each must fully replace what the type before it has
    // stored.
    for (const auto& [type, fill] : types) {
        const auto schedule = daily(*backup, 22);
        schedule->put_ScheduleType(type);
        fill(*schedule);
        schedule->put_TaskName(u"Photos");
        schedule->put_ScheduleFlags(SFT_NotYetSet);
        schedule->SetValidEnd(2011, 2, 3);
        // The largest size that is accepted; one byte more is refused, as the last test checks.
        ASSERT_EQ(schedule->put_CustomData(SAFEARRAY(std::vector<BYTE>(65'535, 7))), S_OK);
        ASSERT_EQ(backup->Set(id, schedule.get()), S_OK) << type;

        ComPtr<IHubScheduledTask> stored;
        ASSERT_EQ(backup->Get(id, &stored), S_OK);
        const Schedule set = readSchedule(*schedule), got = readSchedule(*stored);
        EXPECT_EQ(got.type, type);
        EXPECT_EQ(got.repeat.words, set.repeat.words) << type;
        EXPECT_EQ(got.repeatMinutes, set.repeatMinutes) << type;
        EXPECT_EQ(std::tie(got.begin, got.end, got.flags, got.startHour),
                  std::tuple(TriggerDate{2009, 5, 1}, TriggerDate{2011, 2, 3}, SFT_NotYetSet, 22));
        EXPECT_EQ(got.taskName, u"Photos");
        EXPECT_EQ(got.customData.size(), 65'535u);
    }
}

TEST_F(Schedules, WhatCannotRunIsRefusedAndTheOldScheduleStays) {
    const LONG id = add(*backup, daily(*backup));
    const auto before = items.load(items.names().at(0));
    const auto elsewhere = daily(*backup);
    elsewhere->put_ComponentID(u"..\\" + kBackup);
    // One has an hour past 23, the other a component id that begins with a step up to a parent
    // folder. The id becomes part of the item's name.
    for (const auto& bad : {daily(*backup, 24), elsewhere}) {
        LONG added = 0;
        EXPECT_EQ(backup->Add(bad.get(), &added), E_INVALIDARG);
        EXPECT_EQ(backup->Set(id, bad.get()), E_INVALIDARG);
    }
    // Neither call may leave a trace: a second item would come from Add(), a changed one from
    // Set().
    ASSERT_EQ(items.names().size(), 1u);
    EXPECT_EQ(items.load(items.names()[0]), before);

    const auto schedule = daily(*backup).query<IHubScheduledTask2>();
    EXPECT_EQ(schedule->put_ScheduleType(ST_AtAppStart), E_FAIL);
    EXPECT_EQ(schedule->SetTriggerFlags(STF_RunSilent), E_NOTIMPL);
    EXPECT_EQ(schedule->put_CustomData(SAFEARRAY(std::vector<BYTE>(65'536))), E_FAIL);
    EXPECT_EQ(schedule->put_CustomData(SAFEARRAY(std::vector<LONG>(2))), DISP_E_TYPEMISMATCH);
    std::int16_t year = 0;
    EXPECT_EQ(schedule->GetValidBegin(&year, nullptr, nullptr), E_POINTER);
}

}  // namespace
}  // namespace tovan::launcher
