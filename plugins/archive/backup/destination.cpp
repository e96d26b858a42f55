#include "plugins/archive/backup/destination.h"

#include <algorithm>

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
#include "plugins/framework/looked_at.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {
namespace {

namespace fs = std::filesystem;

constexpr std::u16string_view kLaunchProgram = u"Launch.exe";

bool isInside(const std::string& folder, const std::string& outer) {
    return !folder.empty() && !outer.empty() && isWithin(folder, outer);
}

std::string realPathOf(const std::string& host) {
    std::error_code failed;
    std::string real = host.empty() ? host : fs::weakly_canonical(host, failed).native();
    if (real.size() > 1 && real.back() == '/') real.pop_back();
    return real;
}

/// Whether one of the two files is somebody else's. Ours come together.
bool isForeign(const std::u16string& autorun, const std::u16string& program,
               std::string_view ownBeginning) {
    if (!GetFileAttributes(autorun)) return GetFileAttributes(program).has_value();
    const auto bytes = readFile(autorun, 4096);
    return !bytes || !std::string_view(reinterpret_cast<const char*>(bytes->data()), bytes->size())
                          .starts_with(ownBeginning);
}

template <class Look>
BackupFolders bothEnds(const BackupRecord& today, const BackupEnds& former, Look look) {
    const bool isOnDisc = plugin::IsOpticalDrive(today.destination);
    return {.source = look(today.source, former.source.expected()),
            .destination =
                isOnDisc ? FolderFacts() : look(today.destination, former.destination.expected()),
            .isOwnDisc = isOnDisc && startsWithIgnoringCase(today.source, today.destination)};
}

void leaveLauncherLink() {
    const fs::path link = launcherLink();
    std::error_code ignored;
    fs::create_directories(link.parent_path(), ignored);
    fs::remove(link, ignored);
    fs::create_symlink(programFolder() / kLauncherName, link, ignored);
}

}  // namespace

FolderFacts FolderFacts::of(std::u16string_view path, const DiskPlaces& former) {
    plugin::lookAt(path);
    const std::string host = findHostPath(path);
    const std::string mounted = mountPointOf(host);
    const bool hasLetter = GetDriveType(path) == DRIVE_REMOVABLE;
    const std::string real = realPathOf(host);
    const FolderState state = stateOfFolder(path);
    FolderFacts facts{
        .isThere = (GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DIRECTORY) != 0,
        .state = state,
        .awaitsMount = tovan::awaitsMount(host),
        .realPath = real,
        .removableRoot = hasLetter                    ? std::u16string(path.substr(0, 2)) + u'\\'
                         : isOnRemovableDisk(mounted) ? fromHostPath(mounted)
                                                      : std::u16string(),
        // Where nothing is mounted, the place of a disk belongs to the system's.
        .place = lacksItsDisk(host) ? DiskPlace() : diskPlaceOf(real)};
    facts.expectOn(former);
    return facts;
}

void FolderFacts::expectOn(const DiskPlaces& former) {
    if (former.empty() || std::ranges::count(former, place.disk, &DiskPlace::disk) > 0) return;
    // Of one that sleeps, nothing is known.
    isOnNewDisk = !place.disk.empty() || (isThere && state == FolderState::there);
    if (isOnNewDisk) state = FolderState::disconnected;
}

void FolderFacts::accept(const std::optional<DiskPlace>& agreed) {
    if (!isStandIn() || agreed != place) return;
    state = FolderState::there;
    isOnNewDisk = false;
}

FolderFacts FolderFacts::unseen(std::u16string_view path) {
    return {.state = FolderState::there, .realPath = toHostPath(path)};
}

BackupFolders BackupFolders::of(const BackupRecord& today, const BackupEnds& former) {
    BackupFolders ends = bothEnds(today, former, FolderFacts::of);
    ends.source.accept(former.source.agreed);
    ends.destination.accept(former.destination.agreed);
    return ends;
}

BackupFolders BackupFolders::unseen(const BackupRecord& today) {
    return bothEnds(today, {},
                    [](const auto& path, const auto&) { return FolderFacts::unseen(path); });
}

void BackupFolders::expectOn(const BackupEnds& former) {
    source.expectOn(former.source.expected());
    destination.expectOn(former.destination.expected());
}

bool BackupFolders::isDestinationInSource() const {
    return isOwnDisc || isInside(destination.realPath, source.realPath);
}

int BackupFolders::objection() const {
    if (destination.realPath == "/") return text::kRootIsNoDestination;
    return isDestinationInSource() ? text::kInsideSource : 0;
}

CopyTarget CopyTarget::of(const BackupRecord& today, const BackupEnds& former,
                          const std::vector<std::u16string>& folders,
                          const std::vector<std::u16string>& others) {
    CopyTarget found{BackupFolders::of(today, former)};
    if (plugin::IsOpticalDrive(today.destination)) return found;
    // The top of a disk is often the administrator's, while the backup's own folders on it are the
    // user's.
    found.takesFiles = plugin::CanWriteToFolder(today.destination);
    for (const std::u16string& name : folders) {
        const std::u16string folder = joinPath(today.destination, name);
        found.takesFiles = found.takesFiles || plugin::CanWriteToFolder(folder);
        if (isInside(realPathOf(findHostPath(folder)), found.ends.source.realPath))
            found.folderInSource = folder;
    }
    found.owners = std::make_shared<CopyOwners>(today.destination, folders, others);
    return found;
}

bool isSameFolder(std::u16string_view path, const FolderFacts& known) {
    const std::string host = toHostPath(path);
    if (host.empty() || known.realPath.empty()) return false;
    if (host == known.realPath) return true;
    const std::string disk = mountPointAbove(host);
    const bool isNear = disk == "/" || disk == mountPointAbove(known.realPath);
    return isNear && realPathOf(findHostPath(path)) == known.realPath;
}

bool isOnDiskOf(std::u16string_view path, std::u16string_view other) {
    const std::string one = toHostPath(path), two = toHostPath(other);
    if (one.empty() || two.empty()) return false;
    // What hangs on the system's own disk is something smaller, such as a share below a folder.
    const std::string disk = mountPointAbove(one);
    return disk == "/" ? isWithin(one, two) || isWithin(two, one) : disk == mountPointAbove(two);
}

DiscLaunchFiles::DiscLaunchFiles(const plugin::PluginHost& host)
    : program_(joinPath(host.folder(), kLaunchProgram)),
      beginning_(toAnsi(format(u"[autorun]\r\nopen=%s /Launch %s\r\n", kLaunchProgram,
                               StringFromGUID2(kArchiveTaskClass)))),
      rest_(toAnsi(format(u"icon=%s, 0\r\naction=%s %s\r\n", kLaunchProgram,
                          host.ownText(text::kAutorunAction), host.product(u"Name")))) {}

void DiscLaunchFiles::write(std::u16string_view root) const {
    const std::u16string autorun = joinPath(root, u"autorun.inf");
    const std::u16string program = joinPath(root, kLaunchProgram);
    if (isForeign(autorun, program, beginning_)) return;

    if (CopyFile(program_, program)) {
        std::error_code ignored;
        fs::permissions(findHostPath(program), fs::perms::owner_exec, fs::perm_options::add,
                        ignored);
        leaveLauncherLink();
    }
    const std::string lines = beginning_ + rest_;
    (void)replaceFile(autorun, std::as_bytes(std::span(lines)));
}

}  // namespace tovan::ferrow
