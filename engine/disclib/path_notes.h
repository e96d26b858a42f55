#pragma once

#include <iterator>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "platform/system/tree_walk.h"

namespace tovan::engine {

// What a list knows by paths on the disc, in a map.

/// Of a path and all below it.
template <class Notes, class Visit>
void visitPaths(Notes& notes, const std::u16string& path, const Visit& visit) {
    for (auto each = notes.lower_bound(path); each != notes.end() && each->first.starts_with(path);
         ++each)
        if (each->first.size() == path.size() || each->first[path.size()] == u'\\')
            visit(each->first, each->second);
}

/// That goes to another path; without one it is forgotten.
template <class Notes>
void movePaths(Notes& notes, std::u16string_view path, const std::optional<std::u16string>& to) {
    Notes moved;
    auto each = notes.lower_bound(std::u16string(path));
    while (each != notes.end() && each->first.starts_with(path)) {
        const std::u16string rest = each->first.substr(path.size());
        const bool isBelow = rest.empty() || rest.starts_with(u'\\');
        if (isBelow && to) moved.emplace(*to + rest, each->second);
        each = isBelow ? notes.erase(each) : std::next(each);
    }
    notes.merge(moved);
}

/// The same in a map by paths of the host.
template <class Notes>
void moveHostPaths(Notes& notes, const std::string& before, const std::string& now) {
    Notes moved;
    for (const auto& [source, each] : notes)
        moved.emplace(isWithin(source, before) ? now + source.substr(before.size()) : source, each);
    notes = std::move(moved);
}

/// Whether a path of the host lies in one of those in a set or a map, or is one of them.
template <class Paths>
bool isInAny(const Paths& paths, std::string_view path) {
    if (paths.empty()) return false;
    for (std::size_t end = path.size(); end > 0 && end != path.npos; end = path.rfind('/', end - 1))
        if (paths.contains(path.substr(0, end))) return true;
    return false;
}

}  // namespace tovan::engine
