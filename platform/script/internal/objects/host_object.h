#pragma once

#include "platform/com/com_ptr.h"
#include "platform/com/dispatch.h"
#include "platform/script/internal/objects/object.h"

namespace tovan::script {

/// One that the host has named, or that a member of such a one has given.
class HostObject final : public Object {
  public:
    explicit HostObject(ComPtr<IDispatch> object) : object_(std::move(object)) {}

    const ComPtr<IDispatch>& dispatch() const { return object_; }
    bool has(const Text& member) const;

    Text typeName() const override { return u"Object"; }
    /// It may change what it is given.
    Value call(const Text& member, Arguments arguments) override;
    void put(const Text& member, Arguments arguments, const Value& value) override;

  private:
    DISPID numberOfMember(const Text& member) const;

    const ComPtr<IDispatch> object_;
};

}  // namespace tovan::script
