#include "platform/window/text_entry.h"

#include <algorithm>
#include <utility>

namespace tovan {

thread_local std::vector<TextEntry*> TextEntry::open_;

TextEntry::TextEntry(std::function<void()> end, Until until) : end_(std::move(end)), until_(until) {
    open_.push_back(this);
}

TextEntry::~TextEntry() {
    std::erase(open_, this);
}

void TextEntry::endAll(Until reached) {
    const auto isOver = [=](const TextEntry* entry) { return entry->until_ <= reached; };
    for (auto found = open_.end(); (found = std::ranges::find_if(open_, isOver)) != open_.end();) {
        // A copy: the object may be gone before the function has ended.
        const auto end = (*found)->end_;
        open_.erase(found);
        end();
    }
}

}  // namespace tovan
