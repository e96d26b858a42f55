/*
 * Keeps a way back: goTo() puts the folder being left on a stack, and goBack() takes the latest
 * one off it. Nothing is kept for going forward again.
 */
#include "launcher/file_view/folder_history.h"

#include <utility>

#include "launcher/foundation/paths.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"

namespace tovan::launcher::file_view {

bool FolderHistory::isCurrent(std::u16string_view folder) const {
    return equalIgnoringCase(EnsureTrailingBackslash(folder), EnsureTrailingBackslash(current_));
}

// The root is its own parent, so going up from there is refused by goTo().
std::u16string FolderHistory::parent() const {
    return isAtRoot() ? current_ : parentFolder(current_);
}

bool FolderHistory::goTo(std::u16string_view folder) {
    if (isCurrent(folder)) return false;
    earlier_.push_back(std::exchange(current_, std::u16string(folder)));
    return true;
}

bool FolderHistory::goBack() {
    if (!canGoBack()) return false;
    current_ = std::move(earlier_.back());
    earlier_.pop_back();
    return true;
}

void FolderHistory::PurgeHistory(std::u16string_view folder) {
    // The backslash spares neighbours: purging \a drops \a and \a\b but not \ab. Afterwards the
    // latest folder may equal the current one, as when \a goes from between two visits to the
    // root; going back would then change nothing, so it is dropped too.
    const std::u16string gone = EnsureTrailingBackslash(folder);
    std::erase_if(earlier_, [&](const std::u16string& visited) {
        return startsWithIgnoringCase(EnsureTrailingBackslash(visited), gone);
    });
    while (canGoBack() && isCurrent(earlier_.back())) earlier_.pop_back();
}

}  // namespace tovan::launcher::file_view
