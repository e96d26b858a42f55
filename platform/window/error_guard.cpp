/*
 * Puts errors into words and passes those that leave message handlers to one reporter, which all
 * threads share. reportError() belongs inside a catch block, since it hands on the exception being
 * handled there.
 */
#include "platform/window/error_guard.h"

#include <mutex>
#include <utility>

#include "platform/base/com_error.h"
#include "platform/base/debug.h"
#include "platform/base/text.h"
#include "platform/dialogs/message_box.h"

namespace tovan {

namespace {

struct Reporting {
    std::mutex changing;
    ErrorReporter reporter = showError;
};

/// Never destroyed: windows may report until the very end.
Reporting& reporting() {
    static auto* const current = new Reporting;
    return *current;
}

}  // namespace

std::u16string errorText(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const _com_error& known) {
        return known.Description().empty() ? AMGetErrorText(known.Error()) : known.Description();
    } catch (HRESULT code) {
        return AMGetErrorText(code);
    } catch (const std::exception& known) {
        return fromUtf8(known.what());
    } catch (const ResultError& known) {
        return AMGetErrorText(known.result());
    } catch (...) {
        return u"An error of unknown kind";
    }
}

ErrorReporter setErrorReporter(ErrorReporter reporter) {
    std::scoped_lock lock(reporting().changing);
    return std::exchange(reporting().reporter, std::move(reporter));
}

void reportError() noexcept {
    try {
        std::unique_lock lock(reporting().changing);
        // Copied so that the call runs without the lock. A reporter may stay open for long, report
        // again or replace itself, and would block on the mutex otherwise.
        const ErrorReporter reporter = reporting().reporter;
        lock.unlock();
        // An empty reporter throws here, and so ends up in the debug output like one that fails.
        reporter(std::current_exception());
    } catch (...) {
        try {
            // This is the error thrown while reporting, not the one to be reported.
            OutputDebugString(errorText(std::current_exception()) + u'\n');
        } catch (...) {
            // Without memory there are no words either, but the program goes on.
        }
    }
}

}  // namespace tovan
