/*
 * Keeps the due backups in one list, in order of arrival, with at most one entry for an id. Calls
 * from outside move an entry between its states, and takeNext() picks the next one to run or to
 * ask about and records that choice at once. Which question is open stands beside the list in
 * asked_. The number that want() gives an entry tells the user's wishes from what the clock has
 * started, which has 0.
 */
#include "plugins/archive/backup/agenda.h"

#include <algorithm>
#include <tuple>

#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::ferrow {

// A known entry keeps its place in the list, but is replaced as a whole: isKnown and the awaited
// folder are lost, so callers that need them set them afterwards. An open question about the id is
// withdrawn.
void BackupAgenda::set(LONG id, State state, int asked) {
    if (asked_ == id) asked_.reset();
    const auto known = std::ranges::find(due_, id, &Due::id);
    if (known == due_.end())
        due_.push_back({id, state, asked});
    else
        *known = {id, state, asked};
}

const BackupAgenda::Due* BackupAgenda::find(State state) const {
    const auto found = std::ranges::find(due_, state, &Due::state);
    return found == due_.end() ? nullptr : &*found;
}

bool BackupAgenda::isIn(State state, LONG id) const {
    return std::ranges::any_of(
        due_, [&](const Due& each) { return each.id == id && each.state == state; });
}

const BackupAgenda::Due* BackupAgenda::findReady(Asker asker, const Now& now) const {
    const auto found = std::ranges::find_if(due_, [&](const Due& each) {
        return each.state == State::ready && each.asker() == asker &&
               !(now.lacksPlace && now.lacksPlace(each.id));
    });
    return found == due_.end() ? nullptr : &*found;
}

const BackupAgenda::Due* BackupAgenda::findReady(const Now& now) const {
    const Due* const wanted = findReady(Asker::user, now);
    return wanted ? wanted : findReady(Asker::clock, now);
}

// One that already runs goes on running, but now counts as the user's.
void BackupAgenda::want(LONG id) {
    set(id, isRunning(id) ? State::runs : State::ready, ++wishes_);
}

void BackupAgenda::fallDue(LONG id, bool asksFirst) {
    const auto known = std::ranges::find(due_, id, &Due::id);
    // An entry that is ready or runs stays untouched, and so keeps its user's number. One that
    // waits for a question becomes ready when it no longer needs to ask.
    const bool isNews = known == due_.end() || known->state == State::failed ||
                        known->state == State::awaitsDisk ||
                        (known->state == State::toAsk && !asksFirst);
    if (isNews) set(id, asksFirst ? State::toAsk : State::ready, 0);
}

void BackupAgenda::stayDue(LONG id, bool asksFirst) {
    fallDue(id, asksFirst);
    // There is an entry to find in any case: fallDue() has either met one or added it.
    std::ranges::find(due_, id, &Due::id)->isKnown = true;
}

void BackupAgenda::drop(LONG id) {
    if (asked_ == id) asked_.reset();
    std::erase_if(due_, [&](const Due& each) { return each.id == id; });
}

// The entry stays in toAsk, so that takeNext() can bring up the question again.
void BackupAgenda::postpone() {
    asked_.reset();
    isPostponed_ = true;
}

void BackupAgenda::end(LONG id, bool hasFailed, std::u16string awaited) {
    // One by hand is known only to who has it on the screen.
    if (id == kManualRun || (!hasFailed && awaited.empty())) return drop(id);
    // If it was stopped while a folder was awaited, it passes through failed and the next step
    // moves it on to awaitsDisk, with its folder.
    fail(id, std::move(awaited));
    // Who has stopped it knows.
    if (!hasFailed) forgetFailed(std::span(&id, 1));
}

void BackupAgenda::fail(LONG id, std::u16string awaited) {
    set(id, State::failed, 0);
    std::ranges::find(due_, id, &Due::id)->awaited = std::move(awaited);
}

void BackupAgenda::forgetFailed(std::span<const LONG> ids) {
    for (Due& each : due_) {
        if (each.state == State::failed && std::ranges::count(ids, each.id) > 0)
            each.state = State::awaitsDisk;
    }
    // Without a folder there is nothing to wait for, so a failure that has been read leaves the
    // list.
    std::erase_if(due_, [](const Due& each) {
        return each.state == State::awaitsDisk && each.awaited.empty();
    });
}

std::optional<BackupAgenda::Step> BackupAgenda::takeNext(const Now& now) {
    if (isRunning() && now.others == Others::work) return {};
    const Due* const ready = findReady(now);
    const bool isAwaited = ready && ready->asker() == Asker::user;
    // A run that waits for a disk can be overtaken by what a user wants, but not by the clock's
    // backups or by a question.
    if (isRunning() && now.others == Others::wait && !isAwaited) return {};
    if (ready && (isAwaited || !now.isEnding)) {
        // The number is kept on the way to runs, so that askerOf() still tells whose run it is.
        const Step step{ready->id, false, ready->asker()};
        set(step.id, State::runs, ready->asked);
        return step;
    }
    // One question at a time, and none while the program is ending. The entry remains in toAsk
    // until it is answered.
    const Due* const open = asked_ || now.isEnding ? nullptr : find(State::toAsk);
    if (!open) return {};
    asked_ = open->id;
    isPostponed_ = false;
    return Step{open->id, true};
}

std::optional<LONG> BackupAgenda::front() const {
    const auto strength = [](const Due& each) {
        const bool isAskedFor = each.asker() == Asker::user;
        return std::tuple(isAskedFor, each.state == State::runs, each.asked);
    };
    const auto first = std::ranges::max_element(due_, {}, strength);
    return first == due_.end() || first->asker() == Asker::clock ? std::nullopt
                                                                 : std::optional(first->id);
}

bool BackupAgenda::isAnyWaiting() const {
    // With default conditions no place is lacking, and a backup that runs is disregarded. While a
    // question is open, further ones don't count.
    return findReady({}) || (!asked_ && find(State::toAsk));
}

std::vector<LONG> BackupAgenda::ready() const {
    std::vector<LONG> ids;
    for (const Due& each : due_) {
        if (each.state == State::ready) ids.push_back(each.id);
    }
    return ids;
}

BackupAgenda::Asker BackupAgenda::askerOf(LONG id) const {
    const auto found = std::ranges::find(due_, id, &Due::id);
    // An id that isn't in the list counts as the clock's.
    return found == due_.end() ? Asker::clock : found->asker();
}

std::vector<BackupAgenda::AwaitedDisk> BackupAgenda::awaitedDisks() const {
    std::vector<AwaitedDisk> awaited;
    for (const Due& each : due_) {
        if (each.state == State::awaitsDisk) awaited.push_back({each.id, each.awaited});
    }
    return awaited;
}

std::vector<LONG> BackupAgenda::schedules() const {
    std::vector<LONG> ids;
    for (const Due& each : due_) {
        if (each.id != kManualRun) ids.push_back(each.id);
    }
    return ids;
}

std::vector<LONG> BackupAgenda::owed() const {
    std::vector<LONG> ids;
    for (const Due& each : due_) {
        // What runs by itself comes back by itself.
        const bool isMissed = each.state == State::toAsk ||
                              (each.state != State::failed && each.asker() == Asker::user);
        // One that an earlier session left due is passed over, because its user has heard of it.
        if (isMissed && !each.isKnown) ids.push_back(each.id);
    }
    return ids;
}

std::u16string BackupAgenda::text() const {
    std::u16string ids;
    for (const Due& each : due_) {
        // A manual run belongs to no schedule, and waiting for a disk ends with the session, so
        // neither is written down.
        if (each.id != kManualRun && each.state != State::awaitsDisk)
            ids += format(u"%d,", each.id);
    }
    return ids;
}

std::vector<LONG> BackupAgenda::idsIn(std::u16string_view text) {
    std::vector<LONG> ids;
    for (const std::u16string_view id : split(text, u",")) ids.push_back(wcstol(id));
    return ids;
}

}  // namespace tovan::ferrow
