/*
 * Holds the objects of the script's classes and carries them from creation to deletion. Members
 * are looked up as public methods or properties first and as public fields after that. A lost last
 * reference does not delete an object but puts it in ended_, from where finishEnded runs its
 * terminator and deletes it later. Until then alive_ still lists it, so the destructor of
 * Instances can clear the fields of what is left.
 */
#include "platform/script/internal/run/instance.h"

#include "platform/script/internal/override.h"
#include "platform/script/internal/run/interpreter.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

// A private procedure looks the same as a missing one, so callers go on to the fields.
std::shared_ptr<const Procedure> publicIn(const Procedures& procedures, const Text& name) {
    const auto found = procedures.find(name);
    return found == procedures.end() || found->second->isPrivate ? nullptr : found->second;
}

}  // namespace

Instance::Instance(Interpreter& interpreter, std::shared_ptr<const Class> definition,
                   Text className)
    : interpreter_(interpreter),
      definition_(std::move(definition)),
      className_(std::move(className)) {
    declare(fields_, definition_->fields);
}

void* Instance::operator new(std::size_t size) {
    return Budgeted<std::byte>().allocate(size);
}
void Instance::operator delete(void* block, std::size_t size) {
    Budgeted<std::byte>().deallocate(static_cast<std::byte*>(block), size);
}

std::shared_ptr<const Procedure> Instance::takeTerminator() {
    const auto found = definition_->methods.find(u"class_terminate");
    // The flag is set even when the class has no such method; a second call gives null in either
    // case.
    const bool isFirst = !std::exchange(isTerminated_, true);
    return isFirst && found != definition_->methods.end() ? found->second : nullptr;
}

Value Instance::call(const Text& member, Arguments arguments) {
    const Text& name = member.empty() ? definition_->defaultMethod : member;
    if (const auto method = publicIn(definition_->methods, name))
        return interpreter_.call(method, name, arguments, this);
    const Value value = *field(name).cell;
    if (arguments.empty()) return value;
    const auto* const array = value.get<Array>();
    // Arguments behind a field belong to its value: they are indexes if it holds an array, else
    // they go to the default member of its object.
    return array ? *array->at(numbersOf(arguments)) : objectIn(value).call({}, arguments);
}

void Instance::put(const Text& member, Arguments arguments, const Value& value) {
    const Procedures& puts =
        value.get<ObjectPtr>() ? definition_->propertySets : definition_->propertyLets;
    if (const auto method = publicIn(puts, member)) {
        // The new value goes last: with 7 assigned to item(3), the procedure gets 3 and 7.
        List<Cell> all(arguments.cells().begin(), arguments.cells().end());
        all.push_back(makeCell(value));
        interpreter_.call(method, member, all, this);
        return;
    }
    const Slot& slot = field(member);
    if (slot.isConstant) fail(Fault::illegalAssignment, member);
    Array* const array = arguments.empty() ? nullptr : slot.cell->get<Array>();
    (array ? *array->at(numbersOf(arguments)) : *slot.cell) = value;
}

const Slot& Instance::field(const Text& name) const {
    const auto found = fields_.find(name);
    if (found == fields_.end() || found->second.isPrivate) failMember(name);
    return found->second;
}

// Their lives

Instances::~Instances() {
    // Objects that refer to each other would stay for good.
    for (Instance* const each : alive_) each->fields().clear();
}

ObjectPtr Instances::create(const Text& className, std::shared_ptr<const Class> definition) {
    auto made = std::make_unique<Instance>(interpreter_, std::move(definition), className);
    alive_.insert(made.get());
    // Must come before class_initialize, because the call takes shared_from_this for Me, which
    // needs an owner. The local reference also keeps the object from ending during that call.
    const auto shared = share(std::move(made));
    const Procedures& methods = shared->definition().methods;
    if (const auto found = methods.find(u"class_initialize"); found != methods.end())
        interpreter_.call(found->second, found->first, {}, shared.get());
    return shared;
}

std::shared_ptr<Instance> Instances::share(std::unique_ptr<Instance> instance) {
    return {instance.release(), [this](Instance* last) { ended_.emplace_back(last); },
            Budgeted<Instance>()};
}

void Instances::finishEnded() {
    // A terminator runs through Interpreter::call, which comes back here. The loop already under
    // way picks up whatever ends meanwhile.
    if (ended_.empty() || isFinishing_) return;
    const Override finishing(isFinishing_, true);
    while (!ended_.empty()) {
        std::unique_ptr<Instance> last = std::move(ended_.front());
        ended_.pop_front();
        // An object with a terminator passes twice. It first gets a new owner for the call, and is
        // queued again once that owner and any reference the script has stored are gone. The
        // second time there is no terminator left, so it is deleted, and objects held only by its
        // fields join the queue instead of ending recursively.
        if (const auto terminator = last->takeTerminator()) {
            const auto again = share(std::move(last));
            interpreter_.call(terminator, u"class_terminate", {}, again.get());
        } else {
            alive_.erase(last.get());
        }
    }
}

}  // namespace tovan::script
