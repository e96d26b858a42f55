#include "platform/system/temporary_files.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <random>

#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/files.h"
#include "platform/system/host_error.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/system/unfinished_copies.h"

namespace tovan {
namespace {

/// In the host's own folder others could make files under names that the suite is going to use.
std::string chooseFolder() {
    const std::string usual =
        std::filesystem::temp_directory_path() / ("mavelin-" + std::to_string(getuid()));
    try {
        return privateFolder(usual);
    } catch (const std::filesystem::filesystem_error&) {
        // Anybody can take a name that is known beforehand.
        std::string random = usual + "-XXXXXX";
        if (!mkdtemp(random.data())) throw;
        return random;
    }
}

}  // namespace

std::u16string GetTempPath() {
    static const std::string folder = chooseFolder();
    return fromHostPath(folder) + u'\\';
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

bool canMakeFilesIn(std::u16string_view folder) {
    if (folder.empty()) return failWith(ERROR_PATH_NOT_FOUND);
    const std::string host = toHostPath(joinPath(folder, u"."));
    if (host.empty()) return false;
    std::string probe = unfinishedCopyIn(host) + "XXXXXX";
    const Descriptor made(mkostemp(probe.data(), O_CLOEXEC));
    return (made && unlink(probe.c_str()) == 0) || hostFailure(probe);
}

}  // namespace tovan
