#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

/// The order of whatever people see or hear one after the other: by their language, without regard
/// to case, and "2" before "10".
namespace tovan {

/// Bytes that compare as lstrcmpi() compares the texts: far quicker where many are sorted.
std::string sortKey(std::u16string_view text);
/// The same for files. What lies in a folder stays together, and no two names are alike, so that
/// each list of a folder has one order.
std::string pathSortKey(std::u16string_view path);

/// Writes many of them in less time: most files lie in few folders.
class PathSortKeys {
  public:
    std::string operator()(std::u16string_view path);

  private:
    std::unordered_map<std::u16string, std::string> ofFolders_;
};

template <class Item, class PathOf = std::identity>
void sortByPath(std::vector<Item>& items, PathOf pathOf = {}) {
    PathSortKeys keyOf;
    std::vector<std::pair<std::string, std::size_t>> keys;
    keys.reserve(items.size());
    for (const Item& item : items) keys.emplace_back(keyOf(std::invoke(pathOf, item)), keys.size());
    std::ranges::sort(keys);
    std::vector<Item> sorted;
    sorted.reserve(items.size());
    for (const auto& [key, from] : keys) sorted.push_back(std::move(items[from]));
    items = std::move(sorted);
}

}  // namespace tovan
