#pragma once

#include <functional>
#include <optional>
#include <stop_token>
#include <string>

#include "platform/system/pending_answer.h"
#include "platform/window/procedure.h"

namespace tovan {

/// Says what the program waits for when a disk takes its time.
struct DiskWaitBox {
    HWND owner;
    std::u16string text;
    std::u16string caption;
    /// On its button.
    std::u16string cancel;

    /// Until the disk has answered or the user presses the button.
    void showUntil(const std::function<bool()>& hasAnswered) const;
};

/// What only a disk can tell, for who cannot go on without. One that is awake answers before
/// anybody notices, else the box comes up. Nothing when the user did not want to wait. The question
/// then goes on alone, so it captures by value all that it needs. One that writes a file takes a
/// function that tells whether that is still wanted, for ReplacementFile::commit().
template <class Question>
auto awaitDisk(Question question, const std::function<DiskWaitBox()>& box) {
    constexpr std::chrono::milliseconds kUnnoticed(500);
    std::stop_source stop;
    auto ask = [question = std::move(question), wait = stop.get_token()]() mutable {
        const std::function<bool()> isWanted = [wait] { return !wait.stop_requested(); };
        if constexpr (std::is_invocable_v<Question, decltype(isWanted)>)
            return question(isWanted);
        else
            return question();
    };
    using Answer = std::invoke_result_t<decltype(ask)>;
    PendingAnswer<Answer> answer(std::move(ask), kUnnoticed);
    if (!answer.await()) box().showUntil([&] { return answer.isThere(); });
    if (answer.isThere()) return std::optional<Answer>(answer.take());
    stop.request_stop();
    return std::optional<Answer>();
}

}  // namespace tovan
