#pragma once

#include "platform/script/internal/syntax/syntax.h"

namespace tovan::script {

class Instance;

struct Slot {
    Cell cell;
    bool isConstant = false;
    bool isPrivate = false;
};
/// Variables by their names in lower case.
using Slots = Map<Text, Slot>;

/// Adds those that are not there yet.
inline void declare(Slots& slots, const Variables& declared) {
    for (const auto& [name, variable] : declared) {
        if (!slots.contains(name))
            slots[name] = {makeCell(variable.value), variable.isConstant, variable.isPrivate};
    }
}

/// What holds in the script itself, or in one call of a procedure.
struct Frame {
    Slots slots;
    Procedures procedures;
    /// Whose method this is; mostly null.
    Instance* self = nullptr;
    /// Of the innermost With.
    Value subject;
    bool resumesAfterErrors = false;
};

}  // namespace tovan::script
