#pragma once

#include "platform/script/internal/objects/object.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {

/// "Err", which tells of the error that On Error Resume Next has passed over.
class ErrorObject final : public Object {
  public:
    void note(const ScriptError& error);
    void clear() { *this = {}; }

    Text typeName() const override { return u"Object"; }
    Value call(const Text& member, Arguments arguments) override;
    void put(const Text& member, Arguments arguments, const Value& value) override;

  private:
    std::u16string* textNamed(const Text& member);

    LONG number_ = 0;
    // Apart from the script's memory, which may be what is used up.
    std::u16string source_;
    std::u16string description_;
};

}  // namespace tovan::script
