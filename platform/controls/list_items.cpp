#include "platform/controls/list_items.h"

#include <algorithm>

#include "platform/base/text.h"

namespace tovan {

int ListItems::add(std::u16string_view text, bool sorted) {
    if (!sorted) return insert(-1, text);
    const auto place = std::ranges::find_if(
        items_, [&](const Item& item) { return lstrcmpi(text, item.text) < 0; });
    return insert(static_cast<int>(place - items_.begin()), text);
}

int ListItems::insert(int index, std::u16string_view text) {
    if (index == -1) index = count();
    if (index < 0 || index > count()) return -1;
    items_.insert(items_.begin() + index, {.text = std::u16string(text)});
    if (selected_ >= index) ++selected_;
    return index;
}

bool ListItems::remove(int index) {
    if (!has(index)) return false;
    items_.erase(items_.begin() + index);
    if (selected_ == index) selected_ = -1;
    if (selected_ > index) --selected_;
    return true;
}

void ListItems::clear() {
    items_.clear();
    selected_ = -1;
}

int ListItems::find(int after, std::u16string_view beginning) const {
    for (int i = 1; i <= count(); ++i) {
        const int index = (std::max(after, -1) + i) % count();
        if (startsWithIgnoringCase((*this)[index].text, beginning)) return index;
    }
    return -1;
}

bool ListItems::select(int index) {
    selected_ = has(index) ? index : -1;
    return has(index);
}

}  // namespace tovan
