#pragma once

#include <string>

#include "outside/recorder/result.h"

namespace tovan::recorder {

/// Before any call of libburn; more than once does no harm.
void startBurnLibrary();

/// The last thing that went wrong in a unit, as the library tells it; empties its list.
struct UnitTrouble {
    std::string text;
    Sense sense;
};
UnitTrouble takeUnitTrouble();
/// Throws it.
[[noreturn]] void throwTrouble(Result result);

}  // namespace tovan::recorder
