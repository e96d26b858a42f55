/*
 * Finds a built-in function by its name through one hash table, filled from all the groups on the
 * first call.
 */
#include "platform/script/internal/functions/built_ins.h"

#include <unordered_map>

namespace tovan::script {

const BuiltIn* findBuiltIn(std::u16string_view name) {
    static const auto all = [] {
        std::unordered_map<std::u16string_view, const BuiltIn*> found;
        for (const std::span<const BuiltIn> group :
             {arrayFunctions(), byteFunctions(), dateFunctions(), localeFunctions(),
              numberFunctions(), searchFunctions(), textFunctions()}) {
            // The keys only view the names, so the tables must live as long as the program.
            for (const BuiltIn& each : group) found[each.name] = &each;
        }
        return found;
    }();
    const auto found = all.find(name);
    return found == all.end() ? nullptr : found->second;
}

}  // namespace tovan::script
