#include <cstring>
#include <map>

#include "platform/base/text.h"
#include "platform/system/shared_objects.h"
#include "platform/window/messages.h"

/// Numbers that all processes of the user have for the same names.
namespace tovan {

namespace {

constexpr UINT kFirstNumber = 0xC000;
constexpr UINT kNumbers = 0x4000;
constexpr std::size_t kShared = 64 * 1024;
constexpr std::chrono::seconds kTimeout(5);

/// Names in UTF-8, one after another, each with a zero behind it. The first has the first number.
class SharedNames {
  public:
    UINT numberOf(std::u16string_view name) {
        const std::string wanted = toUtf8(toLower(name));
        std::scoped_lock lock(changing_);
        if (const auto known = known_.find(wanted); known != known_.end()) return known->second;
        const bool alone = !memory_ || !mutex_.try_lock_for(kTimeout);
        // Without the others, a number that at least nobody else here has.
        const UINT number = alone ? lastOwn_-- : find(wanted);
        if (!alone) mutex_.unlock();
        return known_[wanted] = number;
    }

  private:
    UINT find(const std::string& wanted) {
        const std::span bytes = memory_.bytes();
        const std::string_view all(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        std::size_t at = 0;
        for (UINT number = kFirstNumber; number < kFirstNumber + kNumbers; ++number) {
            const std::size_t end = all.find('\0', at);
            if (end == all.npos) break;
            const std::string_view name = all.substr(at, end - at);
            if (name == wanted) return number;
            if (name.empty()) {
                if (at + wanted.size() + 1 >= all.size()) break;
                std::memcpy(bytes.data() + at, wanted.data(), wanted.size());
                return number;
            }
            at = end + 1;
        }
        return lastOwn_--;
    }

    std::mutex changing_;
    std::map<std::string, UINT> known_;
    SharedMemory memory_{u"message-names", kShared};
    NamedMutex mutex_{u"message-names-lock"};
    UINT lastOwn_ = kFirstNumber + kNumbers - 1;
};

}  // namespace

UINT RegisterWindowMessage(std::u16string_view name) {
    // Never destroyed: the numbers are the same as long as a process may send them.
    static auto* const names = new SharedNames;
    return name.empty() ? 0 : names->numberOf(name);
}

}  // namespace tovan
