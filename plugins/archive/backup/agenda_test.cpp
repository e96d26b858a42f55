/*
 * Checks what BackupAgenda and BackupNews give out after short sequences of calls. The agenda
 * tests feed in due times, wishes, answers and ends, then compare the steps taken and the text
 * that lists what is left. Each test starts with an empty agenda and builds it up line by line, so
 * the order of its calls is part of what it checks. The news tests tell results, turn and take
 * pages and read the texts back. Behind them stands a small launcher that notes which reports are
 * alive and answers whether they have been read.
 */
#include "plugins/archive/backup/agenda.h"

#include <gmock/gmock.h>

#include <array>
#include <set>

#include "launcher/hubapi/interfaces/pane_flags.h"
#include "plugins/archive/backup/news.h"

namespace tovan::ferrow {
namespace {

using namespace testing;
using Asker = BackupAgenda::Asker;
using Others = BackupAgenda::Others;
using Step = BackupAgenda::Step;

// The second argument of end(), so that !kFailed at a call reads as a success.
constexpr bool kFailed = true;
constexpr LONG kDay = 3;
constexpr LONG kWeek = 5;
constexpr LONG kOften = 7;
constexpr LONG kHourly = 9;

// The second field tells a question from a run. The asker is left at its default, while run()
// spells it out.
Step question(LONG id) {
    return {id, true};
}
Step run(LONG id, Asker asker = Asker::user) {
    return {id, false, asker};
}

struct Agenda : Test {
    std::optional<Step> next() { return agenda.takeNext(); }

    BackupAgenda agenda;
};

TEST_F(Agenda, AsksAboutOneAfterTheOtherAndForgetsNone) {
    // kDay falls due twice but is asked about once: the next question after it is the one for
    // kWeek.
    for (const LONG id : {kDay, kWeek, kDay}) agenda.fallDue(id, true);
    EXPECT_EQ(next(), question(kDay));
    EXPECT_EQ(next(), std::nullopt) << "somebody is being asked";
    agenda.want(kDay);
    EXPECT_EQ(next(), run(kDay));
    EXPECT_EQ(next(), std::nullopt) << "one runs";
    // One that runs is still listed, and so is one nobody has been asked about yet: 3 is at work,
    // 5 waits, and the text is "3,5,".
    EXPECT_EQ(agenda.text(), u"3,5,");

    // A failure frees the place for the next question but leaves kDay in the text until
    // forgetFailed() takes it out.
    agenda.end(kDay, kFailed);
    EXPECT_EQ(next(), question(kWeek));
    // The question goes back unanswered, so takeNext() hands out the same one again.
    agenda.postpone();
    EXPECT_EQ(BackupAgenda::idsIn(agenda.text()), (std::vector{kDay, kWeek}));
    EXPECT_EQ(next(), question(kWeek));
    agenda.drop(kWeek);
    // kWeek has already been dropped here. Naming it as well does no harm, and kDay goes because
    // it has failed.
    agenda.forgetFailed(std::array{kDay, kWeek});
    EXPECT_EQ(agenda.text(), u"");
}

TEST_F(Agenda, OwesWhatSomebodyHasAskedForOrHasToBeAskedAboutUntilTheyHaveHeardOfIt) {
    // Unlike fallDue(), stayDue() brings in what was due before. A later fallDue() for the same id
    // does not make it owed, as the second check shows, whereas kWeek, which is new, is owed at
    // once.
    agenda.stayDue(kDay, true);
    agenda.stayDue(kHourly, false);
    EXPECT_THAT(agenda.owed(), IsEmpty()) << "the last session has left them";
    agenda.fallDue(kDay, true);
    EXPECT_THAT(agenda.owed(), IsEmpty());
    agenda.fallDue(kWeek, true);
    agenda.fallDue(kOften, false);
    EXPECT_THAT(agenda.owed(), ElementsAre(kWeek)) << "the other comes back by itself";

    // A wish makes both owed: kDay, which had been left over, and kOften, which asks nothing.
    // Starting kDay does not take it off the list; its end does.
    agenda.want(kDay);
    agenda.want(kOften);
    EXPECT_EQ(next(), run(kDay));
    EXPECT_THAT(agenda.owed(), ElementsAre(kDay, kWeek, kOften));
    agenda.end(kDay, kFailed);
    agenda.drop(kWeek);
    EXPECT_THAT(agenda.owed(), ElementsAre(kOften)) << "a failure has its own page";
}

TEST_F(Agenda, RunsWhatAsksNothingWhileAnAnswerIsAwaited) {
    agenda.fallDue(kDay, true);
    EXPECT_EQ(next(), question(kDay));
    for (const LONG id : {kOften, kHourly}) agenda.fallDue(id, false);
    EXPECT_EQ(next(), run(kOften, Asker::clock));
    // The answer for kDay comes after kHourly has fallen due, yet kDay runs first: what somebody
    // has asked for goes before what the clock has started.
    agenda.want(kDay);
    agenda.end(kOften, !kFailed);
    EXPECT_EQ(next(), run(kDay));

    agenda.end(kDay, !kFailed);
    EXPECT_EQ(next(), run(kHourly, Asker::clock)) << "it asks nothing, whoever has run before";
}

TEST_F(Agenda, CallsForItsUserOnlyWhileAnAnswerIsMissing) {
    agenda.fallDue(kDay, true);
    EXPECT_EQ(next(), question(kDay));
    // Falling due again while the question is out must not produce a second one.
    agenda.fallDue(kDay, true);
    EXPECT_EQ(next(), std::nullopt) << "somebody is being asked about it";
    agenda.postpone();
    EXPECT_TRUE(agenda.isPostponed());
    EXPECT_EQ(next(), question(kDay));
    EXPECT_FALSE(agenda.isPostponed()) << "the question calls by itself";
    agenda.postpone();
    // Dropping the one that was postponed has to clear the mark too, or the agenda would go on
    // calling for an answer to nothing.
    agenda.drop(kDay);
    EXPECT_FALSE(agenda.isPostponed());
}

TEST_F(Agenda, OneThatHasFailedIsDueAgainAtItsNextTime) {
    agenda.fallDue(kOften, false);
    EXPECT_EQ(next(), run(kOften, Asker::clock));
    agenda.end(kOften, kFailed);
    EXPECT_EQ(next(), std::nullopt);
    EXPECT_EQ(agenda.text(), u"7,");
    // A failed one stays in the text but is not handed out again until it falls due anew.
    agenda.fallDue(kOften, false);
    EXPECT_EQ(next(), run(kOften, Asker::clock));
    // By now kOften runs a second time, so forgetting its earlier failure must leave the present
    // run alone.
    agenda.forgetFailed(std::array{kOften});
    EXPECT_TRUE(agenda.isRunning());

    agenda.end(kOften, !kFailed);
    agenda.want(kManualRun);
    EXPECT_EQ(next(), run(kManualRun));
    agenda.end(kManualRun, kFailed);
    EXPECT_EQ(agenda.text(), u"") << "one by hand is known only to who has it on the screen";
}

TEST_F(Agenda, OneThatLacksADiskWaitsForItUntilAnythingElseHappensToIt) {
    // The folder given to end() names the disk that is missing. It has to come back unchanged from
    // awaitedDisks().
    const std::vector<BackupAgenda::AwaitedDisk> stick{{kDay, u"E:\\Backups"}};
    const std::function<void()> events[] = {
        [&] { agenda.want(kDay); },
        [&] { agenda.fallDue(kDay, true); },
        [&] { agenda.drop(kDay); },
        [&] { agenda.end(kDay, kFailed); },
    };
    // Each event must end the waiting by itself. A round goes through failure, forgetting and
    // waiting before its event, and the drop at its end clears the agenda for the next round.
    for (const auto& happens : events) {
        agenda.end(kDay, kFailed, stick[0].folder);
        EXPECT_EQ(agenda.text(), u"3,");
        EXPECT_THAT(agenda.awaitedDisks(), IsEmpty()) << "nobody has read that";
        agenda.forgetFailed(std::array{kDay});
        EXPECT_EQ(agenda.awaitedDisks(), stick);
        EXPECT_EQ(agenda.text(), u"") << "for this session only";
        EXPECT_EQ(next(), std::nullopt);
        happens();
        EXPECT_THAT(agenda.awaitedDisks(), IsEmpty());
        agenda.drop(kDay);
    }
    // Without a failure there is no page to read first, so the disk is awaited at once, with no
    // call of forgetFailed().
    agenda.end(kDay, !kFailed, stick[0].folder);
    EXPECT_EQ(agenda.awaitedDisks(), stick) << "its user has stopped it for that reason";
}

TEST_F(Agenda, OneThatStandsStillHoldsUpNoOther) {
    // Says that the runs at work stand still, which lets another begin beside them. Plain next()
    // would get nothing while one runs.
    const auto pass = [&] { return agenda.takeNext({.others = Others::standStill}); };
    agenda.want(kManualRun);
    EXPECT_EQ(next(), run(kManualRun));
    EXPECT_FALSE(agenda.isAnyWaiting());
    agenda.fallDue(kDay, true);
    agenda.fallDue(kOften, false);
    EXPECT_TRUE(agenda.isAnyWaiting());
    EXPECT_EQ(next(), std::nullopt);
    // kDay fell due first, but kOften needs no answer and goes ahead of the question.
    EXPECT_EQ(pass(), run(kOften, Asker::clock));
    // kOften is already at work, so the wish must not start it a second time; the question for
    // kDay comes instead.
    agenda.want(kOften);
    EXPECT_EQ(pass(), question(kDay)) << "the other is at work";
    agenda.want(kDay);
    EXPECT_EQ(pass(), run(kDay));
    for (const LONG id : {kOften, kDay}) agenda.end(id, !kFailed);
    // The run by hand is still at work here, as the next check shows, but it has no place in the
    // text.
    EXPECT_EQ(agenda.text(), u"");
    EXPECT_TRUE(agenda.isRunning());
}

TEST_F(Agenda, OneThatNeedsTheDriveOfAnotherWaitsForItHoweverStillThatStands) {
    agenda.want(kDay);
    EXPECT_EQ(next(), run(kDay));
    agenda.want(kWeek);
    agenda.fallDue(kOften, false);
    // lacksPlace is asked for each id, and holds back kWeek alone. Though wanted earlier, it is
    // passed over for kOften and stays awaited until a call without that objection finds nothing
    // at work.
    const BackupAgenda::Now now{.others = Others::standStill,
                                .lacksPlace = [](LONG id) { return id == kWeek; }};
    EXPECT_EQ(agenda.takeNext(now), run(kOften, Asker::clock));
    EXPECT_EQ(agenda.takeNext(now), std::nullopt);
    EXPECT_TRUE(agenda.isAwaited());
    for (const LONG id : {kDay, kOften}) agenda.end(id, !kFailed);
    EXPECT_EQ(next(), run(kWeek));
}

TEST_F(Agenda, WhoHasAskedForOneWaitsForNoneThatOnlyWaitsForADisk) {
    agenda.fallDue(kOften, false);
    EXPECT_EQ(next(), run(kOften, Asker::clock));
    agenda.fallDue(kHourly, false);
    agenda.fallDue(kDay, true);
    // With Others::wait a wish may start beside the others, but what is merely due may not. Three
    // things are checked in turn: no wish, a wish that lacks its place, and a wish that has it.
    BackupAgenda::Now now{.others = Others::wait};
    EXPECT_EQ(agenda.takeNext(now), std::nullopt) << "schedules have time";
    agenda.want(kManualRun);
    EXPECT_EQ(next(), std::nullopt);
    now.lacksPlace = [](LONG id) { return id == kManualRun; };
    EXPECT_EQ(agenda.takeNext(now), std::nullopt);
    now.lacksPlace = {};
    EXPECT_EQ(agenda.takeNext(now), run(kManualRun));
}

TEST_F(Agenda, ShowsWhatItsUserHasAskedForLast) {
    // The step itself does not matter in this test, only what front() says after it.
    const auto begin = [&] { agenda.takeNext({.others = Others::standStill}); };
    EXPECT_EQ(agenda.front(), std::nullopt);
    agenda.fallDue(kDay, true);
    agenda.fallDue(kOften, false);
    begin();
    EXPECT_EQ(agenda.front(), std::nullopt) << "nobody has asked for it";

    agenda.want(kManualRun);
    EXPECT_EQ(agenda.front(), kManualRun) << "it waits for its turn";
    begin();
    EXPECT_EQ(agenda.front(), kManualRun);
    agenda.want(kWeek);
    EXPECT_EQ(agenda.front(), kManualRun) << "asked for as well, and at work";
    begin();
    EXPECT_EQ(agenda.front(), kWeek);
    agenda.want(kOften);
    EXPECT_EQ(agenda.front(), kOften) << "its user has asked for it after all";
    // Ending them in the reverse order of the wishes uncovers the one before each time: 7, then 5,
    // then the run by hand, then none.
    for (const LONG id : {kOften, kWeek, kManualRun}) {
        EXPECT_EQ(agenda.front(), id);
        agenda.end(id, !kFailed);
    }
    EXPECT_EQ(agenda.front(), std::nullopt);
}

/// Its user reads all that comes up, or nothing.
struct Launcher final : ComObject<IHubReports> {
    // Puts its text into known for exactly as long as it lives, so a test can see which reports
    // the news still holds.
    struct Report final : ComObject<IHubReport> {
        Report(Launcher& launcher, std::u16string_view text) : launcher(&launcher), text(text) {
            launcher.known.insert(this->text);
        }
        // Erases through an iterator: erasing by value would take out every equal text, including
        // those of reports that are still alive.
        ~Report() override { launcher->known.erase(launcher->known.find(text)); }
        HRESULT PutOnPage() override { return S_OK; }
        // Reads the launcher's flag at the time of the call, so a change to isRead also counts for
        // reports made before it.
        HRESULT get_Read(VARIANT_BOOL* isRead) override {
            *isRead = launcher->isRead;
            return S_OK;
        }

        // Keeps the launcher alive for as long as its reports, whose destructors still write to
        // known.
        const ComPtr<Launcher> launcher;
        const std::u16string text;
    };

    HRESULT Tell(RunEnd, std::u16string_view text, VARIANT_BOOL,
                 ComPtr<IHubReport>* report) override {
        *report = makeObject<Report>(*this, text);
        return S_OK;
    }

    bool isRead = false;
    // A multiset, because two reports may carry the same text.
    std::multiset<std::u16string> known;
};

struct News : Test {
    static BackupNews::Result complete(LONG id, std::u16string text) {
        return {.backup = {.id = id}, .page = plugin::Completion{std::move(text)}};
    }
    static BackupNews::Result failed(LONG id, std::u16string text, std::u16string cause = {}) {
        return {.backup = {.id = id},
                .page = plugin::Failure{std::move(text)},
                .cause = std::move(cause)};
    }
    // A completion by its type, but flagged as incomplete. The tests below expect it to be handled
    // like a warning.
    static BackupNews::Result incomplete(LONG id, std::u16string text) {
        return {.backup = {.id = id},
                .page = plugin::Completion{std::move(text), CFT_ShowDone | CFT_Incomplete}};
    }
    static BackupNews::Result byHand(std::u16string source) {
        // The text has to be built before source is moved away in the next line.
        BackupNews::Result result = failed(kManualRun, u"of " + source);
        result.backup.record.source = std::move(source);
        return result;
    }
    /// Empty when there is none.
    std::u16string turnPage() {
        const auto page = news.turnPage();
        // Works for either kind of page because both have a text.
        return page ? std::visit([](const auto& each) { return each.text; }, *page) : u"";
    }
    std::vector<LONG> take() {
        std::vector<LONG> ids;
        for (const auto& each : news.take()) ids.push_back(each.backup.id);
        return ids;
    }

    // Has to be declared before news, which is built from it.
    const ComPtr<Launcher> launcher = makeObject<Launcher>();
    BackupNews news{launcher};
};

TEST_F(News, OfEachBackupHasAPageOfItsOwnAndFailuresComeFirst) {
    news.tell(complete(kDay, u"Day: all"));
    EXPECT_EQ(turnPage(), u"Day: all");
    EXPECT_TRUE(news.isUp());
    news.tell(complete(kWeek, u"Week: all"));
    EXPECT_FALSE(news.hidesNews());
    // Both runs by hand have the same id, yet neither may replace the page of the other.
    news.tell(byHand(u"C:\\Letters"));
    news.tell(byHand(u"C:\\Photos"));
    EXPECT_TRUE(news.isUp()) << "somebody reads it";
    EXPECT_TRUE(news.hidesNews());
    EXPECT_THAT(launcher->known, SizeIs(4)) << "whatever page is up";

    // kDay was up but has not been taken, so it gives way to the failures and comes back after
    // them.
    EXPECT_EQ(turnPage(), u"of C:\\Letters");
    EXPECT_EQ(news.take().front().backup.record.source, u"C:\\Letters");
    EXPECT_EQ(turnPage(), u"of C:\\Photos");
    EXPECT_THAT(take(), ElementsAre(kManualRun));
    for (const LONG id : {kDay, kWeek}) {
        turnPage();
        EXPECT_THAT(take(), ElementsAre(id));
    }
    EXPECT_EQ(turnPage(), u"");
}

TEST_F(News, OfOneCauseSharesAPageUntilOneOfItsBackupsIsMade) {
    // Failures with an equal cause share a page, here 3 and 7. The one for kWeek gives no cause
    // and stays apart, although it was told between them.
    news.tell(failed(kDay, u"Day: no disk", u"E:\\"));
    news.tell(failed(kWeek, u"Week: full"));
    news.tell(failed(kOften, u"Often: no disk", u"E:\\"));
    EXPECT_EQ(turnPage(), u"Day: no disk\n\nOften: no disk");
    // The shared page still names kOften, so it comes down. Turned up again, it has the text of
    // kDay alone.
    news.tell(complete(kOften, u"Often: all"), false);
    EXPECT_FALSE(news.isUp()) << "it says too much";
    EXPECT_EQ(turnPage(), u"Day: no disk");
}

TEST_F(News, OfWhatNobodyHasAskedForIsWhatIsMissingUntilThatIsRead) {
    constexpr bool kAskedFor = true;
    const auto all = complete(kOften, u"all");
    for (const auto& warning : {failed(kOften, u"no disk"), incomplete(kOften, u"one left out")}) {
        // True if the result gets its page. False covers both no page, which reads as an empty
        // text, and a different one.
        const auto tells = [&](const BackupNews::Result& result) {
            news.tell(result, !kAskedFor);
            return turnPage() == result.text();
        };
        EXPECT_TRUE(tells(warning));
        news.tell(warning, !kAskedFor);
        EXPECT_TRUE(news.isUp()) << "the same once more";
        EXPECT_THAT(take(), ElementsAre(kOften));
        // The same warning has been read and nothing has been made since, so it is kept back. The
        // next one has another text and gets through.
        EXPECT_FALSE(tells(warning));
        EXPECT_THAT(launcher->known, IsEmpty());
        EXPECT_TRUE(tells(failed(kOften, u"full")));
        EXPECT_FALSE(tells(all));
        EXPECT_FALSE(news.isUp()) << "it holds no longer";

        EXPECT_TRUE(tells(warning));
        take();
        news.tell(all, kAskedFor);
        EXPECT_EQ(turnPage(), u"all");
        EXPECT_TRUE(tells(warning)) << "made since";
        take();
        // A success in between makes an old warning news again, so the next round starts with
        // nothing remembered from this one.
        news.tell(all, !kAskedFor);
    }
}

TEST_F(News, ThatHasToGiveWayToAWarningComesBackAfterIt) {
    news.tell(complete(kDay, u"Day: all"));
    turnPage();
    news.tell(failed(kWeek, u"Week: full"));
    // Takes the page down without counting it as answered, which is why take() finds nothing and
    // kDay returns once the warning has been dealt with.
    news.putBack();
    EXPECT_THAT(take(), IsEmpty()) << "nobody has answered it";
    EXPECT_EQ(turnPage(), u"Week: full");
    EXPECT_THAT(take(), ElementsAre(kWeek));
    EXPECT_EQ(turnPage(), u"Day: all");
}

TEST_F(News, AreSeenOneByOneWhateverPageStandsThere) {
    const auto good = complete(kDay, u"old");
    const auto bad = failed(kDay, u"old");
    // Each row pairs an old result, which may have been seen, with a fresh one. An unseen old page
    // gives way only to a failure, and only if it is no failure itself: good, unseen and then
    // failed shows "new", while bad, unseen and then failed shows "old". Once seen, it lets any
    // fresh one go first.
    const struct {
        std::optional<BackupNews::Result> old;
        bool isSeen;
        BackupNews::Result fresh;
        bool comesFirst;
    } cases[] = {
        {{}, false, complete(kWeek, u"new"), true},    {{}, false, failed(kWeek, u"new"), true},
        {good, false, complete(kWeek, u"new"), false}, {good, false, failed(kWeek, u"new"), true},
        {good, true, complete(kWeek, u"new"), true},   {good, true, failed(kWeek, u"new"), true},
        {bad, false, complete(kWeek, u"new"), false},  {bad, false, failed(kWeek, u"new"), false},
        {bad, true, complete(kWeek, u"new"), true},    {bad, true, failed(kWeek, u"new"), true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        // A new object for each row, so that no page is left from the row before. The launcher is
        // shared, and its flag is set anew.
        news = BackupNews(launcher);
        launcher->isRead = each.isSeen;
        if (each.old) news.tell(*each.old);
        turnPage();
        news.leavePage();
        news.tell(each.fresh);
        // News is hidden only if an old page stands in front of it: without one, the fresh result
        // comes first and nothing hides it.
        EXPECT_EQ(news.hidesNews(), each.old && each.comesFirst);
        news.putBack();
        EXPECT_EQ(turnPage(), each.comesFirst ? u"new" : u"old");
        take();
        EXPECT_EQ(turnPage().empty(), !each.old) << "the other one is not lost";
    }
}

}  // namespace
}  // namespace tovan::ferrow
