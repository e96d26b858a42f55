#pragma once

#include <optional>

#include "platform/script/internal/values/operators.h"

/// The syntax tree of a script. Names are in lower case.
namespace tovan::script {

struct Expression {
    enum class Kind {
        literal,
        name,
        /// Of the first operand.
        member,
        /// Of the first operand, or one of its elements; the others are the arguments or indexes.
        call,
        /// In parentheses, which keep a variable from being passed by reference.
        group,
        operation,
        /// The object of the innermost With.
        subject,
        /// Of an object, by the name of its class.
        creation,
        /// In the place of an argument.
        omitted,
    };
    Kind kind = Kind::literal;
    Value value;
    Text name;
    const Operator* operation = nullptr;
    List<Expression> operands;
    /// Of the tree from here down.
    int height = 1;
};

struct Statement;
using Block = List<Statement>;

struct Assignment {
    Expression target;
    Expression value;
    /// Set: the object itself, not its default member.
    bool isSet = false;
};
struct Call {
    Expression called;
};
struct Branch {
    int line = 0;
    /// One of them must hold; none for Else.
    List<Expression> tests;
    Block body;
};
/// If, or Select Case with its subject.
struct Choice {
    std::optional<Expression> subject;
    std::vector<Branch> branches;
};
struct Condition {
    Expression test;
    bool until = false;
};
/// Do, or While, which no Exit leaves.
struct Loop {
    bool isDo = true;
    std::optional<Condition> before;
    std::optional<Condition> after;
    Block body;
};
struct ForLoop {
    Expression counter, first, last, step;
    Block body;
};
struct ForEachLoop {
    Expression element, group;
    Block body;
};
struct With {
    Expression subject;
    Block body;
};
/// ReDim, or Erase with no dimensions.
struct Resizing {
    Text name;
    List<Expression> lasts;
    bool preserves = false;
};
/// What a statement leaves.
enum class Exit { nothing, doLoop, forLoop, procedure };
struct OnError {
    bool resumes = false;
};

struct Statement {
    int line = 0;
    std::variant<Assignment, Call, Choice, Loop, ForLoop, ForEachLoop, With, Resizing, Exit,
                 OnError>
        action;
};

struct Variable {
    Value value;
    bool isConstant = false;
    /// Only the methods of its object know it.
    bool isPrivate = false;
};
using Variables = Map<Text, Variable>;

/// A Sub, a Function, a Property, or the script itself.
struct Procedure {
    struct Parameter {
        Text name;
        bool byValue = false;
    };
    List<Parameter> parameters;
    /// With the parameters, and the result under the procedure's own name if it gives one. They
    /// hold wherever they are declared.
    Variables declared;
    Block body;
    /// Only the methods of its object know it.
    bool isPrivate = false;
};
/// A procedure that runs outlives its redefinition.
using Procedures = Map<Text, std::shared_ptr<const Procedure>>;

struct Class {
    Variables fields;
    /// With Property Get.
    Procedures methods;
    Procedures propertyLets;
    Procedures propertySets;
    Text defaultMethod;
};

struct Program {
    /// Option Explicit
    bool isExplicit = false;
    Procedure main;
    Procedures procedures;
    Map<Text, std::shared_ptr<const Class>> classes;
};

/// What a script makes and runs itself counts as part of `onlyLine`. Throws a ScriptError.
Program parse(std::u16string_view text, std::optional<int> onlyLine = {});
Expression parseExpression(std::u16string_view text, std::optional<int> onlyLine);

}  // namespace tovan::script
