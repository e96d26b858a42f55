#include "platform/system/running_programs.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

fs::path locate(std::u16string_view program) {
    if (program.find(u'\\') != program.npos) return findHostPath(program);
    const std::string name = toUtf8(program);
    if (name.find('/') != name.npos) return name;
    const char* const searched = std::getenv("PATH");
    std::istringstream folders(searched ? searched : "");
    for (std::string folder; std::getline(folders, folder, ':');) {
        if (const fs::path file = fs::path(folder) / name; access(file.c_str(), X_OK) == 0)
            return file;
    }
    return {};
}

}  // namespace

bool isProgramRunning(std::u16string_view program) {
    std::error_code failed, notOurs;
    const fs::path file = fs::canonical(locate(program), failed);
    if (failed) return false;
    for (fs::directory_iterator process("/proc", failed), end; process != end;
         process.increment(failed)) {
        if (fs::read_symlink(process->path() / "exe", notOurs) == file) return true;
    }
    return false;
}

}  // namespace tovan
