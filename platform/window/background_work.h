#pragma once

#include <chrono>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>
#include <thread>

/// Work that takes its time, on a thread of its own, while the owner's thread runs its messages:
///
///     scan_.emplace(  // a std::optional<BackgroundWork>
///         [this, files](BackgroundWork::Owner& owner) {
///             for (const std::u16string& file : files) {
///                 if (owner.cancelled()) return;
///                 owner.progress([this, file] { showName(file); });
///                 if (isLarge(file) && owner.ask([this, file] { return wants(file); }) != true)
///                 continue; owner.tell([this, tags = readTags(file)] { addRow(tags); });
///             }
///         },
///         [this](const BackgroundWork::Outcome& outcome) { showEnd(outcome.completed()); });
///
/// A disk that sleeps or is out of reach can hold the work for as long as it likes. So nobody waits
/// for it once it was stopped: it goes on alone, and uses nothing but its own data.
///
/// Callbacks run on the thread that made the object, in order and never one inside another. They
/// may open dialogs, cancel or destroy the object. They capture the work's data by value, since it
/// goes on meanwhile; the work itself calls no window. What it throws comes out of completed().
namespace tovan {

class BackgroundWork {
    class Mailbox;

  public:
    using Callback = std::function<void()>;

    /// The work's way to its owner. Once it is cancelled, none of these reaches the owner any more.
    class Owner {
      public:
        bool cancelled() const { return stop_.stop_requested(); }
        /// For waits that shall end with the work.
        const std::stop_token& stopToken() const { return stop_; }

        /// Every one arrives, some twenty batches a second.
        void tell(Callback news);
        /// Of each batch only the latest arrives, so it may be called for every block.
        void progress(Callback show);
        /// Waits for the answer; nothing as soon as the work is cancelled, even while the question
        /// is open. What the question throws is thrown here.
        template <class Question, class Answer = std::invoke_result_t<Question>>
        std::optional<Answer> ask(Question question) {
            const auto answer = std::make_shared<std::optional<Answer>>();
            if (!call([answer, question] { *answer = question(); })) return std::nullopt;
            return std::move(*answer);
        }

      private:
        friend BackgroundWork;
        Owner(Mailbox& mailbox, std::stop_token stop) : mailbox_(mailbox), stop_(std::move(stop)) {}
        bool call(Callback question);

        Mailbox& mailbox_;
        const std::stop_token stop_;
    };

    class Outcome {
      public:
        /// False when it was cancelled. Throws what the work has thrown.
        bool completed() const {
            if (error_) std::rethrow_exception(error_);
            return !cancelled_;
        }

      private:
        friend Mailbox;
        Outcome(std::exception_ptr error, bool cancelled) : error_(error), cancelled_(cancelled) {}

        std::exception_ptr error_;
        bool cancelled_;
    };

    using Work = std::function<void(Owner&)>;
    using Ended = std::function<void(const Outcome&)>;

    /// Starts at once. `ended` is the last callback; the work has returned by then, unless it was
    /// cancelled.
    BackgroundWork(Work work, Ended ended);
    /// Cancels it. No callback follows, not even `ended`.
    ~BackgroundWork();
    BackgroundWork(const BackgroundWork&) = delete;
    BackgroundWork& operator=(const BackgroundWork&) = delete;

    /// Returns at once; only `ended` follows, and soon.
    void cancel();
    /// Waits until the work has returned. Only for what looks at no file but the program's own.
    void finish();
    /// Until `ended` is called.
    bool running() const;

  private:
    const std::shared_ptr<Mailbox> mailbox_;
    std::jthread thread_;
};

}  // namespace tovan
