#include "platform/script/internal/syntax/token_reader.h"

#include "platform/base/format.h"

namespace tovan::script {
namespace {

constexpr int kDeepestNesting = 200;

constexpr std::u16string_view kReserved[] = {
    u"and",   u"byref",  u"byval", u"call",     u"case",   u"class", u"const",   u"dim",
    u"do",    u"each",   u"else",  u"elseif",   u"empty",  u"end",   u"eqv",     u"erase",
    u"exit",  u"false",  u"for",   u"function", u"goto",   u"if",    u"imp",     u"in",
    u"is",    u"loop",   u"mod",   u"new",      u"next",   u"not",   u"nothing", u"null",
    u"on",    u"option", u"or",    u"private",  u"public", u"redim", u"resume",  u"select",
    u"set",   u"stop",   u"sub",   u"then",     u"to",     u"true",  u"until",   u"wend",
    u"while", u"with",   u"xor"};
constexpr std::u16string_view kBlockEnds[] = {u"end",  u"else", u"elseif", u"case",
                                              u"loop", u"wend", u"next"};

}  // namespace

bool TokenReader::seesReservedWord() const {
    return seesAny(kReserved);
}

bool TokenReader::seesBlockEnd() const {
    return seesAny(kBlockEnds);
}

bool TokenReader::seesStatementEnd() const {
    return sees(Token::Kind::lineEnd) || sees(u":") || seesBlockEnd();
}

bool TokenReader::seesOwnParentheses() const {
    int depth = 0;
    std::size_t ahead = 0;
    do {
        if (peek(ahead).kind == Token::Kind::lineEnd) return false;
        depth += (peek(ahead).text == u"(") - (peek(ahead).text == u")");
        ++ahead;
    } while (depth > 0);
    const Token& next = peek(ahead);
    return next.text == u"=" || next.text == u"(" || (next.text == u"." && !next.isAfterBlank);
}

void TokenReader::expect(std::u16string_view text) {
    if (!accept(text)) refuse(Detail::missingText, text);
}

Text TokenReader::name() {
    if (!sees(Token::Kind::word) || seesReservedWord()) refuse(Detail::missingName);
    return take().text;
}

void TokenReader::skipSeparators() {
    while (accept(Token::Kind::lineEnd) || accept(u":")) {
    }
}

void TokenReader::endStatement() const {
    if (!seesStatementEnd()) refuse(Detail::missingStatementEnd);
}

void TokenReader::checkDepth(int depth) const {
    if (depth > kDeepestNesting) refuse(Detail::nestedTooDeeply);
}

}  // namespace tovan::script
