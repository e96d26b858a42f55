#include "plugins/audio/convert/new_folders.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/system/pending_answer.h"
#include "plugins/framework/files.h"

namespace tovan::brantor {

void NewFolders::make(const std::u16string& folder) {
    if (folder.empty() || plugin::FileExists(folder)) return;
    make(parentFolder(folder));
    if (CreateDirectory(folder)) made_.insert(made_.begin(), folder);
}

NewFolders::~NewFolders() {
    if (made_.empty()) return;
    // One that holds anything refuses to go. Nobody waits for a disk that sleeps.
    askAwakeDisk(
        [folders = std::move(made_)] { return std::ranges::count_if(folders, RemoveDirectory); });
}

}  // namespace tovan::brantor
