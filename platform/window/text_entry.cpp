/*
 * Keeps a list of the open text entries of each thread, ends them on demand and tells the thread's
 * listener.
 */
#include "platform/window/text_entry.h"

#include <algorithm>
#include <utility>

namespace tovan {

thread_local std::vector<TextEntry*> TextEntry::open_;
thread_local std::function<void()> TextEntry::changed_;

TextEntry::Listener::Listener(std::function<void()> changed) {
    changed_ = std::move(changed);
}

TextEntry::Listener::~Listener() {
    changed_ = nullptr;
}

TextEntry::TextEntry(std::function<void()> end, Until until) : end_(std::move(end)), until_(until) {
    open_.push_back(this);
}

TextEntry::~TextEntry() {
    std::erase(open_, this);
    if (changed_) changed_();
}

bool TextEntry::isOpen() {
    return !open_.empty();
}

void TextEntry::noteChange() {
    if (isOpen() && changed_) changed_();
}

void TextEntry::endAll(Until reached) {
    // `command` is the smaller value, so reaching `endOfSession` ends both kinds.
    const auto isOver = [=](const TextEntry* entry) { return entry->until_ <= reached; };
    // Searches from the start each time, since `end` may add or destroy entries and so invalidate
    // iterators.
    for (auto found = open_.end(); (found = std::ranges::find_if(open_, isOver)) != open_.end();) {
        // A copy: the object may be gone before the function has ended.
        const auto end = (*found)->end_;
        open_.erase(found);
        end();
    }
}

}  // namespace tovan
