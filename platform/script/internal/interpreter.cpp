/*
 * Runs a parsed script by walking its tree. Statements return an Exit that tells which enclosing
 * loop or procedure is being left, expressions return a Value, and errors travel as exceptions
 * until a frame resumes after them. Names are looked up in Frames: that of the running procedure,
 * that of the object whose method it is, and the global one. Variables live in shared cells, so
 * handing over a cell passes the variable itself. Instances register with the interpreter, which
 * empties those still alive when it ends.
 */
#include "platform/script/internal/interpreter.h"

#include <set>

#include "platform/script/internal/built_ins.h"
#include "platform/script/internal/objects.h"
#include "platform/script/internal/override.h"

namespace tovan::script {
namespace {

/// Of statements and expressions together, through all calls.
constexpr int kDeepestRecursion = 1000;

using Kind = Expression::Kind;
using Cells = std::span<const Cell>;
class Instance;

/// The variables of a procedure, of an object or of the script itself.
struct Frame {
    struct Slot {
        // Shared with the caller's variable when a parameter goes by reference, so a change shows
        // in both.
        Cell cell;
        // placeOf gives no cell for a constant, so assigning to it fails and passing it on hands
        // over a copy.
        bool isConstant = false;
    };

    // Makes new cells each time, so calls of the same procedure within each other don't share
    // variables.
    explicit Frame(const Variables& declared) {
        for (const auto& [name, variable] : declared)
            slots[name] = {std::make_shared<Value>(variable.value), variable.isConstant};
    }

    std::map<std::u16string, Slot> slots;
    /// Whose method this is; mostly null.
    Instance* self = nullptr;
    /// Of the innermost With.
    Value subject;
    // Belongs to the frame, so a called procedure starts without it, and an error there ends that
    // procedure and reaches the calling statement.
    bool resumesAfterErrors = false;
};

class Interpreter {
  public:
    Interpreter(const Program& program, const Surroundings& surroundings)
        : program_(program),
          interrupted_(surroundings.interrupted),
          globals_(program.main.declared) {
        for (const auto& [name, object] : surroundings.objects)
            objects_[name] = std::make_shared<HostObject>(object);
        // Set after the host's objects, so it replaces one of the same name.
        objects_[u"err"] = error_;
        if (surroundings.context) context_ = std::make_shared<HostObject>(surroundings.context);
    }

    ~Interpreter();
    // Instances keep a reference to their interpreter, so it must stay in one place.
    Interpreter(const Interpreter&) = delete;

    Exit execute(const Block& block) {
        // Also for a loop with nothing in it.
        noticeInterrupt();
        // The first statement that leaves something ends the block, and its Exit goes up until a
        // loop or a procedure takes it.
        for (const Statement& statement : block) {
            if (const Exit left = execute(statement); left != Exit::nothing) return left;
        }
        return Exit::nothing;
    }

    // The name is needed because the result is the variable of that name in the procedure's frame.
    Value call(const Procedure& procedure, const std::u16string& name, Cells arguments,
               Instance* self = nullptr);
    std::set<Instance*>& instances() { return instances_; }
    /// Frees the variables of an object, and of those that only they have led to, one by one: a
    /// long chain of objects would else take the stack down.
    void discard(Frame& fields);

  private:
    // Statements

    Exit execute(const Statement& statement) {
        // Stands outside the try, so the line is still this statement's in the handler. Once the
        // statement is done, the line of the one around it is back.
        const Override line(line_, statement.line);
        noticeInterrupt();
        try {
            // Inside the try, so that going too deep counts as an error of this statement and the
            // script can resume after it.
            const Override depth = deeper();
            return std::visit([&](const auto& action) { return perform(action); },
                              statement.action);
        } catch (ScriptError& error) {
            // The innermost statement fills in the line, and the statements further out leave it
            // alone.
            if (error.line == 0) error.line = line_;
            // By now the frames of the calls that failed are gone and frame_ is this statement's
            // own again, so its setting decides.
            if (!frame_->resumesAfterErrors) throw;
            error_->note(error);
            return Exit::nothing;
        }
    }

    Exit perform(const Assignment& assignment) {
        // Evaluated before the target, so the right side runs before the indexes on the left.
        Value value = evaluate(assignment.value);
        if (assignment.isSet && !value.get<ObjectPtr>())
            fail(Fault::objectRequired, u"Object required");
        assign(assignment.target, assignment.isSet ? std::move(value) : plain(std::move(value)));
        return Exit::nothing;
    }

    Exit perform(const Call& call) {
        evaluate(call.called);
        return Exit::nothing;
    }

    // Serves both kinds of choice: with a subject the tests are values to compare with it, without
    // one they are conditions. A branch that has no tests is taken at once, so those after it
    // would not be reached.
    Exit perform(const Choice& choice) {
        const Value subject = choice.subject ? plainValueOf(*choice.subject) : Value();
        for (const Branch& branch : choice.branches) {
            if (branch.tests.empty()) return execute(branch.body);
            // An error in the test of a later branch is to name that branch's line; the Override
            // in execute puts the old line back.
            line_ = branch.line;
            for (const Expression& test : branch.tests) {
                const Value value = plainValueOf(test);
                if (choice.subject ? compare(subject, value) == 0 : truthOf(value))
                    return execute(branch.body);
            }
        }
        return Exit::nothing;
    }

    Exit perform(const Loop& loop) {
        // A missing condition lets the loop go on. An "until" turns the answer round: when its
        // test is true, true != true gives false and the loop ends.
        const auto goesOn = [&](const std::optional<Condition>& condition) {
            return !condition || truthOf(plainValueOf(condition->test)) != condition->until;
        };
        while (goesOn(loop.before)) {
            const Exit left = execute(loop.body);
            // Must come before the general exit below. A loop that is not a Do passes this Exit on
            // to one further out.
            if (loop.isDo && left == Exit::doLoop) break;
            if (left != Exit::nothing) return left;
            if (!goesOn(loop.after)) break;
        }
        return Exit::nothing;
    }

    Exit perform(const ForLoop& loop) {
        // First, last and step are evaluated once, so changing their variables in the body has no
        // effect on the limits.
        double count = realOf(plainValueOf(loop.first));
        const double last = realOf(plainValueOf(loop.last));
        const double step = realOf(plainValueOf(loop.step));
        // The counter is set before the test, so it ends up past the limit: from 1 to 3 leaves 4.
        // A step of 0 counts as going up.
        while (assign(loop.counter, numberFrom(count)), step < 0 ? count >= last : count <= last) {
            const Exit left = execute(loop.body);
            if (left == Exit::forLoop) break;
            if (left != Exit::nothing) return left;
            // Read back from the variable, so the body may change the count.
            count = realOf(evaluate(loop.counter)) + step;
        }
        return Exit::nothing;
    }

    Exit perform(const ForEachLoop& loop) {
        // Held for the whole loop, because the array pointer below points into it.
        const Value group = evaluate(loop.group);
        const auto* const array = group.get<Array>();
        if (!array) fail(Fault::noCollection, u"Object not a collection");
        for (const Cell& element : array->elements()) {
            // The variable gets the value and not the cell, so assigning to it in the body leaves
            // the element as it is.
            assign(loop.element, *element);
            const Exit left = execute(loop.body);
            if (left == Exit::forLoop) break;
            if (left != Exit::nothing) return left;
        }
        return Exit::nothing;
    }

    Exit perform(const With& with) {
        // Puts the outer subject back at the end, also after an error, so these blocks can be
        // nested.
        const Override subject(frame_->subject, evaluate(with.subject));
        // The result is not used; the call is there for its check, before the body runs.
        objectIn(frame_->subject);
        return execute(with.body);
    }

    Exit perform(const Resizing& change) {
        const Expression name{.kind = Kind::name, .name = change.name};
        // Evaluated before the array is looked up, since the sizes may call procedures that change
        // the variable.
        const std::vector<LONG> lasts = indexes(change.lasts);
        const Cell cell = placeOf(name);
        // There is no cell if the name is a constant or already means something else, such as a
        // procedure.
        if (!cell || (!cell->empty() && !cell->get<Array>()))
            fail(Fault::typeMismatch, u"Type mismatch");
        if (cell->empty()) *cell = Array();
        Array& array = *cell->get<Array>();
        // Without preserving, new elements take the place of the old ones; an empty list of sizes
        // then keeps the bounds and just clears the array.
        if (change.preserves)
            array.resize(lasts);
        else
            array = Array(lasts.empty() ? array.lasts() : lasts);
        return Exit::nothing;
    }

    Exit perform(Exit left) { return left; }

    Exit perform(OnError handling) {
        frame_->resumesAfterErrors = handling.resumes;
        // Happens for either setting, so turning the handling on or off also forgets the last
        // error.
        error_->clear();
        return Exit::nothing;
    }

    // Tries the targets in turn: a variable or array element, a member of an object, a member of
    // the context, and last the default member of whatever the name before the arguments gives. A
    // plain name that is left over, such as a constant or a procedure, can't be assigned to.
    void assign(const Expression& target, Value value) {
        if (const Cell place = placeOf(target)) {
            *place = std::move(value);
            return;
        }
        const bool hasArguments = target.kind == Kind::call;
        const Expression& named = hasArguments ? target.operands[0] : target;
        // Evaluated before the owner is, so the arguments run first.
        const std::vector<Cell> given =
            hasArguments ? arguments(std::span(target.operands).subspan(1)) : std::vector<Cell>();
        if (named.kind == Kind::member) {
            const Value owner = evaluate(named.operands[0]);
            // The owner is kept in a variable so that the object outlives the call.
            objectIn(owner).put(named.name, given, value);
        } else if (context_ && named.kind == Kind::name && !find(named.name) &&
                   context_->has(named.name)) {
            context_->put(named.name, given, value);
        } else if (hasArguments) {
            const Value owner = evaluate(named);
            objectIn(owner).put({}, given, value);
        } else {
            fail(Fault::illegalAssignment, u"Illegal assignment: " + named.name);
        }
    }

    // Expressions

    Value evaluate(const Expression& expression) {
        // Nested expressions draw on the same depth as statements and calls do.
        const Override depth = deeper();
        switch (expression.kind) {
            case Kind::literal:
                return expression.value;
            case Kind::group:
                return evaluate(expression.operands[0]);
            case Kind::operation:
                return operate(*expression.operation, expression.operands);
            case Kind::subject:
                return frame_->subject;
            case Kind::creation:
                return create(expression.name);
            case Kind::member: {
                const Value owner = evaluate(expression.operands[0]);
                // Reading a member is a call without arguments, so fields and methods look alike
                // here.
                return objectIn(owner).call(expression.name, {});
            }
            case Kind::name:
                // A variable comes before a procedure of the same name, and constants are read
                // here too, which placeOf would not give.
                if (const Frame::Slot* slot = find(expression.name)) return *slot->cell;
                // For a name that means nothing yet, this makes an empty variable or fails,
                // depending on isExplicit. A known name gives no cell and is called instead.
                if (const Cell fresh = placeOf(expression)) return *fresh;
                return callByName(expression.name, {});
            case Kind::call:
                // The same notation serves array elements and calls. Only if no array element is
                // found is it taken as a call.
                if (const Cell element = placeOf(expression)) return *element;
                return call(expression.operands[0], std::span(expression.operands).subspan(1));
        }
        return {};
    }

    Value plainValueOf(const Expression& expression) { return plain(evaluate(expression)); }

    Value operate(const Operator& operation, const std::vector<Expression>& operands) {
        // Both operands are evaluated whatever the left one gives, so no operator stops early.
        // Those that take objects get them as they are, the others get plain values.
        if (operation.takesObjects)
            return operation.apply(evaluate(operands[0]), evaluate(operands[1]));
        // Has a statement of its own because C++ does not fix the order in which arguments are
        // evaluated; this way the left side runs first.
        const Value left = plainValueOf(operands[0]);
        return operation.apply(left, plainValueOf(operands[1]));
    }

    Value create(const std::u16string& className);

    // Names

    Frame::Slot* find(const std::u16string& name);
    const Procedure* findMethod(const std::u16string& name) const;

    // Has to know the same kinds of names as callByName, variables aside. If one were missing
    // here, placeOf would make a variable of that name and hide what it stood for.
    bool meansSomething(const std::u16string& name) const {
        return findMethod(name) || program_.procedures.contains(name) || objects_.contains(name) ||
               (context_ && context_->has(name)) || findBuiltIn(name);
    }

    /// Of a variable or an element that can be changed, else null. A name that means nothing yet
    /// becomes a variable.
    Cell placeOf(const Expression& expression) {
        if (expression.kind == Kind::call) return elementOf(expression);
        if (expression.kind != Kind::name) return {};
        if (const Frame::Slot* slot = find(expression.name))
            return slot->isConstant ? nullptr : slot->cell;
        if (meansSomething(expression.name)) return {};
        if (program_.isExplicit)
            fail(Fault::undefinedVariable, u"Variable is undefined: " + expression.name);
        // Goes into the running frame, so inside a procedure the new variable is local.
        return frame_->slots[expression.name].cell = std::make_shared<Value>();
    }

    Cell elementOf(const Expression& call) {
        const Expression& owner = call.operands[0];
        // Looks the name up without placeOf, so that an unknown name before parentheses does not
        // become a variable.
        const Frame::Slot* const slot = owner.kind == Kind::name ? find(owner.name) : nullptr;
        const Cell cell = owner.kind == Kind::name ? (slot ? slot->cell : nullptr) : placeOf(owner);
        // Nothing here means "no array element", and the callers then treat the expression as a
        // call. Empty parentheses count as a call as well.
        if (!cell || !cell->get<Array>() || call.operands.size() == 1) return {};
        const std::vector<LONG> at = indexes(std::span(call.operands).subspan(1));
        // Finding the indexes may have changed it.
        const auto* const array = cell->get<Array>();
        return array ? array->at(at) : nullptr;
    }

    std::vector<LONG> indexes(std::span<const Expression> given) {
        std::vector<LONG> numbers;
        for (const Expression& each : given) numbers.push_back(numberOf(plainValueOf(each)));
        return numbers;
    }

    // Calls

    /// Variables and elements go by reference, all else as values of their own.
    std::vector<Cell> arguments(std::span<const Expression> given) {
        std::vector<Cell> cells;
        for (const Expression& each : given) {
            // This may create the variable, which lets a procedure fill one that the caller has
            // not used before.
            const Cell place = placeOf(each);
            cells.push_back(place ? place : std::make_shared<Value>(evaluate(each)));
        }
        return cells;
    }

    Value call(const Expression& callee, std::span<const Expression> given) {
        if (callee.kind == Kind::name) return callByName(callee.name, arguments(given));
        const bool isMember = callee.kind == Kind::member;
        const Value owner = evaluate(isMember ? callee.operands[0] : callee);
        // For an array that an expression returns, such as the result of a function: the
        // parentheses after it are indexes.
        if (const auto* array = isMember ? nullptr : owner.get<Array>())
            return *array->at(indexes(given));
        // An empty name asks for the default member.
        return objectIn(owner).call(isMember ? callee.name : u"", arguments(given));
    }

    // The order settles which meaning wins: a method of the current object, a procedure of the
    // script, a variable, an object of the host, a member of the context, and last a built-in
    // function. A script can thus replace a built-in by a procedure of the same name.
    Value callByName(const std::u16string& name, Cells given) {
        if (const Procedure* method = findMethod(name))
            return call(*method, name, given, frame_->self);
        if (const auto own = program_.procedures.find(name); own != program_.procedures.end())
            return call(own->second, name, given);
        if (const Frame::Slot* slot = find(name)) {
            // A copy, so the object stays alive even if the call changes the variable that held
            // it.
            const Value owner = *slot->cell;
            return objectIn(owner).call({}, given);
        }
        if (const auto object = objects_.find(name); object != objects_.end())
            return given.empty() ? Value(object->second) : object->second->call({}, given);
        if (context_ && context_->has(name)) return context_->call(name, given);
        if (const BuiltIn* builtIn = findBuiltIn(name)) {
            checkCount(name, given, builtIn->fewestArguments, builtIn->mostArguments);
            std::vector<Value> values;
            // Built-in functions get values and not cells, so they can't change the caller's
            // variables.
            for (const Cell& each : given) values.push_back(*each);
            return builtIn->call(values);
        }
        fail(Fault::noSuchProcedure, u"Sub or Function not defined: " + name);
    }

    static void checkCount(const std::u16string& name, Cells given, std::size_t fewest,
                           std::size_t most) {
        if (given.size() < fewest || given.size() > most)
            fail(Fault::argumentCount, u"Wrong number of arguments: " + name);
    }

    // Limits

    void noticeInterrupt() const {
        if (interrupted_) throw Interruption{line_};
    }

    // The result must be kept in a local variable: the depth goes back when it is destroyed.
    Override<int> deeper() {
        if (depth_ >= kDeepestRecursion) fail(Fault::tooDeep, u"Out of stack space");
        return {depth_, depth_ + 1};
    }

    const Program& program_;
    // A reference, so a change from outside is seen at the next statement; the flag must outlive
    // the run.
    const std::atomic<bool>& interrupted_;
    const std::shared_ptr<ErrorObject> error_ = std::make_shared<ErrorObject>();
    std::map<std::u16string, ObjectPtr> objects_;
    ObjectPtr context_;
    /// Those that are alive.
    std::set<Instance*> instances_;
    // Cells that wait to be released; see discard.
    std::vector<Cell> discarded_;
    bool isDiscarding_ = false;
    // Declared after instances_ and discarded_ and therefore destroyed before them. Releasing the
    // globals can destroy instances, whose destructors still use both.
    Frame globals_;
    // The frame of the running procedure; call() swaps it for as long as the procedure lasts.
    Frame* frame_ = &globals_;
    int line_ = 1;
    int depth_ = 0;
};

/// An object of a class of the script.
class Instance final : public Object, public std::enable_shared_from_this<Instance> {
  public:
    Instance(Interpreter& interpreter, const Class& definition, std::u16string className)
        : interpreter_(interpreter),
          definition_(definition),
          className_(std::move(className)),
          fields_(definition.fields) {
        // A plain pointer, which keeps nothing alive; the destructor takes it out again.
        interpreter_.instances().insert(this);
    }
    ~Instance() override {
        interpreter_.instances().erase(this);
        // Hands the cells over instead of letting the member's destructor release them, which
        // would go one level deeper for each object in a chain. The interpreter must therefore
        // outlive its instances.
        interpreter_.discard(fields_);
    }

    const Class& definition() const { return definition_; }
    Frame& fields() { return fields_; }

    std::u16string typeName() const override { return className_; }
    bool has(const std::u16string& member) const override {
        return fields_.slots.contains(member) || definition_.methods.contains(member);
    }

    Value call(const std::u16string& member, Cells arguments) override {
        // Methods come before fields, and an empty name means the default method.
        const std::u16string& name = member.empty() ? definition_.defaultMethod : member;
        if (const auto method = definition_.methods.find(name); method != definition_.methods.end())
            return interpreter_.call(method->second, name, arguments, this);
        const Value value = *field(name);
        if (arguments.empty()) return value;
        const auto* const array = value.get<Array>();
        // Arguments after a field are indexes if it holds an array; otherwise they go to the
        // default member of the object in it.
        return array ? *array->at(indexes(arguments)) : objectIn(value).call({}, arguments);
    }

    void put(const std::u16string& member, Cells arguments, const Value& value) override {
        // The value decides: objects go to the Set procedures, all else to the Let procedures.
        // Without a matching procedure the field is written directly, or one element of it if it
        // holds an array and there are arguments.
        const Procedures& puts =
            value.get<ObjectPtr>() ? definition_.propertySets : definition_.propertyLets;
        if (const auto method = puts.find(member); method != puts.end()) {
            std::vector<Cell> all(arguments.begin(), arguments.end());
            // A property procedure takes the new value as its last parameter, after the indexes.
            all.push_back(std::make_shared<Value>(value));
            interpreter_.call(method->second, member, all, this);
        } else if (const Cell cell = field(member); cell->get<Array>() && !arguments.empty()) {
            *cell->get<Array>()->at(indexes(arguments)) = value;
        } else {
            *cell = value;
        }
    }

  private:
    const Cell& field(const std::u16string& name) const {
        const auto found = fields_.slots.find(name);
        if (found == fields_.slots.end()) fail(Fault::noSuchMember, u"No such member: " + name);
        return found->second.cell;
    }
    static std::vector<LONG> indexes(Cells arguments) {
        std::vector<LONG> numbers;
        for (const Cell& each : arguments) numbers.push_back(numberOf(*each));
        return numbers;
    }

    Interpreter& interpreter_;
    const Class& definition_;
    const std::u16string className_;
    Frame fields_;
};

Interpreter::~Interpreter() {
    // Objects that refer to each other would stay for good.
    while (!instances_.empty()) {
        // Keeps the object alive while its fields are emptied, since one of them may hold the last
        // other reference to it.
        const auto last = (*instances_.begin())->shared_from_this();
        // Taken out by hand, because the object may live on and the loop would then not end.
        instances_.erase(last.get());
        discard(last->fields());
    }
}

Frame::Slot* Interpreter::find(const std::u16string& name) {
    // The nearest meaning wins: local variables hide the object's fields, and those hide the
    // globals. In the main program the first and last frame are the same.
    for (Frame* frame : {frame_, frame_->self ? &frame_->self->fields() : nullptr, &globals_}) {
        if (!frame) continue;
        if (const auto slot = frame->slots.find(name); slot != frame->slots.end())
            return &slot->second;
    }
    return nullptr;
}

const Procedure* Interpreter::findMethod(const std::u16string& name) const {
    // Methods can be called by their bare name just while a method of the same object runs.
    if (!frame_->self) return nullptr;
    const Procedures& methods = frame_->self->definition().methods;
    const auto method = methods.find(name);
    return method == methods.end() ? nullptr : &method->second;
}

Value Interpreter::call(const Procedure& procedure, const std::u16string& name, Cells arguments,
                        Instance* self) {
    // Procedures of a script have no optional arguments, so the count must match exactly.
    checkCount(name, arguments, procedure.parameters.size(), procedure.parameters.size());
    Frame frame(procedure.declared);
    frame.self = self;
    // Needs an object that a shared pointer already owns. It is a constant, so the script can't
    // assign to it.
    if (self) frame.slots[u"me"] = {std::make_shared<Value>(self->shared_from_this()), true};
    auto given = arguments.begin();
    for (const auto& [parameter, byValue] : procedure.parameters) {
        const Cell& cell = *given++;
        // By value the parameter gets a new cell with the value in it; otherwise it shares the
        // caller's cell, and assignments reach the caller.
        frame.slots[parameter] = {byValue ? std::make_shared<Value>(*cell) : cell};
    }
    // Set after the arguments are in place, and undone even when the body throws, which the error
    // handling in execute relies on.
    const Override current(frame_, &frame);
    // The Exit is dropped: leaving the procedure ends here and goes no further up.
    execute(procedure.body);
    // The result is what the variable named like the procedure holds at the end. If there is none,
    // the result is empty.
    const auto result = frame.slots.find(name);
    return result == frame.slots.end() ? Value() : *result->second.cell;
}

Value Interpreter::create(const std::u16string& className) {
    const auto found = program_.classes.find(className);
    if (found == program_.classes.end())
        fail(Fault::noSuchClass, u"Class not defined: " + className);
    const auto created = std::make_shared<Instance>(*this, found->second, className);
    // Runs after construction and not in the constructor, because the call needs shared_from_this,
    // which works once the shared pointer exists.
    if (created->has(u"class_initialize")) created->call(u"class_initialize", {});
    return created;
}

void Interpreter::discard(Frame& fields) {
    for (auto& [name, slot] : fields.slots) discarded_.push_back(std::move(slot.cell));
    // Releasing a cell can destroy an instance, whose destructor comes back here. Such an inner
    // call just adds its cells and leaves the releasing to the loop of the outermost one, so the
    // stack stays flat however long the chain is.
    if (std::exchange(isDiscarding_, true)) return;
    while (!discarded_.empty()) {
        // Taken off the list first, since its release, at the end of this round, may add more
        // cells.
        const Cell last = std::move(discarded_.back());
        discarded_.pop_back();
    }
    isDiscarding_ = false;
}

}  // namespace

void run(const Program& program, const Surroundings& surroundings) {
    // The interpreter is a temporary, so its destructor has emptied the remaining objects by the
    // time this returns or an exception leaves it.
    Interpreter(program, surroundings).execute(program.main.body);
}

}  // namespace tovan::script
