#include "launcher/projects/project.h"

#include <cstdlib>

#include "launcher/foundation/places.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/window/background_question.h"

namespace tovan::launcher {
namespace {

/// In an origin. No path can hold it.
constexpr char16_t kAfterField = u'\0';

/// 0 without a file.
FILETIME timeOf(const std::u16string& file) {
    const auto found = FindFiles(file);
    return found.empty() ? 0 : found.front().lastWrite;
}

std::string diskOf(const std::u16string& realFile) {
    return mountPointAbove(toHostPath(realFile));
}

}  // namespace

Project Project::openedFrom(std::u16string_view file) {
    return Project().savedTo(file, {});
}

Project Project::recoveredFrom(std::u16string_view keptCopy, std::u16string_view origin) {
    const auto next = [&origin] {
        const std::size_t end = std::min(origin.find(kAfterField), origin.size());
        const std::u16string field(origin.substr(0, end));
        origin.remove_prefix(std::min(end + 1, origin.size()));
        return field;
    };
    Project project;
    project.file_ = next();
    if (!project.file_.empty()) project.realFile_ = behindLinks(project.file_);
    // Not today's: somebody else may have written the file since, or its disk be away. Without a
    // time, the user decides.
    project.fileTime_ = std::strtoull(toUtf8(next()).c_str(), nullptr, 10);
    project.disk_ = toUtf8(next());
    project.isRecovered_ = true;
    project.change();
    return project.keptIn(keptCopy);
}

std::u16string Project::origin() const {
    if (file_.empty()) return {};
    return file_ + kAfterField + format(u"%d", fileTime_.value_or(0)) + kAfterField +
           fromUtf8(disk_);
}

bool Project::sharesFileWith(const Project& other) const {
    return !file_.empty() && realFile_ == other.realFile_;
}

Project::FileState Project::fileState() const {
    if (file_.empty()) return FileState::asItWas;
    // This also mounts a disk that waits to be asked for.
    const FILETIME time = timeOf(file_);
    const DWORD reason = GetLastError();
    if (time != 0 && time == fileTime_) return FileState::asItWas;
    if (!disk_.empty() && diskOf(realFile_) != disk_) return FileState::away;
    if (time != 0) return fileTime_ ? FileState::outdated : FileState::asItWas;
    if (reason != ERROR_FILE_NOT_FOUND && reason != ERROR_PATH_NOT_FOUND) return FileState::away;
    // There may have been none yet.
    return fileTime_ == 0 ? FileState::asItWas : FileState::lost;
}

void Project::setModified(bool modified) {
    if (modified) {
        change();
    } else if (file_.empty() && !isRecovered_) {
        written_ = revision_;
    }
}

Project Project::savedTo(std::u16string_view file, const Project& writer) const {
    Project saved = *this;
    saved.file_ = file;
    saved.realFile_ = behindLinks(file);
    saved.disk_ = diskOf(saved.realFile_);
    saved.fileTime_ = askAwakeDisk([file = saved.file_] { return timeOf(file); });
    saved.written_ = writer.revision_;
    saved.keptCopy_.clear();
    saved.isRecovered_ = false;
    return saved;
}

Project Project::keptIn(std::u16string_view copy, bool isWhole) const {
    Project kept = *this;
    kept.keptCopy_ = copy;
    if (isWhole) kept.kept_ = revision_;
    return kept;
}

Project Project::withoutFile() const {
    Project alone = *this;
    alone.file_.clear();
    alone.realFile_.clear();
    alone.change();
    return alone;
}

}  // namespace tovan::launcher
