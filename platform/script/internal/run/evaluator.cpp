/*
 * Works out expressions for the interpreter: their values, the cells they stand for, and what
 * assigning to them does. A name or a call is first tried as a variable or an element, and falls
 * back on callByName, which asks the other kinds of names in a fixed order. Cells are shared, so a
 * callee that gets one can change the caller's variable. Evaluating may run procedures of the
 * script, which can change variables and arrays while an expression is only half done.
 */
#include "platform/script/internal/run/evaluator.h"

#include "platform/script/internal/functions/built_ins.h"
#include "platform/script/internal/run/interpreter.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"

namespace tovan::script {
namespace {

using Kind = Expression::Kind;

// Operand 0 of a call is what is called and the rest are its arguments, so the list must not be
// empty.
std::span<const Expression> behindFirst(const List<Expression>& operands) {
    return std::span(operands).subspan(1);
}

Value callBuiltIn(const BuiltIn& function, Arguments given) {
    checkArgumentCount(function.name, given, function.fewestArguments, function.mostArguments);
    // A list of its own, so that putting a default value in place of an object leaves the caller's
    // cells as they are. A null cell is an omitted argument and stays null.
    List<Cell> plainOnes(given.cells().begin(), given.cells().end());
    for (Cell& each : plainOnes) {
        if (!function.takesObjects && each && each->get<ObjectPtr>()) each = makeCell(plain(*each));
    }
    return function.call(plainOnes);
}

}  // namespace

Value Evaluator::valueOf(const Expression& expression) {
    // Counts the nesting for as long as this call lasts, since operands come back here by
    // recursion.
    const Override depth = deeper();
    switch (expression.kind) {
        case Kind::literal:
            return expression.value;
        case Kind::group:
            return valueOf(expression.operands[0]);
        case Kind::operation:
            return operate(*expression.operation, expression.operands);
        case Kind::subject:
            return names_.frame().subject;
        case Kind::creation:
            return interpreter_.create(expression.name);
        case Kind::member: {
            const Value owner = valueOf(expression.operands[0]);
            return objectIn(owner).call(expression.name, {});
        }
        case Kind::name:
            if (const Slot* slot = names_.findVariable(expression.name)) return *slot->cell;
            // Only a name without any meaning gets a cell here: reading it makes it an empty
            // variable. For a procedure, say, placeOf gives null and the name is called without
            // arguments.
            if (const Cell fresh = placeOf(expression)) return *fresh;
            return callByName(expression.name, {});
        case Kind::call:
            // In a(1), a may be an array or something to call. Only an array has an element, so
            // null leads on to the call.
            if (const Cell element = placeOf(expression)) return *element;
            return call(expression.operands[0], behindFirst(expression.operands));
        case Kind::omitted:
            break;
    }
    return {};
}

Value Evaluator::operate(const Operator& operation, const List<Expression>& operands) {
    if (operation.takesObjects) return operation.apply(valueOf(operands[0]), valueOf(operands[1]));
    // On a line of its own, so that the left side is worked out before the right; C++ leaves the
    // order of arguments open.
    const Value left = plainValueOf(operands[0]);
    return operation.apply(left, plainValueOf(operands[1]));
}

std::vector<LONG> Evaluator::numbersOf(std::span<const Expression> expressions) {
    std::vector<LONG> numbers;
    for (const Expression& each : expressions) numbers.push_back(numberOf(plainValueOf(each)));
    return numbers;
}

// Places

Cell Evaluator::placeOf(const Expression& expression) {
    if (expression.kind == Kind::call) return elementOf(expression);
    if (expression.kind != Kind::name) return {};
    if (const Slot* slot = names_.findVariable(expression.name))
        return slot->isConstant ? nullptr : slot->cell;
    // Adding a variable for a known name would hide a procedure or built-in from later lookups, so
    // those give null, as a constant does.
    return isKnown(expression.name) ? nullptr : names_.addVariable(expression.name);
}

Cell Evaluator::elementOf(const Expression& call) {
    const Expression& owner = call.operands[0];
    // Looked up without placeOf, which would make a variable of an unknown name merely because it
    // is followed by brackets.
    const Slot* const slot = owner.kind == Kind::name ? names_.findVariable(owner.name) : nullptr;
    const Cell cell = owner.kind == Kind::name ? (slot ? slot->cell : nullptr) : placeOf(owner);
    if (!cell || !cell->get<Array>() || call.operands.size() == 1) return {};
    const std::vector<LONG> at = numbersOf(behindFirst(call.operands));
    // Finding the indexes may have changed it.
    const auto* const array = cell->get<Array>();
    return array ? array->at(at) : nullptr;
}

// Has to cover what callByName finds apart from variables. A kind of name known only there would
// be turned into an empty variable by placeOf before callByName is asked.
bool Evaluator::isKnown(const Text& name) const {
    return names_.findMethod(name) || names_.findProcedure(name) || names_.findObject(name) ||
           names_.findContextWith(name) || findBuiltIn(name) || findConstant(name) ||
           Interpreter::findCodeFunction(name);
}

// Tries a place first, then a property of an object, a context that has the name, and the default
// property of what the called expression gives. A constant has no place and is kept from the
// contexts, so assigning to it without arguments fails at the end.
void Evaluator::assign(const Expression& target, Value value) {
    if (const Cell place = placeOf(target)) {
        // What it held must not end before it has its new value.
        std::swap(*place, value);
        return;
    }
    const bool hasArguments = target.kind == Kind::call;
    const Expression& named = hasArguments ? target.operands[0] : target;
    const List<Cell> given = hasArguments ? arguments(behindFirst(target.operands)) : List<Cell>();
    if (named.kind == Kind::member) {
        const Value owner = valueOf(named.operands[0]);
        objectIn(owner).put(named.name, given, value);
    } else if (HostObject* const context =
                   named.kind == Kind::name && !names_.findVariable(named.name)
                       ? names_.findContextWith(named.name)
                       : nullptr) {
        context->put(named.name, given, value);
    } else if (hasArguments) {
        const Value owner = valueOf(named);
        objectIn(owner).put({}, given, value);
    } else {
        fail(Fault::illegalAssignment, named.name);
    }
}

// Calls

/// Variables and elements go by reference, all else as values of their own.
List<Cell> Evaluator::arguments(std::span<const Expression> given) {
    List<Cell> cells;
    for (const Expression& each : given) {
        // An unknown name becomes a variable here, so a procedure can give its result through an
        // argument that was never declared. An omitted one stays null, to differ from an empty
        // value.
        Cell cell = each.kind == Kind::omitted ? nullptr : placeOf(each);
        if (!cell && each.kind != Kind::omitted) cell = makeCell(valueOf(each));
        cells.push_back(std::move(cell));
    }
    return cells;
}

Value Evaluator::call(const Expression& callee, std::span<const Expression> given) {
    if (callee.kind == Kind::name) return callByName(callee.name, arguments(given));
    const bool isMember = callee.kind == Kind::member;
    const Value owner = valueOf(isMember ? callee.operands[0] : callee);
    // Reached for an array that is a value and not a place, such as one that a function returns,
    // as in f()(1). The local owner keeps it alive while the indexes are worked out.
    if (const auto* array = isMember ? nullptr : owner.get<Array>())
        return *array->at(numbersOf(given));
    return objectIn(owner).call(isMember ? callee.name : Text(), arguments(given));
}

// The order decides which meaning wins: a method of the current object hides a procedure of the
// same name, and both hide built-ins. A change of order changes what scripts call; isKnown must
// know the same kinds.
Value Evaluator::callByName(const Text& name, Arguments given) {
    if (const auto method = names_.findMethod(name))
        return interpreter_.call(method, name, given, names_.frame().self);
    if (const auto procedure = names_.findProcedure(name))
        return interpreter_.call(procedure, name, given);
    if (const Slot* slot = names_.findVariable(name)) {
        // A copy, so that the object keeps a reference even if its own call gives the variable
        // another value.
        const Value owner = *slot->cell;
        return objectIn(owner).call({}, given);
    }
    if (const ObjectPtr object = names_.findObject(name))
        return given.empty() ? Value(object) : object->call({}, given);
    if (HostObject* const context = names_.findContextWith(name)) return context->call(name, given);
    if (const auto* function = Interpreter::findCodeFunction(name))
        return interpreter_.callCodeFunction(*function, given);
    if (const BuiltIn* builtIn = findBuiltIn(name)) return callBuiltIn(*builtIn, given);
    if (const Value* constant = findConstant(name)) return *constant;
    fail(Fault::noSuchProcedure, name);
}

}  // namespace tovan::script
