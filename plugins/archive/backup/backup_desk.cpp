/*
 * Chooses which backup runs next, runs it, and takes its result to the panes, the schedules and
 * the settings. RunNow, RunScheduled and RunDue put an id into the agenda and call goOn(), which
 * posts takeNext(); there the agenda names a step, which is started or asked about. A run answers
 * through the hooks from begin(): OnTold passes on its page, and OnRunEnded settles its place in
 * the agenda and calls goOn() again. Backups by hand share the id kManualRun, so byHand_ keeps
 * their order and its first element is the one the agenda means. Unfinished work is noted in
 * settings, which the constructor reads back.
 */
#include "plugins/archive/backup/backup_desk.h"

#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/dialogs/modal_run.h"
#include "platform/system/shown_path.h"
#include "platform/window/input.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/passing_question.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {
namespace {

// Those of the run by hand, beside its source
const plugin::PluginSetting<std::u16string> kTermsUnderWay{u"TermsUnderWay"};
const plugin::PluginSetting<std::u16string> kPlacesUnderWay{u"PlacesUnderWay"};

/// Whatever moves less often waits for somebody or something.
constexpr DWORD kStandstill = 120'000;
/// One at work tells of something new more often.
constexpr DWORD kWaitsForDisk = 5'000;
/// Whose mouse has rested for so long is gone, or has nothing to do there.
constexpr DWORD kRest = 60'000;
/// How often it is looked whether the others still keep somebody from theirs.
constexpr DWORD kPollInterval = 1'000;
/// Who is asked whether the program may end may also say no.
constexpr DWORD kDecidingToStay = 3'000;

/// A text of the launcher; %1: who is at work
constexpr int kWaitingForName = 41857;

/// As its schedule notes it.
LONG leftOutBy(const BackupNews::Result& result) {
    // A failure can come without a run, as from failThoseThatWaitWith(), so it has to be settled
    // before result.run is used.
    if (result.hasFailed()) return kFailed;
    const DataDiscRecorder& recorder = result.run->recorder();
    return recorder.hasOnlyKeptCopies() ? kKeptCopies : recorder.problemCount();
}

}  // namespace

BackupDesk::BackupDesk(const plugin::TaskHost& host, std::function<void()> stateChanged,
                       std::function<void(const BackupSchedule&)> madeByHand)
    : host_(host),
      stateChanged_(std::move(stateChanged)),
      madeByHand_(std::move(madeByHand)),
      schedules_(host) {
    // The stored record counts only when its source equals this setting, so one left over from
    // another run is ignored. What is found is not started again; it is held in interrupted_ until
    // the page comes into sight.
    if (const std::u16string source = host.get(setting::kRunUnderWay); !source.empty()) {
        if (const auto record = readBegunRun(); record && record->source == source) {
            const auto terms = BackupTerms::fromText(host.get(kTermsUnderWay));
            interrupted_ = {.id = kManualRun,
                            .record = *record,
                            .terms = terms.value_or(BackupTerms::now(host, record->types)),
                            .chosen = ChosenPlaces::fromText(host.get(kPlacesUnderWay))};
        }
    }
    // An id whose schedule is gone by now is passed over, and the next noteDue() writes the list
    // without it.
    for (const LONG id : BackupAgenda::idsIn(host.get(setting::kDueSchedules))) {
        if (const auto schedule = schedules_.find(id)) agenda_.stayDue(id, schedule->asksFirst());
    }
    goOn();
}

// What is due

void BackupDesk::RunNow(BackupSchedule byHand) {
    // The new backup goes to the end, but the settings keep describing the first. If one by hand
    // has already begun, nothing is wanted here: endByHand() asks the agenda for the next when
    // that one is over.
    byHand_.push_back(std::move(byHand));
    noteRunByHand(&byHand_.front());
    if (!agenda_.isBegun(kManualRun)) agenda_.want(kManualRun);
    goOn();
}

void BackupDesk::RunScheduled(LONG id) {
    if (id < 0 || !schedules_.GetScheduler()) return;
    // One that runs already is not started twice. If its schedule has been changed since, the new
    // version runs as a backup by hand, because the running one still holds the id: with id 5,
    // savedAs becomes 5 and id becomes kManualRun.
    if (BackupRun* const run = runOf(id)) {
        auto schedule = schedules_.find(id);
        if (schedule && !schedule->makesSameAs(run->job())) {
            schedule->savedAs = std::exchange(schedule->id, kManualRun);
            return RunNow(std::move(*schedule));
        }
        run->attend();
        showRunState();
    }
    agenda_.want(id);
    goOn();
}

BackupRun* BackupDesk::runOf(LONG id) {
    // A run that has ended may still be in the list for the sake of its page, so it has to be
    // passed over here.
    const auto run = std::ranges::find_if(
        runs_, [id](const Slot& each) { return goesOn(each) && each->job().id == id; });
    return run == runs_.end() ? nullptr : &**run;
}

void BackupDesk::RunDue(LONG id) {
    const auto schedule = schedules_.find(id);
    if (!schedule) return;
    agenda_.fallDue(id, schedule->asksFirst());
    goOn();
}

void BackupDesk::goOn() {
    noteDue();
    // Posted rather than called, because goOn() is also reached from a run's own hook, and
    // takeNext() can lead to begin(), which removes ended runs from the list.
    later_.post([this] { takeNext(); });
}

void BackupDesk::setInSight(bool isInSight) {
    isInSight_ = isInSight;
    if (isInSight && interrupted_) {
        interrupted_.reset();
        // With another backup by hand in the queue, the settings already describe that one and
        // must stay.
        if (byHand_.empty()) noteRunByHand(nullptr);
    }
    if (isInSight) return goOn();
    showWarningsFirst();
}

void BackupDesk::forgetDeleted() {
    // A deleted schedule that is running keeps its place in the agenda for now. Its run is stopped
    // below, and OnRunEnded() drops the id.
    for (const LONG id : agenda_.schedules()) {
        if (!agenda_.isRunning(id) && !schedules_.find(id)) agenda_.drop(id);
    }
    for (Slot& run : runs_) {
        if (goesOn(run) && isDeleted(run->job())) run->stop();
    }
    news_.forgetWarnings([this](const BackupSchedule& backup) { return isDeleted(backup); });
    noteDue();
}

bool BackupDesk::isDeleted(const BackupSchedule& job) const {
    // Backups with a negative id belong to no schedule, so they do not count as deleted.
    return job.id >= 0 && !schedules_.find(job.id);
}

void BackupDesk::takeNext() {
    const auto step = agenda_.takeNext({.isEnding = host_.get(kProgramEnds),
                                        .others = others(),
                                        .lacksPlace = [this](LONG id) { return lacksPlace(id); }});
    // The timer and the panes are settled before ask(), since its message box returns only after
    // an answer and other runs go on meanwhile.
    watch();
    if (step && !step->asksFirst) start(*step);
    arrange();
    if (step && step->asksFirst) ask(step->id);
}

BackupAgenda::Others BackupDesk::others() const {
    using enum BackupAgenda::Others;
    const auto isAgo = [now = GetTickCount()](DWORD pause, DWORD time) {
        // Unsigned subtraction stays right when the tick count wraps: from 0xFFFFFFFB to 5 it
        // gives 10.
        return now - time >= pause;
    };
    const auto stands = [&](const Slot& run) {
        return !goesOn(run) || isAgo(kStandstill, run->recorder().movedAt());
    };
    const auto waits = [&](const Slot& run) {
        return !goesOn(run) ||
               (run->isUnattended() && isAgo(kWaitsForDisk, run->recorder().movedAt()));
    };
    // Without runs, all_of is true and the answer is standStill. A run that last moved 6 seconds
    // ago counts as waiting if it is unattended and as working if somebody attends to it; after
    // 120 seconds both stand still.
    if (std::ranges::all_of(runs_, stands)) return standStill;
    return std::ranges::all_of(runs_, waits) ? wait : work;
}

bool BackupDesk::lacksPlace(LONG id) const {
    const auto job = jobOf(id);
    // An id without a job is not held back here; start() and ask() drop it when its turn comes.
    if (!job) return false;
    // One whose disk wakes up is going to write, and perhaps the same files.
    const bool isShareable = !plugin::IsOpticalDrive(job->record.destination) &&
                             others() == BackupAgenda::Others::standStill;
    const std::u16string place = today(*job).destination;
    // Destinations are compared as they are today, so two schedules that recorded different paths
    // still meet when both now lead to the same folder.
    return !isShareable && std::ranges::any_of(runs_, [&](const Slot& run) {
        return goesOn(run) && equalIgnoringCase(today(run->job()).destination, place);
    });
}

std::u16string BackupDesk::nameOf(const BackupSchedule& job) const {
    // A backup without a name goes by its source folder.
    const std::u16string name = schedules_.underNewName(job).name;
    return name.empty() ? shownPath(job.record.source) : name;
}

std::optional<BackupSchedule> BackupDesk::jobOf(LONG id) const {
    if (id != kManualRun) return schedules_.find(id);
    return byHand_.empty() ? std::nullopt : std::optional(byHand_.front());
}

void BackupDesk::watch() {
    if (!agenda_.isAnyWaiting()) return watch_.reset();
    // The timer makes up for what nobody reports, such as a run that has stopped moving. It looks
    // each second while somebody is kept waiting, every three seconds while the program is about
    // to end, and otherwise after 120 seconds, when a standstill can first be seen.
    const DWORD pause = agenda_.isAwaited()       ? kPollInterval
                        : host_.get(kProgramEnds) ? kDecidingToStay
                                                  : kStandstill;
    watch_.emplace().later(pause, [this] { takeNext(); });
}

void BackupDesk::ask(LONG id) {
    const auto schedule = schedules_.find(id);
    if (!schedule) {
        agenda_.drop(id);
        return goOn();
    }
    const auto matters = [=, this] { return agenda_.isAskingAbout(id); };
    const plugin::PassingQuestion passing(host_, matters);
    const int answer = host_.messageBox(
        host_.ownText(text::kAskRunSchedule, schedule->name), MB_YESNO | kEnterAgrees,
        {host_.ownText(text::kVerbBackUpNow), host_.ownText(text::kVerbSkip)});
    // Messages are handled while the box is open, so the schedule may have been deleted or settled
    // meanwhile. The answer then no longer counts.
    if (!matters()) return;
    if (answer == IDCANCEL) {
        // Who closes the launcher gives no answer. It may stay open after all.
        agenda_.postpone();
        return noteDue();
    }
    // Yes makes it wanted, so that it comes up again as a step to start. No takes it off the
    // agenda until it falls due again.
    answer == IDYES ? agenda_.want(id) : agenda_.drop(id);
    goOn();
}

// A run

void BackupDesk::start(const BackupAgenda::Step& step) {
    const auto job = jobOf(step.id);
    if (!job) {
        agenda_.drop(step.id);
        return goOn();
    }
    // Noted before the work begins, so that the next start finds it if the program ends in the
    // middle.
    if (job->id == kManualRun) noteRunByHand(&*job);
    begin(*job, BackupRun::isUnattended(*job, step.asker));
}

void BackupDesk::begin(const BackupSchedule& job, bool isUnattended) {
    using enum BackupRun::Place;
    const auto place = agenda_.front() == job.id ? front : behind;
    // Ended runs go, except those that a page in news_ still refers to: its results hold plain
    // pointers to them.
    runs_.remove_if([this](const Slot& run) { return !goesOn(run) && !(run && news_.isOf(*run)); });
    // The hooks below keep this reference for as long as the run lives. It holds because the list
    // does not move its elements when others are added, removed or spliced.
    Slot& run = addRun(place);
    run.emplace(
        host_, job, isUnattended, place,
        BackupRun::Hooks{
            .setRunState = [this, &run](bool isRunning) { noteRunState(*run, isRunning); },
            .measured = [this] { showKindOfDestination(); },
            .told = [this, &run](const auto& page) { return OnTold(*run, page); },
            .ended = [this, &run] { OnRunEnded(*run); },
            .whoWaitsFor = [this, &run](const auto& place) { return describeWaiting(*run, place); },
        });
    if (place == front) {
        turn_.reset();
        news_.putBack();
        host_.panes().hide();
    }
    run->begin();
}

BackupDesk::Slot& BackupDesk::addRun(BackupRun::Place place) {
    if (place == BackupRun::Place::behind) return runs_.emplace_back();
    // The run in front is kept first in the list, so the former one must step back before the new
    // slot goes ahead of it. That slot is still empty, and begin() fills it.
    if (!runs_.empty()) runs_.front()->moveTo(BackupRun::Place::behind);
    return runs_.emplace_front();
}

void BackupDesk::noteRunState(const BackupRun& run, bool isRunning) const {
    const bool isStopped = !isRunning && run.outcome() == BackupRun::Outcome::stopped;
    // A run that stops because the program ends stays noted as under way. One stopped at another
    // time is no longer under way and gets kStopped as its result.
    const bool isBrokenOff = isStopped && host_.get(kProgramEnds);
    schedules_.noteUnderWay(run.job().schedule(), isRunning || isBrokenOff);
    if (isStopped && !isBrokenOff) schedules_.noteResult(run.job(), kStopped, {});
    showRunState();
}

void BackupDesk::showRunState() const {
    const auto keepsForm = [](const Slot& run) { return goesOn(run) && !run->isUnattended(); };
    // Unattended runs by themselves do not set this property. A backup that waits in the pane for
    // its turn does.
    host_.set(TPBT_Running, turn_ || std::ranges::any_of(runs_, keepsForm));
    showKindOfDestination();
    noteUnfinished();
    stateChanged_();
}

std::vector<BackupAtWork> BackupDesk::atWork() const {
    std::vector<BackupAtWork> all;
    for (const Slot& run : runs_) {
        if (goesOn(run)) all.push_back({run->job().id, run->step()});
    }
    return all;
}

void BackupDesk::showKindOfDestination() const {
    const bool isChosenOnDisc = plugin::IsOpticalDrive(host_.get(TPST_CurrentPath));
    const BackupRun* const run = frontRun();
    // The run in front decides, and without one the destination chosen on the page. If a run
    // writes to a disc while the page shows a folder, the two differ, so the style is BBST_Custom
    // with the icon BBIT_Normal.
    const bool isOnDisc =
        run ? plugin::IsOpticalDrive(run->job().record.destination) : isChosenOnDisc;
    // What the next one needs, only its search will tell.
    const BackupRun* const shown = shownRun();
    host_.set(TPLT_UsedKB, shown ? shown->discKB() : 0);
    host_.set(TPLT_CustomBitbudgetIcon, isOnDisc ? BBIT_Normal : BBIT_HardDrive);
    host_.set(TPLT_BitbudgetStyle, isOnDisc == isChosenOnDisc ? BBST_DataNoAppend : BBST_Custom);
}

const BackupRun* BackupDesk::frontRun() const {
    const auto run = std::ranges::find_if(
        runs_, [](const Slot& each) { return goesOn(each) && each->isInFront(); });
    return run == runs_.end() ? nullptr : &**run;
}

const BackupRun* BackupDesk::shownRun() const {
    // Once no run is in front, the size comes from the run whose page is open, if there is one.
    return frontRun() ? frontRun() : news_.shownRun();
}

// How it ends. One that has the panes, and that somebody waits for, shows its page by itself.

plugin::Reports BackupDesk::OnTold(const BackupRun& run, const BackupNews::Page& page) {
    if (isDeleted(run.job())) return {};
    tell({.backup = schedules_.underNewName(run.job()),
          .page = page,
          .cause = run.silentPlace(),
          .run = &run,
          .isShown = run.isInFront()},
         !run.isUnattended());
    // A disk that did not answer this run would hold up the others that need it too, so they fail
    // along with it instead of each trying in turn.
    if (!run.silentPlace().empty()) failThoseThatWaitWith(run);
    return run.isInFront() ? news_.reportsOnPage() : plugin::Reports();
}

void BackupDesk::tell(BackupNews::Result result, bool isAskedFor) {
    // A failure counts as having had files, which also keeps a missing run from being looked at.
    // The schedule is told first, because the result is moved away in the last line.
    const bool hadFiles = result.hasFailed() || !result.run->isWithoutFiles();
    schedules_.noteResult(result.backup, leftOutBy(result), result.text(), hadFiles);
    news_.tell(std::move(result), isAskedFor);
}

void BackupDesk::OnRunEnded(const BackupRun& run) {
    using enum BackupRun::Outcome;
    const BackupSchedule& job = run.job();
    const bool isStopped = run.outcome() == stopped;
    const bool isCutOff =
        isStopped && run.isUnattended() && !isDeleted(job) && host_.get(kProgramEnds);
    // Their user has given up all that the pane has named.
    if (isStopped && !isCutOff && run.isInFront()) {
        for (const BackupSchedule& other : waitingWith(run, run.silentPlace())) giveUp(other.id);
    }
    // Only an unattended run that the program's end has stopped is cut off. One that somebody
    // attends to ends like any other stopped run.
    if (isCutOff)
        agenda_.cutOff(job.id);
    else if (isDeleted(job))
        agenda_.drop(job.id);
    else
        agenda_.end(job.id, run.outcome() == failed, run.awaitedFolder());
    // Has to follow the agenda's update above, since look() takes the awaited folders from there.
    awaitedDisks_.look();
    if (job.id == kManualRun && run.outcome() == made) madeByHand_(job);
    if (job.id == kManualRun) endByHand();
    // Where its progress was, its user sees how it ends, whatever else has happened. The page that
    // is up holds no longer when it was about this backup.
    const bool isAnyPageUp = host_.panes().showsError() || host_.panes().showsComplete();
    if (run.isInFront() || (isAnyPageUp && !news_.isUp())) showNews();
    showWarningsAtRest();
    goOn();
}

void BackupDesk::giveUp(LONG waiting) {
    if (const auto job = jobOf(waiting)) schedules_.noteResult(*job, kStopped, {});
    agenda_.drop(waiting);
}

void BackupDesk::endByHand() {
    // There must be a first backup, and the agenda must be done with it, because the next one
    // takes over the same id. With three in the queue, two remain, and the first of these is noted
    // and wanted.
    byHand_.pop_front();
    noteRunByHand(byHand_.empty() ? nullptr : &byHand_.front());
    if (!byHand_.empty()) agenda_.want(kManualRun);
}

void BackupDesk::failThoseThatWaitWith(const BackupRun& run) {
    const std::u16string& place = run.silentPlace();
    // waitingWith() hands out copies, so failing entries in the agenda does not disturb this loop.
    for (const BackupSchedule& job : waitingWith(run, place)) {
        // Read before agenda_.fail(), while the entry still stands as it waited.
        const bool isAskedFor = !BackupRun::isUnattended(job, agenda_.askerOf(job.id));
        // When both folders are on that disk, the source is the one named.
        const bool isSource = isOnDiskOf(today(job).source, place);
        const auto& own = isSource ? job.record.source : job.record.destination;
        agenda_.fail(job.id, own);
        const std::u16string why =
            phrasedFor(job, host_, host_.ownText(text::kFolderSilent, shownPath(own)));
        tell({.backup = job,
              .page = plugin::Failure{why, plugin::Failure::kMayRetry},
              .cause = place},
             isAskedFor);
    }
}

std::vector<BackupSchedule> BackupDesk::waitingWith(const BackupRun& run,
                                                    std::u16string_view place) const {
    std::vector<BackupSchedule> waiting;
    // A backup by hand takes no others with it, neither when its disk is silent nor when its user
    // gives up.
    if (run.job().id == kManualRun) return waiting;
    for (const LONG id : agenda_.ready()) {
        auto job = schedules_.find(id);
        if (!job) continue;
        const BackupRecord ends = today(*job);
        if (isOnDiskOf(ends.source, place) || isOnDiskOf(ends.destination, place))
            waiting.push_back(std::move(*job));
    }
    return waiting;
}

std::u16string BackupDesk::describeWaiting(const BackupRun& run, std::u16string_view place) const {
    const BackupSchedule& own = run.job();
    if (own.id == kManualRun)
        return host_.ownText(text::kGoesOnAfterwards, shownPath(own.record.source));
    // The run's own name comes first: if "Photos" runs and "Music" waits for the same disk, the
    // text gets "Photos, Music".
    std::vector<std::u16string> names{nameOf(own)};
    for (const BackupSchedule& job : waitingWith(run, place)) names.push_back(job.name);
    return host_.ownText(text::kWaitingBackups, joined(names, u", "));
}

// What there is to read

void BackupDesk::showNews() {
    if (frontRun() || turn_ || news_.isUp()) return;
    host_.panes().takeBackNews();
    const auto page = news_.turnPage();
    if (!page) {
        host_.panes().hide();
        // arrange() does nothing while a page is up, so a backup whose turn was held back by the
        // page gets the pane now.
        return arrange();
    }
    show(*page);
}

void BackupDesk::show(const BackupNews::Page& page) {
    if (const auto* const failure = std::get_if<plugin::Failure>(&page))
        host_.panes().showError(*failure);
    else
        host_.panes().showComplete(std::get<plugin::Completion>(page));
}

void BackupDesk::showReport(LONG id) {
    const auto schedule = schedules_.find(id);
    const std::u16string text = schedules_.lastResult(id);
    if (!schedule || text.empty() || frontRun() || turn_) return;
    // A stored count of 3 gives a completed page marked incomplete, and 0 or no count a plain one.
    // kFailed turns it into a failure that can be retried.
    const LONG leftOut = schedule->leftOut.value_or(0);
    BackupNews::Page page =
        plugin::Completion{text, leftOut == 0 ? CFT_ShowDone : CFT_ShowDone | CFT_Incomplete};
    if (leftOut == kFailed) page = plugin::Failure{text, plugin::Failure::kMayRetry};
    show(news_.open({.backup = *schedule, .page = std::move(page)}));
}

void BackupDesk::arrange() {
    if (news_.isUp()) return;
    // The pane follows the agenda's front. If that has not begun, it shows the turn; if it runs
    // behind, it is brought forward; if there is none, the empty id matches no run.
    const auto id = agenda_.front();
    if (id && !agenda_.isRunning(*id)) return showTurn(*id);
    const bool hasWaited = turn_.has_value();
    turn_.reset();
    const auto run = std::ranges::find_if(
        runs_, [&](const Slot& each) { return goesOn(each) && each->job().id == id; });
    if (run != runs_.end() && !(*run)->isInFront()) {
        if (frontRun()) runs_.front()->moveTo(BackupRun::Place::behind);
        // Keeps the run in front first in the list, on which the calls of runs_.front() rely.
        // Splicing leaves the references in its hooks valid.
        runs_.splice(runs_.begin(), runs_, run);
        (*run)->moveTo(BackupRun::Place::front);
    } else if (!hasWaited) {
        // Nothing has changed in the pane, so there is no new state to show.
        return;
    }
    showRunState();
}

void BackupDesk::showTurn(LONG id) {
    const auto job = jobOf(id);
    if (!job || (turn_ && turn_->id == id)) return;
    if (frontRun()) runs_.front()->moveTo(BackupRun::Place::behind);
    // Worked out when the text is wanted, so it names whichever run goes on by then. The job is
    // copied because byHand_ may have moved on.
    const auto text = [this, job = *job]() -> plugin::ProgressText {
        const auto other = std::ranges::find_if(runs_, goesOn);
        const std::u16string name = other == runs_.end() ? u"" : nameOf((*other)->job());
        return {phrasedFor(job, host_, host_.hubText(kWaitingForName, name)),
                host_.ownText(text::kGoesOnAfterwards, shownPath(job.record.source))};
    };
    turn_.reset();
    turn_.emplace(id, host_, text, [this] { giveUpTurn(); });
    showRunState();
}

void BackupDesk::giveUpTurn() {
    const LONG id = turn_->id;
    // Must come before endByHand(): for a backup by hand, jobOf() reads the first in the queue,
    // which endByHand() removes, and a later drop would take the next one off the agenda.
    giveUp(id);
    if (id == kManualRun) endByHand();
    turn_.reset();
    showRunState();
    goOn();
}

bool BackupDesk::isSomebodyThere() const {
    // The page may be in sight while no window is in the foreground; then nobody counts as being
    // there.
    return isInSight_ && GetForegroundWindow();
}

void BackupDesk::showWarningsFirst() {
    // Who is still there goes on from that page to the next.
    if (!isSomebodyThere()) news_.leavePage();
    turnToNews();
}

void BackupDesk::showUnread() {
    news_.leavePage();
    turnToNews();
}

void BackupDesk::turnToNews() {
    if (!frontRun() && news_.hidesNews()) news_.putBack();
    showNews();
}

void BackupDesk::showWarningsAtRest() {
    // Compares the mouse with where it was when the wait began. If it has moved within the 60
    // seconds, a whole new wait begins, and with nobody there the wait is zero.
    later_.later(isSomebodyThere() ? kRest : 0, [this, before = GetCursorPos()] {
        // Behind another task it takes nothing from anybody, whatever is open there.
        if (isInSight_ && !waitForUser()) return;
        isSomebodyThere() && GetCursorPos() != before ? showWarningsAtRest() : showWarningsFirst();
    });
}

std::vector<BackupNews::Result> BackupDesk::takePage() {
    std::vector<BackupNews::Result> read = news_.take();
    std::vector<LONG> ids;
    for (const BackupNews::Result& each : read) ids.push_back(each.backup.id);
    // If more are queued by hand, the settings describe the first of those and must not be
    // cleared.
    if (std::ranges::count(ids, kManualRun) && byHand_.empty()) noteRunByHand(nullptr);
    agenda_.forgetFailed(ids);
    noteDue();
    host_.panes().hide();
    showKindOfDestination();
    return read;
}

std::optional<LONG> BackupDesk::closePage() {
    const std::vector<BackupNews::Result> read = takePage();
    // Forgetting the failed ones has changed the agenda, so the list of awaited disks is read
    // anew.
    awaitedDisks_.look();
    showNews();
    const auto failed = std::ranges::find_if(
        read, [](const auto& each) { return each.hasFailed() && each.backup.id >= 0; });
    // An id is returned only when nothing else has taken the pane, for which showNews() had to run
    // first. Of several failed schedules, the first counts.
    if (failed == read.end() || news_.isUp() || frontRun() || turn_) return {};
    return failed->backup.id;
}

void BackupDesk::retry() {
    for (const BackupNews::Result& each : takePage()) repeat(each.backup);
}

void BackupDesk::repeat(BackupSchedule backup) {
    const auto schedule = schedules_.find(backup.id);
    // The id alone does not prove that it is the same schedule. If id 4 was "Photos" when it
    // failed and is "Music" now, the failed backup runs by hand, as its result kept it.
    if (schedule && equalIgnoringCase(schedule->name, backup.name)) return RunScheduled(backup.id);
    // Its schedule may be gone by now, and the id another's.
    if (backup.id >= 0) backup.name.clear();
    backup.id = kManualRun;
    RunNow(std::move(backup));
}

// For the next start

void BackupDesk::noteDue() const {
    const std::u16string due = agenda_.text();
    // Reached with every goOn(), so the setting is written only when the list is different.
    if (due != host_.get(setting::kDueSchedules)) host_.set(setting::kDueSchedules, due);
    host_.set(TPBT_FlashTask, agenda_.isPostponed());
    noteUnfinished();
}

void BackupDesk::noteUnfinished() const {
    const auto shown = jobInPane();
    std::vector<std::u16string> byHand;
    std::vector<std::u16string> due;
    const auto add = [&](const BackupSchedule& job) {
        auto& names = job.id == kManualRun ? byHand : due;
        const bool isTold = job.id == kManualRun && shown && shown->isSameAs(job);
        const std::u16string name = nameOf(job);
        // Names are listed once: two unnamed backups by hand of the same folder give one entry.
        // The one by hand that is in the pane is left out, as kWorkName has it.
        if (!isTold && !std::ranges::count(names, name)) names.push_back(name);
    };
    std::ranges::for_each(byHand_, add);
    for (const LONG id : agenda_.owed()) {
        const auto schedule = schedules_.find(id);
        // Those that come again by themselves are not owed to anybody. They are listed under
        // kDoneAgain, and only while they run.
        if (schedule && !schedule->comesAgainByItself()) add(*schedule);
    }
    host_.set(kWorkName, shown ? nameOf(*shown) : u"");
    host_.set(kStillToDo, joined(byHand, u"\n"));
    host_.set(kComesAgain, joined(due, u"\n"));
    std::vector<std::u16string> doneAgain;
    for (const Slot& run : runs_) {
        if (goesOn(run) && run->job().comesAgainByItself()) doneAgain.push_back(nameOf(run->job()));
    }
    host_.set(kDoneAgain, joined(doneAgain, u"\n"));
}

std::optional<BackupSchedule> BackupDesk::jobInPane() const {
    if (const BackupRun* const run = frontRun()) return run->job();
    return turn_ ? jobOf(turn_->id) : std::nullopt;
}

void BackupDesk::noteRunByHand(const BackupSchedule* unfinished) const {
    // The source goes last, since the constructor goes by it: until it is set, the other values
    // have no effect. Without a backup the texts are emptied and the record stays, but no start
    // will read it.
    if (unfinished) writeBegunRun(unfinished->record);
    host_.set(kTermsUnderWay, unfinished ? unfinished->terms.text() : u"");
    host_.set(kPlacesUnderWay, unfinished ? unfinished->chosen.text() : u"");
    host_.set(setting::kRunUnderWay, unfinished ? unfinished->record.source : u"");
}

}  // namespace tovan::ferrow
