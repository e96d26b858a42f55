#include "platform/script/internal/objects/collection.h"

#include "platform/script/internal/script_error.h"

namespace tovan::script {

Value Collection::call(const Text& member, Arguments arguments) {
    if (member == u"count") return static_cast<LONG>(values_.size());
    if (!member.empty() && member != u"item") failMember(member);
    if (!arguments.has(0)) fail(Fault::argumentCount, u"item");
    const auto place = static_cast<std::size_t>(numberOf(arguments[0]));
    if (place >= values_.size()) fail(Fault::badArgument);
    return values_[place];
}

}  // namespace tovan::script
