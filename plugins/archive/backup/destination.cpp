#include "plugins/archive/backup/destination.h"

#include "platform/base/code_page.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/host_folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "platform/system/volumes.h"
#include "plugins/archive/ferrow_lib.h"
#include "plugins/archive/launch/launcher_link.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {
namespace {

namespace fs = std::filesystem;

constexpr std::u16string_view kLaunchProgram = u"Launch.exe";

/// Whether one of the two files is somebody else's. Ours come together.
bool isForeign(const std::u16string& autorun, const std::u16string& program,
               std::string_view ownBeginning) {
    if (!GetFileAttributes(autorun)) return GetFileAttributes(program).has_value();
    const auto bytes = readFile(autorun, 4096);
    return !bytes || !std::string_view(reinterpret_cast<const char*>(bytes->data()), bytes->size())
                          .starts_with(ownBeginning);
}

void leaveLauncherLink() {
    const fs::path link = launcherLink();
    std::error_code ignored;
    fs::create_directories(link.parent_path(), ignored);
    fs::remove(link, ignored);
    fs::create_symlink(programFolder() / kLauncherName, link, ignored);
}

}  // namespace

std::string resolvedPath(std::u16string_view path) {
    const std::string host = findHostPath(path);
    std::error_code failed;
    std::string real = host.empty() ? host : fs::weakly_canonical(host, failed).native();
    if (real.size() > 1 && real.back() == '/') real.pop_back();
    return real;
}

bool DestinationInsideSource(const BackupRecord& record) {
    if (plugin::IsOpticalDrive(record.destination))
        return startsWithIgnoringCase(record.source, record.destination);
    const std::string source = resolvedPath(record.source);
    const std::string destination = resolvedPath(record.destination);
    return !source.empty() && !destination.empty() && isWithin(destination, source);
}

bool landsInSource(const BackupRecord& record, std::u16string_view folder) {
    return DestinationInsideSource(
        {.source = record.source, .destination = joinPath(record.destination, folder)});
}

bool isMachineRoot(std::u16string_view path) {
    return resolvedPath(path) == "/";
}

bool isFolder(std::u16string_view path) {
    return GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DIRECTORY;
}

bool areFoldersThere(const BackupRecord& record) {
    const bool isSourceThere = isFolder(record.source);
    return isFolder(record.destination) && isSourceThere;
}

std::u16string removableRoot(std::u16string_view path) {
    if (GetDriveType(path) == DRIVE_REMOVABLE) return std::u16string(path.substr(0, 2)) + u'\\';
    const std::string mounted = mountPointOf(findHostPath(path));
    return isOnRemovableDisk(mounted) ? fromHostPath(mounted) : u"";
}

void WriteDiscLaunchFiles(const plugin::PluginHost& host, std::u16string_view root) {
    const std::u16string autorun = joinPath(root, u"autorun.inf");
    const std::string beginning =
        toAnsi(format(u"[autorun]\r\nopen=%s /Launch %s\r\n", kLaunchProgram,
                      StringFromGUID2(kArchiveTaskClass)));
    const std::u16string program = joinPath(root, kLaunchProgram);
    if (isForeign(autorun, program, beginning)) return;

    if (CopyFile(joinPath(host.folder(), kLaunchProgram), program)) {
        std::error_code ignored;
        fs::permissions(findHostPath(program), fs::perms::owner_exec, fs::perm_options::add,
                        ignored);
        leaveLauncherLink();
    }
    const std::string lines =
        beginning + toAnsi(format(u"icon=%s, 0\r\naction=%s %s\r\n", kLaunchProgram,
                                  host.ownText(text::kAutorunAction), host.product(u"Name")));
    (void)replaceFile(autorun, std::as_bytes(std::span(lines)));
}

}  // namespace tovan::ferrow
