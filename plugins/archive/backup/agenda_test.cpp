#include "plugins/archive/backup/agenda.h"

#include <gmock/gmock.h>

#include <array>

#include "launcher/hubapi/interfaces/pane_flags.h"
#include "plugins/archive/backup/news.h"

namespace tovan::ferrow {
namespace {

using namespace testing;
using Asker = BackupAgenda::Asker;
using Step = BackupAgenda::Step;

constexpr bool kFailed = true;
constexpr LONG kDay = 3;
constexpr LONG kWeek = 5;
constexpr LONG kOften = 7;
constexpr LONG kHourly = 9;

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
    for (const LONG id : {kDay, kWeek, kDay}) agenda.fallDue(id, true);
    EXPECT_EQ(next(), question(kDay));
    EXPECT_EQ(next(), std::nullopt) << "somebody is being asked";
    agenda.want(kDay);
    EXPECT_EQ(next(), run(kDay));
    EXPECT_EQ(next(), std::nullopt) << "one runs";
    EXPECT_EQ(agenda.text(), u"3,5,");

    agenda.end(kDay, kFailed);
    EXPECT_EQ(next(), question(kWeek));
    agenda.postpone();
    EXPECT_EQ(BackupAgenda::idsIn(agenda.text()), (std::vector{kDay, kWeek}));
    EXPECT_EQ(next(), question(kWeek));
    agenda.drop(kWeek);
    agenda.forgetFailed(std::array{kDay, kWeek});
    EXPECT_EQ(agenda.text(), u"");
}

TEST_F(Agenda, RunsWhatAsksNothingWhileAnAnswerIsAwaited) {
    agenda.fallDue(kDay, true);
    EXPECT_EQ(next(), question(kDay));
    for (const LONG id : {kOften, kHourly}) agenda.fallDue(id, false);
    EXPECT_EQ(next(), run(kOften, Asker::clock));
    agenda.want(kDay);
    agenda.end(kOften, !kFailed);
    EXPECT_EQ(next(), run(kDay));

    agenda.end(kDay, !kFailed);
    EXPECT_EQ(next(), run(kHourly, Asker::clock)) << "it asks nothing, whoever has run before";
}

TEST_F(Agenda, CallsForItsUserOnlyWhileAnAnswerIsMissing) {
    agenda.fallDue(kDay, true);
    EXPECT_EQ(next(), question(kDay));
    agenda.fallDue(kDay, true);
    EXPECT_EQ(next(), std::nullopt) << "somebody is being asked about it";
    agenda.postpone();
    EXPECT_TRUE(agenda.isPostponed());
    EXPECT_EQ(next(), question(kDay));
    EXPECT_FALSE(agenda.isPostponed()) << "the question calls by itself";
    agenda.postpone();
    agenda.drop(kDay);
    EXPECT_FALSE(agenda.isPostponed());
}

TEST_F(Agenda, OneThatHasFailedIsDueAgainAtItsNextTime) {
    agenda.fallDue(kOften, false);
    EXPECT_EQ(next(), run(kOften, Asker::clock));
    agenda.end(kOften, kFailed);
    EXPECT_EQ(next(), std::nullopt);
    EXPECT_EQ(agenda.text(), u"7,");
    agenda.fallDue(kOften, false);
    EXPECT_EQ(next(), run(kOften, Asker::clock));
    agenda.forgetFailed(std::array{kOften});
    EXPECT_TRUE(agenda.isRunning());

    agenda.end(kOften, !kFailed);
    agenda.want(kManualRun);
    EXPECT_EQ(next(), run(kManualRun));
    agenda.end(kManualRun, kFailed);
    EXPECT_EQ(agenda.text(), u"") << "one by hand is known only to who has it on the screen";
}

TEST_F(Agenda, OneThatStandsStillHoldsUpNoOther) {
    const auto pass = [&] { return agenda.takeNext({.isStandstill = true}); };
    agenda.want(kManualRun);
    EXPECT_EQ(next(), run(kManualRun));
    EXPECT_FALSE(agenda.isAnyWaiting());
    agenda.fallDue(kDay, true);
    agenda.fallDue(kOften, false);
    EXPECT_TRUE(agenda.isAnyWaiting());
    EXPECT_EQ(next(), std::nullopt);
    EXPECT_EQ(pass(), run(kOften, Asker::clock));
    agenda.want(kOften);
    EXPECT_EQ(pass(), question(kDay)) << "the other is at work";
    agenda.want(kDay);
    EXPECT_EQ(pass(), run(kDay));
    for (const LONG id : {kOften, kDay}) agenda.end(id, !kFailed);
    EXPECT_EQ(agenda.text(), u"");
    EXPECT_TRUE(agenda.isRunning());
}

TEST_F(Agenda, OneThatNeedsTheDriveOfAnotherWaitsForItHoweverStillThatStands) {
    agenda.want(kDay);
    EXPECT_EQ(next(), run(kDay));
    agenda.want(kWeek);
    agenda.fallDue(kOften, false);
    const BackupAgenda::Now now{.isStandstill = true,
                                .lacksDrive = [](LONG id) { return id == kWeek; }};
    EXPECT_EQ(agenda.takeNext(now), run(kOften, Asker::clock));
    EXPECT_EQ(agenda.takeNext(now), std::nullopt);
    EXPECT_TRUE(agenda.isAwaited());
    for (const LONG id : {kDay, kOften}) agenda.end(id, !kFailed);
    EXPECT_EQ(next(), run(kWeek));
}

TEST_F(Agenda, OnlyWhatAsksNothingPassesWhoIsAboutToBeginOne) {
    agenda.fallDue(kDay, true);
    agenda.want(kWeek);
    agenda.fallDue(kOften, false);
    EXPECT_EQ(agenda.takeNext({.isHeld = true}), std::nullopt);
    EXPECT_EQ(agenda.takeNext({.isHeld = true, .isStandstill = true}), run(kOften, Asker::clock));
    EXPECT_EQ(agenda.takeNext({.isHeld = true, .isStandstill = true}), std::nullopt);
    EXPECT_EQ(agenda.takeNext({.isStandstill = true}), run(kWeek));
}

TEST(News, OfEachBackupStaysUntilSomebodyTakesItAway) {
    BackupNews news;
    news.tell(BackupNews::Success{kDay, {u"Day: all", CFT_ShowDiscLabeler}});
    news.tell(BackupNews::Success{kWeek, {u"Week: two left out", CFT_Incomplete}});
    EXPECT_EQ(news.successes()->text, u"Day: all\n\nWeek: two left out");
    EXPECT_EQ(news.successes()->buttons, CFT_Incomplete);
    EXPECT_FALSE(news.failures());

    news.tell(BackupNews::Failure{kDay, u"Day: no disk"});
    news.tell(BackupNews::Failure{kManualRun, u"By hand: full"});
    news.tell(BackupNews::Failure{kOften, u"Often: no disk"});
    EXPECT_EQ(news.failures()->text, u"Day: no disk\n\nBy hand: full\n\nOften: no disk");
    news.takeBackFailure(kOften);
    news.noteFailuresShown();
    news.tell(BackupNews::Failure{kOften, u"Often: full"});
    EXPECT_THAT(news.retried(), ElementsAre(kDay, kManualRun));
    EXPECT_THAT(news.takeFailures(), ElementsAre(kDay, kManualRun));
    EXPECT_EQ(news.failures()->text, u"Often: full") << "it has come since";
    EXPECT_TRUE(news.isKnown({kDay, u"Day: no disk"}));
    EXPECT_FALSE(news.isKnown({kDay, u"Day: full"}));
    news.takeBackFailure(kDay);
    EXPECT_FALSE(news.isKnown({kDay, u"Day: no disk"})) << "made since";
    news.takeSuccesses();
    EXPECT_TRUE(news.successes()) << "nobody has seen them";
    news.noteSuccessesShown();
    news.takeSuccesses();
    EXPECT_FALSE(news.successes());
}

}  // namespace
}  // namespace tovan::ferrow
