#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <optional>
#include <thread>
#include <type_traits>
#include <utility>

#include "platform/system/lone_threads.h"

namespace tovan {

/// How long a user who has stopped some work waits for its end. What a disk holds longer goes on
/// alone, until it finds that nobody wants it.
inline constexpr std::chrono::milliseconds kStopTimeout(1000);
/// The same for an owner that goes away, and with it perhaps the program. On a disk that is awake
/// work ends by itself in that time.
inline constexpr std::chrono::milliseconds kOwnerTimeout(100);

/// The answer to a question that is asked on a thread of its own, since the disk or drive that it
/// is for may take its time, or never answer. Nobody waits longer than their timeout, not even
/// who lets go of the answer. So the question captures all that it needs by value.
template <class Answer>
class PendingAnswer {
  public:
    /// Nothing is asked.
    PendingAnswer() = default;
    /// The timeout begins now.
    PendingAnswer(std::function<Answer()> question, std::chrono::milliseconds timeout)
        : deadline_(std::chrono::steady_clock::now() + timeout) {
        std::packaged_task<Answer()> asking(std::move(question));
        answer_ = asking.get_future();
        thread_ = std::jthread(std::move(asking));
    }
    PendingAnswer(PendingAnswer&& other) noexcept { *this = std::move(other); }
    PendingAnswer& operator=(PendingAnswer&& other) noexcept {
        std::swap(deadline_, other.deadline_);
        std::swap(answer_, other.answer_);
        std::swap(thread_, other.thread_);
        return *this;
    }
    ~PendingAnswer() {
        if (isExpected() && !await()) leaveAlone(std::move(thread_));
    }

    /// From the question until take().
    bool isExpected() const { return answer_.valid(); }
    bool isThere() const {
        return answer_.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }
    /// Whether it is there before the timeout is over.
    bool await() const { return answer_.wait_until(deadline_) == std::future_status::ready; }
    /// Whether it comes within that time, whatever the timeout.
    bool await(std::chrono::milliseconds longer) const {
        return answer_.wait_for(longer) == std::future_status::ready;
    }
    /// Throws what the question has thrown.
    Answer take() { return answer_.get(); }

  private:
    std::chrono::steady_clock::time_point deadline_;
    std::future<Answer> answer_;
    std::jthread thread_;
};

/// The answer, if it comes as soon as from a disk that is awake. For what must be known before the
/// window goes on. The question captures all that it needs by value.
template <class Question, class Answer = std::invoke_result_t<Question>>
std::optional<Answer> askAwakeDisk(Question question) {
    constexpr std::chrono::milliseconds kTimeout(300);
    PendingAnswer<Answer> answer(std::move(question), kTimeout);
    return answer.await() ? std::optional(answer.take()) : std::nullopt;
}

}  // namespace tovan
