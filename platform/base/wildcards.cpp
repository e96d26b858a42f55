#include "platform/base/wildcards.h"

namespace tovan {

bool fitsWildcards(std::u16string_view name, std::u16string_view pattern) {
    // "*.*" means every name, also one without a dot.
    if (pattern == u"*" || pattern == u"*.*") return true;
    std::size_t at = 0, in = 0;
    std::size_t star = pattern.npos, starAt = 0;
    while (at < name.size()) {
        if (in < pattern.size() && pattern[in] == u'*') {
            star = in++;
            starAt = at;
        } else if (in < pattern.size() && (pattern[in] == u'?' || pattern[in] == name[at])) {
            ++in;
            ++at;
        } else if (star != pattern.npos) {
            // The last star takes one character more.
            in = star + 1;
            at = ++starAt;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(u'*', in) == pattern.npos;
}

}  // namespace tovan
