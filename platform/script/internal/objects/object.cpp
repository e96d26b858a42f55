#include "platform/script/internal/objects/object.h"

#include "platform/script/internal/script_error.h"

namespace tovan::script {

void failMember(const Text& member) {
    fail(Fault::noSuchMember, member);
}

void Object::put(const Text& member, Arguments, const Value&) {
    failMember(member);
}

Object& objectIn(const Value& value) {
    const auto* const object = value.get<ObjectPtr>();
    if (!object) fail(Fault::objectRequired);
    if (!*object) fail(Fault::noObjectYet);
    return **object;
}

Value plain(Value value) {
    constexpr int kMostObjects = 100;
    for (int count = 0; value.get<ObjectPtr>(); ++count) {
        // An object can be its own default.
        if (count == kMostObjects) fail(Fault::tooDeep);
        value = objectIn(value).call({}, {});
    }
    return value;
}

}  // namespace tovan::script
