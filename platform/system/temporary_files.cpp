#include "platform/system/temporary_files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <random>
#include <utility>

#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/descriptor.h"
#include "platform/system/files.h"
#include "platform/system/host_error.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/system/unfinished_copies.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

/// Begins their names. A user may lead the place for them to a larger disk, where other things lie.
constexpr char kProcessFolder[] = "mavelin-process-";

/// In the host's own folder others could make files under names that the suite is going to use.
fs::path usersFolderIn(const fs::path& everybodys) {
    const std::string usual = everybodys / ("mavelin-" + std::to_string(getuid()));
    try {
        return privateFolder(usual);
    } catch (const fs::filesystem_error&) {
        // Anybody can take a name that is known beforehand.
        std::string random = usual + "-XXXXXX";
        if (!mkdtemp(random.data())) throw;
        return random;
    }
}

/// The folder that TMPDIR names may have gone.
fs::path usersFolder() {
    std::error_code missing;
    for (const fs::path& place : {fs::temp_directory_path(missing), fs::path("/tmp")}) {
        try {
            if (!place.empty()) return usersFolderIn(place);
        } catch (const fs::filesystem_error&) {
            continue;
        }
    }
    return usersFolderIn("/var/tmp");
}

Descriptor openFolder(const fs::path& folder) {
    return Descriptor(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
}

/// Those that no living process has locked.
void removeAbandonedFolders(const fs::path& parent) {
    std::error_code failed;
    for (const auto& each : fs::directory_iterator(parent, failed)) {
        if (!each.path().filename().native().starts_with(kProcessFolder)) continue;
        const Descriptor folder = openFolder(each.path());
        if (folder && flock(folder.get(), LOCK_EX | LOCK_NB) == 0)
            fs::remove_all(each.path(), failed);
    }
}

}  // namespace

ProcessFolder::ProcessFolder(const std::string& hostParent) {
    removeAbandonedFolders(hostParent);
    std::string path;
    do {
        path = fs::path(hostParent) / (std::string(kProcessFolder) + "XXXXXX");
        if (!mkdtemp(path.data())) {
            throw fs::filesystem_error("no temporary folder", path,
                                       std::error_code(errno, std::generic_category()));
        }
        lock_ = openFolder(path);
        flock(lock_.get(), LOCK_EX);
        // Until then another process may have taken it for abandoned.
    } while (!fs::exists(path));
    path_ = fromHostPath(path) + u'\\';
}

std::u16string GetTempPath() {
    static const ProcessFolder folder(usersFolder());
    return folder.path();
}

std::u16string GetTempFileName(std::u16string_view folder, std::u16string_view prefix) {
    std::random_device random;
    const std::u16string start = joinPath(folder.empty() ? u"\\" : folder, prefix.substr(0, 3));
    while (true) {
        const std::u16string path = start + format(u"%X.tmp", random());
        if (File(path, Access::write, Share::none, Disposition::createNew)) return path;
        if (GetLastError() != ERROR_FILE_EXISTS) return {};
    }
}

bool canMakeFilesIn(std::u16string_view folder, std::uint64_t size) {
    if (folder.empty()) return failWith(ERROR_PATH_NOT_FOUND);
    const std::string host = findHostPath(joinPath(folder, u"."));
    if (host.empty()) return false;
    const UnfinishedCopy probe(host);
    const Descriptor made = probe.make(S_IRUSR | S_IWUSR);
    const bool isMade = made && unlink(probe.path().c_str()) == 0;
    return (isMade && lseek(made.get(), static_cast<off_t>(size), SEEK_SET) >= 0) ||
           hostFailure(probe.path());
}

}  // namespace tovan
