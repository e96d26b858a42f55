#include "platform/window/internal/other_processes.h"

#include <sys/socket.h>
#include <sys/un.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "platform/base/debug.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/descriptor.h"
#include "platform/system/host_folders.h"
#include "platform/window/internal/activation.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/message_arguments.h"
#include "platform/window/message_loop.h"

namespace tovan {

namespace {

namespace fs = std::filesystem;

/// Each program listens at a socket of this name with its process number behind it.
constexpr std::string_view kSocket = "mavelin-windows-";
/// While it is being opened it has another name, so that nobody takes it for one left behind.
constexpr std::string_view kNewSocket = "mavelin-new-";
constexpr std::size_t kLongestData = 64 * 1024;
/// How long one program waits for another, whose window may have to ask its user first.
constexpr timeval kSocketTimeout{.tv_sec = 10, .tv_usec = 0};

/// What one program asks of another. Bytes may follow: a class name, or copied data.
struct Request {
    RemoteCall call;
    std::int32_t window;
    std::uint32_t message;
    std::uint32_t size;
    std::uint64_t wparam;
    std::int64_t lparam;
};

bool writeAll(const Descriptor& to, const void* data, std::size_t size) {
    const auto* bytes = static_cast<const char*>(data);
    while (size > 0) {
        const ssize_t written = send(to.get(), bytes, size, MSG_NOSIGNAL);
        if (written <= 0) return false;
        bytes += written;
        size -= static_cast<std::size_t>(written);
    }
    return true;
}

bool readAll(const Descriptor& from, void* data, std::size_t size) {
    return size == 0 || recv(from.get(), data, size, MSG_WAITALL) == static_cast<ssize_t>(size);
}

void limitWaiting(int socket) {
    for (const int direction : {SO_RCVTIMEO, SO_SNDTIMEO})
        setsockopt(socket, SOL_SOCKET, direction, &kSocketTimeout, sizeof kSocketTimeout);
}

/// Calls bind() or connect() with the socket's address.
template <class Call>
Descriptor openSocket(const fs::path& path, Call call) {
    sockaddr_un address{.sun_family = AF_UNIX};
    const std::string name = path;
    if (name.size() >= sizeof address.sun_path) return {};
    name.copy(address.sun_path, name.size());
    Descriptor socket(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0));
    const auto* plain = reinterpret_cast<const sockaddr*>(&address);
    return socket && call(socket.get(), plain, sizeof address) == 0 ? std::move(socket)
                                                                    : Descriptor();
}

// The side that is asked

/// Messages whose parameters mean the same in every process.
bool mayComeFromOutside(UINT message) {
    return message >= WM_USER || message == WM_CLOSE || message == WM_SYSCOMMAND ||
           message == WM_MDIACTIVATE || message == WM_NULL;
}

LRESULT answer(const Request& request, const std::string& data) {
    const HWND window(request.window);
    switch (request.call) {
        case RemoteCall::find:
            return TopLevels::all().find(fromUtf8(data)).lparam();
        case RemoteCall::isMinimized:
            return IsIconic(window);
        case RemoteCall::activate:
            // Somebody has just started that program.
            return bringForward(window, WA_CLICKACTIVE);
        case RemoteCall::send:
            if (request.message == WM_COPYDATA) {
                const COPYDATASTRUCT copy{static_cast<DWORD>(request.wparam),
                                          std::as_bytes(std::span(data))};
                return SendMessage(window, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&copy));
            }
            return mayComeFromOutside(request.message)
                       ? SendMessage(window, request.message, request.wparam, request.lparam)
                       : 0;
        case RemoteCall::post:
            return mayComeFromOutside(request.message) &&
                   PostMessage(window, request.message, request.wparam, request.lparam);
    }
    return 0;
}

void serve(const Descriptor& client) {
    limitWaiting(client.get());
    Request request;
    if (!readAll(client, &request, sizeof request) || request.size > kLongestData) return;
    std::string data(request.size, '\0');
    if (!readAll(client, data.data(), data.size())) return;
    const LRESULT result = answer(request, data);
    writeAll(client, &result, sizeof result);
}

/// Found out once: at the end of the program its folder may be gone, and would be made anew.
const fs::path& ownSocket() {
    static const auto* const path =
        new fs::path(runtimeFolder() / (std::string(kSocket) + std::to_string(getpid())));
    return *path;
}

void removeOwnSocket() {
    std::error_code ignored;
    fs::remove(ownSocket(), ignored);
}

void listenForOthers() {
    const fs::path path = runtimeFolder() / (std::string(kNewSocket) + std::to_string(getpid()));
    std::error_code failed;
    fs::remove(path, failed);
    Descriptor socket = openSocket(path, bind);
    const bool listens = socket && listen(socket.get(), SOMAXCONN) == 0;
    if (listens) fs::rename(path, ownSocket(), failed);
    std::atexit(removeOwnSocket);
    if (!listens || failed) {
        OutputDebugString(u"Other programs cannot find the windows of this one\n");
        return;
    }
    std::thread([socket = std::move(socket)] {
        while (true) {
            Descriptor client(accept4(socket.get(), nullptr, nullptr, SOCK_CLOEXEC));
            if (!client) {
                // Too many files may be open just now.
                std::this_thread::sleep_for(std::chrono::milliseconds(100));
                continue;
            }
            // A window may take its time to answer, and others ask meanwhile.
            std::thread([client = std::move(client)] { serve(client); }).detach();
        }
    }).detach();
}

// The side that asks

struct RemoteWindow {
    fs::path socket;
    std::int32_t window;
};

/// Their numbers here are negative, below those that stand for places in the z-order.
constexpr std::int32_t kFirst = -16;

std::mutex knownChanging;
std::vector<RemoteWindow>& known() {
    static auto* const windows = new std::vector<RemoteWindow>;
    return *windows;
}

std::optional<RemoteWindow> remote(HWND window) {
    std::scoped_lock lock(knownChanging);
    const auto index = static_cast<std::size_t>(kFirst - window.number());
    return isInOtherProcess(window) && index < known().size() ? std::optional(known()[index])
                                                              : std::nullopt;
}

/// Nothing when that program has ended or does not answer.
std::optional<LRESULT> ask(const fs::path& path, Request request, std::string_view data) {
    const Descriptor socket = openSocket(path, [](int own, const sockaddr* other, socklen_t size) {
        limitWaiting(own);
        return connect(own, other, size);
    });
    if (!socket && errno != EAGAIN) {
        // Left behind by a program that could not clean up.
        std::error_code ignored;
        if (errno == ECONNREFUSED) fs::remove(path, ignored);
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return std::nullopt;
    }
    request.size = static_cast<std::uint32_t>(data.size());
    LRESULT result = 0;
    const bool answered = socket && writeAll(socket, &request, sizeof request) &&
                          writeAll(socket, data.data(), data.size()) &&
                          readAll(socket, &result, sizeof result);
    if (!answered) SetLastError(ERROR_TIMEOUT);
    return answered ? std::optional(result) : std::nullopt;
}

}  // namespace

void openToOtherProcesses() {
    static std::once_flag once;
    std::call_once(once, listenForOthers);
}

HWND findInOtherProcesses(std::u16string_view className) {
    std::error_code failed;
    for (const auto& entry : fs::directory_iterator(runtimeFolder(), failed)) {
        const std::string name = entry.path().filename();
        if (!name.starts_with(kSocket) || entry.path() == ownSocket()) continue;
        const auto found = ask(entry.path(), {.call = RemoteCall::find}, toUtf8(className));
        if (!found.value_or(0)) continue;
        std::scoped_lock lock(knownChanging);
        known().push_back({entry.path(), static_cast<std::int32_t>(*found)});
        return HWND(kFirst - static_cast<std::int32_t>(known().size()) + 1);
    }
    return {};
}

bool isInOtherProcess(HWND window) {
    return window.number() <= kFirst;
}

LRESULT callOtherProcess(RemoteCall call, const MSG& message) {
    const auto window = remote(message.window);
    if (!window) return 0;
    Request request{call, window->window, message.message, 0, message.wparam, message.lparam};
    std::string_view data;
    if (message.message == WM_COPYDATA) {
        const auto& copy = *reinterpret_cast<const COPYDATASTRUCT*>(message.lparam);
        request.wparam = copy.dwData;
        data = {reinterpret_cast<const char*>(copy.data.data()), copy.data.size()};
    }
    return ask(window->socket, request, data).value_or(0);
}

}  // namespace tovan
