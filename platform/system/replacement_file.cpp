#include <fcntl.h>
#include <linux/limits.h>
#include <sys/stat.h>
#include <sys/xattr.h>

#include <filesystem>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/files.h"
#include "platform/system/free_names.h"
#include "platform/system/host_error.h"
#include "platform/system/host_files.h"
#include "platform/system/paths.h"
#include "platform/system/unfinished_copies.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

constexpr int kMostLinks = 40;

/// Where a chain of links ends, even if nothing stands there: the link itself is never replaced.
std::string behindLinks(fs::path path) {
    for (int links = 0; links < kMostLinks; ++links) {
        std::error_code isNoLink;
        const fs::path target = fs::read_symlink(path, isNoLink);
        if (isNoLink) break;
        path = path.parent_path() / target;
    }
    return path;
}

/// Access lists, and what programs have noted about the file.
void copyExtendedAttributes(const std::string& from, int to) {
    fremovexattr(to, "system.posix_acl_access");
    std::string names(XATTR_LIST_MAX, '\0');
    const ssize_t size = listxattr(from.c_str(), names.data(), names.size());
    names.resize(size > 0 ? static_cast<std::size_t>(size) : 0);
    std::string value(XATTR_SIZE_MAX, '\0');
    for (std::size_t at = 0; at < names.size(); at = names.find('\0', at) + 1) {
        const char* const name = names.data() + at;
        const ssize_t length = getxattr(from.c_str(), name, value.data(), value.size());
        if (length >= 0) fsetxattr(to, name, value.data(), static_cast<std::size_t>(length), 0);
    }
}

/// Some file systems keep none of this, and then there was nothing to lose.
void keepRights(const std::string& from, const struct stat& old, int to) {
    mode_t mode = old.st_mode & 07777;
    if (fchown(to, old.st_uid, old.st_gid) != 0 && fchown(to, -1, old.st_gid) != 0) {
        // What the old group may do, the new one may not for that reason.
        mode = (mode & ~070u) | (mode & 07u) << 3;
    }
    copyExtendedAttributes(from, to);
    [[maybe_unused]] const int best = fchmod(to, mode);
}

bool flush(const std::string& path, int flags) {
    const Descriptor file(open(path.c_str(), flags | O_RDONLY | O_CLOEXEC));
    // Not every file system can flush a folder.
    return (file && (fsync(file.get()) == 0 || errno == EINVAL)) || hostFailure(path);
}

}  // namespace

ReplacementFile::ReplacementFile(std::u16string_view target, Existing existing)
    : existing_(existing) {
    const std::string named = findHostPath(target);
    if (named.empty()) return;
    target_ = existing_ == Existing::keep ? named : behindLinks(named);
    struct stat old {};
    const bool isNew = existing_ == Existing::keep || stat(target_.c_str(), &old) != 0;
    // Who agrees to lose a protected file wants no protected one in its place.
    if (existing_ == Existing::replaceProtected) old.st_mode |= S_IWUSR;
    if (isNew)
        makeBeside(0666);
    else if (mayReplace(old) && makeBeside(old.st_mode & 0777))
        keepRights(target_, old, file_.descriptor());
}

bool ReplacementFile::mayReplace(const struct stat& old) {
    const bool isFit = S_ISREG(old.st_mode) && !isReadOnly(old.st_mode);
    if (existing_ == Existing::refuse || !isFit) {
        SetLastError(existing_ == Existing::refuse ? ERROR_FILE_EXISTS : ERROR_ACCESS_DENIED);
        return false;
    }
    old_ = OpenFileClaim(old, Access::read, Share::read);
    return old_->granted();
}

/// Made with the old file's rights from the start, so that nobody looks into it who could not
/// before.
bool ReplacementFile::makeBeside(mode_t mode) {
    const fs::path target(target_);
    UnfinishedCopy beside(target.parent_path(), target.extension().native());
    Descriptor made = beside.make(mode);
    if (!made) return hostFailure(beside.path());
    copy_ = std::move(beside);
    file_ = File(std::move(made));
    return true;
}

std::u16string ReplacementFile::path() const {
    return fromHostPath(copy_.path());
}

std::u16string ReplacementFile::target() const {
    return fromHostPath(target_);
}

bool ReplacementFile::takePlace() {
    const bool replaces = existing_ == Existing::replace || existing_ == Existing::replaceProtected;
    if (replaces) return copy_.moveTo(target_, true);
    const std::u16string wanted = target();
    for (int number = 2; !copy_.moveTo(target_, false); ++number) {
        if (errno != EEXIST || existing_ == Existing::refuse) return false;
        const std::u16string insertion = u" (" + fromUtf8(std::to_string(number)) + u")";
        target_ =
            findHostPath(joinPath(parentFolder(wanted), fittingName(fileName(wanted), insertion)));
    }
    return true;
}

bool ReplacementFile::commit(Flush when, const std::function<bool()>& isWanted) {
    // Not for each of many copies: it reads the whole folder.
    if (when == Flush::now) removeUnfinishedCopies(fs::path(target_).parent_path());
    const bool flushes = when == Flush::now || old_;
    if (!file_.close() || (flushes && !flush(copy_.path(), 0))) return false;
    if (isWanted && !isWanted()) return failWith(ERROR_CANCELLED);
    if (!takePlace()) return hostFailure(target_);
    return !flushes || flush(fs::path(target_).parent_path(), O_DIRECTORY);
}

bool replaceFile(std::u16string_view path, std::span<const std::byte> content,
                 const std::function<bool()>& isWanted) {
    ReplacementFile file(path);
    return file && file.file().write(content) && file.commit(ReplacementFile::Flush::now, isWanted);
}

}  // namespace tovan
