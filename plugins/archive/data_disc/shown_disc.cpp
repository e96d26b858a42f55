/*
 * Decides whether a disc and its list still match what was shown earlier. isAsSeen() returns at
 * the first test that settles it: another disc, the same list object, an outdated edit, and last
 * the files that are only on the disc.
 */
#include "plugins/archive/data_disc/shown_disc.h"

#include <algorithm>
#include <set>

namespace tovan::ferrow {
namespace {

using Container = DataDiscRecorder::Container;

/// By their paths there, each with its version.
std::set<std::pair<std::u16string, std::u16string>> onlyOnDisc(const ComPtr<Container>& list) {
    std::vector<IFileSourcesQv::DiscFile> files;
    CheckError(list.query<IFileSourcesQv>()->GetOnlyOnDisc(&files));
    // The sorted order of the set is what std::ranges::includes relies on in isAsSeen().
    std::set<std::pair<std::u16string, std::u16string>> all;
    for (auto& [path, version] : files) all.emplace(std::move(path), std::move(version));
    return all;
}

bool has(const ComPtr<Container>& list, const std::u16string& path) {
    ComPtr<Quillet::IFileInfoQv> file;
    return SUCCEEDED(list->GetFileInfo(path, &file));
}

}  // namespace

bool ShownDisc::isAsSeen(const ShownDisc& before) const {
    if (!isSameDisc(before)) return false;
    if (list_ == before.list_) return true;
    if (!outdatedEdits().empty()) return false;
    // With a and b seen, only a now passes if b is still in the list; a in another version fails,
    // as the pair differs.
    const auto seen = onlyOnDisc(before.list_);
    // What has become a part of the project is still in the list.
    return std::ranges::includes(seen, onlyOnDisc(list_)) &&
           std::ranges::all_of(seen, [this](const auto& file) { return has(list_, file.first); });
}

std::vector<DiscEdit> ShownDisc::outdatedEdits() const {
    std::vector<DiscEdit> edits;
    CheckError(list_.query<IFileSourcesQv>()->GetOutdatedEdits(&edits));
    return edits;
}

}  // namespace tovan::ferrow
