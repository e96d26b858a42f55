#pragma once

#include <optional>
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
/// then goes on alone, so it captures by value all that it needs.
template <class Question, class Answer = std::invoke_result_t<Question>>
std::optional<Answer> awaitDisk(Question question, const std::function<DiskWaitBox()>& box) {
    constexpr std::chrono::milliseconds kUnnoticed(500);
    PendingAnswer<Answer> answer(std::move(question), kUnnoticed);
    if (!answer.await()) box().showUntil([&] { return answer.isThere(); });
    return answer.isThere() ? std::optional(answer.take()) : std::nullopt;
}

}  // namespace tovan
