/*
 * Keeps the state of a job that one thread advances while others watch it, answer its questions or
 * ask it to end. One mutex guards the state, and a stop source carries the wish to end to the
 * places that throw or wait. A change of a disc may first have to pass awaitGoAhead(), which
 * sleeps until goAhead() or a stop. Once beginClosing() has won against cancel(), the job is no
 * longer stopped by it.
 */
#include "outside/recorder/base/progress.h"

#include "outside/recorder/base/failure.h"
#include "platform/system/paths.h"

namespace tovan::recorder {

std::shared_ptr<Progress> Progress::unwatched() const {
    // The constructor is private, so make_shared() cannot reach it. The copied stop source shares
    // its state with this one, so a stop reaches both.
    return std::shared_ptr<Progress>(new Progress(looks_, stop_));
}

void Progress::begin(Stage stage, std::uint64_t total) {
    throwIfCancelled();
    // This must stay ahead of the lock, since awaitGoAhead() takes the same mutex.
    if (stage == Stage::erasing) awaitGoAhead(stage);
    std::scoped_lock lock(changing_);
    enter(stage, total);
}

// The caller holds `changing_`. Count and speed start anew, so the blocks of one stage never count
// in the next.
void Progress::enter(Stage stage, std::uint64_t total) {
    state_.stage = stage;
    state_.total = static_cast<std::uint32_t>(total);
    state_.done = 0;
    state_.blocksPerSecond = 0;
    doneAtMark_ = 0;
    marked_ = Clock::now();
}

void Progress::advance(std::uint64_t blocks) {
    throwIfCancelled();
    std::scoped_lock lock(changing_);
    measure(state_.done + blocks);
}

void Progress::setDone(std::uint64_t blocks) {
    std::scoped_lock lock(changing_);
    measure(blocks);
}

void Progress::beginClosing() {
    std::scoped_lock lock(changing_);
    // cancel() sets `endingSince_` under the same mutex, so either the wish or the closing comes
    // first. A repeated call while closing passes.
    if (!isClosing_ && endingSince_) throw Failure(Result::cancelled);
    isClosing_ = true;
    state_.stage = Stage::closing;
}

Progress::Attempt::~Attempt() {
    // Comparing with the count at construction notices a new failure even if the scope was entered
    // while another was unwinding.
    if (std::uncaught_exceptions() == failures_) return;
    std::scoped_lock lock(progress_.changing_);
    progress_.isClosing_ = false;
}

bool Progress::giveUp() {
    std::unique_lock lock(changing_);
    const bool isAsGoodAsDone = isClosing_;
    lock.unlock();
    // Unlike cancel(), this requests the stop even while the job is closing.
    stop_.request_stop();
    return isAsGoodAsDone;
}

void Progress::setFate(DiscFate fate) {
    awaitGoAhead({}, fate);
    std::scoped_lock lock(changing_);
    // The maximum keeps a fate from falling back, so the order of the DiscFate values matters.
    state_.fate = std::max(state_.fate, fate);
}

void Progress::beginWithdrawing(std::uint64_t total) {
    std::scoped_lock lock(changing_);
    // Saved before enter() overwrites it; setFailure() brings stage, total and count back from
    // here.
    brokenOff_ = state_;
    enter(Stage::withdrawing, total);
}

void Progress::setWithdrawn() {
    std::scoped_lock lock(changing_);
    state_.fate = DiscFate::erased;
}

void Progress::askFirst() {
    std::scoped_lock lock(changing_);
    asksFirst_ = true;
}

bool Progress::asks() const {
    std::scoped_lock lock(changing_);
    return asks_;
}

void Progress::goAhead() {
    std::scoped_lock lock(changing_);
    asksFirst_ = false;
    if (asks_) {
        // Set here and not by the thread that wakes, so that no watcher sees the old stage after
        // the go-ahead.
        if (nextStage_) enter(*nextStage_, 0);
        state_.fate = std::max(state_.fate, nextFate_);
    }
    answered_.notify_all();
}

void Progress::putOff() {
    std::scoped_lock lock(changing_);
    wasPutOff_ = true;
}

bool Progress::awaitGoAhead(std::optional<Stage> next, DiscFate fate) {
    const DiskLook owner(looks_, DiskLook::kNoDisk);
    std::unique_lock lock(changing_);
    if (!asksFirst_) return false;
    nextStage_ = next;
    nextFate_ = fate;
    asks_ = true;
    // A stop ends the wait as well, which is why throwIfCancelled() follows.
    answered_.wait(lock, stopToken(), [this] { return !asksFirst_; });
    asks_ = false;
    throwIfCancelled();
    return wasPutOff_;
}

void Progress::measure(std::uint64_t done) {
    state_.done = static_cast<std::uint32_t>(done);
    const auto now = Clock::now();
    const std::chrono::duration<double> passed = now - marked_;
    // The speed is renewed after a second at the earliest: from 1000 to 1300 blocks in 2 seconds
    // gives 150. Until then the mark stays and the time adds up.
    if (passed.count() < 1) return;
    state_.blocksPerSecond =
        static_cast<std::uint32_t>((state_.done - doneAtMark_) / passed.count());
    marked_ = now;
    doneAtMark_ = state_.done;
}

void Progress::setItem(std::uint32_t number, std::string path) {
    std::scoped_lock lock(changing_);
    state_.item = number;
    path_ = std::move(path);
}

void Progress::setFailure(Sense sense, bool whileReading, std::string reason, std::string path) {
    std::scoped_lock lock(changing_);
    if (brokenOff_) {
        enter(brokenOff_->stage, brokenOff_->total);
        state_.done = brokenOff_->done;
    }
    state_.sense = sense;
    state_.whileReading = whileReading;
    state_.reason = std::move(reason);
    if (!path.empty()) path_ = std::move(path);
}

void Progress::addChangedFile(std::string path) {
    std::scoped_lock lock(changing_);
    changedFiles_.push_back(std::move(path));
}

std::vector<std::string> Progress::changedFiles() const {
    std::scoped_lock lock(changing_);
    return changedFiles_;
}

JobState Progress::state() const {
    std::unique_lock lock(changing_);
    JobState state = state_;
    const std::string path = path_;
    lock.unlock();
    // Few ask, and many files pass in between. The job does not wait for this.
    if (!path.empty()) state.path = fromHostPath(path);
    state.awaited = looks_.slowest();
    return state;
}

void Progress::cancel() {
    {
        std::scoped_lock lock(changing_);
        // Only the first call starts the clock; repeating it does not delay isOverdue().
        if (!endingSince_) endingSince_ = Clock::now();
        // The time is noted even while closing, but no stop is requested.
        if (isClosing_) return;
    }
    stop_.request_stop();
}

void Progress::throwIfCancelled() const {
    if (cancelled()) throw Failure(Result::cancelled);
}

Progress::Hold::Hold(Progress& progress) : progress_(progress) {
    std::scoped_lock lock(progress_.changing_);
    if (progress_.endingSince_) throw Failure(Result::cancelled);
    ++progress_.holds_;
}

Progress::Hold::~Hold() {
    std::scoped_lock lock(progress_.changing_);
    --progress_.holds_;
    // The clock starts again when the unit is let go. With a timeout of 10 seconds, a job
    // cancelled at 0 and released at 60 is overdue at 70.
    if (progress_.endingSince_) progress_.endingSince_ = Clock::now();
}

bool Progress::isOverdue(std::chrono::milliseconds timeout) const {
    std::scoped_lock lock(changing_);
    return endingSince_ && holds_ == 0 && Clock::now() - *endingSince_ >= timeout;
}

}  // namespace tovan::recorder
