#include "platform/base/format.h"
#include "platform/script/internal/session.h"
#include "platform/script/internal/syntax/expression_parser.h"

namespace tovan::script {
namespace {

using Keyword = std::u16string_view;

/// Reads declarations and statements.
class Parser {
  public:
    explicit Parser(List<Token> tokens) : in_(std::move(tokens)) {}

    Expression expression() && {
        Expression read = expressions_.any();
        in_.accept(Token::Kind::lineEnd);
        if (!in_.sees(Token::Kind::end)) in_.refuse(Detail::missingExpressionEnd);
        return read;
    }

    Program program() && {
        in_.skipSeparators();
        program_.isExplicit = in_.accept(u"option");
        if (program_.isExplicit) {
            in_.expect(u"explicit");
            in_.endStatement();
        }
        while (in_.skipSeparators(), !in_.sees(Token::Kind::end)) topLevel();
        return std::move(program_);
    }

  private:
    using Action = decltype(Statement::action);

    // Declarations

    void topLevel() {
        const bool isDeclaration = acceptVisibility();
        if (in_.accept(u"class")) {
            classDefinition();
        } else if (in_.sees(u"sub") || in_.sees(u"function")) {
            if (program_.main.declared.contains(in_.peek(1).text)) refuseTwice(in_.peek(1).text);
            procedure(program_.procedures);
        } else if (isDeclaration) {
            variables(program_.main.declared, in_.accept(u"const"));
        } else {
            statement(program_.main.body);
        }
    }

    /// Outside of classes it makes no difference.
    bool acceptVisibility() { return in_.accept(u"public") || in_.accept(u"private"); }

    void classDefinition() {
        const Text name = in_.name();
        if (program_.classes.contains(name)) refuseTwice(name);
        const auto defined = makeShared<Class>();
        while (in_.skipSeparators(), !in_.sees(u"end")) classMember(*defined);
        endBlock(u"class");
        program_.classes[name] = defined;
    }

    void classMember(Class& owner) {
        const bool isPrivate = in_.accept(u"private");
        const bool hasWord = isPrivate || in_.accept(u"public");
        const bool isDefault = in_.accept(u"default");
        if (in_.accept(u"property")) {
            const bool isSet = in_.accept(u"set");
            const bool isPut = isSet || in_.accept(u"let");
            if (!isPut) in_.expect(u"get");
            const Text name = procedure(isSet   ? owner.propertySets
                                        : isPut ? owner.propertyLets
                                                : owner.methods,
                                        u"property", !isPut, isPrivate);
            if (isDefault) owner.defaultMethod = name;
        } else if (in_.sees(u"sub") || in_.sees(u"function")) {
            const Text name = procedure(owner.methods, isPrivate);
            const bool isEvent = name == u"class_initialize" || name == u"class_terminate";
            if (isEvent && !owner.methods[name]->parameters.empty())
                in_.refuse(Detail::eventWithArguments);
            if (isDefault) owner.defaultMethod = name;
        } else {
            if (!in_.accept(u"dim") && !hasWord) in_.refuse(Detail::missingDeclaration);
            variables(owner.fields, in_.accept(u"const"), isPrivate);
        }
    }

    Text procedure(Procedures& into, bool isPrivate = false) {
        const bool hasResult = in_.sees(u"function");
        in_.take();
        return procedure(into, hasResult ? u"function" : u"sub", hasResult, isPrivate);
    }

    Text procedure(Procedures& into, Keyword keyword, bool hasResult, bool isPrivate) {
        const Text name = in_.name();
        if (into.contains(name)) refuseTwice(name);
        const auto made = makeShared<Procedure>();
        made->isPrivate = isPrivate;
        scope_ = made.get();
        if (hasResult) scope_->declared[name];
        if (in_.accept(u"(") && !in_.accept(u")")) {
            do parameter();
            while (in_.accept(u","));
            in_.expect(u")");
        }
        scope_->body = blockOf(keyword);
        endBlock(keyword);
        scope_ = &program_.main;
        into[name] = made;
        return name;
    }

    void parameter() {
        const bool byValue = in_.accept(u"byval");
        if (!byValue) in_.accept(u"byref");
        const Text name = newName(scope_->declared);
        if (in_.accept(u"(")) in_.expect(u")");
        scope_->declared[name];
        scope_->parameters.push_back({name, byValue});
    }

    void endBlock(Keyword keyword) {
        in_.expect(u"end");
        in_.expect(keyword);
        in_.endStatement();
    }

    [[noreturn]] void refuseTwice(const Text& name) const { in_.refuse(Detail::nameTwice, name); }

    Text newName(const Variables& known) {
        Text name = in_.name();
        if (known.contains(name) ||
            (&known == &program_.main.declared && program_.procedures.contains(name)))
            refuseTwice(name);
        return name;
    }

    void variables(Variables& into, bool areConstant, bool arePrivate = false) {
        do {
            const Text name = newName(into);
            into[name] = {areConstant ? constantValue() : initialValue(), areConstant, arePrivate};
        } while (in_.accept(u","));
        in_.endStatement();
    }

    /// An array with its last indexes, or with none yet, or Empty.
    Value initialValue() {
        if (!in_.accept(u"(")) return {};
        std::vector<LONG> lasts;
        while (!in_.accept(u")")) {
            if (!lasts.empty()) in_.expect(u",");
            const Value last = in_.take().value;
            if (!last.get<LONG>()) in_.refuse(Detail::missingWholeNumber);
            lasts.push_back(*last.get<LONG>());
        }
        return Array(std::move(lasts));
    }

    Value constantValue() {
        in_.expect(u"=");
        const Expression given = expressions_.any();
        const bool isSigned = given.operation && given.operation->precedence == Precedence::sign;
        const Expression& literal = isSigned ? given.operands[1] : given;
        if (literal.kind != Expression::Kind::literal || (isSigned && literal.value.get<Text>()))
            in_.refuse(Detail::missingLiteral);
        return isSigned ? given.operation->apply({}, literal.value) : literal.value;
    }

    // Statements

    Block block() {
        Block body;
        while (in_.skipSeparators(), !in_.sees(Token::Kind::end) && !in_.seesBlockEnd())
            statement(body);
        return body;
    }

    /// One that "Exit <keyword>" leaves.
    Block blockOf(Keyword keyword) {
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
        noticeInterrupt();
        const int line = in_.peek().line;
        if (const bool isConstant = in_.accept(u"const"); isConstant || in_.accept(u"dim"))
            return variables(scope_->declared, isConstant);
        if (const bool erases = in_.accept(u"erase"); erases || in_.accept(u"redim")) {
            const bool preserves = !erases && in_.accept(u"preserve");
            do into.emplace_back(line, resizing(erases, preserves));
            while (in_.accept(u","));
        } else {
            into.push_back({line, in_.nested([&] { return action(); })});
        }
        in_.endStatement();
    }

    Resizing resizing(bool erases, bool preserves) {
        Resizing change{.name = in_.name(), .preserves = preserves};
        if (!erases) change.lasts = expressions_.argumentsInParentheses();
        return change;
    }

    Action action() {
        static constexpr std::pair<Keyword, Action (Parser::*)()> kByKeyword[] = {
            {u"if", &Parser::ifThen},   {u"select", &Parser::selectCase},
            {u"do", &Parser::doLoop},   {u"while", &Parser::whileLoop},
            {u"for", &Parser::forLoop}, {u"with", &Parser::with},
            {u"set", &Parser::set},     {u"exit", &Parser::exit},
            {u"on", &Parser::onError},  {u"call", &Parser::call},
            {u"stop", &Parser::stop},
        };
        for (const auto& [keyword, read] : kByKeyword) {
            if (in_.accept(keyword)) return (this->*read)();
        }
        if (in_.seesReservedWord()) in_.refuse(Detail::unexpectedWord, in_.peek().text);
        return assignmentOrCall();
    }

    Action assignmentOrCall() {
        Expression named = expressions_.reference(true);
        if (in_.accept(u"=")) return Assignment{std::move(named), expressions_.any()};
        List<Expression> arguments;
        if (in_.sees(u"(") && in_.peek(1).text == u")")
            arguments = expressions_.argumentsInParentheses();
        else if (!in_.seesStatementEnd())
            arguments = expressions_.arguments();
        return Call{expressions_.call(std::move(named), std::move(arguments))};
    }

    Action call() {
        Expression called = expressions_.reference();
        if (called.kind != Expression::Kind::call)
            called = expressions_.call(std::move(called), {});
        return Call{std::move(called)};
    }

    Action set() {
        Assignment assignment{.target = expressions_.reference(), .isSet = true};
        in_.expect(u"=");
        assignment.value = expressions_.any();
        return assignment;
    }

    Action with() {
        With scope{expressions_.any()};
        in_.endStatement();
        scope.body = block();
        in_.expect(u"end");
        in_.expect(u"with");
        return scope;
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

    Action forEach() {
        ForEachLoop loop{.element = expressions_.reference()};
        in_.expect(u"in");
        loop.group = expressions_.any();
        in_.endStatement();
        loop.body = blockOf(u"for");
        in_.expect(u"next");
        return loop;
    }

    Action forLoop() {
        if (in_.accept(u"each")) return forEach();
        ForLoop loop{.counter = expressions_.reference(), .step = {.value = Value(1)}};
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
        if (!in_.seesAny(open_)) in_.refuse(Detail::misplacedExit);
        const Text left = in_.take().text;
        return left == u"do" ? Exit::doLoop : left == u"for" ? Exit::forLoop : Exit::procedure;
    }

    /// Would wake a debugger.
    Action stop() { return Exit::nothing; }

    Action onError() {
        in_.expect(u"error");
        if (in_.accept(u"goto")) {
            const Value target = in_.take().value;
            if (!target.get<LONG>() || numberOf(target) != 0) in_.refuse(Detail::missingText, u"0");
            return OnError{false};
        }
        in_.expect(u"resume");
        in_.expect(u"next");
        return OnError{true};
    }

    TokenReader in_;
    ExpressionParser expressions_{in_};
    Program program_;
    Procedure* scope_ = &program_.main;
    std::vector<Keyword> open_;
};

}  // namespace

Program parse(std::u16string_view text, std::optional<int> onlyLine) {
    return Parser(tokenize(text, onlyLine)).program();
}

Expression parseExpression(std::u16string_view text, std::optional<int> onlyLine) {
    return Parser(tokenize(text, onlyLine)).expression();
}

}  // namespace tovan::script
