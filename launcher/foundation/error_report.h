#pragma once

#include <functional>
#include <optional>
#include <string>

#include "launcher/foundation/error_messages.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {

/// What the user is told about an error; nothing when he has cancelled himself.
std::optional<std::u16string> userMessage(const std::exception_ptr& error,
                                          const CErrorMessageFinder& finder = {});

/// For setErrorReporter(): writes errors to the log and has them shown, usually in a message box.
/// While it shows one, the same message doesn't come up again: a window that fails to paint would
/// fail once more behind every box.
ErrorReporter showingErrors(std::function<void(const std::u16string& message)> show);

}  // namespace tovan::launcher
