#include "engine/disclib/tree_adder.h"

#include "platform/system/paths.h"

namespace tovan::engine {

using recorder::Result;

void TreeAdder::add(const std::string& source, std::u16string mediaPath) {
    top_ = std::move(mediaPath);
    walkTree(source, *this);
}

std::u16string TreeAdder::pathOf(const TreeEntry& entry) const {
    return folders_.empty() ? top_ : folders_.back() + u'\\' + fromHostName(entry.name());
}

bool TreeAdder::enter(const TreeEntry& folder) {
    std::u16string path = pathOf(folder);
    if (!place(path, folder)) return false;
    folders_.push_back(std::move(path));
    return true;
}

void TreeAdder::meet(const TreeEntry& entry) {
    if (entry.kind == TreeEntry::Kind::link && links_ == Links::reported) {
        files_.leaveOut(pathOf(entry), entry.path, FET_MissingFile);
    } else {
        place(pathOf(entry), entry);
    }
}

bool TreeAdder::place(const std::u16string& path, const TreeEntry& entry) {
    const Result result = files_.add(path, entry);
    const auto existing = result == Result::exists ? files_.find(path) : std::nullopt;
    if (!existing) return result == Result::done;
    if (existing->folder && entry.kind == TreeEntry::Kind::folder) return true;
    if (answer_ != RRT_YesToAll) answer_ = ask_(*existing, path, fromHostPath(entry.path));
    if (answer_ != RRT_Yes && answer_ != RRT_YesToAll) return false;
    files_.remove(path);
    return files_.add(path, entry) == Result::done;
}

}  // namespace tovan::engine
