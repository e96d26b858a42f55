#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/types.h"

namespace tovan::ferrow {

/// In place of a schedule's id
inline constexpr LONG kNoSchedule = -1;
inline constexpr LONG kManualRun = -2;

/// Which backups are due, whose turn it is, and which of them its user sees. One runs at a time, in
/// the order of their arrival; only one that stands still, since it waits for its user or a disk,
/// holds up no other. A schedule stays due until it is made, the user has decided against it, or
/// they have read that it failed. When that was for want of a disk, it is due again with that.
class BackupAgenda {
  public:
    enum class Asker {
        user,
        /// Nobody is there.
        clock,
    };
    /// What comes next: the run of a backup, or the question whether it shall run.
    struct Step {
        LONG id;
        bool asksFirst;
        Asker asker = Asker::user;

        friend bool operator==(const Step&, const Step&) = default;
    };

    // What comes in

    /// Somebody has asked for it, or has agreed to it. It may be at work already.
    void want(LONG id);
    /// The clock has. One that is at work, or about which somebody is asked, is no news. Whether it
    /// asks is its own affair, whatever runs when it falls due.
    void fallDue(LONG id, bool asksFirst);
    /// The same for one that an earlier session has left due. Its user has heard of that.
    void stayDue(LONG id, bool asksFirst);
    /// Somebody has decided against it, or it is no more.
    void drop(LONG id);
    /// Who was asked has gone without an answer.
    void postpone();

    /// `awaited` is the folder without whose disk it could not be made; empty for none.
    void end(LONG id, bool hasFailed, std::u16string awaited = {});
    /// Its run was stopped by the end of the program, and the next start repeats it.
    void cutOff(LONG id) { set(id, State::ready, 0); }
    /// It has failed before its turn came.
    void fail(LONG id, std::u16string awaited = {});
    /// Somebody has read that they have failed. Those that lack a disk wait for it from then on, as
    /// far as this session lasts.
    void forgetFailed(std::span<const LONG> ids);

    // What comes of it

    /// What those do that have begun.
    enum class Others {
        work,
        /// Nobody has asked for them, and they wait for a disk: no reason for anybody else to wait.
        wait,
        /// None has moved for a while, whatever the reason.
        standStill,
    };
    struct Now {
        /// The program may end, which would cut off what begins by itself.
        bool isEnding = false;
        Others others = Others::work;
        /// Another has the place that it writes to, however still that stands. May be missing.
        std::function<bool(LONG id)> lacksPlace{};
    };
    /// Whoever takes a step has begun it. Runs go on while the answer to a question is awaited.
    std::optional<Step> takeNext(const Now& now);
    std::optional<Step> takeNext() { return takeNext({}); }
    /// Whether takeNext() would have a step, if only nothing were in its way.
    bool isAnyWaiting() const;
    /// Somebody has asked for one, and its turn is still to come.
    bool isAwaited() const { return findReady(Asker::user, {}) != nullptr; }
    /// Whose progress is on the screen: what its user has asked for last, whether it works or waits
    /// for its turn. What nobody has asked for leaves them the form.
    std::optional<LONG> front() const;
    /// They wait for their turn, and for no answer.
    std::vector<LONG> ready() const;
    Asker askerOf(LONG id) const;
    /// The question is withdrawn when the backup has begun without an answer, or is no more.
    bool isAskingAbout(LONG id) const { return asked_ == id; }
    /// Somebody has to come for an answer, since nobody was there when it was asked for.
    bool isPostponed() const { return isPostponed_ && find(State::toAsk); }
    bool isRunning() const { return find(State::runs) != nullptr; }
    bool isRunning(LONG id) const { return isIn(State::runs, id); }
    /// It runs, or will do so without a question.
    bool isBegun(LONG id) const { return isRunning(id) || isIn(State::ready, id); }

    /// That of a folder, for want of which a schedule was not made.
    struct AwaitedDisk {
        LONG schedule;
        std::u16string folder;

        auto operator<=>(const AwaitedDisk&) const = default;
    };
    /// Whoever finds one says that its schedule is due again.
    std::vector<AwaitedDisk> awaitedDisks() const;
    /// All that stand here, for whatever reason.
    std::vector<LONG> schedules() const;
    /// What somebody would miss if the session ended now, and has not heard of yet.
    std::vector<LONG> owed() const;
    /// "3,7,": the schedules that are due, for the next start.
    std::u16string text() const;
    static std::vector<LONG> idsIn(std::u16string_view text);

  private:
    enum class State { toAsk, ready, runs, failed, awaitsDisk };
    struct Due {
        LONG id;
        State state;
        /// How many were asked for until then; 0 when nobody has asked for it.
        int asked;
        bool isKnown = false;
        std::u16string awaited{};

        Asker asker() const { return asked > 0 ? Asker::user : Asker::clock; }
    };

    void set(LONG id, State state, int asked);
    const Due* find(State state) const;
    bool isIn(State state, LONG id) const;
    /// Who has asked for one comes first.
    const Due* findReady(const Now& now) const;
    const Due* findReady(Asker asker, const Now& now) const;

    std::vector<Due> due_;
    int wishes_ = 0;
    std::optional<LONG> asked_;
    bool isPostponed_ = false;
};

}  // namespace tovan::ferrow
