#include "launcher/app/single_instance.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "launcher/core/hand_over_messages.h"
#include "launcher/core/session_display.h"
#include "launcher/skin/skin_app.h"
#include "platform/window/message_loop.h"
#include "platform/window/message_values.h"
#include "platform/window/window.h"

namespace tovan::launcher {
namespace {

constexpr std::chrono::seconds kPatience(30);
constexpr std::chrono::milliseconds kPollInterval(20);

}  // namespace

SingleInstance::Outcome SingleInstance::claimOrHandOver(const StartRequest& request) {
    const auto deadline = std::chrono::steady_clock::now() + kPatience;
    while (!IsFirstInstance()) {
        if (const HWND frame = FindWindow(kFullFrameClass)) return handOver(frame, request);
        if (std::chrono::steady_clock::now() > deadline) return Outcome::noAnswer;
        std::this_thread::sleep_for(kPollInterval);
    }
    starting_ = {writers_, kPatience};
    return Outcome::first;
}

bool SingleInstance::IsFirstInstance() {
    if (!claim_) claim_ = TovanSkinApp::CreateInstanceMutex(kMutexName);
    return claim_ != nullptr;
}

SingleInstance::Outcome SingleInstance::handOver(HWND frame, const StartRequest& request) {
    if (request.scheduleId) {
        const bool posted = PostMessage(frame, kRunSchedule, *request.scheduleId);
        return posted ? Outcome::handedOver : Outcome::noAnswer;
    }
    const SessionDisplay here = SessionDisplay::own();
    if (SendMessage(frame, kAskWhetherElsewhere, here.x11, here.wayland))
        return Outcome::onOtherDisplay;
    // Only one of them is shown.
    if (!SetForegroundWindow(frame)) SetForegroundWindow(FindWindow(kMiniFrameClass));
    // Also without a file: the frame then shows what is unread.
    const Outcome sent = sendFile(frame, request.file);
    return request.file.empty() ? Outcome::handedOver : sent;
}

SingleInstance::Outcome SingleInstance::sendFile(HWND frame, std::u16string_view path) {
    // A path that is cut would name another file.
    const auto text = std::as_bytes(std::span(path));
    if (text.size() + sizeof(char16_t) > kSharedSize) return Outcome::pathTooLong;

    const std::unique_lock turn(writers_, kPatience);
    if (!memory_ || !turn) return Outcome::noAnswer;
    std::ranges::fill(memory_.bytes(), std::byte{});
    std::ranges::copy(text, memory_.bytes().begin());
    SendMessage(frame, kOpenHandedOverFile);
    return Outcome::handedOver;
}

std::u16string SingleInstance::handedOverFile() const {
    if (!memory_) return {};
    std::array<char16_t, kSharedSize / sizeof(char16_t)> text;
    std::memcpy(text.data(), memory_.bytes().data(), kSharedSize);
    const auto end = std::ranges::find(text, u'\0');
    return end == text.end() ? std::u16string() : std::u16string(text.begin(), end);
}

}  // namespace tovan::launcher
