/*
 * Checks nextRunTime() on its own against lists of expected runs, then ScheduleTimer and WorkItems
 * together while the tests move the wall clock and the timers. The fixture's `now` repeats the
 * wall clock and has to be set along with it, because the run callback records `now` and not the
 * time at which the item was due. A late run therefore appears at the time of the poll that found
 * it. Triggers are in local time and expected runs in UTC, so 3:00 in a winter trigger is 2:00 in
 * the results.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "platform/base/path_text.h"
#include "platform/scheduler/schedule_timer.h"
#include "platform/shell/special_folders.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/testing/mutation.h"
#include "platform/testing/test_clock.h"
#include "platform/window/memory_desktop.h"

namespace tovan {
namespace {

using testing::ElementsAre;

constexpr FILETIME kMinute = 600'000'000;
// Bits as a trigger counts them: Sunday is bit 0, so Friday is 1 << 5 = 32.
constexpr WORD kSunday = 1, kMonday = 2, kFriday = 32;
constexpr WORD kFebruary = 2, kAllMonths = 0xFFF;

TASK_TRIGGER daily(WORD hour, WORD minute = 0) {
    return {.type = TASK_TIME_TRIGGER_DAILY,
            .begin = {2009, 1, 1},
            .startHour = hour,
            .startMinute = minute,
            .interval = 1};
}

TEST(Trigger, EachTypeHasItsRuns) {
    const TestClock clock;
    // Each run found is the `after` of the next search. For every other week, the week of Thursday
    // 1 January begins on Sunday 28 December: Friday the 2nd is in it, the 5th and 9th fall in the
    // week left out, and the 12th and 16th count again.
    const struct {
        const char* name;
        TASK_TRIGGER trigger;
        FILETIME from;
        /// 0 for no further run.
        std::vector<FILETIME> runs;
    } cases[] = {
        {"once, far ahead",
         {.begin = {2030, 7, 1}, .startHour = 12},
         utc(2009, 1, 1),
         {utc(2030, 7, 1, 10), 0}},
        {"every third day, up to its end",
         {.type = TASK_TIME_TRIGGER_DAILY,
          .begin = {2009, 1, 30},
          .end = {2009, 2, 5},
          .hasEnd = true,
          .startHour = 23,
          .interval = 3},
         utc(2009, 1, 31),
         {utc(2009, 2, 2, 22), utc(2009, 2, 5, 22), 0}},
        {"every 10 hours, anew each day",
         {.type = TASK_TIME_TRIGGER_DAILY,
          .begin = {2009, 1, 1},
          .startHour = 9,
          .minutesInterval = 600,
          .minutesDuration = 1440,
          .interval = 1},
         utc(2009, 1, 1, 9),
         {utc(2009, 1, 1, 18), utc(2009, 1, 2, 4), utc(2009, 1, 2, 8)}},
        {"every other week, from a Thursday",
         {.type = TASK_TIME_TRIGGER_WEEKLY,
          .begin = {2009, 1, 1},
          .startHour = 1,
          .interval = 2,
          .daysOfWeek = kMonday | kFriday},
         utc(2008, 12, 1),
         {utc(2009, 1, 2), utc(2009, 1, 12), utc(2009, 1, 16), utc(2009, 1, 26)}},
        {"the 29th of February",
         {.type = TASK_TIME_TRIGGER_MONTHLYDATE,
          .begin = {2009, 1, 1},
          .startHour = 1,
          .daysOfMonth = 1u << 28,
          .months = kFebruary},
         utc(2095, 1, 1),
         {utc(2096, 2, 29), utc(2104, 2, 29)}},
        {"the second Sunday",
         {.type = TASK_TIME_TRIGGER_MONTHLYDOW,
          .begin = {2009, 1, 1},
          .startHour = 1,
          .daysOfWeek = kSunday,
          .whichWeek = 2,
          .months = kAllMonths},
         utc(2009, 1, 1),
         {utc(2009, 1, 11), utc(2009, 2, 8)}},
        {"the last Friday",
         {.type = TASK_TIME_TRIGGER_MONTHLYDOW,
          .begin = {2009, 1, 1},
          .startHour = 1,
          .daysOfWeek = kFriday,
          .whichWeek = TASK_LAST_WEEK,
          .months = kAllMonths},
         utc(2009, 1, 1),
         {utc(2009, 1, 30), utc(2009, 2, 27)}},
        {"a time that summer time skips",
         daily(2, 30),
         utc(2009, 3, 28),
         {utc(2009, 3, 28, 1, 30), utc(2009, 3, 29, 1, 30), utc(2009, 3, 30, 0, 30)}},
        {"a time that its end repeats",
         daily(2, 30),
         utc(2009, 10, 25),
         {utc(2009, 10, 25, 0, 30), utc(2009, 10, 26, 1, 30)}},
        {"no interval",
         {.type = TASK_TIME_TRIGGER_DAILY, .begin = {2009, 1, 1}},
         utc(2009, 1, 1),
         {0}},
    };
    for (const auto& [name, trigger, from, runs] : cases) {
        for (FILETIME now = from; const FILETIME expected : runs) {
            now = nextRunTime(trigger, now).value_or(0);
            EXPECT_EQ(now, expected) << name;
        }
    }
}

class Scheduler : public testing::Test {
  protected:
    Scheduler() { desktop.stopClock(); }
    // Stored items outlive the object that saved them, and the next test's timer would find them.
    ~Scheduler() override {
        for (const auto& name : items.names()) EXPECT_TRUE(items.remove(name));
    }

    // The first run is the first one later than `at`. An item of the same name is overwritten, and
    // no poll happens in between.
    void add(WorkItem item, FILETIME at) {
        setTestTime(now = at);
        item.planAfter(now);
        ASSERT_TRUE(items.save(item));
    }
    void start() {
        // emplace() destroys the timer that is there before it makes the new one, so another
        // start() is like a restart of the program: only what is stored carries over.
        timer.emplace([this](const WorkItem&) {
            runs.push_back(now);
            return true;
        });
        // The constructor merely posts its first poll, which needs the message loop to run.
        desktop.passTime(1);
    }
    /// The wall clock is set, and the timer gets to its next poll.
    void jumpTo(FILETIME time) {
        // The clock is set first, since the poll reads it. A timer waits 60'000 ms at most for its
        // next poll, so that one falls within the time passed.
        setTestTime(now = time);
        desktop.passTime(60'000);
    }
    /// The test's time takes the tick count back with it, which a real clock doesn't.
    void setBackTo(FILETIME time) {
        setTestTime(now = time);
        start();
    }
    // Polls see steps of ten minutes, so `end` should be whole steps away, or the last step passes
    // it.
    void runUntil(FILETIME end) {
        while (now < end) jumpTo(now + 10 * kMinute);
    }

    TestClock clock;
    MemoryDesktop desktop;
    WorkItems items;
    // Declared after the clock and the desktop, and so destroyed before them.
    std::optional<ScheduleTimer> timer;
    FILETIME now = 0;
    std::vector<FILETIME> runs;
};

TEST_F(Scheduler, ADailyItemRunsOnceADayAcrossBothChangesOfSummerTime) {
    add({.name = u"backup", .trigger = daily(2, 30)}, utc(2009, 3, 28, 12));
    start();
    runUntil(utc(2009, 3, 30, 12));
    // Replaces the item and moves the clock to October before the next poll, so the summer in
    // between leaves no run.
    add({.name = u"backup", .trigger = daily(2, 30)}, utc(2009, 10, 24, 12));
    runUntil(utc(2009, 10, 26, 12));
    // 2:30 is skipped on 29 March and becomes 3:30 summer time, which is 1:30 UTC. On 25 October
    // it comes twice, and only the first, 0:30 UTC, has a run.
    EXPECT_THAT(runs, ElementsAre(utc(2009, 3, 29, 1, 30), utc(2009, 3, 30, 0, 30),
                                  utc(2009, 10, 25, 0, 30), utc(2009, 10, 26, 1, 30)));
}

TEST_F(Scheduler, SleepAndCrashesNeitherLoseNorRepeatARun) {
    add({.name = u"backup", .trigger = daily(3)}, utc(2009, 1, 5, 12));
    add({.name = u"off", .flags = TASK_FLAG_DISABLED, .trigger = daily(3)}, now);
    start();
    // The runs of the 6th, 7th and 8th at 2:00 UTC are missed, and one is made up. The disabled
    // item would show as a second entry.
    jumpTo(utc(2009, 1, 8, 12));
    runUntil(utc(2009, 1, 8, 13));
    EXPECT_THAT(runs, ElementsAre(utc(2009, 1, 8, 12)));

    start();
    EXPECT_EQ(runs.size(), 1u);
    timer.reset();
    jumpTo(utc(2009, 1, 10, 12));
    // The first start makes up for the 9th and 10th; the second finds the next run already stored.
    start();
    start();
    EXPECT_THAT(runs, ElementsAre(utc(2009, 1, 8, 12), utc(2009, 1, 10, 12)));
}

TEST_F(Scheduler, AClockThatIsSetBackRepeatsNothingAndDelaysNothing) {
    add({.name = u"backup", .trigger = daily(3)}, utc(2030, 1, 5, 1, 50));
    start();
    jumpTo(utc(2030, 1, 5, 2));
    // Ten minutes are within the correction allowed, so the next run stays on the 6th and 2:00
    // passes without one.
    setBackTo(utc(2030, 1, 5, 1, 50));
    runUntil(utc(2030, 1, 5, 3));
    // `planned` now lies 21 years ahead, so the item is planned anew, for 2:00 of this day.
    setBackTo(utc(2009, 1, 5, 1));
    runUntil(utc(2009, 1, 5, 3));
    EXPECT_THAT(runs, ElementsAre(utc(2030, 1, 5, 2), utc(2009, 1, 5, 2)));
}

TEST_F(Scheduler, WhatRunsEveryFewMinutesGoesOnAfterTheClockIsSetBack) {
    TASK_TRIGGER often = daily(0);
    often.minutesInterval = 10;
    often.minutesDuration = 1440;
    add({.name = u"backup", .trigger = often}, utc(2030, 1, 5, 3, 55));
    start();
    jumpTo(utc(2030, 1, 5, 4));
    // The item was planned at 4:00 for 4:10. That is more than ten minutes ahead of 2:55, so it is
    // planned again, for 3:00, which the poll at 3:05 sees.
    setBackTo(utc(2030, 1, 5, 2, 55));
    runUntil(utc(2030, 1, 5, 3, 15));
    EXPECT_THAT(runs,
                ElementsAre(utc(2030, 1, 5, 4), utc(2030, 1, 5, 3, 5), utc(2030, 1, 5, 3, 15)));
}

TEST_F(Scheduler, ATimeZoneMovesTimesOfDayAndNothingElse) {
    constexpr const char* kPacific = "PST8";
    TASK_TRIGGER often = daily(10);
    often.begin = {2009, 1, 5};
    often.minutesInterval = 40;
    often.minutesDuration = 1440;
    const auto runFor = [&](FILETIME time) {
        runs.clear();
        runUntil(now + time);
        return std::exchange(runs, {});
    };
    add({.name = u"often", .trigger = often}, utc(2009, 1, 5, 9));
    start();
    runFor(6 * 10 * kMinute);
    for (const char* const zone : {kPacific, "CET-1"}) {
        TestClock::setZone(zone);
        // Two hours hold three steps of 40 minutes in either zone. Calculated from the trigger,
        // the first run in the Pacific zone would have to wait for 10:00 there, 18:00 UTC.
        EXPECT_EQ(runFor(12 * 10 * kMinute).size(), 3u) << zone;
    }

    // As earlier versions have stored it in the other time zone.
    WorkItem late = items.load(u"often").value();
    // This is further from `planned` than one step of 40 minutes, so nextRun() passes over the
    // stored time and calculates it from the trigger.
    late.due = now + 480 * kMinute;
    ASSERT_TRUE(items.save(late));
    EXPECT_EQ(runFor(12 * 10 * kMinute).size(), 3u);
    ASSERT_TRUE(items.remove(u"often"));

    add({.name = u"daily", .trigger = daily(17)}, utc(2009, 1, 6, 17));
    TestClock::setZone(kPacific);
    // 17:00 is 1:00 UTC of the next day in this zone, though the stored time was worked out as
    // 16:00 UTC.
    EXPECT_THAT(runFor(1440 * kMinute), ElementsAre(utc(2009, 1, 7, 1)));
    TestClock::setZone("JST-9");
    // 17:00 is 8:00 UTC here. On the 7th that is later than the last run at 1:00 but already past,
    // so the next poll makes it up.
    EXPECT_THAT(runFor(1440 * kMinute), ElementsAre(utc(2009, 1, 7, 17, 10), utc(2009, 1, 8, 8)))
        << "that time of day has passed there without a run";
}

TEST_F(Scheduler, TheLastMillisecondOfAMinuteLeavesTheLoopItsRest) {
    // 20'000 units of 100 ns are 2 ms, so the wait until the next minute is 60'000 - 59'998 = 2
    // ms. It can't become 0, as the remainder is at most 59'999.
    setTestTime(utc(2009, 1, 5, 12) - 20'000);
    // Hangs while the timer polls without end.
    start();
}

TEST_F(Scheduler, AnItemComesBackWholeOrNotAtAll) {
    WorkItem item{u"a {b} 0~0",     u"C:\\Mavelin", u"Sched", u"ann", u"Fotos\r\n\u00E4",
                  TASK_FLAG_HIDDEN, {0, 255},       daily(3), 5,      4};
    ASSERT_TRUE(items.save(item));
    item.name = u"renamed";
    ASSERT_TRUE(items.replace(u"a {b} 0~0", item));
    EXPECT_THAT(items.names(), ElementsAre(u"renamed"));
    EXPECT_EQ(items.load(u"renamed"), item);

    const auto path = joinPath(SHGetFolderPath(CSIDL_APPDATA), u"Tovan\\Tasks\\renamed.job");
    const auto content = readFile(path).value();
    // Nothing at all, then the magic word with one count and a single byte more, then all but half
    // of the last number.
    for (const std::size_t size : {std::size_t{0}, std::size_t{9}, content.size() - 1}) {
        ASSERT_TRUE(replaceFile(path, std::span(content).first(size)));
        EXPECT_FALSE(items.load(u"renamed")) << size;
    }
}

TEST_F(Scheduler, AMutatedItemIsRefusedOrPlannedAhead) {
    ASSERT_TRUE(items.save({.name = u"a", .data = {1, 2, 3}, .trigger = daily(3)}));
    const auto path = toHostPath(joinPath(SHGetFolderPath(CSIDL_APPDATA), u"Tovan\\Tasks\\a.job"));
    std::ifstream file(path);
    const std::string whole(std::istreambuf_iterator<char>(file), {});
    const FILETIME now = utc(2009, 6, 1);
    std::mt19937 random;
    int taken = 0;
    for (int round = 0; round < 3000; ++round) {
        // Each round starts from the whole file, so damage doesn't add up. The temporary stream
        // closes at the end of the statement, before load() reads the file.
        std::ofstream(path) << mutated(whole, random);
        std::optional<WorkItem> item = items.load(u"a");
        if (!item) continue;
        ++taken;
        item->planAfter(now);
        ASSERT_TRUE(item->due == 0 || item->due > now) << round;
    }
    // If each mutation were refused, the check in the loop would never have run.
    EXPECT_GT(taken, 0);
}

}  // namespace
}  // namespace tovan
