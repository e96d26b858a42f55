#include "launcher/foundation/log.h"

#include <cstdio>
#include <mutex>

#include "launcher/foundation/trace_channel.h"
#include "platform/base/debug.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kByteOrderMark = u"\uFEFF";
constexpr std::u16string_view kTraceChannel = u"Mavelin36";

struct Current {
    std::mutex changing;
    TovanLog* log = nullptr;
};

/// Never destroyed: threads may write lines until the very end.
Current& current() {
    static auto* const value = new Current;
    return *value;
}

std::u16string withTime(std::u16string_view text) {
    const SYSTEMTIME now = GetLocalTime();
    return format(u"[%s:%02d:%02d:%02d:%d]: %s", GetDateFormat(now), now.hour, now.minute,
                  now.second, now.milliseconds, text);
}

void print(std::u16string_view text) {
    std::fputs(toUtf8(text).c_str(), stdout);
}

void write(File& file, std::u16string_view text) {
    if (file) file.write(std::as_bytes(std::span(text)));
}

}  // namespace

TovanLog::TovanLog(DWORD outputs, std::u16string_view path) : console_(outputs & console) {
    if (console_) AllocConsole();
    if (outputs & file) {
        file_ = File(path, Access::readWrite, Share::none, Disposition::createAlways);
        write(file_, kByteOrderMark);
    }
    if ((outputs & (console | file | trace)) == trace) {
        trace_ = std::make_shared<TraceChannel>(kTraceChannel);
    }

    std::scoped_lock lock(current().changing);
    current().log = this;
}

TovanLog::~TovanLog() {
    std::scoped_lock lock(current().changing);
    current().log = nullptr;
}

void logLine(std::u16string_view text) {
    std::unique_lock lock(current().changing);
    TovanLog* const log = current().log;
    if (!log) return;
    const std::u16string line = withTime(text);
    if (log->console_) print(line + u'\n');
    write(log->file_, line + u"\r\n");

    // A viewer may write lines itself before it answers.
    const std::shared_ptr<TraceChannel> trace = log->trace_;
    lock.unlock();
    if (trace) trace->send(line);
}

void printDebugText(std::u16string_view text) {
    std::scoped_lock lock(current().changing);
    if (current().log && current().log->console_) print(text);
}

}  // namespace tovan::launcher
