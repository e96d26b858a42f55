#include <algorithm>

#include "platform/script/internal/script_error.h"
#include "platform/script/internal/syntax.h"
#include "platform/script/internal/tokens.h"

namespace tovan::script {
namespace {

using Text = std::u16string_view;

constexpr int kDeepestNesting = 200;

/// With those of the statements that are not supported, which would else be taken for calls.
constexpr Text kReserved[] = {
    u"and",   u"byref",  u"byval", u"call",     u"case",   u"class", u"const",   u"dim",
    u"do",    u"each",   u"else",  u"elseif",   u"empty",  u"end",   u"eqv",     u"erase",
    u"exit",  u"false",  u"for",   u"function", u"goto",   u"if",    u"imp",     u"in",
    u"is",    u"loop",   u"mod",   u"new",      u"next",   u"not",   u"nothing", u"null",
    u"on",    u"option", u"or",    u"private",  u"public", u"redim", u"resume",  u"select",
    u"set",   u"stop",   u"sub",   u"then",     u"to",     u"true",  u"until",   u"wend",
    u"while", u"with",   u"xor"};
constexpr Text kBlockEnds[] = {u"end", u"else", u"elseif", u"case", u"loop", u"wend", u"next"};

/// The tokens that are still to be read.
class Reader {
  public:
    explicit Reader(Text text) : tokens_(tokenize(text)) {}

    const Token& peek(std::size_t ahead = 0) const {
        return tokens_[std::min(at_ + ahead, tokens_.size() - 1)];
    }
    bool sees(Text text) const { return peek().text == text; }
    bool sees(Token::Kind kind) const { return peek().kind == kind; }
    bool seesAny(std::span<const Text> words) const {
        return std::ranges::count(words, peek().text);
    }
    bool seesStatementEnd() const {
        return sees(Token::Kind::lineEnd) || sees(u":") || seesAny(kBlockEnds);
    }

    const Token& take() {
        const Token& token = peek();
        ++at_;
        return token;
    }
    bool accept(auto what) { return sees(what) && (take(), true); }
    void expect(Text text) {
        if (!accept(text)) refuse(u"Expected '" + std::u16string(text) + u"'");
    }
    std::u16string name() {
        if (!sees(Token::Kind::word) || seesAny(kReserved)) refuse(u"Expected a name");
        return take().text;
    }
    void skipSeparators() {
        while (accept(Token::Kind::lineEnd) || accept(u":")) {
        }
    }
    void endStatement() const {
        if (!seesStatementEnd()) refuse(u"Expected the end of the statement");
    }

    [[noreturn]] void refuse(std::u16string reason) const {
        fail(Fault::syntax, std::move(reason), peek().line);
    }
    void checkDepth(int depth) const {
        if (depth > kDeepestNesting) refuse(u"Nested too deeply");
    }
    /// Reads something that may hold its like.
    auto nested(auto read) {
        checkDepth(++depth_);
        auto result = read();
        --depth_;
        return result;
    }

  private:
    const std::vector<Token> tokens_;
    std::size_t at_ = 0;
    int depth_ = 0;
};

/// Reads by precedence climbing.
class ExpressionParser {
  public:
    explicit ExpressionParser(Reader& in) : in_(in) {}

    Expression any() { return from(Precedence::exclusiveOr); }

    std::vector<Expression> list() {
        std::vector<Expression> all;
        do all.push_back(any());
        while (in_.accept(u","));
        return all;
    }

    Expression reference() {
        Expression named{.kind = Expression::Kind::name, .name = in_.name()};
        if (in_.accept(u".")) named.object = std::exchange(named.name, in_.name());
        return named;
    }

    Expression referenceWithArguments() {
        Expression named = reference();
        named.isCall = in_.accept(u"(");
        if (named.isCall && !in_.accept(u")")) {
            for (Expression& argument : list()) adopt(named, std::move(argument));
            in_.expect(u")");
        }
        return named;
    }

  private:
    Expression from(Precedence loosest) {
        return in_.nested([&] {
            Expression left = operand();
            for (const Operator* infix;
                 (infix = findOperator(in_.peek().text, false)) && infix->precedence >= loosest;) {
                left = operation(*infix, std::move(left));
            }
            return left;
        });
    }

    Expression operation(const Operator& found, Expression left) {
        in_.take();
        Expression result{.kind = Expression::Kind::operation, .operation = &found};
        adopt(result, std::move(left));
        adopt(result, from(static_cast<Precedence>(static_cast<int>(found.precedence) + 1)));
        return result;
    }

    Expression operand() {
        if (const auto* prefix = findOperator(in_.peek().text, true)) return operation(*prefix, {});
        if (in_.sees(Token::Kind::literal)) return {.value = in_.take().value};
        if (in_.accept(u"true")) return {.value = true};
        if (in_.accept(u"false")) return {.value = false};
        if (in_.accept(u"empty")) return {};
        if (!in_.accept(u"(")) return referenceWithArguments();
        Expression group{.kind = Expression::Kind::group};
        adopt(group, any());
        in_.expect(u")");
        return group;
    }

    void adopt(Expression& parent, Expression child) const {
        parent.height = std::max(parent.height, child.height + 1);
        in_.checkDepth(parent.height);
        parent.operands.push_back(std::move(child));
    }

    Reader& in_;
};

class Parser {
  public:
    explicit Parser(Text text) : in_(text) {}

    Program program() && {
        in_.skipSeparators();
        program_.isExplicit = in_.accept(u"option");
        if (program_.isExplicit) {
            in_.expect(u"explicit");
            in_.endStatement();
        }
        while (in_.skipSeparators(), !in_.sees(Token::Kind::end)) {
            if (in_.sees(u"sub") || in_.sees(u"function"))
                procedure();
            else
                statement(program_.main.body);
        }
        return std::move(program_);
    }

  private:
    using Action = decltype(Statement::action);

    // Declarations

    void procedure() {
        const Text keyword = in_.take().text;
        const std::u16string name = newName();
        scope_ = &program_.procedures[name];
        scope_->isFunction = keyword == u"function";
        if (scope_->isFunction) scope_->declared[name];
        if (in_.accept(u"(") && !in_.accept(u")")) {
            do parameter();
            while (in_.accept(u","));
            in_.expect(u")");
        }
        scope_->body = blockOf(keyword);
        in_.expect(u"end");
        in_.expect(keyword);
        in_.endStatement();
        scope_ = &program_.main;
    }

    void parameter() {
        const bool byValue = in_.accept(u"byval");
        if (!byValue) in_.accept(u"byref");
        scope_->parameters.push_back({declare(false), byValue});
    }

    std::u16string newName() {
        std::u16string name = in_.name();
        if (scope_->declared.contains(name) ||
            (scope_ == &program_.main && program_.procedures.contains(name)))
            in_.refuse(u"Name redefined: " + name);
        return name;
    }

    std::u16string declare(bool isConstant) {
        const std::u16string name = newName();
        scope_->declared[name] = {isConstant ? constantValue() : VARIANT(), isConstant};
        return name;
    }

    VARIANT constantValue() {
        in_.expect(u"=");
        const Expression given = expressions_.any();
        const bool isSigned = given.operation && given.operation->precedence == Precedence::sign;
        const Expression& literal = isSigned ? given.operands[1] : given;
        if (literal.kind != Expression::Kind::literal || (isSigned && !literal.value.get<LONG>()))
            in_.refuse(u"Expected a literal");
        return isSigned ? given.operation->apply({}, literal.value) : literal.value;
    }

    // Statements

    Block block() {
        Block body;
        while (in_.skipSeparators(), !in_.sees(Token::Kind::end) && !in_.seesAny(kBlockEnds))
            statement(body);
        return body;
    }

    /// One that "Exit <keyword>" leaves.
    Block blockOf(Text keyword) {
        open_.push_back(keyword);
        Block body = block();
        open_.pop_back();
        return body;
    }

    Block restOfLine() {
        Block body;
        do {
            if (!in_.seesStatementEnd()) statement(body);
        } while (in_.accept(u":"));
        return body;
    }

    void statement(Block& into) {
        const int line = in_.peek().line;
        if (const bool isConstant = in_.accept(u"const"); isConstant || in_.accept(u"dim")) {
            do declare(isConstant);
            while (in_.accept(u","));
        } else {
            into.push_back({line, in_.nested([&] { return action(); })});
        }
        in_.endStatement();
    }

    Action action() {
        static constexpr std::pair<Text, Action (Parser::*)()> kByKeyword[] = {
            {u"if", &Parser::ifThen},   {u"select", &Parser::selectCase},
            {u"do", &Parser::doLoop},   {u"while", &Parser::whileLoop},
            {u"for", &Parser::forLoop}, {u"exit", &Parser::exit},
            {u"on", &Parser::onError},  {u"call", &Parser::call},
        };
        for (const auto& [keyword, read] : kByKeyword) {
            if (in_.accept(keyword)) return (this->*read)();
        }
        if (in_.seesAny(kReserved)) in_.refuse(u"Unexpected '" + in_.peek().text + u"'");
        return assignmentOrCall();
    }

    Action assignmentOrCall() {
        Expression named = expressions_.reference();
        if (in_.accept(u"=")) return Assignment{std::move(named), expressions_.any()};
        named.isCall = true;
        if (in_.peek(1).text == u")" && in_.accept(u"("))
            in_.take();
        else if (!in_.seesStatementEnd())
            named.operands = expressions_.list();
        return Call{std::move(named)};
    }

    Action call() {
        Expression callee = expressions_.referenceWithArguments();
        callee.isCall = true;
        return Call{std::move(callee)};
    }

    Action ifThen() {
        Choice choice;
        bool isOneLine = false;
        const auto body = [&] { return isOneLine ? restOfLine() : block(); };
        do {
            Branch branch{in_.peek().line, {expressions_.any()}};
            in_.expect(u"then");
            if (choice.branches.empty()) isOneLine = !in_.sees(Token::Kind::lineEnd);
            branch.body = body();
            choice.branches.push_back(std::move(branch));
        } while (!isOneLine && in_.accept(u"elseif"));
        if (in_.accept(u"else")) choice.branches.push_back({.body = body()});
        if (!isOneLine || (in_.sees(u"end") && in_.peek(1).text == u"if")) {
            in_.expect(u"end");
            in_.expect(u"if");
        }
        return choice;
    }

    Action selectCase() {
        in_.expect(u"case");
        Choice choice{expressions_.any()};
        in_.skipSeparators();
        for (bool isLast = false; !isLast && in_.accept(u"case");) {
            Branch branch{in_.peek().line};
            isLast = in_.accept(u"else");
            if (!isLast) branch.tests = expressions_.list();
            branch.body = block();
            choice.branches.push_back(std::move(branch));
        }
        in_.expect(u"end");
        in_.expect(u"select");
        return choice;
    }

    std::optional<Condition> condition() {
        const bool until = in_.accept(u"until");
        if (!until && !in_.accept(u"while")) return std::nullopt;
        return Condition{expressions_.any(), until};
    }

    Action doLoop() {
        Loop loop{.before = condition()};
        in_.endStatement();
        loop.body = blockOf(u"do");
        in_.expect(u"loop");
        if (!loop.before) loop.after = condition();
        return loop;
    }

    Action whileLoop() {
        Loop loop{.isDo = false, .before = Condition{expressions_.any()}};
        in_.endStatement();
        loop.body = block();
        in_.expect(u"wend");
        return loop;
    }

    Action forLoop() {
        ForLoop loop{.counter = expressions_.reference(), .step = {.value = 1}};
        in_.expect(u"=");
        loop.first = expressions_.any();
        in_.expect(u"to");
        loop.last = expressions_.any();
        if (in_.accept(u"step")) loop.step = expressions_.any();
        in_.endStatement();
        loop.body = blockOf(u"for");
        in_.expect(u"next");
        return loop;
    }

    Action exit() {
        if (!in_.seesAny(open_)) in_.refuse(u"Invalid 'exit' statement");
        const Text left = in_.take().text;
        return left == u"do" ? Exit::doLoop : left == u"for" ? Exit::forLoop : Exit::procedure;
    }

    Action onError() {
        in_.expect(u"error");
        if (in_.accept(u"goto")) {
            if (in_.peek().value != VARIANT(0)) in_.refuse(u"Expected '0'");
            in_.take();
            return OnError{false};
        }
        in_.expect(u"resume");
        in_.expect(u"next");
        return OnError{true};
    }

    Reader in_;
    ExpressionParser expressions_{in_};
    Program program_;
    Procedure* scope_ = &program_.main;
    std::vector<Text> open_;
};

}  // namespace

Program parse(std::u16string_view text) {
    return Parser(text).program();
}

}  // namespace tovan::script
