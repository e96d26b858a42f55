#include "platform/system/modules.h"

// What modules_test.cpp loads and unloads.
namespace tovan {
namespace {

HMODULE own;
int* detached = nullptr;

}  // namespace

MODULE_ENTRY void moduleAttached(HMODULE module) {
    own = module;
}

MODULE_ENTRY void moduleDetached(HMODULE) {
    if (detached) ++*detached;
}

/// Returns the module as it was attached, and has its end counted.
MODULE_ENTRY HMODULE ordinal3010(int* countOfEnds) {
    detached = countOfEnds;
    return own;
}

}  // namespace tovan
