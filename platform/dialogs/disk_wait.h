#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/base/last_error.h"
#include "platform/system/pending_answer.h"
#include "platform/window/procedure.h"

namespace tovan {

/// What passes without a box.
inline constexpr std::chrono::milliseconds kUnnoticedWait(500);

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
    PendingAnswer<Answer> answer(std::move(question), kUnnoticedWait);
    if (!answer.await()) box().showUntil([&] { return answer.isThere(); });
    return answer.isThere() ? std::optional(answer.take()) : std::nullopt;
}

/// Writes a file, and tells whether that worked, with the reason in GetLastError(). What it is
/// given is for ReplacementFile::commit(): a yes settles that nobody stops the file any more.
using Saving = std::function<bool(const std::function<bool()>& isWanted)>;

/// The same for a file that is written: why it was not saved, or nothing when it was. Either the
/// user stops it in time, and it never changes anything (ERROR_CANCELLED), or the file takes its
/// place first. As long as its disk does not say so, it is not saved (ERROR_TIMEOUT).
std::optional<DWORD> awaitSaving(Saving save, const std::function<DiskWaitBox()>& box);

}  // namespace tovan
