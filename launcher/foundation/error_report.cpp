#include "launcher/foundation/error_report.h"

#include <algorithm>
#include <mutex>
#include <new>
#include <stdexcept>
#include <vector>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/places.h"
#include "platform/base/com_error.h"
#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

// Numbers of the texts that belong to no domain.
constexpr int kHeader = -900;
constexpr int kUnknown = -1;
constexpr int kOutOfMemory = -10;
constexpr int kLogicError = -15;

/// Words for each kind of error.
class Describer {
  public:
    explicit Describer(const ErrorMessages& messages) : messages_(messages) {}

    std::u16string unknown() const { return withHeader(general(kUnknown)); }
    std::u16string operator()(const std::bad_alloc&) const { return general(kOutOfMemory); }
    std::u16string operator()(const std::logic_error& error) const {
        return general(kLogicError) + u' ' + fromUtf8(error.what());
    }
    std::u16string operator()(const std::exception& error) const {
        return withHeader(fromUtf8(error.what()));
    }
    std::u16string operator()(const BR_X& error) const {
        if (error.isForUser()) return error.text();
        const std::u16string known = messages_.find(error.domain().id, error.code());
        return withHeader(known.empty() ? error.text() : known) +
               format(u" (%s, %d)", error.domain().tag, error.code());
    }
    std::u16string operator()(const FileError& error) const {
        std::u16string text = (*this)(static_cast<const BR_X&>(error));
        if (!error.path().empty()) text += u", File: " + error.path();
        if (error.position() != 0) text += format(u", Position:%lu", error.position());
        return text;
    }
    std::u16string operator()(const _com_error& error) const {
        const std::u16string known = AMGetErrorText(error.Error());
        return (known.empty() ? error.Description() : known) +
               format(u" (comError, %x)", error.Error());
    }

  private:
    std::u16string withHeader(const std::u16string& text) const {
        return messages_.findGeneral(kHeader, u"Could not complete the last command because:  ") +
               text;
    }
    std::u16string general(int code) const {
        return messages_.findGeneral(code, messages_.findGeneral(kUnknown, u"Unknown error"));
    }

    const ErrorMessages& messages_;
};

std::optional<std::u16string> describe(const std::exception_ptr& error, const Describer& text) {
    try {
        std::rethrow_exception(error);
    } catch (const TovanWin32Err& known) {
        return known.GetErrorText();
    } catch (const TovanUIErr& known) {
        return known.GetErrorText();
    } catch (HRESULT code) {
        return text(_com_error(code));
    } catch (const std::bad_alloc& known) {
        return text(known);
    } catch (const std::logic_error& known) {
        return text(known);
    } catch (const FileError& known) {
        return text(known);
    } catch (const BR_X& known) {
        return known.code() == kCancelled ? std::nullopt : std::optional(text(known));
    } catch (const CancelException&) {
        return std::nullopt;
    } catch (const std::exception& known) {
        return text(known);
    } catch (const _com_error& known) {
        return text(known);
    } catch (...) {
        return text.unknown();
    }
}

/// The messages that are on the screen at the moment.
class OpenMessages {
  public:
    /// False when it is there already.
    bool add(const std::u16string& message) {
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
                                          const ErrorMessages& messages) {
    const Describer text(messages);
    auto message = describe(error, text);
    // A box without words would help nobody.
    return message && message->empty() ? text.unknown() : message;
}

ErrorReporter showingErrors(std::function<void(const std::u16string& message)> show) {
    return [show, open = std::make_shared<OpenMessages>()](const std::exception_ptr& error) {
        const auto message = userMessage(error, ErrorMessages(GetProgramFolder()));
        if (!message) return;
        LogMessage(u"%s", *message);
        if (!open->add(*message)) return;
        try {
            show(*message);
        } catch (...) {
            open->remove(*message);
            throw;
        }
        open->remove(*message);
    };
}

}  // namespace tovan::launcher
