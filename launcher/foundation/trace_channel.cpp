#include "launcher/foundation/trace_channel.h"

#include <cstring>
#include <vector>

#include "launcher/foundation/critical_section.h"
#include "launcher/foundation/encodings.h"
#include "platform/base/debug.h"
#include "platform/base/text_boundaries.h"
#include "platform/window/message_arguments.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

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
    const std::string narrowName = WideToNarrow(beginningInUtf8(name, kNameBytes - 1));
    const std::string narrowText = WideToNarrow(beginningInUtf8(text, kTextBytes - 1));
    std::vector<std::byte> bytes(3 * sizeof(DWORD) + kNameBytes + narrowText.size() + 1);
    const DWORD header[] = {static_cast<DWORD>(bytes.size()), kTag, kLevel};
    std::byte* const nameStart = bytes.data() + sizeof(header);
    std::memcpy(bytes.data(), header, sizeof(header));
    std::memcpy(nameStart, narrowName.data(), narrowName.size());
    std::memcpy(nameStart + kNameBytes, narrowText.data(), narrowText.size());
    return bytes;
}

struct Channel {
    TovanCriticalSection lock;
    std::u16string name;
};

/// Never destroyed: threads may trace until the very end.
Channel& channel() {
    static auto* const value = new Channel;
    return *value;
}

}  // namespace

void TraceSetChannel(std::u16string_view name) {
    const TovanAutoCriticalSection locked(&channel().lock);
    channel().name = name;
}

void traceText(std::u16string_view text) {
    const TovanAutoCriticalSection locked(&channel().lock);
    OutputDebugString(format(u"%s: %s\r\n", channel().name, text));
    static const HWND viewer = FindWindow(kViewerClass);
    if (!viewer) return;
    const std::vector<std::byte> data = record(channel().name, text);
    const COPYDATASTRUCT copied{kTag, data};
    SendMessage(viewer, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&copied));
}

}  // namespace tovan::launcher
