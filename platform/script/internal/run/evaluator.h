#pragma once

#include "platform/script/internal/run/names.h"

namespace tovan::script {

class Interpreter;

/// Finds what expressions are worth and what they refer to.
class Evaluator {
  public:
    Evaluator(Interpreter& interpreter, Names& names) : interpreter_(interpreter), names_(names) {}

    Value valueOf(const Expression& expression);
    /// With the default member of an object.
    Value plainValueOf(const Expression& expression) { return plain(valueOf(expression)); }
    std::vector<LONG> numbersOf(std::span<const Expression> expressions);

    /// Of a variable or an element that can be changed, else null. A name that means nothing yet
    /// becomes a variable.
    Cell placeOf(const Expression& expression);
    void assign(const Expression& target, Value value);

  private:
    Value operate(const Operator& operation, const List<Expression>& operands);
    Cell elementOf(const Expression& call);
    bool isKnown(const Text& name) const;

    List<Cell> arguments(std::span<const Expression> given);
    Value call(const Expression& callee, std::span<const Expression> given);
    Value callByName(const Text& name, Arguments given);

    Interpreter& interpreter_;
    Names& names_;
};

}  // namespace tovan::script
