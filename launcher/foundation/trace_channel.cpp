#include "launcher/foundation/trace_channel.h"

#include <cstring>
#include <vector>

#include "platform/base/code_page.h"
#include "platform/base/debug.h"
#include "platform/window/message_arguments.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kViewerClass = u"Tovan Solutions::Trace::1.0";
constexpr DWORD kTag = 0x55543130;
constexpr DWORD kLevel = 3;

/// A viewer takes no more; both end with a NUL.
constexpr std::size_t kNameBytes = 64;
constexpr std::size_t kTextBytes = 1024;

/// Length, tag and level, the channel's name, and the text.
std::vector<std::byte> record(std::u16string_view name, std::u16string_view text) {
    const std::string narrowName = toAnsi(name).substr(0, kNameBytes - 1);
    const std::string narrowText = toAnsi(text).substr(0, kTextBytes - 1);
    std::vector<std::byte> bytes(3 * sizeof(DWORD) + kNameBytes + narrowText.size() + 1);
    const DWORD header[] = {static_cast<DWORD>(bytes.size()), kTag, kLevel};
    std::byte* const nameStart = bytes.data() + sizeof(header);
    std::memcpy(bytes.data(), header, sizeof(header));
    std::memcpy(nameStart, narrowName.data(), narrowName.size());
    std::memcpy(nameStart + kNameBytes, narrowText.data(), narrowText.size());
    return bytes;
}

}  // namespace

void TraceChannel::send(std::u16string_view text) {
    OutputDebugString(name_ + u": " + std::u16string(text) + u"\r\n");
    std::call_once(searched_, [this] { viewer_ = FindWindow(kViewerClass); });
    if (!viewer_) return;
    const std::vector<std::byte> data = record(name_, text);
    const COPYDATASTRUCT copied{kTag, data};
    SendMessage(viewer_, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&copied));
}

}  // namespace tovan::launcher
