#include "platform/window/text_entry.h"

#include <utility>

namespace tovan {

thread_local TextEntry* TextEntry::open_ = nullptr;

TextEntry::TextEntry(std::function<void()> end) : end_(std::move(end)) {
    open_ = this;
}

TextEntry::~TextEntry() {
    if (open_ == this) open_ = nullptr;
}

void TextEntry::endOpenOne() {
    if (!open_) return;
    // A copy: the object may be gone before the function has ended.
    const auto end = std::exchange(open_, nullptr)->end_;
    end();
}

}  // namespace tovan
