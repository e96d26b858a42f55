#include "plugins/archive/recorder/copy_owners.h"

#include <sys/stat.h>

#include "platform/base/path_text.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"

namespace tovan::ferrow {

namespace fs = std::filesystem;

CopyOwners::CopyOwners(std::u16string_view destination, const std::vector<std::u16string>& folders,
                       std::vector<std::u16string> others)
    : copies_(findHostPath(destination), EarlierCopies::Use::lookingUp),
      others_(std::move(others)) {
    const fs::path top = findHostPath(destination);
    for (const std::u16string& name : folders) tops_.push_back(top / toHostName(name));
    tops_.push_back(top);
}

std::optional<CopyOwners::Original> CopyOwners::originalOf(std::u16string_view copy) const {
    const std::string path = toHostPath(copy);
    struct stat there {};
    if (lstat(path.c_str(), &there) != 0) return {};
    for (const fs::path& top : tops_) {
        if (!isWithin(path, top.native())) continue;
        const fs::path inside = fs::path(path).lexically_relative(top);
        for (const std::u16string& source : others_) {
            const fs::path original = toHostPath(source) / inside;
            const auto* const left = copies_.find(original, path);
            if (left && EarlierCopies::isLeftBy(*left, there))
                return Original{fromHostPath(original.native()), source};
        }
    }
    return {};
}

bool CopyOwners::visitCopiesOf(std::u16string_view source, const Visit& visit) const {
    constexpr int kEnough = 500;
    const fs::path originals = toHostPath(source);
    bool isAll = true;
    for (const fs::path& top : tops_) {
        std::error_code failed;
        fs::recursive_directory_iterator copy(top, fs::directory_options::skip_permission_denied,
                                              failed);
        for (int seen = 0; seen < kEnough && copy != end(copy); copy.increment(failed), ++seen) {
            const fs::path& path = copy->path();
            // Programs change what is theirs by themselves.
            if (path.filename().native().starts_with('.')) {
                copy.disable_recursion_pending();
                continue;
            }
            const fs::path inside = path.lexically_relative(top);
            const auto* const known = copies_.find(originals / inside, path);
            if (known) visit(inside, *known);
        }
        isAll &= copy == end(copy) && (!failed || failed == std::errc::no_such_file_or_directory);
    }
    return isAll;
}

bool CopyOwners::mayHoldCopiesOf(std::u16string_view source) const {
    bool isAnyThere = false;
    const bool isAll = visitCopiesOf(source, [&](const auto&, const auto&) { isAnyThere = true; });
    std::error_code failed;
    return isAnyThere || (!isAll && exists(tops_.back() / EarlierCopies::kRecordName, failed));
}

bool CopyOwners::isSameSource(std::u16string_view earlier, std::u16string_view now) const {
    const fs::path after = toHostPath(now);
    int left = 0, same = 0;
    visitCopiesOf(earlier, [&](const fs::path& inside, const EarlierCopies::Left& copy) {
        struct stat status {};
        ++left;
        same += stat((after / inside).c_str(), &status) == 0 &&
                EarlierCopies::markOf(status) == copy.last;
    });
    return 2 * same > left;
}

}  // namespace tovan::ferrow
