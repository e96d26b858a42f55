/*
 * Sends trouble reports to the registered logs, under one lock that guards their list.
 */
#include "platform/base/debug.h"

#include <cstdio>
#include <mutex>
#include <vector>

#include "platform/base/text.h"

namespace tovan {
namespace {

struct Logs {
    std::mutex changing;
    std::vector<TroubleLog> all;
};
/// Never destroyed: threads may fail until the very end.
Logs& logs() {
    static auto* const value = new Logs;
    return *value;
}

}  // namespace

void OutputDebugString(std::u16string_view text) {
    std::fputs(toUtf8(text).c_str(), stderr);
}

void addTroubleLog(TroubleLog log) {
    // The lock is also held while logs run: after this returns, the log is not called again, but a
    // log must not itself call any of these functions.
    const std::scoped_lock lock(logs().changing);
    logs().all.push_back(log);
}

void removeTroubleLog(TroubleLog log) {
    const std::scoped_lock lock(logs().changing);
    std::erase(logs().all, log);
}

void reportTrouble(std::string_view reason) noexcept {
    try {
        const std::u16string line = fromUtf8(reason);
        const std::scoped_lock lock(logs().changing);
        for (const TroubleLog log : logs().all) log(line);
    } catch (...) {
        // Nobody is left to tell.
    }
}

void AllocConsole() {
    // C allows this only before anything else is done with the stream.
    std::setvbuf(stdout, nullptr, _IONBF, 0);
}

}  // namespace tovan
