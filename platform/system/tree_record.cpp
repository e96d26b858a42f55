/*
 * Keeps a walk as a flat list of steps, which can be replayed to visitors without the disk. Only
 * the constructor reads from it, first for the walk and then for samples of files that look alike.
 */
#include "platform/system/tree_record.h"

#include <sys/stat.h>

#include <unordered_map>
#include <utility>

namespace tovan {

TreeRecord::TreeRecord(const std::string& top, TopLink link, std::function<bool()> isCancelled)
    : isCancelled_(std::move(isCancelled)), above_(top.substr(0, top.rfind('/'))) {
    struct stat facts {};
    if (::stat((above_ + '/').c_str(), &facts) == 0) diskAbove_ = facts.st_dev;
    walkTree(top, *this, link);
    tellTwinsApart();
}

void TreeRecord::tellTwinsApart() {
    std::unordered_map<std::uint64_t, TreeEntry*> met;
    for (auto& [step, entry] : steps_) {
        if (isCancelled_()) return;
        if (!isMistakable(entry)) continue;
        // The first of its identity waits here until a second comes, which samples both and leaves
        // null; a third samples only itself. The pointers hold because steps_ no longer grows.
        const auto [twin, isFirst] = met.try_emplace(entry.identity, &entry);
        if (isFirst) continue;
        if (TreeEntry* const first = std::exchange(twin->second, nullptr)) tellApart(*first);
        tellApart(entry);
    }
}

bool TreeRecord::enter(const TreeEntry& folder) {
    steps_.emplace_back(Step::enter, folder);
    return true;
}

void TreeRecord::follow(TreeVisitor& visitor) const {
    // How deep the walk is in a folder that the visitor does not want.
    int skipped = 0;
    for (const auto& [step, entry] : steps_) {
        if (skipped > 0) {
            // A refused folder starts at 1, a folder inside makes it 2, and their leaves bring it
            // back to 0, so the visitor gets no leave() for what it refused.
            skipped += step == Step::enter ? 1 : step == Step::leave ? -1 : 0;
        } else if (step == Step::leave) {
            visitor.leave();
        } else if (step == Step::enter) {
            skipped = visitor.isCancelled() || !visitor.enter(entry) ? 1 : 0;
        } else if (!visitor.isCancelled()) {
            visitor.meet(entry);
        }
    }
}

}  // namespace tovan
