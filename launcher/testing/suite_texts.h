#pragma once

#include "platform/resources/resources.h"

namespace tovan::launcher {

/// The launcher's English texts, for as long as a test needs them.
class SuiteTexts {
  public:
    SuiteTexts() { addStringModule(module_); }
    SuiteTexts(const SuiteTexts&) = delete;
    SuiteTexts& operator=(const SuiteTexts&) = delete;
    ~SuiteTexts() {
        removeStringModule(module_);
        FreeLibrary(module_);
    }

  private:
    const HMODULE module_ = LoadLibrary(u"MainrENU.dll");
};

}  // namespace tovan::launcher
