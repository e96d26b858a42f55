#include "platform/script/internal/run/names.h"

#include "platform/script/internal/run/instance.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

/// What a table has under that name, else null.
template <class Type>
Type in(const Map<Text, Type>& table, const Text& name) {
    const auto found = table.find(name);
    return found == table.end() ? Type() : found->second;
}

}  // namespace

Names::Names(const Surroundings& surroundings, ObjectPtr error) {
    for (const auto& [name, object] : surroundings.objects)
        objects_[name] = makeShared<HostObject>(object);
    objects_[u"err"] = std::move(error);
    if (surroundings.context) context_ = makeShared<HostObject>(surroundings.context);
}

void Names::declare(const Program& program) {
    isExplicit_ |= program.isExplicit;
    script::declare(frame_->slots, program.main.declared);
    for (const auto& [name, procedure] : program.procedures) frame_->procedures[name] = procedure;
    for (const auto& [name, definition] : program.classes) classes_[name] = definition;
}

Cell Names::addVariable(const Text& name) {
    if (isExplicit_) fail(Fault::undefinedVariable, name);
    return frame_->slots[name].cell = makeCell();
}

Slot* Names::findVariable(const Text& name) {
    Slots* const ofObject = frame_->self ? &frame_->self->fields() : nullptr;
    for (Slots* const slots : {&frame_->slots, ofObject, &globals_.slots}) {
        if (!slots) continue;
        if (const auto slot = slots->find(name); slot != slots->end()) return &slot->second;
    }
    return nullptr;
}

std::shared_ptr<const Procedure> Names::findMethod(const Text& name) const {
    return frame_->self ? in(frame_->self->definition().methods, name) : nullptr;
}

std::shared_ptr<const Procedure> Names::findProcedure(const Text& name) const {
    auto own = in(frame_->procedures, name);
    return own ? own : in(globals_.procedures, name);
}

std::shared_ptr<const Class> Names::findClass(const Text& name) const {
    return in(classes_, name);
}

ObjectPtr Names::findObject(const Text& name) const {
    return in(objects_, name);
}

HostObject* Names::findContextWith(const Text& member) const {
    return context_ && context_->has(member) ? context_.get() : nullptr;
}

}  // namespace tovan::script
