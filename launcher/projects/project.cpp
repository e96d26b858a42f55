#include "launcher/projects/project.h"

#include <cstdlib>

#include "launcher/foundation/places.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/chosen_folders.h"
#include "platform/window/background_question.h"

namespace tovan::launcher {
namespace {

/// In an origin. No path can hold it.
constexpr char16_t kAfterField = u'\0';

}  // namespace

Project Project::openedFrom(std::u16string_view file, std::u16string_view data) {
    return Project().savedTo(file, {}, data);
}

Project Project::recoveredFrom(std::u16string_view keptCopy, std::u16string_view origin) {
    const auto next = [&origin] {
        const std::size_t end = std::min(origin.find(kAfterField), origin.size());
        const std::u16string field(origin.substr(0, end));
        origin.remove_prefix(std::min(end + 1, origin.size()));
        return field;
    };
    const auto nextVersion = [&] { return std::strtoull(toUtf8(next()).c_str(), nullptr, 10); };
    Project project;
    project.file_ = next();
    // Not today's: somebody else may have written the file since, or its disk be away. Without a
    // version, the user decides.
    project.version_ = nextVersion();
    project.realFile_ = next();
    project.perhaps_ = nextVersion();
    // Earlier versions of the program have not stored it.
    if (project.realFile_.empty() && !project.file_.empty())
        project.realFile_ = behindLinks(project.file_);
    project.isRecovered_ = true;
    project.change();
    return project.keptIn(keptCopy);
}

std::u16string Project::origin() const {
    if (file_.empty()) return {};
    return file_ + kAfterField + format(u"%u", version_.value_or(0)) + kAfterField + realFile_ +
           kAfterField + format(u"%u", perhaps_.value_or(0));
}

bool Project::sharesFileWith(const Project& other) const {
    return !file_.empty() && realFile_ == other.realFile_;
}

bool Project::isIn(std::u16string_view file) const {
    return !file_.empty() && realFile_ == behindLinks(file);
}

Project::FileState Project::fileState() const {
    if (file_.empty()) return FileState::asItWas;
    // This also mounts a disk that waits to be asked for.
    const ContentVersion version = versionOf(file_);
    const DWORD reason = GetLastError();
    // A link to the file may be on another disk than the file.
    const auto isUnplugged = [](const std::u16string& file) {
        return stateOfFolder(parentFolder(file)) == FolderState::disconnected;
    };
    const bool isAway = isUnplugged(file_) || isUnplugged(realFile_);
    if (version != 0 && (version == version_ || version == perhaps_)) return FileState::asItWas;
    if (isAway) return FileState::away;
    if (version != 0) return version_ ? FileState::outdated : FileState::asItWas;
    if (reason != ERROR_FILE_NOT_FOUND && reason != ERROR_PATH_NOT_FOUND) return FileState::away;
    // There may have been none yet.
    return version_ == 0 ? FileState::asItWas : FileState::lost;
}

void Project::noteFileState(FileState state) {
    if (state != FileState::away) fileState_ = state;
    if (!isChanged()) forgetKeptCopy();
}

void Project::setModified(bool modified) {
    if (modified) {
        change();
    } else if (file_.empty() && !isRecovered_) {
        written_ = revision_;
    }
}

Project Project::savedTo(std::u16string_view file, const Project& writer,
                         std::u16string_view data) const {
    Project saved = *this;
    saved.file_ = file;
    saved.realFile_ = behindLinks(file);
    saved.version_ = data.empty() ? askAwakeDisk([file = saved.file_] { return versionOf(file); })
                                  : versionWithData(data);
    saved.perhaps_.reset();
    saved.fileState_ = FileState::asItWas;
    saved.written_ = writer.revision_;
    saved.forgetKeptCopy();
    saved.isRecovered_ = false;
    return saved;
}

Project Project::perhapsSavedWith(std::u16string_view data) const {
    Project same = *this;
    same.perhaps_ = versionWithData(data);
    // The next start has to know as well.
    same.kept_.reset();
    return same;
}

Project Project::keptIn(std::u16string_view copy, bool isWhole) const {
    Project kept = *this;
    kept.keptCopy_ = copy;
    if (isWhole) kept.kept_ = revision_;
    return kept;
}

void Project::forgetKeptCopy() {
    keptCopy_.clear();
    kept_.reset();
}

Project Project::withoutFile() const {
    Project alone = *this;
    alone.file_.clear();
    alone.realFile_.clear();
    alone.fileState_ = FileState::asItWas;
    alone.change();
    return alone;
}

}  // namespace tovan::launcher
