#pragma once

#include <exception>
#include <functional>
#include <string>

namespace tovan {

/// Gets every error that leaves a message handler, while it is being handled.
using ErrorReporter = std::function<void(std::exception_ptr)>;

/// Replaces what is done with such errors; returns what was done before. At first a message box
/// shows them, see showError().
ErrorReporter setErrorReporter(ErrorReporter reporter);
/// What an error says, in one line.
std::u16string errorText(const std::exception_ptr& error);

/// Reports the error that is being handled. Never throws.
void reportError() noexcept;

/// The one place where errors of handlers end: `work`'s answer, or `failed` once its error has been
/// reported.
template <class Work, class Result = std::invoke_result_t<Work>>
Result guarded(Work&& work, Result failed) noexcept {
    try {
        return work();
    } catch (...) {
        reportError();
        return failed;
    }
}

}  // namespace tovan
