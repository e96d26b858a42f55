#include "platform/script/internal/syntax/tokens.h"

#include <algorithm>
#include <charconv>

#include "platform/base/real_number.h"
#include "platform/base/text.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"
#include "platform/script/internal/values/dates.h"

namespace tovan::script {
namespace {

constexpr std::u16string_view kSymbols[] = {u"<>", u"<=", u">=", u"<", u">",  u"=",
                                            u"+",  u"-",  u"*",  u"/", u"\\", u"^",
                                            u"&",  u"(",  u")",  u",", u".",  u":"};

bool isDigit(char16_t c) {
    return c >= u'0' && c <= u'9';
}
bool isLetter(char16_t c) {
    return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z');
}
bool isInWord(char16_t c) {
    return isLetter(c) || isDigit(c) || c == u'_';
}
bool isInNumber(char16_t c) {
    return isInWord(c) || c == u'.';
}
bool isBlank(char16_t c) {
    return c == u' ' || c == u'\t';
}
bool isInLine(char16_t c) {
    return c != u'\r' && c != u'\n';
}

class Scanner {
  public:
    Scanner(std::u16string_view text, std::optional<int> onlyLine)
        : rest_(text), line_(onlyLine.value_or(1)), lineHeight_(onlyLine ? 0 : 1) {}

    List<Token> all() && {
        take(u"\uFEFF");
        while (isAfterBlank_ = !takeWhile(isBlank).empty(), !rest_.empty()) scan();
        add(Token::Kind::lineEnd);
        add(Token::Kind::end);
        return std::move(tokens_);
    }

  private:
    void scan() {
        noticeInterrupt();
        if (takeLineEnd()) {
            add(Token::Kind::lineEnd);
            line_ += lineHeight_;
        } else if (take(u"'")) {
            takeWhile(isInLine);
        } else if (take(u"_")) {
            takeWhile(isBlank);
            if (!takeLineEnd()) refuse(Detail::missingLineEnd);
            line_ += lineHeight_;
        } else if (take(u"\"")) {
            text();
        } else if (take(u"#")) {
            date();
        } else if (take(u"[")) {
            bracketedName();
        } else if (const int base = baseOfBits()) {
            rest_.remove_prefix(2);
            bits(base);
        } else if (isDigit(rest_.front()) ||
                   (rest_.size() > 1 && rest_.front() == u'.' && isDigit(rest_[1]))) {
            number();
        } else if (isLetter(rest_.front())) {
            word();
        } else {
            symbol();
        }
    }

    void text() {
        std::u16string content;
        for (;;) {
            content += takeWhile([](char16_t c) { return c != u'"' && isInLine(c); });
            if (!take(u"\"")) refuse(Detail::missingQuote);
            if (!take(u"\"")) return add(Token::Kind::literal, {}, content);
            content += u'"';
        }
    }

    /// As in the United States, wherever the script runs.
    void date() {
        const std::u16string_view content =
            takeWhile([](char16_t c) { return c != u'#' && isInLine(c); });
        static const auto english = ScriptLocale::find(u"en-us");
        const auto value = readDate(content, *english);
        if (!value || !take(u"#")) refuse(Detail::badDate);
        add(Token::Kind::literal, {}, *value);
    }

    void bracketedName() {
        const std::u16string name =
            toLower(takeWhile([](char16_t c) { return c != u']' && isInLine(c); }));
        if (!take(u"]")) refuse(Detail::missingText, u"]");
        addWord(name);
        tokens_.back().isBracketed = true;
    }

    /// "&HFF" or "&O17"; in "a&Others" the mark is an operator, and the answer 0.
    int baseOfBits() const {
        if (rest_.size() < 3 || rest_[0] != u'&') return 0;
        for (const auto& [mark, base] : {std::pair(u'h', 16), std::pair(u'o', 8)}) {
            if ((rest_[1] | 0x20) == mark && parseNumber(rest_.substr(2, 1), base)) return base;
        }
        return 0;
    }

    /// Of 16 bits if they are enough and no "&" follows, else of 32. The highest one makes a number
    /// negative.
    void bits(int base) {
        const std::string digits = toUtf8(takeWhile(isInWord));
        const char* const end = digits.data() + digits.size();
        DWORD value = 0;
        const auto read = std::from_chars(digits.data(), end, value, base);
        if (read.ec != std::errc() || read.ptr != end) failNumber();
        const bool isLong = take(u"&") || value > UINT16_MAX;
        add(Token::Kind::literal, {},
            isLong ? static_cast<LONG>(value) : LONG{static_cast<std::int16_t>(value)});
    }

    void number() {
        std::u16string digits(takeWhile(isInNumber));
        // The sign of an exponent
        if (toLower(digits).ends_with(u'e') &&
            (rest_.starts_with(u'-') || rest_.starts_with(u'+'))) {
            digits += rest_.front();
            rest_.remove_prefix(1);
            digits += takeWhile(isDigit);
        }
        const auto value = parseReal(digits);
        if (!value) failNumber();
        const bool isFraction = digits.find_first_of(u".eE") != digits.npos;
        add(Token::Kind::literal, {}, isFraction ? Value(*value) : numberFrom(*value));
    }
    [[noreturn]] void failNumber() const { refuse(Detail::badNumber); }
    [[noreturn]] void refuse(Detail why, std::u16string_view insert = {}) const {
        fail(Fault::syntax, descriptionOf(why, insert), line_);
    }

    void word() {
        std::u16string name = toLower(takeWhile(isInWord));
        if (name == u"rem") return void(takeWhile(isInLine));
        addWord(name);
    }
    void addWord(std::u16string_view name) {
        constexpr std::size_t kLongestName = 255;
        if (name.size() > kLongestName) refuse(Detail::nameTooLong);
        add(Token::Kind::word, name);
    }

    void symbol() {
        for (const std::u16string_view known : kSymbols) {
            if (take(known)) return add(Token::Kind::symbol, known);
        }
        refuse(Detail::badCharacter);
    }

    bool take(std::u16string_view start) {
        const bool found = rest_.starts_with(start);
        if (found) rest_.remove_prefix(start.size());
        return found;
    }
    bool takeLineEnd() { return take(u"\r\n") || take(u"\n") || take(u"\r"); }
    std::u16string_view takeWhile(bool (*belongs)(char16_t)) {
        const std::u16string_view taken(rest_.begin(), std::ranges::find_if_not(rest_, belongs));
        rest_.remove_prefix(taken.size());
        return taken;
    }
    void add(Token::Kind kind, const Text& text = {}, const Value& value = {}) {
        tokens_.push_back({kind, text, value, line_, isAfterBlank_});
    }

    std::u16string_view rest_;
    int line_;
    const int lineHeight_;
    bool isAfterBlank_ = false;
    List<Token> tokens_;
};

}  // namespace

List<Token> tokenize(std::u16string_view text, std::optional<int> onlyLine) {
    return Scanner(text, onlyLine).all();
}

}  // namespace tovan::script
