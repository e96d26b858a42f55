#pragma once

#include <optional>
#include <stop_token>

#include "engine/interfaces/task_errors.h"
#include "platform/system/pending_answer.h"
#include "platform/window/message_loop.h"

namespace tovan::engine {

/// How long a drive may take for an answer.
inline constexpr std::chrono::seconds kLongestAnswer(90);

/// Asks what only a drive, or the disk of an image, can tell or do, for callers that cannot go on
/// without it. When that takes its time, messages are dispatched meanwhile. Nothing when it takes
/// too long, when the program ends, or once its user has stopped what waits; then the question goes
/// on alone. So it captures all that it needs by value.
template <class Question, class Answer = std::invoke_result_t<Question>>
std::optional<Answer> askDrive(Question question, const std::stop_token& stop) {
    constexpr std::chrono::milliseconds kUnnoticed(100);
    constexpr DWORD kPollInterval = 50;
    PendingAnswer<Answer> answer(std::move(question), kUnnoticed);
    const auto end = std::chrono::steady_clock::now() + kLongestAnswer;
    for (bool isThere = answer.await(); !isThere; isThere = answer.isThere()) {
        const bool isTooLate = std::chrono::steady_clock::now() > end;
        if (isTooLate || stop.stop_requested() || !MessageLoop::pump(kPollInterval))
            return std::nullopt;
    }
    return answer.take();
}

/// Why askDrive() had no answer to what it was asked then.
inline HRESULT whyUnanswered(std::chrono::steady_clock::time_point asked) {
    const bool isSilent = std::chrono::steady_clock::now() - asked >= kLongestAnswer;
    return isSilent ? task_error::noAnswer : E_ABORT;
}

}  // namespace tovan::engine
