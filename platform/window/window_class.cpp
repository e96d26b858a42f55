/*
 * Keeps the process-wide table of window classes, which a mutex guards against use from several
 * threads. Registration adds an entry under the lower-case name; lookups hand out shared ownership
 * of it, so a class can be used after the lock is released.
 */
#include "platform/window/window_class.h"

#include <map>
#include <mutex>

#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/window/internal/registered_class.h"

namespace tovan {

namespace {

constexpr WORD kFirstNumber = 0xC000;

/// The classes of the process, by name in lower case.
class ClassTable {
  public:
    WORD add(WNDCLASSEX& description) {
        std::scoped_lock lock(changing_);
        const WORD number = static_cast<WORD>(kFirstNumber + registered_);
        if (description.className.empty()) {
            // Written back to the caller's description, which is how the caller learns the name.
            // As the first class of all it would be "Window class C000".
            description.className = u"Window class " + format(u"%X", number);
        }
        auto& place = classes_[toLower(description.className)];
        // The first registration of a name wins. A second one, even in other case, changes nothing
        // and gets the number of the first.
        if (!place) {
            place = std::make_shared<RegisteredClass>(RegisteredClass{description, number});
            ++registered_;
        }
        return place->number;
    }

    std::shared_ptr<const RegisteredClass> find(std::u16string_view name) const {
        std::scoped_lock lock(changing_);
        const auto found = classes_.find(toLower(name));
        return found == classes_.end() ? nullptr : found->second;
    }

  private:
    mutable std::mutex changing_;
    std::map<std::u16string, std::shared_ptr<const RegisteredClass>> classes_;
    int registered_ = 0;
};

/// Never destroyed: classes are registered before main and used until the last window is gone.
ClassTable& classTable() {
    static auto* const table = new ClassTable;
    return *table;
}

}  // namespace

WORD RegisterClassEx(WNDCLASSEX& description) {
    return classTable().add(description);
}

std::optional<WNDCLASSEX> GetClassInfoEx(std::u16string_view className) {
    const auto found = findWindowClass(className);
    if (!found) {
        SetLastError(ERROR_CANNOT_FIND_WND_CLASS);
        return std::nullopt;
    }
    return *found;
}

std::shared_ptr<const RegisteredClass> findWindowClass(std::u16string_view className) {
    return classTable().find(className);
}

}  // namespace tovan
