/*
 * Fills placeholders in two notations: formatText() takes its arguments in order, as printf does,
 * and FormatMessage() by number, as in "%1!05d!". Both give replacePlaceholders() a lambda that
 * handles what follows each "%". It parses with readPlaceholder() and calls fill(), which has
 * textOf() convert the argument and then pads the result. The argument brings its own type, so
 * textOf() notices a placeholder that does not match and returns nothing.
 */
#include "platform/base/format.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>

namespace tovan {
namespace {

/// What stands between "%" and the end of a placeholder.
struct Placeholder {
    bool leftAligned = false;
    bool zeroFilled = false;
    std::size_t width = 0;
    // None is not the same as 0: "%f" shows six decimals and "%.0f" none, "%s" shows the whole
    // text and "%.s" nothing of it.
    std::optional<std::size_t> precision;
    char16_t kind = u'\0';
    /// Characters that it takes in the format, without the "%".
    std::size_t length = 0;
};

// "-08.3lf" gives both flags, width 8, precision 3, the kind "f" and length 7. If the text ends
// too early, the kind is 0, which textOf() refuses, and the length stays within the text.
Placeholder readPlaceholder(std::u16string_view format) {
    Placeholder found;
    std::size_t at = 0;
    const auto next = [&] { return at < format.size() ? format[at] : u'\0'; };
    const auto readNumber = [&] {
        // Nobody needs wider columns, and a damaged text must not ask for gigabytes.
        constexpr std::size_t kWidest = 1000;
        std::size_t value = 0;
        for (; next() >= u'0' && next() <= u'9'; ++at) {
            value = std::min(value * 10 + (next() - u'0'), kWidest);
        }
        return value;
    };
    for (; next() == u'-' || next() == u'0'; ++at) {
        (next() == u'-' ? found.leftAligned : found.zeroFilled) = true;
    }
    found.width = readNumber();
    if (next() == u'.') {
        ++at;
        found.precision = readNumber();
    }
    // The argument knows its own size.
    while (next() == u'l' || next() == u'h') ++at;
    found.kind = next();
    found.length = std::min(at + 1, format.size());
    return found;
}

template <class... Options>
std::u16string digits(Options... options) {
    // The largest double has 309 digits before the point.
    std::array<char, 1400> buffer;
    // A sign, 309 digits, the point and at most 1000 decimals are 1311 characters, so the buffer
    // is large enough.
    const auto end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), options...).ptr;
    return std::u16string(buffer.data(), end);
}

/// The argument as a placeholder of its kind shows it, before it is fitted into the width.
std::optional<std::u16string> textOf(const FormatArgument& argument, const Placeholder& how) {
    if (const auto* text = std::get_if<std::u16string_view>(&argument.value())) {
        if (how.kind != u's') return std::nullopt;
        return std::u16string(text->substr(0, how.precision.value_or(text->npos)));
    }
    const auto* integer = std::get_if<std::int64_t>(&argument.value());
    // Integers may be shown as "f", but a floating-point number fits no other kind.
    if (how.kind == u'f') {
        const double number =
            integer ? static_cast<double>(*integer) : std::get<double>(argument.value());
        return digits(number, std::chars_format::fixed,
                      static_cast<int>(how.precision.value_or(6)));
    }
    if (!integer) return std::nullopt;

    const bool wide = argument.bytes() > 4;
    const auto bits = static_cast<std::uint64_t>(*integer);
    // For arguments of up to four bytes the upper half is cut off, so an int of -1 shows as
    // 4294967295 with "%u" and as ffffffff with "%x".
    const std::uint64_t positive = wide ? bits : static_cast<std::uint32_t>(bits);
    std::u16string number;
    switch (how.kind) {
        case u'c':
            return std::u16string(1, static_cast<char16_t>(bits));
        case u'd':
        case u'i':
            number = digits(wide ? *integer : static_cast<std::int32_t>(bits));
            break;
        case u'u':
            number = digits(positive);
            break;
        case u'x':
        case u'X':
            number = digits(positive, 16);
            break;
        default:
            return std::nullopt;
    }
    if (how.kind == u'X') {
        std::ranges::transform(number, number.begin(), [](char16_t c) {
            return c >= u'a' ? static_cast<char16_t>(c - u'a' + u'A') : c;
        });
    }
    // Zeros belong behind the sign: -5 with "%.3d" has 2 characters and needs 4, so two zeros at
    // position 1 make "-005".
    const std::size_t sign = number.starts_with(u'-');
    const std::size_t shortest = how.precision.value_or(1) + sign;
    if (number.size() < shortest) number.insert(sign, shortest - number.size(), u'0');
    return number;
}

std::optional<std::u16string> fill(const FormatArgument& argument, const Placeholder& how) {
    std::optional<std::u16string> text = textOf(argument, how);
    if (!text || text->size() >= how.width) return text;
    const std::size_t missing = how.width - text->size();
    const bool number = how.kind != u's' && how.kind != u'c';
    // "-" wins over "0", as zeros on the right would change the number. With "%05d", -42 lacks two
    // characters and becomes "-0042".
    if (how.leftAligned) {
        text->append(missing, u' ');
    } else if (how.zeroFilled && number) {
        text->insert(text->starts_with(u'-'), missing, u'0');
    } else {
        text->insert(0, missing, u' ');
    }
    return text;
}

/// Copies the format, and gives each "%" with what follows it to `replace`, which appends to the
/// result and returns how much it has taken; 0 leaves the "%" as it is.
template <class Replace>
std::u16string replacePlaceholders(std::u16string_view format, Replace replace) {
    std::u16string result;
    while (true) {
        const std::size_t start = format.find(u'%');
        result += format.substr(0, start);
        if (start == format.npos) return result;
        format.remove_prefix(start + 1);
        const std::size_t taken = replace(format, result);
        if (taken == 0) result += u'%';
        // `replace` must not return more than the length of what it was given. The "%" is already
        // gone, so even 0 brings the loop forward.
        format.remove_prefix(taken);
    }
}

}  // namespace

std::u16string formatText(std::u16string_view format,
                          std::initializer_list<FormatArgument> arguments) {
    const FormatArgument* next = arguments.begin();
    return replacePlaceholders(format, [&](std::u16string_view rest, std::u16string& result) {
        const Placeholder how = readPlaceholder(rest);
        if (how.kind == u'%') {
            result += u'%';
            return how.length;
        }
        // Placeholders without an argument stay visible in the text.
        if (next == arguments.end()) return std::size_t(0);
        // The argument is used up even if it does not match, so the later ones keep their places:
        // "%d %s" with the texts a and b gives "%d b".
        const std::optional<std::u16string> text = fill(*next++, how);
        result += text.value_or(u"");
        return text ? how.length : 0;
    });
}

std::u16string FormatMessage(std::u16string_view text,
                             std::initializer_list<FormatArgument> inserts) {
    return replacePlaceholders(text, [&](std::u16string_view rest, std::u16string& result) {
        if (rest.starts_with(u'%')) {
            result += u'%';
            return std::size_t(1);
        }
        if (rest.starts_with(u'n')) {
            result += u"\r\n";
            return std::size_t(1);
        }
        // Characters before "0" wrap around to a huge number and those after "9" give 10 or more,
        // so the check below refuses both. Only one digit counts: "%10" is the first insert and a
        // "0".
        const std::size_t number = rest.empty() ? 0 : static_cast<std::size_t>(rest[0] - u'0');
        if (number < 1 || number > inserts.size() || number > 9) return std::size_t(0);
        const FormatArgument& insert = inserts.begin()[number - 1];

        if (rest.substr(1).starts_with(u'!')) {
            const Placeholder how = readPlaceholder(rest.substr(2));
            // In "1!05d!" the placeholder has length 3, so the closing "!" must be at 5, and 6
            // characters are taken.
            const std::size_t end = 2 + how.length;
            const std::optional<std::u16string> filled = fill(insert, how);
            if (filled && rest.substr(end).starts_with(u'!')) {
                result += *filled;
                return end + 1;
            }
        }
        // Without a placeholder that fits and is closed, the insert is shown in the plain form of
        // its type, and what follows the digit stays as text. textOf() always has a result for
        // these kinds, so it needs no check.
        const bool isText = std::holds_alternative<std::u16string_view>(insert.value());
        const bool isInteger = std::holds_alternative<std::int64_t>(insert.value());
        result += *textOf(insert, {.kind = isText ? u's' : isInteger ? u'd' : u'f'});
        return std::size_t(1);
    });
}

}  // namespace tovan
