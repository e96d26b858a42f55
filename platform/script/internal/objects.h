#pragma once

#include "platform/com/com_ptr.h"
#include "platform/com/dispatch.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/values.h"

/// What scripts use the members of.
namespace tovan::script {

/// Names of members are in lower case; an empty one means the default member.
class Object {
  public:
    virtual ~Object() = default;

    virtual std::u16string typeName() const = 0;
    virtual bool has(const std::u16string& member) const = 0;
    /// Calls a method or reads a property. It may change what it is given.
    virtual Value call(const std::u16string& member, std::span<const Cell> arguments) = 0;
    virtual void put(const std::u16string& member, std::span<const Cell> arguments,
                     const Value& value) = 0;
};

/// Nothing has no members.
Object& objectIn(const Value& value);
/// The default member of an object; any other value as it is.
Value plain(Value value);

/// One that the host has named, or that a member of such a one has given.
class HostObject final : public Object {
  public:
    explicit HostObject(ComPtr<IDispatch> object) : object_(std::move(object)) {}

    const ComPtr<IDispatch>& dispatch() const { return object_; }

    std::u16string typeName() const override { return u"Object"; }
    bool has(const std::u16string& member) const override;
    Value call(const std::u16string& member, std::span<const Cell> arguments) override;
    void put(const std::u16string& member, std::span<const Cell> arguments,
             const Value& value) override;

  private:
    DISPID numberOfMember(const std::u16string& member) const;

    const ComPtr<IDispatch> object_;
};

/// "Err", which tells of the error that On Error Resume Next has passed over.
class ErrorObject final : public Object {
  public:
    void note(const ScriptError& error);
    void clear() { *this = {}; }

    std::u16string typeName() const override { return u"Object"; }
    bool has(const std::u16string& member) const override;
    Value call(const std::u16string& member, std::span<const Cell> arguments) override;
    void put(const std::u16string& member, std::span<const Cell> arguments,
             const Value& value) override;

  private:
    using Property = Value ErrorObject::*;

    /// Null when there is none.
    static Property propertyOf(std::u16string_view member);
    [[noreturn]] static void raise(std::span<const Cell> arguments);

    Value number_ = 0;
    Value source_ = u"";
    Value description_ = u"";
};

}  // namespace tovan::script
