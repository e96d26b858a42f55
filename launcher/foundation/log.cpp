#include "launcher/foundation/log.h"

#include <cstdio>
#include <mutex>

#include "launcher/foundation/trace_channel.h"
#include "platform/base/debug.h"
#include "platform/base/locale.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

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

}  // namespace

TovanLog::TovanLog() {
    std::scoped_lock lock(current().changing);
    current().log = this;
}

TovanLog::~TovanLog() {
    std::scoped_lock lock(current().changing);
    current().log = nullptr;
}

void TovanLog::SetMode(DWORD outputs) {
    std::unique_lock lock(current().changing);
    mode_ = outputs;
    if (mode_ & console) AllocConsole();
    if (mode_ & file && !file_) file_.emplace(joinPath(folder_, fileName_));
    lock.unlock();
    if (traces()) TraceSetChannel(kTraceChannel);
}

void logLine(std::u16string_view text) {
    std::unique_lock lock(current().changing);
    TovanLog* const log = current().log;
    if (!log || log->mode_ == 0) return;
    const std::u16string line = withTime(text);
    if (log->mode_ & TovanLog::console) print(line + u'\n');
    if (log->mode_ & TovanLog::file) log->file_->write(line + u"\r\n");
    if (!log->traces()) return;

    // A viewer may write lines itself before it answers.
    lock.unlock();
    traceText(line);
}

void printDebugText(std::u16string_view text) {
    std::scoped_lock lock(current().changing);
    if (current().log && current().log->mode_ & TovanLog::console) print(text);
}

}  // namespace tovan::launcher
