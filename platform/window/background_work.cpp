#include "platform/window/background_work.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <utility>

#include "platform/system/lone_threads.h"
#include "platform/system/pending_answer.h"
#include "platform/window/error_guard.h"
#include "platform/window/message_window.h"

namespace tovan {
namespace {

/// A message for each piece of news would leave no time for input and painting.
constexpr DWORD kBatchInterval = 50;

std::exception_ptr errorOf(const std::function<void()>& work) {
    try {
        work();
        return nullptr;
    } catch (...) {
        return std::current_exception();
    }
}

}  // namespace

/// What is on its way from the work to the owner. It outlives a callback that destroys the work.
class BackgroundWork::Mailbox : public std::enable_shared_from_this<Mailbox> {
  public:
    explicit Mailbox(Ended ended) : ended_(std::move(ended)) {}

    // On the work's thread

    void tell(Callback news) {
        const std::scoped_lock lock(changing_);
        if (!window_) return;
        batch_.push_back(std::move(news));
        deliverSoon();
    }

    void progress(Callback show) {
        const std::scoped_lock lock(changing_);
        if (!window_) return;
        progress_ = std::move(show);
        deliverSoon();
    }

    bool call(Callback question, const std::stop_token& stop) {
        const auto reply = std::make_shared<std::optional<std::exception_ptr>>();
        std::unique_lock lock(changing_);
        if (!window_) return false;
        deliverNow([this, reply, question = std::move(question)] {
            const std::exception_ptr error = errorOf(question);
            const std::scoped_lock lock(changing_);
            *reply = error;
            changed_.notify_all();
        });
        changed_.wait(lock, stop, [&] { return reply->has_value(); });
        if (stop.stop_requested()) return false;
        if (**reply) std::rethrow_exception(**reply);
        return true;
    }

    void end(std::exception_ptr error) {
        const std::scoped_lock lock(changing_);
        hasReturned_ = true;
        changed_.notify_all();
        planEnd(std::move(error));
    }

    // On the owner's thread

    bool running() const { return running_; }
    void cancel() {
        if (cancelledAt_) return;
        cancelledAt_ = Clock::now();
        // Even if the work has not returned by then.
        window_->later(static_cast<DWORD>(kStopTimeout.count()), [this] {
            const std::scoped_lock lock(changing_);
            planEnd(nullptr);
        });
    }
    /// Whether the work returns soon after it was cancelled. Else it will find nobody here.
    bool abandon() {
        running_ = false;
        if (!cancelledAt_) cancelledAt_ = Clock::now();
        std::unique_lock lock(changing_);
        const auto end = *cancelledAt_ + kOwnerTimeout;
        if (changed_.wait_until(lock, end, [this] { return hasReturned_; })) return true;
        closeBatch();
        // These belong to the owner's thread.
        const std::unique_ptr<MessageWindow> window = std::move(window_);
        const Ended ended = std::exchange(ended_, nullptr);
        const std::deque<Callback> unheard = std::exchange(due_, {});
        lock.unlock();
        return false;
    }

  private:
    using Clock = std::chrono::steady_clock;

    // With the lock held

    void closeBatch() {
        for (Callback& news : std::exchange(batch_, {})) due_.push_back(std::move(news));
        if (progress_) due_.push_back(std::exchange(progress_, nullptr));
    }

    void deliverNow(Callback callback) {
        closeBatch();
        due_.push_back(std::move(callback));
        window_->post([this] { deliver(); });
    }

    void planEnd(std::exception_ptr error) {
        if (!window_ || end_) return;
        closeBatch();
        end_ = std::move(error);
        window_->post([this] { deliver(); });
    }

    void deliverSoon() {
        if (std::exchange(isBatchPlanned_, true)) return;
        window_->post([this] { window_->later(kBatchInterval, [this] { deliverBatch(); }); });
    }

    // On the owner's thread

    void deliverBatch() {
        {
            const std::scoped_lock lock(changing_);
            isBatchPlanned_ = false;
            closeBatch();
        }
        deliver();
    }

    void deliver() {
        // A callback that runs messages comes back here; what is due then waits for its return.
        if (std::exchange(isDelivering_, true)) return;
        const auto alive = shared_from_this();
        while (const Callback callback = takeNext()) {
            try {
                callback();
            } catch (...) {
                reportError();
            }
        }
        isDelivering_ = false;
    }

    Callback takeNext() {
        const std::scoped_lock lock(changing_);
        if (!cancelledAt_ && !due_.empty()) {
            Callback next = std::move(due_.front());
            due_.pop_front();
            return next;
        }
        if (!end_ || !std::exchange(running_, false)) return nullptr;
        // It may leave this object, and what it captures must outlast that.
        return [ended = std::move(ended_), outcome = Outcome(*end_, cancelledAt_.has_value())] {
            ended(outcome);
        };
    }

    Ended ended_;
    bool running_ = true;
    std::optional<Clock::time_point> cancelledAt_;
    bool isDelivering_ = false;

    std::mutex changing_;
    /// A question is answered, or the work has returned.
    std::condition_variable_any changed_;
    std::deque<Callback> batch_;
    Callback progress_;
    bool isBatchPlanned_ = false;
    std::deque<Callback> due_;
    bool hasReturned_ = false;
    /// Once the work has returned or was given up: what it threw, if anything.
    std::optional<std::exception_ptr> end_;

    /// None once the work was left to itself.
    std::unique_ptr<MessageWindow> window_ = std::make_unique<MessageWindow>();
};

void BackgroundWork::Owner::tell(Callback news) {
    if (!cancelled()) mailbox_.tell(std::move(news));
}

void BackgroundWork::Owner::progress(Callback show) {
    if (!cancelled()) mailbox_.progress(std::move(show));
}

bool BackgroundWork::Owner::call(Callback question) {
    return !cancelled() && mailbox_.call(std::move(question), stop_);
}

BackgroundWork::BackgroundWork(Work work, Ended ended)
    : mailbox_(std::make_shared<Mailbox>(std::move(ended))),
      thread_([mailbox = mailbox_, work = std::move(work)](std::stop_token stop) {
          Owner owner(*mailbox, std::move(stop));
          mailbox->end(errorOf([&] { work(owner); }));
      }) {}

BackgroundWork::~BackgroundWork() {
    thread_.request_stop();
    if (mailbox_->abandon()) return;
    leaveAlone(std::move(thread_));
}

void BackgroundWork::cancel() {
    mailbox_->cancel();
    thread_.request_stop();
}

void BackgroundWork::finish() {
    if (thread_.joinable()) thread_.join();
}

bool BackgroundWork::running() const {
    return mailbox_->running();
}

}  // namespace tovan
