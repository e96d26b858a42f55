/*
 * Deletes a folder tree, and if that fails, gives the owner full rights to its folders and tries
 * again.
 */
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

void openUp(const fs::path& folder) {
    std::error_code ignored;
    // Looks at the entry itself, so links are not followed out of the tree.
    if (!fs::is_directory(fs::symlink_status(folder, ignored))) return;
    fs::permissions(folder, fs::perms::owner_all, fs::perm_options::add, ignored);
    for (const auto& entry : fs::directory_iterator(folder, ignored)) openUp(entry);
}

}  // namespace

void removeTree(const fs::path& top) {
    std::error_code failure;
    fs::remove_all(top, failure);
    if (!failure) return;
    openUp(top);
    fs::remove_all(top, failure);
}

}  // namespace tovan
