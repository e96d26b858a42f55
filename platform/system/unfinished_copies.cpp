#include "platform/system/unfinished_copies.h"

#include <signal.h>
#include <unistd.h>

#include <charconv>
#include <filesystem>
#include <random>

namespace tovan {
namespace {

/// The id of the process that writes the file follows.
constexpr std::string_view kUnfinished = ".unfinished-copy-";

}  // namespace

std::string unfinishedCopyIn(const std::string& folder) {
    return folder + '/' + std::string(kUnfinished) + std::to_string(getpid()) + '-';
}

std::string unfinishedCopyOf(const std::string& target) {
    const std::filesystem::path path(target);
    std::random_device random;
    char name[16];
    std::snprintf(name, sizeof name, "%08x", random());
    return unfinishedCopyIn(path.parent_path()) + name + path.extension().native();
}

bool isUnfinishedCopy(std::string_view name) {
    return name.starts_with(kUnfinished);
}

void removeUnfinishedCopies(const std::string& folder, const std::string& sourceFolder) {
    std::error_code failed;
    for (std::filesystem::directory_iterator each(folder, failed), end; each != end;
         each.increment(failed)) {
        const std::string name = each->path().filename();
        if (!isUnfinishedCopy(name)) continue;
        pid_t writer = 0;
        std::from_chars(name.data() + kUnfinished.size(), name.data() + name.size(), writer);
        const bool isOrphan = writer > 0 && kill(writer, 0) != 0 && errno == ESRCH;
        const bool isCopied =
            !sourceFolder.empty() && access((sourceFolder + '/' + name).c_str(), F_OK) == 0;
        if (isOrphan && !isCopied) unlink(each->path().c_str());
    }
}

}  // namespace tovan
