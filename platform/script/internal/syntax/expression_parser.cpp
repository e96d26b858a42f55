#include "platform/script/internal/syntax/expression_parser.h"

namespace tovan::script {

List<Expression> ExpressionParser::list() {
    List<Expression> all;
    do all.push_back(any());
    while (in_.accept(u","));
    return all;
}

List<Expression> ExpressionParser::arguments() {
    List<Expression> all;
    do all.push_back(in_.sees(u",") ? Expression{.kind = Expression::Kind::omitted} : any());
    while (in_.accept(u","));
    return all;
}

List<Expression> ExpressionParser::argumentsInParentheses() {
    in_.expect(u"(");
    if (in_.accept(u")")) return {};
    List<Expression> all = arguments();
    in_.expect(u")");
    return all;
}

Expression ExpressionParser::reference(bool startsStatement) {
    Expression read = in_.sees(u".")
                          ? member({.kind = Expression::Kind::subject})
                          : Expression{.kind = Expression::Kind::name, .name = in_.name()};
    for (;;) {
        if (in_.seesMember())
            read = member(std::move(read));
        else if (in_.sees(u"(") && (!startsStatement || in_.seesOwnParentheses()))
            read = call(std::move(read), argumentsInParentheses());
        else
            return read;
    }
}

Expression ExpressionParser::call(Expression callee, List<Expression> arguments) const {
    Expression called{.kind = Expression::Kind::call};
    adopt(called, std::move(callee));
    for (Expression& argument : arguments) adopt(called, std::move(argument));
    return called;
}

Expression ExpressionParser::from(Precedence loosest) {
    return in_.nested([&] {
        Expression left = operand();
        for (const Operator* infix;
             (infix = findOperator(in_.peek().text, false)) && infix->precedence >= loosest;) {
            left = operation(*infix, std::move(left));
        }
        return left;
    });
}

Expression ExpressionParser::operation(const Operator& found, Expression left) {
    in_.take();
    Expression result{.kind = Expression::Kind::operation, .operation = &found};
    adopt(result, std::move(left));
    adopt(result, from(static_cast<Precedence>(static_cast<int>(found.precedence) + 1)));
    return result;
}

Expression ExpressionParser::member(Expression object) {
    in_.expect(u".");
    if (!in_.sees(Token::Kind::word)) in_.refuse(Detail::missingName);
    Expression read{.kind = Expression::Kind::member, .name = in_.take().text};
    adopt(read, std::move(object));
    return read;
}

Expression ExpressionParser::operand() {
    if (const auto* prefix = findOperator(in_.peek().text, true)) return operation(*prefix, {});
    if (in_.sees(Token::Kind::literal)) return {.value = in_.take().value};
    if (in_.accept(u"true")) return {.value = true};
    if (in_.accept(u"false")) return {.value = false};
    if (in_.accept(u"empty")) return {};
    if (in_.accept(u"null")) return {.value = Null()};
    if (in_.accept(u"nothing")) return {.value = ObjectPtr()};
    if (in_.accept(u"new")) return {.kind = Expression::Kind::creation, .name = in_.name()};
    if (!in_.accept(u"(")) return reference();
    Expression group{.kind = Expression::Kind::group};
    adopt(group, any());
    in_.expect(u")");
    return group;
}

void ExpressionParser::adopt(Expression& parent, Expression child) const {
    parent.height = std::max(parent.height, child.height + 1);
    in_.checkDepth(parent.height);
    parent.operands.push_back(std::move(child));
}

}  // namespace tovan::script
