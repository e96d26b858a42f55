#pragma once

#include "launcher/core/config/languages.h"
#include "platform/system/modules.h"

namespace tovan::launcher {

/// The library of one language, from which all texts come for as long as this object lives.
class LanguageLibrary {
  public:
    /// Throws a StartFailure, in English, for a code that is unknown or not installed.
    explicit LanguageLibrary(std::u16string_view code);
    LanguageLibrary(const LanguageLibrary&) = delete;
    LanguageLibrary& operator=(const LanguageLibrary&) = delete;
    ~LanguageLibrary();

    const Language& language() const { return language_; }
    HMODULE module() const { return module_; }

  private:
    Language language_;
    HMODULE module_;
};

}  // namespace tovan::launcher
