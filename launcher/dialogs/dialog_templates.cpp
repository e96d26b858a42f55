/*
 * Prefers the running suite's library; GetModuleHandle() finds only a module already loaded and
 * takes no reference.
 */
#include "launcher/dialogs/dialog_templates.h"

#include "launcher/core/suite.h"

namespace tovan::launcher {

HMODULE languageLibrary() {
    const Suite* const suite = findSuite();
    return suite ? suite->languageLibrary() : GetModuleHandle(u"MainrENU.dll");
}

}  // namespace tovan::launcher
