#include "platform/controls/internal/typed_search.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/base/time.h"

namespace tovan {

namespace {

/// After such a pause a new word begins.
constexpr DWORD kPause = 1000;

}  // namespace

bool TypedSearch::typing() const {
    return !typed_.empty() && GetTickCount() - lastTime_ < kPause;
}

int TypedSearch::find(char16_t letter, int from, int count,
                      const std::function<std::u16string(int)>& text) {
    if (!typing()) typed_.clear();
    lastTime_ = GetTickCount();
    typed_ += letter;
    const bool repeated = std::ranges::all_of(typed_, [&](char16_t c) { return c == letter; });
    const auto wanted = repeated ? std::u16string_view(typed_).substr(0, 1) : typed_;
    // While a word grows, the row that it has led to may still be the right one.
    const int first = repeated ? from + 1 : std::max(from, 0);
    for (int i = 0; i < count; ++i) {
        const int row = (first + i) % count;
        if (startsWithIgnoringCase(text(row), wanted)) return row;
    }
    return -1;
}

}  // namespace tovan
