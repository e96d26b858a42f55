/*
 * Settles whether a start becomes the one launcher or passes its request to the one that runs. It
 * polls for a named mutex, and while another process holds that, it looks for the frame and sends
 * it the schedule or, through shared memory, the file. If the other launcher ends meanwhile, the
 * mutex comes free and this start goes on to claim the home. Both sides use takeFile(): the frame
 * to read the path, the sender to see whether it was read.
 */
#include "launcher/app/single_instance.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "launcher/core/hand_over_messages.h"
#include "launcher/core/session_display.h"
#include "launcher/skin/skin_app.h"
#include "platform/base/last_error.h"
#include "platform/window/message_loop.h"
#include "platform/window/message_values.h"
#include "platform/window/window.h"

namespace tovan::launcher {
namespace {

constexpr std::chrono::seconds kTimeout(30);
/// For a launcher of another session that is just ending.
constexpr std::chrono::seconds kTimeoutForHome(2);
// Also the longest wait for the writers' turn in one round.
constexpr std::chrono::milliseconds kPollInterval(50);

}  // namespace

SingleInstance::Outcome SingleInstance::claimOrHandOver(const StartRequest& request) {
    const Outcome outcome = untilClaimedOrHandedOver(request);
    // The turn may have been held over many rounds, so it is given back here, whatever the
    // outcome.
    if (turn_.owns_lock()) turn_.unlock();
    return outcome;
}

SingleInstance::Outcome SingleInstance::untilClaimedOrHandedOver(const StartRequest& request) {
    const auto now = std::chrono::steady_clock::now;
    auto deadline = now() + kTimeout;
    while (!IsFirstInstance()) {
        if (const HWND frame = FindWindow(kFullFrameClass)) {
            // An ERROR_TIMEOUT left from earlier would otherwise look like a frame that does not
            // answer.
            SetLastError(0);
            if (const auto outcome = handOver(frame, request)) return *outcome;
            const bool hasAnswered = GetLastError() != ERROR_TIMEOUT;
            // A frame that answers but cannot take the file yet, perhaps with a question open, may
            // take as long as it likes. After a last answer at second 25, the wait ends no sooner
            // than second 55.
            if (hasAnswered) deadline = now() + kTimeout;
        }
        if (now() > deadline) return Outcome::noAnswer;
        if (!MessageLoop::pump(kPollInterval.count())) return Outcome::ended;
    }
    return untilHomeIsClaimed();
}

SingleInstance::Outcome SingleInstance::untilHomeIsClaimed() {
    const auto deadline = std::chrono::steady_clock::now() + kTimeoutForHome;
    while (!home_.take()) {
        if (std::chrono::steady_clock::now() > deadline) {
            // The next start may come while this one is still telling why it has failed.
            claim_.reset();
            return home_.isOnOtherDisplay() ? Outcome::onOtherDisplay : Outcome::noAnswer;
        }
        if (!MessageLoop::pump(kPollInterval.count())) return Outcome::ended;
    }
    return Outcome::first;
}

bool SingleInstance::IsFirstInstance() {
    // The mutex is kept once it is obtained, so later calls do not try again.
    if (!claim_) claim_ = TovanSkinApp::CreateInstanceMutex(kMutexName);
    return claim_ != nullptr;
}

std::optional<SingleInstance::Outcome> SingleInstance::handOver(HWND frame,
                                                                const StartRequest& request) {
    // An ending launcher answers zero, and so does a call that fails because the frame is gone.
    // Nothing is returned then, and the caller polls on until it can take over.
    const auto unlessEnding = [&] {
        const bool stays = SendMessage(frame, kAskWhetherStaying) != 0;
        return stays ? std::optional(Outcome::handedOver) : std::nullopt;
    };
    if (request.scheduleId) {
        const bool runs = SendMessage(frame, kRunSchedule, *request.scheduleId) != 0;
        return runs ? Outcome::handedOver : unlessEnding();
    }
    const SessionDisplay here = SessionDisplay::own();
    // Asked before anything is sent, so no file goes to a launcher whose window the user cannot
    // see from here.
    if (SendMessage(frame, kAskWhetherElsewhere, here.x11, here.wayland))
        return Outcome::onOtherDisplay;
    // Only one of them is shown.
    if (!std::exchange(hasBroughtForward_, true) && !SetForegroundWindow(frame))
        SetForegroundWindow(FindWindow(kMiniFrameClass));
    // Also without a file: the frame then shows what is unread.
    const auto sent = sendFile(frame, request.file);
    // For an empty path the memory is empty whether or not the frame has read it, so the frame is
    // asked instead.
    return request.file.empty() ? unlessEnding() : sent;
}

std::optional<SingleInstance::Outcome> SingleInstance::sendFile(HWND frame,
                                                                std::u16string_view path) {
    // A path that is cut would name another file.
    const auto text = std::as_bytes(std::span(path));
    // The NUL needs room too: 2047 characters take 4094 + 2 = 4096 bytes and fit, 2048 do not.
    if (text.size() + sizeof(char16_t) > kSharedSize) return Outcome::pathTooLong;

    if (!memory_) return Outcome::noAnswer;
    // Once obtained, the turn is kept for the following rounds, so no other start can write in
    // between.
    if (!turn_.owns_lock() && !turn_.try_lock_for(kPollInterval)) return std::nullopt;
    // Clearing first puts a NUL behind the text, with no rest of a longer path.
    std::ranges::fill(memory_.bytes(), std::byte{});
    std::ranges::copy(text, memory_.bytes().begin());
    // Text that is still there afterwards was not accepted. It is taken back, and the next round
    // writes it anew.
    SendMessage(frame, kOpenHandedOverFile);
    // The answer would not tell: it may come too late, after a question to the user.
    return takeFile().empty() ? std::optional(Outcome::handedOver) : std::nullopt;
}

std::u16string SingleInstance::takeFile() {
    if (!memory_) return {};
    std::array<char16_t, kSharedSize / sizeof(char16_t)> text;
    std::memcpy(text.data(), memory_.bytes().data(), kSharedSize);
    std::ranges::fill(memory_.bytes(), std::byte{});
    const auto end = std::ranges::find(text, u'\0');
    // Without a NUL in all 2048 characters this is no path that sendFile() wrote.
    return end == text.end() ? std::u16string() : std::u16string(text.begin(), end);
}

}  // namespace tovan::launcher
