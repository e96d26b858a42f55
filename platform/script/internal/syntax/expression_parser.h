#pragma once

#include "platform/script/internal/syntax/syntax.h"
#include "platform/script/internal/syntax/token_reader.h"

namespace tovan::script {

/// Reads expressions, by precedence climbing.
class ExpressionParser {
  public:
    explicit ExpressionParser(TokenReader& in) : in_(in) {}

    Expression any() { return from(Precedence::implication); }
    List<Expression> list();
    /// Some may be left out, as in "1, , 3".
    List<Expression> arguments();
    List<Expression> argumentsInParentheses();
    /// A name with its members and arguments. At the start of a statement arguments may follow.
    Expression reference(bool startsStatement = false);

    Expression call(Expression callee, List<Expression> arguments) const;

  private:
    Expression from(Precedence loosest);
    Expression operation(const Operator& found, Expression left);
    Expression member(Expression object);
    Expression operand();
    void adopt(Expression& parent, Expression child) const;

    TokenReader& in_;
};

}  // namespace tovan::script
