#include "platform/script/internal/interpreter.h"

#include <memory>

#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

/// Of statements and expressions together, through all calls.
constexpr int kDeepestRecursion = 1000;

/// Shared by a caller and the procedure that got it by reference.
using Cell = std::shared_ptr<Variable>;

struct Frame {
    explicit Frame(const Procedure& procedure) {
        for (const auto& [name, declared] : procedure.declared)
            variables[name] = std::make_shared<Variable>(declared);
    }

    std::map<std::u16string, Cell> variables;
    bool resumesAfterErrors = false;
};

/// Gives a variable another value for as long as it lives.
template <class Type>
class Override {
  public:
    Override(Type& variable, Type value)
        : variable_(variable), old_(std::exchange(variable, value)) {}
    Override(const Override&) = delete;
    ~Override() { variable_ = old_; }

  private:
    Type& variable_;
    const Type old_;
};

/// Of an object of the host.
struct Member {
    IDispatch* object = nullptr;
    DISPID id = 0;

    VARIANT invoke(WORD use, std::span<const VARIANT> lastFirst, const std::u16string& name) const {
        VARIANT result;
        const HRESULT outcome = object->Invoke(id, use, lastFirst, &result);
        if (FAILED(outcome)) throw ScriptError{outcome, u"Cannot be used this way: " + name};
        return result;
    }
};

class Interpreter {
  public:
    Interpreter(const Program& program, const Surroundings& surroundings)
        : program_(program), surroundings_(surroundings), globals_(program.main) {}

    Exit execute(const Block& block) {
        // Also for a loop with nothing in it.
        noticeInterrupt();
        for (const Statement& statement : block) {
            if (const Exit left = execute(statement); left != Exit::nothing) return left;
        }
        return Exit::nothing;
    }

  private:
    // Statements

    Exit execute(const Statement& statement) {
        const Override line(line_, statement.line);
        noticeInterrupt();
        try {
            const Override depth = deeper();
            return std::visit([&](const auto& action) { return perform(action); },
                              statement.action);
        } catch (ScriptError& error) {
            if (frame_->resumesAfterErrors) return Exit::nothing;
            if (error.line == 0) error.line = line_;
            throw;
        }
    }

    Exit perform(const Assignment& assignment) {
        assign(assignment.target, evaluate(assignment.value));
        return Exit::nothing;
    }

    Exit perform(const Call& call) {
        evaluate(call.callee);
        return Exit::nothing;
    }

    Exit perform(const Choice& choice) {
        const VARIANT subject = choice.subject ? evaluate(*choice.subject) : VARIANT();
        for (const Branch& branch : choice.branches) {
            if (branch.tests.empty()) return execute(branch.body);
            line_ = branch.line;
            for (const Expression& test : branch.tests) {
                const VARIANT value = evaluate(test);
                if (choice.subject ? compare(subject, value) == 0 : truthOf(value))
                    return execute(branch.body);
            }
        }
        return Exit::nothing;
    }

    Exit perform(const Loop& loop) {
        const auto goesOn = [&](const std::optional<Condition>& condition) {
            return !condition || truthOf(evaluate(condition->test)) != condition->until;
        };
        while (goesOn(loop.before)) {
            const Exit left = execute(loop.body);
            if (loop.isDo && left == Exit::doLoop) break;
            if (left != Exit::nothing) return left;
            if (!goesOn(loop.after)) break;
        }
        return Exit::nothing;
    }

    Exit perform(const ForLoop& loop) {
        std::int64_t count = numberOf(evaluate(loop.first));
        const std::int64_t last = numberOf(evaluate(loop.last));
        const std::int64_t step = numberOf(evaluate(loop.step));
        while (assign(loop.counter, checkedNumber(count)),
               step < 0 ? count >= last : count <= last) {
            const Exit left = execute(loop.body);
            if (left == Exit::forLoop) break;
            if (left != Exit::nothing) return left;
            count = numberOf(evaluate(loop.counter)) + step;
        }
        return Exit::nothing;
    }

    Exit perform(Exit left) { return left; }

    Exit perform(OnError handling) {
        frame_->resumesAfterErrors = handling.resumes;
        return Exit::nothing;
    }

    void assign(const Expression& target, VARIANT value) {
        if (const Cell cell = variable(target)) {
            if (!cell->isConstant) return void(cell->value = std::move(value));
        } else if (const auto found = member(target)) {
            return void(found->invoke(DISPATCH_PROPERTYPUT, {&value, 1}, target.name));
        }
        fail(Fault::illegalAssignment, u"Illegal assignment: " + target.name);
    }

    // Expressions

    VARIANT evaluate(const Expression& expression) {
        const Override depth = deeper();
        if (expression.kind == Expression::Kind::literal) return expression.value;
        if (expression.kind == Expression::Kind::name) return valueOfName(expression);
        VARIANT first = evaluate(expression.operands[0]);
        if (expression.kind == Expression::Kind::group) return first;
        return expression.operation->apply(first, evaluate(expression.operands[1]));
    }

    VARIANT valueOfName(const Expression& named) {
        if (const Cell cell = variable(named)) return cell->value;
        const auto own = program_.procedures.find(named.name);
        if (named.object.empty() && own != program_.procedures.end())
            return call(own->second, named);
        if (const auto found = member(named)) return call(*found, named);
        if (const BuiltIn* builtIn = findBuiltIn(named.name)) return call(*builtIn, named);
        fail(Fault::noSuchProcedure, u"Sub or Function not defined: " + named.name);
    }

    // Names

    /// None when the expression is something else. A name that means nothing yet becomes one.
    Cell variable(const Expression& named) {
        if (named.kind != Expression::Kind::name || named.isCall || !named.object.empty())
            return {};
        for (const Frame* frame : {frame_, &globals_}) {
            if (frame->variables.contains(named.name)) return frame->variables.at(named.name);
        }
        if (program_.procedures.contains(named.name) || findBuiltIn(named.name) ||
            surroundings_.objects.contains(named.name) || member(named))
            return {};
        if (program_.isExplicit)
            fail(Fault::undefinedVariable, u"Variable is undefined: " + named.name);
        return frame_->variables[named.name] = std::make_shared<Variable>();
    }

    std::optional<Member> member(const Expression& named) const {
        Member found{surroundings_.context.get()};
        if (!named.object.empty()) {
            const auto object = surroundings_.objects.find(named.object);
            if (object == surroundings_.objects.end())
                fail(Fault::objectRequired, u"Object required: " + named.object);
            found.object = object->second.get();
        }
        if (found.object && SUCCEEDED(found.object->GetIDsOfNames(named.name, &found.id)))
            return found;
        if (!named.object.empty()) fail(Fault::noSuchMember, u"No such member: " + named.name);
        return std::nullopt;
    }

    // Calls

    /// A variable goes by reference, all else as a value of its own.
    Cell argument(const Expression& given, bool byValue = false) {
        const Cell cell = byValue ? nullptr : variable(given);
        return cell && !cell->isConstant ? cell : std::make_shared<Variable>(evaluate(given));
    }

    static void checkArguments(const Expression& named, std::size_t fewest, std::size_t most) {
        if (named.operands.size() < fewest || named.operands.size() > most)
            fail(Fault::argumentCount, u"Wrong number of arguments: " + named.name);
    }

    VARIANT call(const Procedure& procedure, const Expression& named) {
        checkArguments(named, procedure.parameters.size(), procedure.parameters.size());
        Frame frame(procedure);
        auto given = named.operands.begin();
        for (const Procedure::Parameter& parameter : procedure.parameters)
            frame.variables[parameter.name] = argument(*given++, parameter.byValue);
        const Override current(frame_, &frame);
        execute(procedure.body);
        return procedure.isFunction ? frame.variables.at(named.name)->value : VARIANT();
    }

    VARIANT call(const Member& member, const Expression& named) {
        std::vector<Cell> cells;
        std::vector<VARIANT> lastFirst;
        for (const Expression& given : named.operands)
            lastFirst.emplace(lastFirst.begin(), &cells.emplace_back(argument(given))->value);
        return member.invoke(DISPATCH_METHOD | DISPATCH_PROPERTYGET, lastFirst, named.name);
    }

    VARIANT call(const BuiltIn& builtIn, const Expression& named) {
        checkArguments(named, builtIn.fewestArguments, builtIn.mostArguments);
        std::vector<VARIANT> values;
        for (const Expression& given : named.operands) values.push_back(evaluate(given));
        return builtIn.call(values);
    }

    // Limits

    void noticeInterrupt() const {
        if (surroundings_.interrupted) throw Interruption{line_};
    }

    Override<int> deeper() {
        if (depth_ >= kDeepestRecursion) fail(Fault::tooDeep, u"Out of stack space");
        return {depth_, depth_ + 1};
    }

    const Program& program_;
    const Surroundings& surroundings_;
    Frame globals_;
    Frame* frame_ = &globals_;
    int line_ = 1;
    int depth_ = 0;
};

}  // namespace

void run(const Program& program, const Surroundings& surroundings) {
    Interpreter(program, surroundings).execute(program.main.body);
}

}  // namespace tovan::script
