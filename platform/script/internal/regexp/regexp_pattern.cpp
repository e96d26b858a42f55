#include "platform/script/internal/regexp/regexp_pattern.h"

#include <unicode/uniset.h>

#include <optional>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"

namespace tovan::script {
namespace {

using View = std::u16string_view;

constexpr View kDigits = u"0123456789";
constexpr View kHexDigits = u"0123456789ABCDEFabcdef";
constexpr View kBorder = u"(?:(?<=[A-Za-z0-9_])(?![A-Za-z0-9_])|(?<![A-Za-z0-9_])(?=[A-Za-z0-9_]))";
constexpr View kNoBorder =
    u"(?:(?<=[A-Za-z0-9_])(?=[A-Za-z0-9_])|(?<![A-Za-z0-9_])(?![A-Za-z0-9_]))";

/// What ICU would make of the members of a set where case makes no difference. It looks at every
/// one of them for that, a million in [\s\S], and no interrupt reaches it; few have another case.
std::u16string inBothCases(View members) {
    static const icu::UnicodeSet cased = [] {
        UErrorCode error = U_ZERO_ERROR;
        icu::UnicodeSet all(u"[:Changes_When_Casemapped:]", error);
        // "\W" has the long s and the Kelvin sign, but not the plain letters that belong to them.
        all.remove(u'\u017F').remove(u'\u212A');
        return all;
    }();
    UErrorCode error = U_ZERO_ERROR;
    const auto length = static_cast<std::int32_t>(members.size());
    icu::UnicodeSet all(icu::UnicodeString(u'[').append(members.data(), length).append(u']'),
                        error);
    icu::UnicodeSet others(all);
    others.retainAll(cased).closeOver(USET_CASE_INSENSITIVE).removeAllStrings();
    icu::UnicodeString pattern;
    all.addAll(others).toPattern(pattern, true);
    return {pattern.getBuffer(), static_cast<std::size_t>(pattern.length())};
}

class PatternReader {
  public:
    PatternReader(View pattern, const RegExpOptions& options) : rest_(pattern), options_(options) {}

    std::u16string all() && {
        while (!rest_.empty()) part();
        if (openGroups_ > 0) fail(Fault::patternParenthesis);
        // ICU takes no empty pattern; this one matches nothing at every place, too.
        return result_.empty() ? u"(?:)" : std::move(result_);
    }

  private:
    void part() {
        if (take(u"|"))
            result_ += u'|';
        else if (take(u"("))
            beginGroup();
        else if (take(u"^"))
            result_ += options_.multiline ? u"(?<![^\\n\\r])" : u"^";
        else if (take(u"$"))
            result_ += options_.multiline ? u"(?![^\\n\\r])" : u"\\z";
        else if (take(u"\\b"))
            result_ += kBorder;
        else if (take(u"\\B"))
            result_ += kNoBorder;
        else
            repeatable();
    }

    void beginGroup() {
        ++openGroups_;
        for (const View kind : {u"?:", u"?=", u"?!"}) {
            if (take(kind)) return void(result_.append(u"(").append(kind));
        }
        ++groups_;
        result_ += u'(';
    }

    void repeatable() {
        if (take(u")")) {
            if (openGroups_-- == 0) fail(Fault::patternSyntax);
            result_ += u')';
        } else if (take(u"[")) {
            return options_.ignoreCase ? setInBothCases() : set();
        } else if (take(u".")) {
            result_ += u"[^\\n]";
        } else if (const auto members = takeClass()) {
            // ICU takes milliseconds for each set in a set when the case makes no difference.
            const bool isSet = members->starts_with(u'[');
            result_.append(isSet ? u"" : u"[").append(*members).append(isSet ? u"" : u"]");
        } else if (take(u"\\")) {
            if (!takeBackReference()) add(escapedCharacter());
        } else {
            if (View(u"*+?").find(rest_.front()) != View::npos) fail(Fault::patternQuantifier);
            add(takeCharacter());
        }
        quantifier();
    }

    /// "*", "+", "?", "{2}", "{2,}" or "{2,4}", and "?" for as few as possible.
    void quantifier() {
        const View before = rest_;
        if (take(u"{")) {
            const bool hasCount = !takeDigits().empty();
            if (take(u",")) takeDigits();
            // Any other brace is a character.
            if (!hasCount || !take(u"}")) return void(rest_ = before);
        } else if (!take(u"*") && !take(u"+") && !take(u"?")) {
            return;
        }
        take(u"?");
        result_ += before.substr(0, before.size() - rest_.size());
    }

    void set() {
        result_ += take(u"^") ? u"[^" : u"[";
        setMembers();
        result_ += u']';
        quantifier();
    }
    void setInBothCases() {
        noticeInterrupt();
        result_ += take(u"^") ? u"(?-i)[^" : u"(?-i)[";
        const std::size_t start = result_.size();
        setMembers();
        result_.replace(start, result_.npos, inBothCases(View(result_).substr(start)));
        result_ += u']';
        quantifier();
        result_ += u"(?i)";
    }

    void setMembers() {
        if (rest_.starts_with(u"]")) fail(Fault::patternBracket);
        while (!take(u"]")) {
            if (const auto members = takeClass()) {
                result_ += *members;
                continue;
            }
            const char16_t first = setCharacter();
            add(first);
            const bool isRange = rest_.starts_with(u"-") && !rest_.starts_with(u"-]");
            if (!isRange || takesClassAfter(u"-")) continue;
            take(u"-");
            const char16_t last = setCharacter();
            if (last < first) fail(Fault::patternRange);
            result_ += u'-';
            add(last);
        }
    }

    char16_t setCharacter() {
        if (rest_.empty()) fail(Fault::patternBracket);
        if (take(u"\\b")) return u'\b';
        return take(u"\\") ? escapedCharacter() : takeCharacter();
    }

    // Escapes

    static std::optional<View> classOf(char16_t letter) {
        constexpr std::pair<char16_t, View> kClasses[] = {
            {u'd', u"0-9"},
            {u'D', u"[^0-9]"},
            {u's', u"\\u0020\\f\\n\\r\\t\\u000B"},
            {u'S', u"[^\\u0020\\f\\n\\r\\t\\u000B]"},
            {u'w', u"A-Za-z0-9_"},
            {u'W', u"[^A-Za-z0-9_]"},
        };
        for (const auto& [name, members] : kClasses) {
            if (name == letter) return members;
        }
        return std::nullopt;
    }
    bool takesClassAfter(View start) const {
        const View after = rest_.substr(start.size());
        return after.size() > 1 && after.front() == u'\\' && classOf(after[1]);
    }
    /// "\d" and its like, as members of a set.
    std::optional<View> takeClass() {
        if (!takesClassAfter(u"")) return std::nullopt;
        const auto members = classOf(rest_[1]);
        rest_.remove_prefix(2);
        return members;
    }

    /// To a group that has begun before; other numbers are octal codes.
    bool takeBackReference() {
        LONG group = 0;
        std::size_t length = 0;
        while (length < rest_.size() && kDigits.find(rest_[length]) != View::npos) {
            const LONG longer = group * 10 + (rest_[length] - u'0');
            if (longer == 0 || longer > groups_) break;
            group = longer;
            ++length;
        }
        if (length == 0) return false;
        result_ += format(u"(?:\\%d)", group);
        rest_.remove_prefix(length);
        return true;
    }

    char16_t escapedCharacter() {
        constexpr View kLetters = u"fnrtv", kMeanings = u"\f\n\r\t\v";
        if (rest_.empty()) fail(Fault::patternSyntax);
        if (const auto octal = takeCode(u"", 3, 8)) return *octal;
        if (const auto code = takeCode(u"x", 2, 16)) return *code;
        if (const auto code = takeCode(u"u", 4, 16)) return *code;
        if (rest_.size() > 1 && take(u"c")) return takeCharacter() & 0x1F;
        const char16_t letter = takeCharacter();
        const std::size_t place = kLetters.find(letter);
        return place == View::npos ? letter : kMeanings[place];
    }

    /// Hexadecimal codes have all their digits.
    std::optional<char16_t> takeCode(View mark, std::size_t mostDigits, int base) {
        if (!rest_.starts_with(mark)) return std::nullopt;
        const View known = base == 8 ? kDigits.substr(0, 8) : kHexDigits;
        View digits = rest_.substr(mark.size(), mostDigits);
        digits = digits.substr(0, digits.find_first_not_of(known));
        if (digits.empty() || (base == 16 && digits.size() < mostDigits)) return std::nullopt;
        rest_.remove_prefix(mark.size() + digits.size());
        return static_cast<char16_t>(wcstol(digits, base));
    }

    // Characters

    /// As a code, so that it means nothing else. The halves of a pair are joined again.
    void add(char16_t character) { result_ += format(u"\\u%04x", WORD{character}); }

    char16_t takeCharacter() {
        const char16_t first = rest_.front();
        rest_.remove_prefix(1);
        return first;
    }
    bool take(View start) {
        const bool found = rest_.starts_with(start);
        if (found) rest_.remove_prefix(start.size());
        return found;
    }
    View takeDigits() {
        const View digits = rest_.substr(0, rest_.find_first_not_of(kDigits));
        rest_.remove_prefix(digits.size());
        return digits;
    }

    View rest_;
    const RegExpOptions options_;
    std::u16string result_;
    int openGroups_ = 0;
    LONG groups_ = 0;
};

}  // namespace

std::u16string toIcuPattern(std::u16string_view pattern, const RegExpOptions& options) {
    return PatternReader(pattern, options).all();
}

}  // namespace tovan::script
