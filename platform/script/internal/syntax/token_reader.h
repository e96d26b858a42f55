#pragma once

#include <algorithm>
#include <span>

#include "platform/script/internal/script_error.h"
#include "platform/script/internal/syntax/tokens.h"

namespace tovan::script {

/// The tokens of a script that are still to be read, for the parsers.
class TokenReader {
  public:
    explicit TokenReader(List<Token> tokens) : tokens_(std::move(tokens)) {}

    const Token& peek(std::size_t ahead = 0) const {
        return tokens_[std::min(at_ + ahead, tokens_.size() - 1)];
    }
    bool sees(std::u16string_view text) const { return peek().text == text && !peek().isBracketed; }
    bool sees(Token::Kind kind) const { return peek().kind == kind; }
    bool seesAny(std::span<const std::u16string_view> words) const {
        return !peek().isBracketed && std::ranges::count(words, peek().text.view());
    }
    bool seesReservedWord() const;
    /// Of a block of statements.
    bool seesBlockEnd() const;
    bool seesStatementEnd() const;
    /// ".Name" after what has it. After a blank it belongs to the object of With.
    bool seesMember() const { return sees(u".") && !peek().isAfterBlank; }
    /// Whether the parentheses that begin here are those of a name, at the start of a statement: in
    /// "Show (1), 2" they belong to the first argument.
    bool seesOwnParentheses() const;

    const Token& take() {
        const Token& token = peek();
        ++at_;
        return token;
    }
    bool accept(auto what) { return sees(what) && (take(), true); }
    void expect(std::u16string_view text);
    Text name();
    void skipSeparators();
    void endStatement() const;

    [[noreturn]] void refuse(Detail why, std::u16string_view insert = {}) const {
        fail(Fault::syntax, descriptionOf(why, insert), peek().line);
    }
    void checkDepth(int depth) const;
    /// Reads something that may hold its like.
    auto nested(auto read) {
        checkDepth(++depth_);
        auto result = read();
        --depth_;
        return result;
    }

  private:
    const List<Token> tokens_;
    std::size_t at_ = 0;
    int depth_ = 0;
};

}  // namespace tovan::script
