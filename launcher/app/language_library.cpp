/*
 * Makes a language's texts available for as long as the object lives, or throws a StartFailure
 * that says why it cannot.
 */
#include "launcher/app/language_library.h"

#include "launcher/app/start_failure.h"
#include "platform/base/format.h"
#include "platform/base/locale.h"
#include "platform/resources/resources.h"

namespace tovan::launcher {
namespace {

// The reason completes "because ...", so it has to be a clause without a full stop. The sentence
// is built in, since the library with the texts is not loaded yet.
[[noreturn]] void fail(std::u16string_view reason) {
    throw StartFailure{format(
        u"The program cannot start, because %s.\n\nInstalling it again repairs that.", reason)};
}

Language languageOf(std::u16string_view code) {
    const auto language = findLanguage(code);
    if (!language) fail(format(u"it is set to a language that it does not know (\"%s\")", code));
    return *language;
}

}  // namespace

// The library's name comes from language_, which therefore has to be declared before module_.
LanguageLibrary::LanguageLibrary(std::u16string_view code)
    : language_(languageOf(code)), module_(LoadLibrary(language_.libraryName())) {
    if (!module_) fail(format(u"its texts (%s) are missing or damaged", language_.libraryName()));
    addStringModule(module_);
    setTextLanguage(language_.lcid);
}

LanguageLibrary::~LanguageLibrary() {
    setTextLanguage(0);
    // Taken off the list before it is freed, so that no text is looked up in an unloaded module.
    removeStringModule(module_);
    FreeLibrary(module_);
}

}  // namespace tovan::launcher
