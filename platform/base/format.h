#pragma once

#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>

#include "platform/base/types.h"

namespace tovan {

/// A value for a placeholder.
class FormatArgument {
  public:
    template <std::integral Number>
    FormatArgument(Number value)
        : value_(static_cast<std::int64_t>(value)), bytes_(sizeof(Number)) {}
    FormatArgument(double value) : value_(value) {}
    FormatArgument(std::u16string_view text) : value_(text) {}
    FormatArgument(const std::u16string& text) : value_(std::u16string_view(text)) {}
    FormatArgument(const char16_t* text) : value_(std::u16string_view(text ? text : u"")) {}

    const std::variant<std::int64_t, double, std::u16string_view>& value() const { return value_; }
    /// How wide an integer was, for its unsigned and hexadecimal forms.
    int bytes() const { return bytes_; }

  private:
    std::variant<std::int64_t, double, std::u16string_view> value_;
    int bytes_ = 8;
};

/// Fills "%s", "%d", "%u", "%i", "%c", "%x", "%X", "%lu", "%f" and "%%", with width, zero fill and
/// precision. "%s" takes text of any length. A placeholder without a fitting argument stays as it
/// is.
std::u16string formatText(std::u16string_view format,
                          std::initializer_list<FormatArgument> arguments);

template <class... Arguments>
std::u16string format(std::u16string_view format, const Arguments&... arguments) {
    return formatText(format, {FormatArgument(arguments)...});
}

/// Fills "%1" to "%9", in any order; "%1!d!" says how. "%n" is a line break and "%%" a "%". What is
/// filled in is not looked at again.
std::u16string FormatMessage(std::u16string_view text,
                             std::initializer_list<FormatArgument> inserts);
/// The system's text for one of the codes of last_error.h or a failed HRESULT, with its line end;
/// empty when there is none.
std::u16string systemMessage(DWORD code);

}  // namespace tovan
