/*
 * Decides what the user gets to read about any thrown object and shows it without repeating a
 * message that is still open. An exception is thrown again to find its type, described with the
 * help of the message finder, logged, and handed to the function that shows it. No message at all
 * means that the user has cancelled, and then nothing is logged or shown.
 */
#include "launcher/foundation/error_report.h"

#include <algorithm>
#include <memory>
#include <mutex>
#include <new>
#include <stdexcept>
#include <vector>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/log.h"
#include "platform/base/com_error.h"
#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

std::u16string describeFileError(const FileError& error, const CErrorMessageFinder& finder) {
    std::u16string text = finder.GetExceptionMessage(error);
    if (!error.path().empty()) text += u", File: " + error.path();
    // Position 0 is the default of FileError and says nothing about a place, so it is left out.
    if (error.position() != 0) text += format(u", Position:%lu", error.position());
    return text;
}

// The first handler that fits wins, so derived types must stand before their bases: FileError
// before BR_X, and both of these, like bad_alloc and logic_error, before std::exception. Moved
// below it, they would lose their codes or their special texts.
std::optional<std::u16string> describe(const std::exception_ptr& error,
                                       const CErrorMessageFinder& finder) {
    try {
        std::rethrow_exception(error);
    } catch (const TovanWin32Err& known) {
        return known.GetErrorText();
    } catch (const TovanUIErr& known) {
        return known.GetErrorText();
    } catch (HRESULT code) {
        return finder.GetComErrorMessage(_com_error(code));
    } catch (const std::bad_alloc&) {
        return finder.GetMessage(kOutOfMemoryText, kHighLevelDomain);
    } catch (const std::logic_error& known) {
        return finder.GetMessage(kLogicErrorText, kHighLevelDomain) + u' ' + fromUtf8(known.what());
    } catch (const FileError& known) {
        return describeFileError(known, finder);
    } catch (const BR_X& known) {
        if (known.GetCode() == kCancelled) return std::nullopt;
        return finder.GetExceptionMessage(known);
    } catch (const CancelException&) {
        return std::nullopt;
    } catch (const std::exception& known) {
        return finder.GetStdExceptionMessage(known);
    } catch (const _com_error& known) {
        return finder.GetComErrorMessage(known);
    } catch (...) {
        return finder.GetUnknownErrorMessage();
    }
}

/// The messages that are on the screen at the moment.
class OpenMessages {
  public:
    /// False when it is there already.
    bool add(const std::u16string& message) {
        // The lock covers the list only and is free again while a message is shown. A second error
        // that arrives during that time, even on the same thread, can therefore get in.
        std::scoped_lock lock(changing_);
        const bool isNew = std::ranges::find(messages_, message) == messages_.end();
        if (isNew) messages_.push_back(message);
        return isNew;
    }
    void remove(const std::u16string& message) {
        std::scoped_lock lock(changing_);
        std::erase(messages_, message);
    }

  private:
    std::mutex changing_;
    std::vector<std::u16string> messages_;
};

}  // namespace

std::optional<std::u16string> userMessage(const std::exception_ptr& error,
                                          const CErrorMessageFinder& finder) {
    auto message = describe(error, finder);
    // A box without words would help nobody.
    return message && message->empty() ? finder.GetUnknownErrorMessage() : message;
}

ErrorReporter showingErrors(std::function<void(const std::u16string& message)> show) {
    // The list is shared by all copies of the reporter, and as it holds a mutex it couldn't be
    // copied along with them.
    return [show, open = std::make_shared<OpenMessages>()](const std::exception_ptr& error) {
        const auto message = userMessage(error);
        if (!message) return;
        // Comes before the check for open messages, so repeated errors still reach the log.
        LogMessage(u"%s", *message);
        if (!open->add(*message)) return;
        try {
            show(*message);
        } catch (...) {
            // If the message stayed in the list after a failed attempt, it would never be shown
            // again.
            open->remove(*message);
            throw;
        }
        open->remove(*message);
    };
}

}  // namespace tovan::launcher
