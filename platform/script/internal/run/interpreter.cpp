/*
 * Runs a parsed program: it declares the names, then executes blocks statement by statement, where
 * std::visit picks the matching perform. An Exit value travels up through the blocks until a loop
 * takes it or the procedure ends. Errors travel as exceptions until they reach a statement whose
 * frame resumes after errors. A call of a procedure has a frame of its own, entered while the body
 * runs. Objects without references wait for finishEnded, which follows statements and calls.
 */
#include "platform/script/internal/run/interpreter.h"

#include "platform/base/text.h"
#include "platform/script/internal/regexp/regexp.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"

namespace tovan::script {
namespace {

/// What GetRef gives.
class ProcedureReference final : public Object {
  public:
    ProcedureReference(Interpreter& interpreter, std::shared_ptr<const Procedure> procedure,
                       const Text& name)
        : interpreter_(interpreter), procedure_(std::move(procedure)), name_(name) {}

    Text typeName() const override { return u"Object"; }
    Value call(const Text& member, Arguments arguments) override {
        if (!member.empty()) failMember(member);
        // The name goes along because the call reads its result from the variable of that name.
        return interpreter_.call(procedure_, name_, arguments);
    }

  private:
    Interpreter& interpreter_;
    const std::shared_ptr<const Procedure> procedure_;
    const Text name_;
};

}  // namespace

Interpreter::Interpreter(const Surroundings& surroundings) : names_(surroundings, error_) {}

void Interpreter::run(const Program& program) {
    names_.declare(program);
    execute(program.main.body);
    for (const auto& [name, slot] : names_.globals().slots) {
        // The cell is already empty when the old value ends. Finishing after each variable lets a
        // terminator still use the globals that come later in the map.
        std::exchange(*slot.cell, {});
        instances_.finishEnded();
    }
}

// Procedures and objects

void checkArgumentCount(std::u16string_view name, Arguments given, std::size_t fewest,
                        std::size_t most) {
    if (given.size() < fewest || given.size() > most) fail(Fault::argumentCount, name);
}

// Takes the procedure as a shared pointer of its own, so that it lives through the call even if
// the script replaces it meanwhile.
Value Interpreter::call(std::shared_ptr<const Procedure> procedure, const Text& name,
                        Arguments arguments, Instance* self) {
    const auto& parameters = procedure->parameters;
    checkArgumentCount(name, arguments, parameters.size(), parameters.size());
    // Declared outside the block, so that the frame and its variables are gone before finishEnded
    // looks for objects that ended with them.
    Value result;
    {
        Frame frame{.self = self};
        if (self) frame.slots[u"me"] = {makeCell(self->shared_from_this()), true};
        for (std::size_t i = 0; i < parameters.size(); ++i) {
            // Sharing the caller's cell is what makes a parameter by reference. An omitted
            // argument has no cell to share and gets a new one.
            const bool isShared = arguments.has(i) && !parameters[i].byValue;
            frame.slots[parameters[i].name] = {isShared ? arguments.cells()[i]
                                                        : makeCell(arguments[i])};
        }
        // Comes after the parameters, since declare skips names already there: a declared variable
        // with a parameter's name keeps the argument.
        declare(frame.slots, procedure->declared);
        const Override current = names_.enter(frame);
        // The Exit is dropped here, so leaving a procedure early ends its body and goes no
        // further.
        execute(procedure->body);
        // A function returns what its body has assigned to its own name. Without such a variable
        // the result stays empty.
        if (const auto own = frame.slots.find(name); own != frame.slots.end())
            result = *own->second.cell;
    }
    instances_.finishEnded();
    return result;
}

Value Interpreter::create(const Text& className) {
    // Classes of the script come first, so one named regexp takes the place of the built-in.
    if (auto definition = names_.findClass(className))
        return instances_.create(className, std::move(definition));
    if (className == u"regexp") return makeShared<RegExp>();
    fail(Fault::noSuchClass, className);
}

// Code in texts

const Interpreter::CodeFunction* Interpreter::findCodeFunction(const Text& name) {
    // Static, since callers keep pointers to the entries. The names are compared as they are and
    // must be in lower case.
    static constexpr CodeFunction kFunctions[] = {
        {u"eval", &Interpreter::evaluateText},
        {u"execute", &Interpreter::executeHere},
        {u"executeglobal", &Interpreter::executeGlobally},
        {u"getref", &Interpreter::referTo},
    };
    for (const CodeFunction& each : kFunctions) {
        if (each.name == name) return &each;
    }
    return nullptr;
}

Value Interpreter::callCodeFunction(const CodeFunction& function, Arguments arguments) {
    checkArgumentCount(function.name, arguments, 1, 1);
    return (this->*function.call)(textOf(plain(arguments[0])));
}

Value Interpreter::executeIn(Frame& frame, const Text& text) {
    // Parsed as a whole before the frame is entered, so none of it runs unless all of it can be
    // parsed. Declaring before executing lets a statement use a procedure that stands further down
    // in the text.
    const Program program = parse(text, line_);
    const Override current = names_.enter(frame);
    names_.declare(program);
    execute(program.main.body);
    return {};
}

Value Interpreter::evaluateText(const Text& text) {
    return evaluator_.valueOf(parseExpression(text, line_));
}

Value Interpreter::referTo(const Text& name) {
    // Looked up in lower case, while the error shows the name as the script wrote it. The
    // reference keeps the procedure found now, even if the name gets another one later.
    const Text known = toLower(name);
    auto procedure = names_.findProcedure(known);
    if (!procedure) fail(Fault::noSuchProcedure, name);
    return makeShared<ProcedureReference>(*this, std::move(procedure), known);
}

// Statements

Exit Interpreter::execute(const Block& block) {
    // Also for a loop with nothing in it.
    noticeInterrupt();
    for (const Statement& statement : block) {
        // Anything but nothing ends the block at once and is left for the enclosing loop or
        // procedure to judge.
        if (const Exit left = execute(statement); left != Exit::nothing) return left;
    }
    return Exit::nothing;
}

Exit Interpreter::execute(const Statement& statement) {
    // Outside the try, so that line_ still belongs to this statement in the handlers below.
    const Override line(line_, statement.line);
    try {
        noticeInterrupt();
        const Override depth = deeper();
        const Exit left =
            std::visit([&](const auto& action) { return perform(action); }, statement.action);
        // Inside the try, so an error from a terminator counts as one of this statement.
        instances_.finishEnded();
        return left;
    } catch (ScriptError& error) {
        if (error.line == 0) error.line = line_;
        // Unwinding has left the frames of inner calls by now, so this is the frame of the
        // statement itself. If a procedure that does not resume fails, its caller may, and goes on
        // after the calling statement, not inside the procedure.
        if (!names_.frame().resumesAfterErrors) throw;
        error_->note(error);
        return Exit::nothing;
    } catch (Interruption& interruption) {
        // An interrupt gets its line too but passes on regardless of resumesAfterErrors, or a
        // script could outlive it.
        if (interruption.line == 0) interruption.line = line_;
        throw;
    }
}

Exit Interpreter::perform(const Assignment& assignment) {
    Value value = evaluator_.valueOf(assignment.value);
    // Set demands an object and keeps it as it is; otherwise plain puts the value of the default
    // member in its place.
    if (assignment.isSet && !value.get<ObjectPtr>()) fail(Fault::objectRequired);
    evaluator_.assign(assignment.target,
                      assignment.isSet ? std::move(value) : plain(std::move(value)));
    return Exit::nothing;
}

Exit Interpreter::perform(const Call& call) {
    evaluator_.valueOf(call.called);
    return Exit::nothing;
}

// Serves two forms. With a subject, a branch is taken when one of its tests equals it; without,
// when a test is true. Tests after the first hit are not evaluated.
Exit Interpreter::perform(const Choice& choice) {
    const Value subject = choice.subject ? evaluator_.plainValueOf(*choice.subject) : Value();
    for (const Branch& branch : choice.branches) {
        // A branch without tests takes everything, so those behind it are never reached.
        if (branch.tests.empty()) return execute(branch.body);
        // Errors in a test are reported for the line of its branch, not for that where the
        // statement begins.
        line_ = branch.line;
        for (const Expression& test : branch.tests) {
            const Value value = evaluator_.plainValueOf(test);
            if (choice.subject ? compare(subject, value) == 0 : truthOf(value))
                return execute(branch.body);
        }
    }
    return Exit::nothing;
}

bool Interpreter::holds(const Condition& condition) {
    // Until turns the test round: a true test gives false here, and the loop ends.
    return truthOf(evaluator_.plainValueOf(condition.test)) != condition.until;
}

Exit Interpreter::perform(const Loop& loop) {
    while (!loop.before || holds(*loop.before)) {
        const Exit left = execute(loop.body);
        // Only a Do loop takes this exit; another kind passes it on to a Do loop around it.
        if (loop.isDo && left == Exit::doLoop) break;
        if (left != Exit::nothing) return left;
        if (loop.after && !holds(*loop.after)) break;
    }
    return Exit::nothing;
}

// The bounds and the step are worked out once. The counter is assigned before the test, so 1 to 3
// by 1 assigns 1, 2, 3 and 4, and 4 stays in it after the loop. A negative step counts down, while
// a step of 0 is tested like a positive one.
Exit Interpreter::perform(const ForLoop& loop) {
    double count = realOf(evaluator_.plainValueOf(loop.first));
    const double last = realOf(evaluator_.plainValueOf(loop.last));
    const double step = realOf(evaluator_.plainValueOf(loop.step));
    while (evaluator_.assign(loop.counter, numberFrom(count)),
           step < 0 ? count >= last : count <= last) {
        const Exit left = execute(loop.body);
        if (left == Exit::forLoop) break;
        if (left != Exit::nothing) return left;
        // Read back from the variable, so the body can move the loop: if it sets the counter to 5
        // and the step is 1, the next value is 6.
        count = realOf(evaluator_.valueOf(loop.counter)) + step;
    }
    return Exit::nothing;
}

Exit Interpreter::perform(const ForEachLoop& loop) {
    const Value group = evaluator_.valueOf(loop.group);
    const auto* const array = group.get<Array>();
    const auto elements = group.get<ObjectPtr>() ? objectIn(group).elements() : std::nullopt;
    if (!array && !elements) fail(Fault::noCollection);
    // Fixed before the first pass, so the number of passes does not change with what the body
    // does.
    const std::size_t count = array ? array->elements().size() : elements->size();
    for (std::size_t i = 0; i < count; ++i) {
        evaluator_.assign(loop.element, array ? *array->elements()[i] : (*elements)[i]);
        const Exit left = execute(loop.body);
        if (left == Exit::forLoop) break;
        if (left != Exit::nothing) return left;
    }
    return Exit::nothing;
}

Exit Interpreter::perform(const With& with) {
    // The new subject is evaluated while the outer one still holds, so an inner With can start
    // from a member of the outer.
    const Override subject(names_.frame().subject, evaluator_.valueOf(with.subject));
    // Called only for its check, so that a subject without an object fails before the body runs.
    objectIn(names_.frame().subject);
    return execute(with.body);
}

Exit Interpreter::perform(const Resizing& change) {
    const Expression name{.kind = Expression::Kind::name, .name = change.name};
    const std::vector<LONG> lasts = evaluator_.numbersOf(change.lasts);
    // An unknown name becomes an empty variable here and then an array. A constant or the name of
    // a procedure gives null and fails below.
    const Cell cell = evaluator_.placeOf(name);
    if (!cell || (!cell->empty() && !cell->get<Array>())) fail(Fault::typeMismatch);
    if (cell->empty()) *cell = Array();
    Array& array = *cell->get<Array>();
    // Without preserving, a new array replaces the old one. If no bounds are given it takes over
    // the present ones, so the shape stays and the elements start anew.
    if (change.preserves)
        array.resize(lasts);
    else
        array = Array(lasts.empty() ? array.lasts() : lasts);
    return Exit::nothing;
}

Exit Interpreter::perform(OnError handling) {
    // Holds for the current frame alone; a procedure called from here starts with a frame that
    // does not resume.
    names_.frame().resumesAfterErrors = handling.resumes;
    error_->clear();
    return Exit::nothing;
}

}  // namespace tovan::script
