#pragma once

#include "platform/script/internal/objects/object.h"
#include "platform/script/internal/regexp/regexp_search.h"

namespace tovan::script {

/// "RegExp": a regular expression and what is done with it.
class RegExp final : public Object {
  public:
    Text typeName() const override { return u"RegExp"; }
    Value call(const Text& member, Arguments arguments) override;
    void put(const Text& member, Arguments arguments, const Value& value) override;

  private:
    bool* optionNamed(const Text& member);
    RegExpSearch searchIn(const Text& text) const { return {pattern_, options_, text}; }

    Value execute(const Text& text) const;
    Value replace(const Text& text, const Text& replacement) const;

    Text pattern_;
    RegExpOptions options_;
};

}  // namespace tovan::script
