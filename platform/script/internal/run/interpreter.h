#pragma once

#include "platform/script/internal/objects/error_object.h"
#include "platform/script/internal/run/evaluator.h"
#include "platform/script/internal/run/instance.h"

namespace tovan::script {

/// Runs a script, within the session of this thread.
class Interpreter {
  public:
    explicit Interpreter(const Surroundings& surroundings);
    Interpreter(const Interpreter&) = delete;

    /// Throws a ScriptError or an Interruption.
    void run(const Program& program);

    // For expressions and objects
    Value call(std::shared_ptr<const Procedure> procedure, const Text& name, Arguments arguments,
               Instance* self = nullptr);
    Value create(const Text& className);

    /// A function that takes code or the name of a procedure.
    struct CodeFunction {
        std::u16string_view name;
        Value (Interpreter::*call)(const Text& text);
    };
    /// Null when there is none.
    static const CodeFunction* findCodeFunction(const Text& name);
    Value callCodeFunction(const CodeFunction& function, Arguments arguments);

  private:
    // Code in texts

    Value executeIn(Frame& frame, const Text& text);
    Value executeHere(const Text& text) { return executeIn(names_.frame(), text); }
    Value executeGlobally(const Text& text) { return executeIn(names_.globals(), text); }
    Value evaluateText(const Text& text);
    Value referTo(const Text& name);

    // Statements

    Exit execute(const Block& block);
    Exit execute(const Statement& statement);
    Exit perform(const Assignment& assignment);
    Exit perform(const Call& call);
    Exit perform(const Choice& choice);
    Exit perform(const Loop& loop);
    Exit perform(const ForLoop& loop);
    Exit perform(const ForEachLoop& loop);
    Exit perform(const With& with);
    Exit perform(const Resizing& change);
    Exit perform(Exit left) { return left; }
    Exit perform(OnError handling);

    bool holds(const Condition& condition);

    const std::shared_ptr<ErrorObject> error_ = makeShared<ErrorObject>();
    Instances instances_{*this};
    Names names_;
    Evaluator evaluator_{*this, names_};
    int line_ = 1;
};

void checkArgumentCount(std::u16string_view name, Arguments given, std::size_t fewest,
                        std::size_t most);

}  // namespace tovan::script
