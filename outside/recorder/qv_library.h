#pragma once

#include "outside/recorder/library.h"
#include "platform/system/modules.h"

namespace tovan {

/// The recording library, found while the program runs. Where it is missing, or lacks an entry,
/// calls fail like those to a drive that is gone.
class QvLibrary {
  public:
    static constexpr recorder::Result kMissing{-3};
    static constexpr recorder::ToolkitResult kMissingToolkit{0x20005};

    explicit QvLibrary(std::u16string_view file) : module_(LoadLibrary(file)) {}
    ~QvLibrary() {
        if (module_) FreeLibrary(module_);
    }
    QvLibrary(const QvLibrary&) = delete;
    QvLibrary& operator=(const QvLibrary&) = delete;

    template <class Answer, class... Types, class... Arguments>
    Answer operator()(const recorder::Entry<Answer(Types...)>& entry,
                      Arguments&&... arguments) const {
        if (auto* const function = tovan::entry<Answer(Types...)>(module_, entry.number)) {
            return function(std::forward<Arguments>(arguments)...);
        }
        if constexpr (std::is_same_v<Answer, recorder::Result>) {
            return kMissing;
        } else if constexpr (std::is_same_v<Answer, recorder::ToolkitResult>) {
            return kMissingToolkit;
        } else {
            return Answer();
        }
    }

  private:
    const HMODULE module_;
};

/// Calls the engine's own library: `qv(library::readDisc, unit, disc)`.
template <class Function, class... Arguments>
auto qv(const recorder::Entry<Function>& entry, Arguments&&... arguments) {
    static const QvLibrary library(u"qv.dll");
    return library(entry, std::forward<Arguments>(arguments)...);
}

namespace library = recorder::library;

}  // namespace tovan
