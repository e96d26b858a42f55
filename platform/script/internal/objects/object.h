#pragma once

#include <optional>

#include "platform/script/internal/values/values.h"

/// What scripts use the members of.
namespace tovan::script {

/// Names of members are in lower case; an empty one means the default member.
class Object {
  public:
    virtual ~Object() = default;

    virtual Text typeName() const = 0;
    /// Calls a method or reads a property.
    virtual Value call(const Text& member, Arguments arguments) = 0;
    virtual void put(const Text& member, Arguments arguments, const Value& value);
    /// What For Each goes through; nothing when the object is no collection.
    virtual std::optional<List<Value>> elements() const { return std::nullopt; }
};

[[noreturn]] void failMember(const Text& member);

/// Nothing has no members.
Object& objectIn(const Value& value);
/// The default member of an object; any other value as it is.
Value plain(Value value);

}  // namespace tovan::script
