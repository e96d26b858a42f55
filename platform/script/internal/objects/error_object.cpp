#include "platform/script/internal/objects/error_object.h"

namespace tovan::script {
namespace {

/// VBScript's own errors, without their facility.
constexpr DWORD kOwnErrors = 0x800A0000;

bool isNumber(const Text& member) {
    return member.empty() || member == u"number";
}

/// Err.Raise number [, source [, description]]
[[noreturn]] void raise(Arguments arguments) {
    if (!arguments.has(0)) fail(Fault::argumentCount, u"raise");
    const LONG number = numberOf(arguments[0]);
    if (number == 0 || number > UINT16_MAX) fail(Fault::badArgument);
    const DWORD code =
        number > 0 ? kOwnErrors + static_cast<DWORD>(number) : static_cast<DWORD>(number);
    ScriptError error{makeResult(code), descriptionOf(static_cast<Fault>(std::max(number, 0)))};
    if (arguments.has(1)) error.source = textOf(arguments[1]).str();
    if (arguments.has(2)) error.description = textOf(arguments[2]).str();
    throw error;
}

}  // namespace

void ErrorObject::note(const ScriptError& error) {
    const auto code = static_cast<DWORD>(error.code);
    number_ = (code & 0xFFFF0000) == kOwnErrors ? LONG{static_cast<WORD>(code)} : LONG{error.code};
    source_ = error.source;
    description_ = error.description;
}

std::u16string* ErrorObject::textNamed(const Text& member) {
    return member == u"source" ? &source_ : member == u"description" ? &description_ : nullptr;
}

Value ErrorObject::call(const Text& member, Arguments arguments) {
    if (isNumber(member)) return number_;
    if (const auto* text = textNamed(member)) return *text;
    if (member == u"raise") raise(arguments);
    if (member != u"clear") failMember(member);
    clear();
    return {};
}

void ErrorObject::put(const Text& member, Arguments, const Value& value) {
    if (isNumber(member))
        number_ = numberOf(value);
    else if (auto* const text = textNamed(member))
        *text = textOf(value).str();
    else
        failMember(member);
}

}  // namespace tovan::script
