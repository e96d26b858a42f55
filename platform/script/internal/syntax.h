#pragma once

#include <map>
#include <optional>
#include <variant>
#include <vector>

#include "platform/script/internal/values.h"

/// The syntax tree of a script. Names are in lower case.
namespace tovan::script {

struct Expression {
    /// A group stands in parentheses, which keep a variable from being passed by reference.
    enum class Kind { literal, name, group, operation };
    Kind kind = Kind::literal;
    VARIANT value;
    /// What stands before the dot, if anything.
    std::u16string object;
    std::u16string name;
    /// The name has a list of arguments, which may be empty.
    bool isCall = false;
    const Operator* operation = nullptr;
    /// Or arguments.
    std::vector<Expression> operands;
    /// Of the tree from here down.
    int height = 1;
};

struct Statement;
using Block = std::vector<Statement>;

struct Assignment {
    Expression target;
    Expression value;
};
struct Call {
    Expression callee;
};
struct Branch {
    int line = 0;
    /// One of them must hold; none for Else.
    std::vector<Expression> tests;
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
/// What a statement leaves.
enum class Exit { nothing, doLoop, forLoop, procedure };
struct OnError {
    bool resumes = false;
};

struct Statement {
    int line = 0;
    std::variant<Assignment, Call, Choice, Loop, ForLoop, Exit, OnError> action;
};

struct Variable {
    VARIANT value;
    bool isConstant = false;
};

/// A Sub, a Function, or the script itself.
struct Procedure {
    struct Parameter {
        std::u16string name;
        bool byValue = false;
    };
    bool isFunction = false;
    std::vector<Parameter> parameters;
    /// With the parameters and a function's result. They hold wherever they are declared.
    std::map<std::u16string, Variable> declared;
    Block body;
};

struct Program {
    /// Option Explicit
    bool isExplicit = false;
    Procedure main;
    std::map<std::u16string, Procedure> procedures;
};

/// Throws a ScriptError.
Program parse(std::u16string_view text);

}  // namespace tovan::script
