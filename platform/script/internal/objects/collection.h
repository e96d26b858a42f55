#pragma once

#include "platform/script/internal/objects/object.h"

namespace tovan::script {

/// Values that a script can count, read by their number from 0 and go through.
class Collection final : public Object {
  public:
    Collection(std::u16string_view typeName, List<Value> values)
        : typeName_(typeName), values_(std::move(values)) {}

    Text typeName() const override { return typeName_; }
    Value call(const Text& member, Arguments arguments) override;
    std::optional<List<Value>> elements() const override { return values_; }

  private:
    const std::u16string_view typeName_;
    const List<Value> values_;
};

}  // namespace tovan::script
